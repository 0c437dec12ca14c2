// Texts that run over empty cells beside them are printed whole: what is used of a sheet reaches as far as they do.
import type { TextMeasurer } from '#types/text-measurer.ts';
import { pointsPerPixel } from '#types/units.ts';
import { CellSource } from '#xlsx/grid/cells/cell-source.ts';
import type { GridLook } from '#xlsx/grid/cells/grid-look.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { cellText } from '#xlsx/grid/text/cell-text.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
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
  let reach = right;
  for (const [row, { column, value }] of lastTexts(sheet, bottom, right)) {
    if (cells.merged(row, column) || rows.size(row) === 0) continue;
    const cell = cells.at(row, column)!;
    const style = cells.style(row, column, cell);
    const x = columns.start(column);
    if (x + value.length * style.font.size * widestLetter <= columns.start(reach + 1)) continue;
    const box = { x, y: 0, width: columns.size(column), height: rows.size(row) };
    reach = Math.max(reach, cellText(look, cell, style, box, false)?.to ?? 0);
  }
  return reach;
}

interface LastText {
  readonly column: number;
  readonly value: string;
}

/** By their rows: those behind which nothing stands. */
function lastTexts({ cells }: Sheet, bottom: number, right: number): ReadonlyMap<number, LastText> {
  const last = new Map<number, { readonly column: number; readonly value: CellValue }>();
  const look = (top: number, end: number) =>
    cells.forEachValue({ top, bottom: end, left: 1, right }, (row, column, value) => {
      if (value !== null && column > (last.get(row)?.column ?? 0)) last.set(row, { column, value });
    });
  look(1, Math.min(bottom, mostAtTop));
  if (bottom > mostAtTop) look(Math.max(mostAtTop + 1, bottom - mostAtEnd), bottom);
  return new Map(
    [...last].flatMap(([row, { column, value }]) =>
      typeof value === 'string' ? [[row, { column, value }] as const] : [],
    ),
  );
}
