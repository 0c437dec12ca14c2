// Copied and cut cells that are pasted between others, which make room for them.
import type { Paced } from '#core/bytes/paced.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { keepPoints, pointsOn } from '#xlsx/edit/charts/chart-points.ts';
import {
  deleteCells,
  deleteLines,
  insertCells,
  insertLines,
  shiftBlock,
} from '#xlsx/edit/lines/shift-lines.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import { exchangeColumns } from '#xlsx/edit/tables/exchange-columns.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, lastRow, movedBy, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { changedSheet, type SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { CopiedCells } from './copied-cells.ts';
import { pastingCells } from './paste-cells.ts';

/** How the others make room; whole rows and columns always do it by themselves. */
export type MakeRoom = 'right' | 'down';

/**
 * Pastes at the place and gives the area that was written; call it within a step. Cells that were cut from the same
 * rows or columns leave no gap: the order changes, and nothing else.
 */
export function* insertingCopied(
  editor: WorkbookEditor,
  ref: SheetRef,
  { row, column }: Position,
  copied: CopiedCells,
  move: MakeRoom,
): Paced<Range> {
  const { range, cut } = copied;
  const [height, width] = [range.bottom - range.top + 1, range.right - range.left + 1];
  const lines = wholeLines(range);
  const [top, left] = [lines === 'column' ? 1 : row, lines === 'row' ? 1 : column];
  const room = { top, left, bottom: top + height - 1, right: left + width - 1 };
  const byRow = lines ? lines === 'row' : move === 'down';
  const isHere = cut && editor.sheet(ref).id === copied.sheet;
  const inBand = byRow
    ? range.left === left && range.right === room.right
    : range.top === top && range.bottom === room.bottom;
  const [from, to, at] = byRow ? [range.top, range.bottom, top] : [range.left, range.right, left];
  // Between its own cells, or right behind them, a cut area is where it should be already.
  if (isHere && inBand && at >= from && at <= to + 1) return range;
  const isReordered = isHere && inBand && !lines && editor.sheet(ref).protection !== undefined;
  // What reads all of these lines goes on doing so, also where one comes to its beginning or end.
  const coming = isHere && inBand ? { from, to } : undefined;
  if (lines) insertLines(editor, ref, lines, at, byRow ? height : width, coming);
  else if (isReordered) {
    assertOpen(editor, ref, around(range, byRow, at));
    shiftBlock(editor, ref, room, byRow, 1, coming);
  } else insertCells(editor, ref, room, move, coming);
  if (!isHere) return yield* pastingCells(editor, ref, room, copied);
  const moved = inBand && from >= at ? shifted(range, byRow, byRow ? height : width) : range;
  const points = inBand ? pointsOn(editor, editor.sheet(ref)) : [];
  const written = yield* pastingCells(editor, ref, room, {
    ...copied,
    book: bookAsNow(editor, ref),
    range: moved,
    ...(inBand && { passes: byRow ? 'row' : 'column' }),
  });
  if (!inBand) return written;
  const [down, across] = [written.top - moved.top, written.left - moved.left];
  keepPoints(editor, editor.sheet(ref), points, cell =>
    rangeHolds(moved, cell.top, cell.left) ? movedBy(cell, down, across) : cell,
  );
  if (!byRow) exchangeColumns(editor, ref, moved, written);
  const spanAt = (first: number) => ({ from: first, to: first + to - from });
  const went = spanAt(lineOf(written, byRow));
  if (lines) deleteLines(editor, ref, lines, [spanAt(lineOf(moved, byRow))], went);
  else if (isReordered) shiftBlock(editor, ref, moved, byRow, -1, went);
  else deleteCells(editor, ref, moved, byRow ? 'up' : 'left', went);
  return from < at ? shifted(written, byRow, from - to - 1) : written;
}

/** The moved cells, and those that they pass on their way to the line. */
function around({ top, left, bottom, right }: Range, byRow: boolean, to: number): Range {
  return byRow
    ? { top: Math.min(top, to), bottom: Math.max(bottom, to - 1), left, right }
    : { left: Math.min(left, to), right: Math.max(right, to - 1), top, bottom };
}

/** On a protected sheet, cells that may all be written into may also change their order. */
function assertOpen(editor: WorkbookEditor, ref: SheetRef, { top, left, bottom, right }: Range): void {
  for (let row = top; row <= bottom; row++)
    for (let column = left; column <= right; column++)
      assertCellsEditable(
        editor.sheet(ref),
        [cellOrBlank(editor, ref, row, column)],
        editor.openedRanges(ref),
      );
}

/** The workbook within a step, with cells that the rest of the step leaves alone. */
function bookAsNow(editor: WorkbookEditor, ref: SheetRef): Workbook {
  const { book } = editor;
  const now = editor.sheet(ref);
  const kept = changedSheet(now, { cells: now.cells.fork() });
  return { ...book, sheets: book.sheets.map(sheet => (sheet === now ? kept : sheet)) };
}

function wholeLines({ top, left, bottom, right }: Range): 'row' | 'column' | undefined {
  if (left === 1 && right === lastColumn) return 'row';
  return top === 1 && bottom === lastRow ? 'column' : undefined;
}

const lineOf = ({ top, left }: Range, byRow: boolean): number => (byRow ? top : left);

const shifted = (range: Range, byRow: boolean, by: number): Range =>
  byRow ? movedBy(range, by, 0) : movedBy(range, 0, by);
