// On a protected sheet, Tab leads from one cell that may be changed to the next, whether something is stored there or not.
import type { Ground } from '#pages/sheet/selection/moves.ts';
import { canEditCell, type OpenedRanges } from '#xlsx/edit/protection/may-edit.ts';
import { lastColumn, lastRow, type Position } from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { LineMap } from '#xlsx/model/line-map.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Forms are small; where so many locked cells lie between, Tab leads to the neighbor. */
const mostPassed = 100_000;

/**
 * The next open cell row by row, behind the last one the first again; nothing where none is near, or nothing is protected.
 * Of merged cells only the first one counts.
 */
export function nextOpenCell(
  { sheet, geometry, merges }: Ground,
  { row, column }: Position,
  sign: 1 | -1,
  opened?: OpenedRanges,
): Position | undefined {
  if (!sheet.protection) return undefined;
  const isOpen = (at: Position) => {
    const merge = merges.at(at.row, at.column);
    return (
      !(merge && (merge.top !== at.row || merge.left !== at.column)) &&
      geometry.rows.size(at.row) > 0 &&
      geometry.columns.size(at.column) > 0 &&
      canEditCell(sheet, sheet.cells.at(at.row, at.column) ?? blankCell(sheet, at.row, at.column), opened)
    );
  };
  const ends = differingEnds(sheet);
  const isEndOpen = !sheet.cells.tables.formats.style(sheet.columnStyles.get(lastColumn) ?? 0).protection
    .locked;
  const widthOf = (at: number) => (isEndOpen || sheet.rowStyles.has(at) ? lastColumn : ends.column);
  // Below all rows that differ from each other, one stands for the others.
  const bottom = Math.min(Math.max(ends.row, row) + 1, lastRow);
  let place: Position = { row, column };
  for (let passed = 0; passed < mostPassed; passed++) {
    const next = place.column + sign;
    const isInRow = next >= 1 && next <= Math.max(widthOf(place.row), place.row === row ? column : 0);
    if (isInRow) place = { ...place, column: next };
    else {
      const line = place.row + sign;
      const at = line < 1 ? bottom : line > bottom ? 1 : line;
      place = { row: at, column: sign > 0 ? 1 : widthOf(at) };
    }
    if (isOpen(place)) return place;
  }
  return undefined;
}

/** The last row and column behind which all are alike. */
function differingEnds(sheet: Sheet): Position {
  const { cells, protection, rowStyles, columnStyles } = sheet;
  const stored = cells.bounds();
  const ranges = protection?.ranges.flatMap(each => each.ranges) ?? [];
  const last = (lines: LineMap<number>, end: number) => {
    const run = lines.runs().at(-1);
    return run ? (run.to === end ? run.from : run.to) + 1 : 1;
  };
  return {
    row: Math.max(stored?.bottom ?? 1, last(rowStyles, lastRow), ...ranges.map(each => each.bottom)),
    column: Math.max(stored?.right ?? 1, last(columnStyles, lastColumn), ...ranges.map(each => each.right)),
  };
}
