// Numbers that come right behind those of a total belong to them, as when somebody inserted a row for them; so do ticks
// and marks behind others that are counted.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { relativeKey } from '#xlsx/formula/parser/program.ts';
import { type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { extendReaders } from './extend-readers.ts';

/** So many blank cells may still lie before the total. */
const mostBlank = 100;

/** So far back the same mark is looked for. */
const farthestMark = 100;

type Axis = 'row' | 'column';

/**
 * Formulas below the written cells, or to their right, whose range ends right before them take in those that were blank,
 * where they hold numbers of that kind, marks such as those before them, or copies of the formula there. `old` is a fork of the cells as they were. Call
 * it within the step that writes.
 */
export function extendTotals(editor: WorkbookEditor, ref: SheetRef, old: CellGrid, written: Range): void {
  const { cells, protection } = editor.sheet(ref);
  if (protection) return;
  const { top, left } = written;
  const isOne = written.bottom === top && written.right === left;
  // Whole rows and columns may have been written.
  const used = isOne ? { rows: top, columns: left } : cells.usedBounds();
  const [bottom, right] = [Math.min(written.bottom, used.rows), Math.min(written.right, used.columns)];
  for (let column = left; column <= right; column++)
    extendBehind(editor, ref, old, written, { row: top, column }, 'row', bottom);
  for (let row = top; row <= bottom; row++)
    extendBehind(editor, ref, old, written, { row, column: left }, 'column', right);
}

/** Along one line of the written cells, from `start` to `end`. */
function extendBehind(
  editor: WorkbookEditor,
  ref: SheetRef,
  old: CellGrid,
  written: Range,
  start: Position,
  axis: Axis,
  end: number,
): void {
  const { cells } = editor.sheet(ref);
  const at = (line: number): Position => ({ ...start, [axis]: line });
  const cellAt = (line: number) => {
    const { row, column } = at(line);
    return cells.at(row, column);
  };
  const isNew = (line: number) => {
    const { row, column } = at(line);
    return isBlank(old.at(row, column));
  };
  let first = start[axis];
  while (first <= end && !isNew(first)) first++;
  const entry = first <= end ? cellAt(first) : undefined;
  const model = cellAt(first - 1);
  const isMark = (line: number) => isMarkOf(cellAt(line), cellAt, first);
  if (!entry || (!isMark(first) && !isNumberLike(entry, model)) || isDate(model) !== isDate(entry)) return;
  let last = first;
  while (last < end && isNew(last + 1)) last++;
  // A total that was written along with its numbers isn't one of them.
  while (last > first && !isMark(last) && !isNumberOrCopy(cellAt(last), cellAt(last - 1))) last--;
  let behind = last + 1;
  while (behind < last + mostBlank && isBlank(cellAt(behind))) behind++;
  const taken = new Set<number>();
  // A sum often has an average or a count beside it.
  for (let cell = cellAt(behind); cell?.formula !== undefined && !cell.array; cell = cellAt(++behind)) {
    if (rangeHolds(written, cell.row, cell.column)) continue;
    const formula = extended(cell.formula, at(first), last, axis, taken);
    if (formula !== cell.formula) editor.putCell(ref, { ...cell, formula, uncached: true });
  }
  for (const from of taken) extendReaders(editor, ref, at(first), { axis, from, to: first - 1, end: last });
}

/** A tick below ticks, or a word that the list before `first` repeats, such as “x”: another one may be a label. */
function isMarkOf(
  cell: Cell | undefined,
  cellAt: (line: number) => Cell | undefined,
  first: number,
): boolean {
  const { value, formula } = cell ?? {};
  if (formula !== undefined) return false;
  if (typeof value === 'boolean') return typeof cellAt(first - 1)?.value === 'boolean';
  if (typeof value !== 'string') return false;
  for (let at = first - 1; at > Math.max(0, first - farthestMark); at--)
    if (cellAt(at)?.value === value) return true;
  return false;
}

const isDate = (cell: Cell | undefined) => cell !== undefined && isDateFormat(cell.style.numberFormat);

/** Another formula may be a total itself. */
const isNumberLike = (cell: Cell, before: Cell | undefined) =>
  isNumberOrCopy(cell, before) && (cell.formula === undefined || typeof before?.value === 'number');

function isNumberOrCopy(cell: Cell | undefined, before: Cell | undefined): boolean {
  if (cell?.formula === undefined) return typeof cell?.value === 'number';
  const { formula, row, column } = cell;
  return (
    before?.formula !== undefined &&
    relativeKey(formula, row, column) === relativeKey(before.formula, before.row, before.column)
  );
}

/** `taken` gets the first lines of the ranges that grow. */
function extended(formula: string, written: Position, end: number, axis: Axis, taken: Set<number>): string {
  const beside = axis === 'row' ? 'column' : 'row';
  const takesIn = ({ sheet, start, end: last }: FormulaReference) =>
    sheet === undefined &&
    last?.[axis] === written[axis] - 1 &&
    (start[axis] ?? written[axis]) < written[axis] &&
    start[beside] === written[beside] &&
    last[beside] === written[beside];
  try {
    return mapReferences(formula, reference => {
      if (!takesIn(reference)) return reference;
      taken.add(reference.start[axis] ?? 1);
      return { ...reference, end: { ...reference.end!, [axis]: end } };
    });
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
