// Numbers that come right behind those of a total belong to them, as when somebody inserted a row for them.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { mapReferences } from '#xlsx/formula/language/map-references.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { FormulaSyntaxError } from '#xlsx/formula/language/tokenize.ts';
import { relativeKey } from '#xlsx/formula/parser/program.ts';
import type { Position } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

/** So many blank cells may still lie before the total. */
const mostBlank = 100;

/**
 * Formulas below the cell, or to its right, whose range ends right before it take it in where it holds a number of that
 * kind, or a copy of the formula before it. A line of cells that were filled ends at `last`. Call it within the step that
 * writes into blank cells.
 */
export function extendTotals(
  editor: WorkbookEditor,
  ref: SheetRef,
  written: Position,
  last: Position = written,
): void {
  const { cells, protection } = editor.sheet(ref);
  const isDate = (cell: Cell | undefined) => cell !== undefined && isDateFormat(cell.style.numberFormat);
  const entry = cells.at(written.row, written.column);
  if (protection || !entry) return;
  for (const axis of ['row', 'column'] as const) {
    const from = (place: Position, distance: number) => {
      const at = { ...place, [axis]: place[axis] + distance };
      return cells.at(at.row, at.column);
    };
    const before = from(written, -1);
    if (!isNumberLike(entry, before) || isDate(before) !== isDate(entry)) continue;
    let distance = 1;
    while (distance < mostBlank && isBlank(from(last, distance))) distance++;
    // A sum often has an average or a count beside it.
    for (
      let cell = from(last, distance);
      cell?.formula !== undefined && !cell.array;
      cell = from(last, ++distance)
    ) {
      const formula = extended(cell.formula, written, last[axis], axis);
      if (formula !== cell.formula) editor.putCell(ref, { ...cell, formula, uncached: true });
    }
  }
}

/** Another formula may be a total itself. */
function isNumberLike({ formula, value, row, column }: Cell, before: Cell | undefined): boolean {
  if (formula === undefined) return typeof value === 'number';
  return (
    before?.formula !== undefined &&
    typeof before.value === 'number' &&
    relativeKey(formula, row, column) === relativeKey(before.formula, before.row, before.column)
  );
}

function extended(formula: string, written: Position, end: number, axis: 'row' | 'column'): string {
  const beside = axis === 'row' ? 'column' : 'row';
  const takesIn = ({ sheet, start, end: last }: FormulaReference) =>
    sheet === undefined &&
    last?.[axis] === written[axis] - 1 &&
    (start[axis] ?? written[axis]) < written[axis] &&
    start[beside] === written[beside] &&
    last[beside] === written[beside];
  try {
    return mapReferences(formula, reference =>
      takesIn(reference) ? { ...reference, end: { ...reference.end!, [axis]: end } } : reference,
    );
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
