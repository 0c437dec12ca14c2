// An entry right below a list looks like the list. Tables see to that themselves.
import { likeNeighbor } from '#xlsx/edit/tables/fill-lines.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellAddress, type Position, rangeHolds } from '#xlsx/model/address.ts';
import { emptied, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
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
  const cell = cellOrBlank(editor, ref, row, column);
  if (!model || cell.formula !== undefined || typeof cell.value !== typeof model.value) return;
  const next = likeNeighbor(editor, editor.sheet(ref), cell, model);
  if (next !== cell) editor.putCell(ref, next);
}

/** The cell above an unformatted blank one, where it is the last of several that look alike. */
function lastOfList(sheet: Sheet, { row, column }: Position): Cell | undefined {
  const { cells, protection, tables } = sheet;
  const own = cells.at(row, column);
  const inherited = inheritedStyle(sheet, row, column);
  if (protection || row <= fewest || (own && !(isBlank(own) && own.styleIndex === inherited)))
    return undefined;
  if (tables.some(({ range }) => rangeHolds(range, row - 1, column))) return undefined;
  const last = cells.at(row - 1, column);
  for (let up = 1; up <= fewest; up++) {
    const cell = cells.at(row - up, column);
    if (!cell || isBlank(cell) || cell.styleIndex !== last?.styleIndex) return undefined;
  }
  return last?.styleIndex === inherited ? undefined : last;
}
