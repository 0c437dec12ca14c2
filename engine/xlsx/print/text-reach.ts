// Texts that run over empty cells beside them are printed whole: what is used of a sheet reaches as far as they do.
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import { CellSource } from '#xlsx/grid/cells/cell-source.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { cellText } from '#xlsx/grid/text/cell-text.ts';
import type { Range } from '#xlsx/model/address.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Titles stand at the top of a long list, and remarks below it. */
const [mostAtTop, mostAtEnd] = [20_000, 2000];
/** No letter is wider than this share of its font's size. */
const widestLetter = 1.2;

/** The last column that a text of the used range covers. `geometry` is in points. */
export function textReach(
  book: Workbook,
  sheet: Sheet,
  { bottom, right }: Range,
  geometry: SheetGeometry,
  measure: TextMeasurer,
): number {
  const cells = new CellSource(book, sheet);
  const look: GridLook = {
    book,
    sheet,
    cells,
    geometry,
    scale: pointsPerPixel,
    hairline: pointsPerPixel,
    measure,
    text: { date1904: book.date1904 },
    gridlines: false,
    wholeUnits: false,
  };
  const { rows, columns } = geometry;
  const end = columns.start(right + 1);
  let reach = right;
  for (let row = 1; row <= bottom; row++) {
    if (row === mostAtTop) row = Math.max(row, bottom - mostAtEnd);
    const cell = lastCell(cells, row, right);
    if (!cell || typeof cell.value !== 'string' || cells.merged(row, cell.column)) continue;
    const style = cells.style(row, cell.column, cell);
    const x = columns.start(cell.column);
    if (x + cell.value.length * style.font.size * widestLetter <= end || rows.size(row) === 0) continue;
    const box = { x, y: 0, width: columns.size(cell.column), height: rows.size(row) };
    reach = Math.max(reach, cellText(look, cell, style, box, false)?.to ?? 0);
  }
  return reach;
}

/** The last one of the row that holds something. */
function lastCell(cells: CellSource, row: number, right: number): Cell | undefined {
  for (let column = right; column >= 1; column--) {
    const cell = cells.at(row, column);
    if (cell && !isBlank(cell)) return cell;
  }
  return undefined;
}
