// The zoom at which an area just fills the window.
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { SheetGeometry } from './sheet-geometry.ts';

/** In pixels; the headings are those at 100 %, since they grow with the cells. */
export interface ZoomedWindow {
  readonly width: number;
  readonly height: number;
  readonly headingWidth: number;
  readonly headingHeight: number;
}

const [least, most] = [0.1, 4];

/** 1 is 100 %. Whole rows and columns fit as far as they are used; nothing where there is nothing to fit. */
export function zoomToSelection(
  { cells }: Sheet,
  { top, left, bottom, right }: Range,
  { rows, columns }: SheetGeometry,
  window: ZoomedWindow,
): number | undefined {
  const used = cells.usedBounds();
  const isWholeColumns = top === 1 && bottom === lastRow;
  const isWholeRows = left === 1 && right === lastColumn;
  const lastUsedRow = isWholeColumns ? Math.max(used.rows, 1) : bottom;
  const lastUsedColumn = isWholeRows ? Math.max(used.columns, 1) : right;
  const width = columns.start(lastUsedColumn + 1) - columns.start(left);
  const height = rows.start(lastUsedRow + 1) - rows.start(top);
  if (width <= 0 || height <= 0 || window.width <= 0 || window.height <= 0) return undefined;
  const fitted = Math.min(
    window.width / (width + Math.max(window.headingWidth, 0)),
    window.height / (height + Math.max(window.headingHeight, 0)),
  );
  return Math.min(Math.max(Math.round(fitted * 100) / 100, least), most);
}
