// Tables take in what is written next to them, as a step of its own: undone alone, it leaves the cells as they were written.
// Those of sheets that are edited together stay as they are, so that these sheets don't become different.
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { calculateColumn, columnsToCalculate } from '#xlsx/edit/tables/column-formula.ts';
import { addTableRow, growTable, growthFor } from '#xlsx/edit/tables/grow-table.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';

const isAlone = ({ group }: SheetSession) => group.others.length === 0;

/** Call it when the cells are written, outside of a step. */
export function takeIntoTable(session: SheetSession, id: number, written: Range): void {
  const { editor } = session;
  const growth = isAlone(session) && growthFor(editor.sheet(id), written);
  if (!growth) return;
  session.change(tr('Extend Table'), () => growTable(editor, id, growth));
  session.afterwards = { kind: 'growth', sheet: id, range: written, again: () => undefined };
}

/** Formulas that alone stand in their columns of a table fill these; undone alone, they stay in their own cells. */
export function fillTableColumns(session: SheetSession, id: number, written: Range): void {
  const { editor } = session;
  const columns = isAlone(session) ? columnsToCalculate(editor, id, written) : [];
  if (columns.length === 0) return;
  session.change(tr('Fill Column'), () => {
    for (const each of columns) calculateColumn(editor, id, each);
  });
  session.afterwards = { kind: 'column', sheet: id, range: written, again: () => undefined };
}

/** Tab behind the last cell of a table goes on in a new row, whose first cell it selects; whether it did. */
export function goOnInNewRow(session: SheetSession): boolean {
  const { sheet, selection, editor } = session;
  const { row, column } = selection.active;
  const table = sheet.tables.find(({ range }) => rangeHolds(range, row, column));
  const isLast = table && row === table.range.bottom - table.totalsRows && column === table.range.right;
  if (!isLast || sheet.protection || editor.options.viewOnly) return false;
  const added = session.change(tr('Insert Table Row'), () => addTableRow(editor, sheet.id, table.part));
  session.selectCell(added, table.range.left);
  return true;
}
