// An entry right below a list looks like the list. Tables see to that themselves.
import { likeNeighbor } from '#xlsx/edit/tables/fill-lines.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { emptied, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { cellOrBlank } from './enter.ts';

/** So many cells that look alike make a list. */
const fewest = 3;

/** Runs `enter`, which writes a typed text into the cell; call it within a step. */
export function goOnWithList(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: Position,
  text: string,
  enter: () => void,
): void {
  const model = text.startsWith('=') ? undefined : lastOfList(editor.sheet(ref), place);
  const { row, column } = place;
  // Codes such as 00123 stay what they are.
  if (model?.style.numberFormat === '@')
    editor.putCell(ref, { ...emptied(model), row, column, address: cellAddress(row, column) });
  enter();
  if (model) lookLike(editor, ref, place, model);
}

/**
 * The same for many values that were written at once. `old` is a fork of the cells as they were. Call it within the step
 * that writes.
 */
export function lookLikeList(editor: WorkbookEditor, ref: SheetRef, old: CellGrid, written: Range): void {
  const before = { ...editor.sheet(ref), cells: old };
  const { top, left } = written;
  const used = editor.sheet(ref).cells.usedBounds();
  for (let column = left; column <= Math.min(written.right, used.columns); column++) {
    const model = lastOfList(before, { row: top, column });
    if (!model) continue;
    for (let row = top; row <= Math.min(written.bottom, used.rows); row++) {
      if (!isUntouched(before, { row, column })) break;
      lookLike(editor, ref, { row, column }, model);
    }
  }
}

/** Formulas and other kinds of values keep their own look. */
function lookLike(editor: WorkbookEditor, ref: SheetRef, { row, column }: Position, model: Cell): void {
  const cell = cellOrBlank(editor, ref, row, column);
  if (cell.formula !== undefined || typeof cell.value !== typeof model.value) return;
  const next = likeNeighbor(editor, editor.sheet(ref), cell, model);
  if (next !== cell) editor.putCell(ref, next);
}

/** Whether the cell is blank, and nobody formatted it. */
function isUntouched(sheet: Sheet, { row, column }: Position): boolean {
  const own = sheet.cells.at(row, column);
  return !own || (isBlank(own) && own.styleIndex === inheritedStyle(sheet, row, column));
}

/** The cell above an unformatted blank one, where it is the last of several that look alike. */
function lastOfList(sheet: Sheet, { row, column }: Position): Cell | undefined {
  const { cells, protection, tables } = sheet;
  const inherited = inheritedStyle(sheet, row, column);
  if (protection || row <= fewest || !isUntouched(sheet, { row, column })) return undefined;
  if (tables.some(({ range }) => rangeHolds(range, row - 1, column))) return undefined;
  const last = cells.at(row - 1, column);
  for (let up = 1; up <= fewest; up++) {
    const cell = cells.at(row - up, column);
    if (!cell || isBlank(cell) || cell.styleIndex !== last?.styleIndex) return undefined;
  }
  // An apostrophe before a text is no look.
  return last?.styleIndex === inherited || last?.style.quotePrefix ? undefined : last;
}
