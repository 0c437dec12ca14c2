// What whole rows and columns bring along besides their cells: their size and look, and what is hidden or grouped.
import { type CopiedCells, fromSheet, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import type { LineMove, Placement } from '#xlsx/edit/clipboard/placement.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { LineMap } from '#xlsx/model/line-map.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { hasFilteredRows } from '#xlsx/model/shown-ranges.ts';

/** Rows that a filter hid are seen where they come to. */
export function pasteLines(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  const { top, left, bottom, right } = copied.range;
  const source = sourceSheet(copied);
  const isWide = left === 1 && right === lastColumn;
  // Columns copied as such count as whole even when their range ends above the last row, provided
  // that it begins in row 1.
  const isHigh = top === 1 && (bottom === lastRow || copied.ofColumns === true);
  const { rows, columns } = fromSheet(copied, placement);
  if (isHigh) {
    const sheet = editor.sheet(ref);
    editor.changeSheet(ref, {
      columnWidths: taken(source.columnWidths, sheet.columnWidths, columns),
      columnStyles: taken(source.columnStyles, sheet.columnStyles, columns),
      hiddenColumns: taken(source.hiddenColumns, sheet.hiddenColumns, columns),
      columnOutline: taken(source.columnOutline, sheet.columnOutline, columns),
      collapsedColumns: taken(source.collapsedColumns, sheet.collapsedColumns, columns),
    });
  }
  if (isWide) {
    const sheet = editor.sheet(ref);
    // An empty map still goes through taken, so the target rows lose their own hidden marks and
    // get none, while heights, styles and groups come along as usual.
    const hidden = hasFilteredRows(source, top) ? (LineMap.empty as LineMap<true>) : source.hiddenRows;
    editor.changeSheet(ref, {
      rowHeights: taken(source.rowHeights, sheet.rowHeights, rows),
      customHeights: taken(source.customHeights, sheet.customHeights, rows),
      rowStyles: taken(source.rowStyles, sheet.rowStyles, rows),
      hiddenRows: taken(hidden, sheet.hiddenRows, rows),
      rowOutline: taken(source.rowOutline, sheet.rowOutline, rows),
      collapsedRows: taken(source.collapsedRows, sheet.collapsedRows, rows),
    });
  }
  // These hold for a sheet as a whole, so they come only with a copy of all its rows and columns.
  if (isHigh && isWide) {
    const { defaultRowHeight, defaultHeightIsChosen, rowsHiddenByDefault } = source;
    editor.changeSheet(ref, { defaultRowHeight, defaultHeightIsChosen, rowsHiddenByDefault });
  }
}

/** The lines that the moves reach have what the copied ones had, or nothing. */
function taken<T>(from: LineMap<T>, to: LineMap<T>, moves: readonly LineMove[]): LineMap<T> {
  // Each target line is first set to nothing, so that a copied line without a value doesn't leave
  // the old one standing.
  const left = moves.map(({ to: at, count }) => ({ from: at, to: at + count - 1, value: undefined }));
  // Runs are shifted from the first copied line to the first target line. With columns B to D
  // pasted at E, first is 2 and at is 5: a run on column 2 lands on 2 - 2 + 5 = 5.
  const brought = moves.flatMap(({ from: first, to: at, count }) =>
    Array.from(from.runsIn(first, first + count - 1), run => ({
      from: run.from - first + at,
      to: run.to - first + at,
      value: run.value,
    })),
  );
  // The order matters: clearing last would wipe out what was just brought.
  return to.patch(left).patch(brought);
}
