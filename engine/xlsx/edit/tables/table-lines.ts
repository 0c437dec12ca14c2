// Rows and columns of a table that come and go without those of the sheet.

import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { unmergeCells } from '#xlsx/edit/cells/merge.ts';
import { moveHiddenRows } from '#xlsx/edit/lines/hidden-rows.ts';
import { deleteCellRows, deleteCells, insertCells } from '#xlsx/edit/lines/shift-lines.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef, Table } from '#xlsx/model/sheet.ts';
import { bodyOf } from '#xlsx/model/sheet.ts';
import { moveColumnFormulas } from './column-formula.ts';
import { calculatedColumns, fillRow } from './fill-lines.ts';
import { refuseGround } from './make-table.ts';
import { placeRules } from './place-rules.ts';
import { tableNow, writeTableRange } from './write-table.ts';

/** New rows look like the one above them, the first ones like those below. Call it within a step. */
export function insertTableRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  top: number,
  count: number,
): void {
  const body = bodyOf(tableNow(editor, ref, part));
  if (top < body.top || top > body.bottom || count < 1) {
    throw new UserFacingError(tr('Table rows are inserted inside the table’s body.'));
  }
  const { left, right } = body;
  const before = editor.sheet(ref);
  insertCells(editor, ref, { top, bottom: top + count - 1, left, right }, 'down');
  const moved = { top, bottom: tableNow(editor, ref, part).range.bottom };
  moveHiddenRows(editor, ref, before, moved, row => (row < top + count ? undefined : row - count));
  fillNewRows(editor, ref, tableNow(editor, ref, part), top, count);
}

function fillNewRows(editor: WorkbookEditor, ref: SheetRef, table: Table, top: number, count: number): void {
  const isFirst = top === bodyOf(table).top;
  if (isFirst) {
    editPart(editor, table.part, root => {
      moveColumnFormulas(root, -count);
      return true;
    });
  }
  const model = isFirst ? top + count : top - 1;
  for (let row = top; row < top + count; row++) fillRow(editor, ref, table, row, model);
  const { left, right } = table.range;
  const isBelow = (rule: Range) => rule.top === model && rule.left >= left && rule.right <= right;
  if (isFirst) placeRules(editor, ref, rule => (isBelow(rule) ? { ...rule, top } : rule));
}

/** Rows that came into the sheet calculate as the others of their tables do. Call it within a step. */
export function fillInsertedRows(editor: WorkbookEditor, ref: SheetRef, top: number, count: number): void {
  for (const table of editor.sheet(ref).tables) {
    const body = bodyOf(table);
    if (top >= body.top && top + count - 1 <= body.bottom) fillNewRows(editor, ref, table, top, count);
  }
}

/** Rows in ascending order. Of a table that loses all of them, an empty one stays. Call it within a step. */
export function deleteTableRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  rows: readonly number[],
): void {
  const table = tableNow(editor, ref, part);
  const { top, bottom, left, right } = bodyOf(table);
  if (rows.length === 0 || rows.some(row => row < top || row > bottom)) {
    throw new UserFacingError(tr('Table rows are deleted from the table’s body.'));
  }
  const isAll = rows.length > bottom - top;
  const list = { left, right, bottom: table.range.bottom };
  deleteCellRows(editor, ref, isAll ? rows.slice(1) : rows, list);
  if (!isAll) return;
  calculatedColumns(editor, table).forEach((calculates, at) => {
    const column = left + at;
    if (!calculates) clearContents(editor, ref, { top, bottom: top, left: column, right: column });
  });
}

/** Call it within a step. */
export function insertTableColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  left: number,
  count: number,
): void {
  const { range } = tableNow(editor, ref, part);
  if (left < range.left || left > range.right) {
    throw new UserFacingError(tr('Table columns are inserted inside the table.'));
  }
  insertCells(editor, ref, { ...range, left, right: left + count - 1 }, 'right');
  const moved = tableNow(editor, ref, part);
  if (moved.range.left > left) writeTableRange(editor, ref, moved, { ...moved.range, left });
}

/** A table that loses all of its columns goes. Call it within a step. */
export function deleteTableColumns(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  left: number,
  count: number,
): void {
  const { range } = tableNow(editor, ref, part);
  const right = left + count - 1;
  if (left < range.left || right > range.right) {
    throw new UserFacingError(tr('Table columns are deleted from the table.'));
  }
  deleteCells(editor, ref, { ...range, left, right }, 'left');
}

/** The header row stays where it is, and the table keeps some of its cells. Call it within a step. */
export function resizeTable(editor: WorkbookEditor, ref: SheetRef, part: string, wanted: Range): void {
  const table = tableNow(editor, ref, part);
  const { range, headerRows, totalsRows } = table;
  const isKept = wanted.left <= range.right && wanted.right >= range.left && wanted.top === range.top;
  if (!isKept || wanted.bottom < wanted.top + headerRows + totalsRows) {
    throw new UserFacingError(
      tr(
        'The table keeps its header row and at least one row below it. Choose cells that begin in the same row.',
      ),
    );
  }
  if (totalsRows > 0 && wanted.bottom !== range.bottom) {
    throw new UserFacingError(tr('Hide the total row before you change how many rows the table has.'));
  }
  refuseGround(editor, editor.sheet(ref), wanted, table);
  unmergeCells(editor, ref, [wanted]);
  writeTableRange(editor, ref, table, wanted);
  const grown = tableNow(editor, ref, part);
  for (let row = range.bottom + 1; row <= wanted.bottom; row++) fillRow(editor, ref, grown, row);
}
