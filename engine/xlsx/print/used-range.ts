// What of a sheet is printed when nobody chose an area: from its first cell to the last one that shows something.

import type { Box } from '#types/scene.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { sparklineGroups } from '#xlsx/grid/sparklines/sparkline-group.ts';
import type { Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** `objects` and `geometry` are in one unit. Nothing for a sheet that shows nothing. */
export function usedRange(
  book: Workbook,
  sheet: Sheet,
  objects: readonly Box[],
  { rows, columns }: SheetGeometry,
): Range | undefined {
  let [bottom, right] = [0, 0];
  const reach = (row: number, column: number) => {
    bottom = Math.max(bottom, row);
    right = Math.max(right, column);
  };
  const used = sheet.cells.usedBounds();
  reach(used.rows, used.columns);
  const stored = sheet.cells.bounds();
  if (stored && (stored.bottom > bottom || stored.right > right)) {
    sheet.cells.forEach(cell => {
      if ((cell.row > bottom || cell.column > right) && isBlank(cell) && isSeen(cell.style)) {
        reach(cell.row, cell.column);
      }
    });
  }
  for (const merge of sheet.merges) reach(merge.bottom, merge.right);
  for (const { sparklines } of sparklineGroups(book, sheet))
    for (const { row, column } of sparklines) reach(row, column);
  for (const box of objects) {
    reach(rows.at(box.y + box.height - 0.01), columns.at(box.x + box.width - 0.01));
  }
  return bottom > 0 && right > 0 ? { top: 1, left: 1, bottom, right } : undefined;
}

/** An empty cell shows its fill and its lines. */
const isSeen = ({ fill, borders }: CellStyle) =>
  fill !== undefined ||
  borders.left !== undefined ||
  borders.right !== undefined ||
  borders.top !== undefined ||
  borders.bottom !== undefined;
