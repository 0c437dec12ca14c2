// Inserting and deleting rows, columns and cells.

import { tr } from '#types/tr.ts';
import { clearContents } from '#xlsx/edit/cells/enter.ts';
import { refiltering } from '#xlsx/edit/data/filters/filter-commands.ts';
import { assertAllowed, assertCellsEditable, assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type LinePart, LinesApart } from '#xlsx/formula/rewrite/lines-apart.ts';
import type { Shift } from '#xlsx/formula/rewrite/shift-range.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { moveHiddenRows } from './hidden-rows.ts';
import type { LineSpan } from './line-span.ts';
import { shiftSheet } from './shift-sheet.ts';

type Axis = 'row' | 'column';

/** New lines before line `at`, with the format of the one before them. `coming` are those that move there, if any. */
export function insertLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: Axis,
  at: number,
  count: number,
  coming?: LineSpan,
): void {
  assertAllowed(editor.sheet(ref), axis === 'row' ? 'insertRows' : 'insertColumns');
  editor.transact(axis === 'row' ? tr('Insert Rows') : tr('Insert Columns'), () => {
    shiftSheet(editor, ref, { axis, at, count, ...(coming && { coming }) });
  });
}

/** A new row before each of the given ones, which are in ascending order; those may name a row several times. */
export function insertRowsApart(editor: WorkbookEditor, ref: SheetRef, rows: readonly number[]): void {
  if (rows.length === 0) return;
  assertAllowed(editor.sheet(ref), 'insertRows');
  editor.transact(tr('Insert Rows'), () => {
    shiftSheet(editor, ref, shiftApart('row', 1, [...runsOf(rows)]));
  });
}

function* runsOf(rows: readonly number[]): Generator<LinePart> {
  for (let from = 0, to = 0; from < rows.length; from = to) {
    while (rows[to] === rows[from]) to++;
    yield { at: rows[from], count: to - from };
  }
}

function shiftApart(axis: Axis, sign: 1 | -1, parts: readonly LinePart[]): Shift {
  const apart = new LinesApart(parts);
  const shift = { axis, at: parts[0].at, count: sign * apart.count };
  return parts.length > 1 ? { ...shift, apart } : shift;
}

/**
 * Spans in ascending order that don't meet; formulas that named only deleted cells show #REF!. `went` is where the lines
 * stand now, if they only changed their place.
 */
export function deleteLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  axis: Axis,
  spans: readonly LineSpan[],
  went?: LineSpan,
): void {
  const sheet = editor.sheet(ref);
  assertAllowed(sheet, axis === 'row' ? 'deleteRows' : 'deleteColumns');
  if (sheet.protection) for (const span of spans) assertLinesEditable(editor, sheet, axis, span);
  const run = () => {
    const gone = spans
      .map(span => (axis === 'row' ? keepingTableRows(editor, ref, span) : span))
      .filter(({ from, to }) => from <= to)
      .map(({ from, to }) => ({ at: from, count: to - from + 1 }));
    if (gone.length > 0) shiftSheet(editor, ref, { ...shiftApart(axis, -1, gone), ...(went && { went }) });
  };
  if (axis === 'row') editor.transact(tr('Delete Rows'), run);
  else editor.transact(tr('Delete Columns'), () => refiltering(editor, ref, run));
}

function assertLinesEditable(editor: WorkbookEditor, sheet: Sheet, axis: Axis, { from, to }: LineSpan): void {
  const cells: Cell[] = [];
  const range =
    axis === 'row'
      ? { top: from, bottom: to, left: 1, right: lastColumn }
      : { top: 1, bottom: lastRow, left: from, right: to };
  sheet.cells.forEachIn(range, cell => cells.push(cell));
  assertCellsEditable(sheet, cells, editor.openedRanges(sheet));
}

/**
 * A table keeps one row, emptied, when all of its rows are deleted but not the table itself. Tables that reach beyond
 * the columns aren't meant.
 */
function keepingTableRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  { from, to }: LineSpan,
  { left, right } = { left: 1, right: lastColumn },
): LineSpan {
  const emptied = editor.sheet(ref).tables.some(({ range, headerRows, totalsRows }) => {
    const [top, bottom] = [range.top + headerRows, range.bottom - totalsRows];
    const isMeant = range.left >= left && range.right <= right;
    return isMeant && from === top && to >= bottom && (headerRows > 0 || to < range.bottom);
  });
  if (!emptied) return { from, to };
  clearContents(editor, ref, { top: from, bottom: from, left, right });
  return { from: from + 1, to };
}

/**
 * Blank cells in the place of the range; what stood there moves right or down. `coming` are the lines that move there, if
 * any.
 */
export function insertCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  move: 'right' | 'down',
  coming?: LineSpan,
): void {
  assertUnprotected(editor.sheet(ref));
  editor.transact(tr('Insert Cells'), () => shiftBlock(editor, ref, range, move === 'down', 1, coming));
}

/** Deletes the range; what stands right of it or below it takes its place. `went` as for lines. */
export function deleteCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  move: 'left' | 'up',
  went?: LineSpan,
): void {
  assertUnprotected(editor.sheet(ref));
  const moved = went && { went };
  editor.transact(tr('Delete Cells'), () => {
    if (move === 'left')
      refiltering(editor, ref, () => shiftSheet(editor, ref, { ...blockShift(range, false, -1), ...moved }));
    else {
      const { from, to } = keepingTableRows(editor, ref, { from: range.top, to: range.bottom }, range);
      if (from <= to) shiftSheet(editor, ref, { ...blockShift({ ...range, top: from }, true, -1), ...moved });
    }
  });
}

/**
 * Deletes the cells of some rows of a list, given in ascending order; what stands below them moves up. The rows that a
 * filter leaves out stay out.
 */
export function deleteCellRows(
  editor: WorkbookEditor,
  ref: SheetRef,
  rows: readonly number[],
  { left, right, bottom }: Pick<Range, 'left' | 'right' | 'bottom'>,
): void {
  const before = editor.sheet(ref);
  assertUnprotected(before);
  if (rows.length === 0) return;
  const band = { start: left, end: right };
  const shift = shiftApart(
    'row',
    -1,
    rows.map(row => ({ at: row, count: 1 })),
  );
  const gone = new Set(rows);
  const kept: number[] = [];
  for (let row = rows[0]; row <= bottom; row++) if (!gone.has(row)) kept.push(row);
  editor.transact(tr('Delete Cells'), () => {
    shiftSheet(editor, ref, { ...shift, band });
    moveHiddenRows(editor, ref, before, { top: rows[0], bottom }, row => kept[row - rows[0]]);
  });
}

/**
 * Makes room for cells that come from the same columns or rows, or closes the gap that they left, whatever protects the
 * sheet: call it within a step that asked for all cells that change their place.
 */
export function shiftBlock(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  byRow: boolean,
  sign: 1 | -1,
  other?: LineSpan,
): void {
  const place = other && (sign > 0 ? { coming: other } : { went: other });
  shiftSheet(editor, ref, { ...blockShift(range, byRow, sign), ...place });
}

function blockShift({ top, left, bottom, right }: Range, byRow: boolean, sign: 1 | -1) {
  return byRow
    ? { axis: 'row' as const, at: top, count: sign * (bottom - top + 1), band: { start: left, end: right } }
    : {
        axis: 'column' as const,
        at: left,
        count: sign * (right - left + 1),
        band: { start: top, end: bottom },
      };
}
