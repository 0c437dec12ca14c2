// PivotTables give their cells a look, as tables do: headers, totals and headings are set off.

import { remembered } from '#core/lists/remembered.ts';
import type { LookRule } from '#xlsx/grid/cells/cell-source.ts';
import { type PartPlace, paintedStyle } from '#xlsx/grid/tables/painted-style.ts';
import { type PartStyle, presetParts, type StoredPart } from '#xlsx/grid/tables/table-styles.ts';
import { rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Border, CellStyle } from '#xlsx/model/style.ts';
import type { Theme } from '#xlsx/model/theme.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { cellKey, pivotButtons } from './pivot-buttons.ts';
import styles from './pivot-styles.data.json' with { type: 'json' };

/**
 * The double cast drops the type inferred from the JSON, so the compiler does not check the data
 * against `StoredPart`.
 */
const stored = styles as unknown as Readonly<Record<string, Readonly<Record<string, StoredPart>>>>;

/** The names of the styles that every workbook knows, from light to dark. */
export const pivotStyleNames: readonly string[] = Object.keys(stored).map(name => `PivotStyle${name}`);

/**
 * Looks the name up with its leading "PivotStyle" cut off; a name without that prefix is looked up
 * as it stands. An unknown name gives undefined, which `pivotLooks` takes as a report to leave
 * unpainted.
 */
export const pivotStyle = (
  name: string,
  theme: Pick<Theme, 'colors'>,
): Readonly<Record<string, PartStyle>> | undefined => {
  const parts = stored[name.replace(/^PivotStyle/, '')];
  return parts && presetParts(parts, theme);
};

/** Nothing for a sheet without PivotTables. */
export function pivotLooks(book: Workbook, sheet: Sheet): LookRule | undefined {
  // Styles are resolved here once, so that the rule returned below has only lookups left to do for
  // a cell. A layout with an unknown style stays in the list with `unpainted`, because its cells
  // may still need room for a sign.
  const painters = pivotLayouts(book, sheet).map(layout => {
    const style = pivotStyle(layout.look.name, book.theme);
    return { layout, paint: style ? painterOf(layout, style, book.normalFont.color) : unpainted };
  });
  if (painters.length === 0) return undefined;
  const buttons = pivotButtons(book, sheet);
  return (row, column, style) => {
    // The test is against `whole` and not `area`, since `placesOf` also paints rows above the
    // area's top. Where two layouts hold the same cell, the first one decides.
    const found = painters.find(({ layout }) => rangeHolds(layout.whole, row, column));
    if (!found) return style;
    const painted = found.paint(row, column, style);
    // The indent is added to the painted style, after the cache in `painterOf`, so the looks kept
    // there stay free of it and can serve cells with and without a sign.
    return buttons.get(cellKey(row, column))?.kind === 'sign' ? movedIn(painted) : painted;
  };
}

const unpainted = (_row: number, _column: number, style: CellStyle): CellStyle => style;

/** A sign that opens and closes the item stands before the text. */
const movedIn = remembered(
  (style: CellStyle): CellStyle => ({ ...style, indent: style.indent + 1, horizontal: 'left' }),
);

type Parts = Readonly<Record<string, PartStyle>>;

function painterOf(layout: PivotLayout, parts: Parts, plainColor: string | undefined) {
  const { rows, columns, valueFields } = layout;
  if (rows.fields.length + columns.fields.length + valueFields.length === 0) return emptyPainter(layout);
  // Looks are kept by the identity of the cell's style object and then by the places it lies in.
  // Cells that agree in both get the very same object back, and weak keys let the looks go along
  // with their style.
  const made = new WeakMap<CellStyle, Map<string, CellStyle>>();
  return (row: number, column: number, style: CellStyle): CellStyle => {
    const places = placesOf(layout, row, column);
    // Each place becomes its part's name and four digits for top, bottom, left and right:
    // `wholeTable1010` is the top left corner of a larger table. The digits follow the order in
    // which the sides are written in `placesOf`, so keep that order the same there.
    const key = places.map(({ part, ...sides }) => part + Object.values(sides).map(Number).join('')).join();
    let looks = made.get(style);
    if (!looks) made.set(style, (looks = new Map()));
    let look = looks.get(key);
    if (!look) looks.set(key, (look = paintedStyle(style, parts, places, plainColor)));
    return look;
  };
}

const gray: Border = { line: 'thin', color: '#999999' };

/** A report without fields is a frame that waits for them. */
const emptyPainter =
  ({ area }: PivotLayout) =>
  (row: number, column: number, style: CellStyle): CellStyle => ({
    ...style,
    fill: style.fill ?? { kind: 'solid', color: '#FFFFFF' },
    borders: {
      ...style.borders,
      ...(row === area.top && { top: gray }),
      ...(row === area.bottom && { bottom: gray }),
      ...(column === area.left && { left: gray }),
      ...(column === area.right && { right: gray }),
    },
  });

/**
 * Indexed by depth, beginning at 0; anything deeper than the third level shares the third level's
 * part.
 */
const ordinals = ['first', 'second', 'third'];

/** From the part that lies lowest. */
function placesOf(layout: PivotLayout, row: number, column: number): readonly PartPlace[] {
  const { area, firstRow, firstColumn, rows, columns, look } = layout;
  const { top, left, bottom, right } = area;
  // A part one row high has its top and bottom edge at each cell, but its left and right edge only
  // at the ends of the table. `inColumn` is the same for a part one column wide.
  const inRow = { top: true, bottom: true, left: column === left, right: column === right };
  const inColumn = { top: row === top, bottom: row === bottom, left: true, right: true };
  // Above the area, columns go in threes: label, value, gap. With `pageColumns` at 2, offsets 0
  // and 3 are labels, 1 and 4 are values, and 2, 5 and all from 6 on stay free. The row right
  // above the table is free too.
  if (row < top) {
    const place = column - left;
    const part = place % 3 === 0 ? 'pageFieldLabels' : 'pageFieldValues';
    const isFree = place % 3 === 2 || place >= layout.pageColumns * 3 || row === top - 1;
    return isFree ? [] : [{ part, ...inRow, left: true, right: true }];
  }
  const places: PartPlace[] = [
    {
      part: 'wholeTable',
      top: row === top,
      bottom: row === bottom,
      left: column === left,
      right: column === right,
    },
  ];
  const isHeader = row < firstRow;
  // In header rows the index is negative, which gives undefined; the same holds for `columnLine`
  // left of the first data column. Both are therefore tested before use.
  const rowLine = rows.lines[row - firstRow];
  const columnLine = columns.lines[column - firstColumn];
  const isData = !isHeader && column >= firstColumn;
  // Only every other column gets a part, at offsets 0, 2, 4 and so on. The ones between show what
  // lies below, here the whole table's format.
  if (look.columnStripes && isData && (column - firstColumn) % 2 === 0)
    places.push({ part: 'firstColumnStripe', ...inColumn });
  if (look.rowStripes && !isHeader && (row - firstRow) % 2 === 0)
    places.push({ part: 'firstRowStripe', ...inRow });
  if (look.rowHeaders && column < firstColumn && !isHeader) places.push({ part: 'firstColumn', ...inColumn });
  if (isHeader && look.columnHeaders) {
    places.push({
      part: 'headerRow',
      top: row === top,
      bottom: row === firstRow - 1,
      left: column === left,
      right: column === right,
    });
  }
  // Any type other than these three counts as a subtotal.
  const isTotal = (type: string) => type !== 'data' && type !== 'grand' && type !== 'blank';
  if (columnLine && column >= firstColumn && isTotal(columnLine.type)) {
    // A path of one item gives `firstSubtotalColumn`, two give `secondSubtotalColumn`, three or
    // more the third. It is pushed before the row parts, so where a subtotal row crosses the
    // column, the row's format lies on top.
    places.push({ part: `${ordinals[Math.min(columnLine.path.length - 1, 2)]}SubtotalColumn`, ...inColumn });
  }
  // Header cells leave only now, because a subtotal column reaches up through the header as well.
  if (isHeader || !rowLine) return places;
  const level = ordinals[Math.min(rowLine.path.length - 1, 2)];
  if (isTotal(rowLine.type)) places.push({ part: `${level}SubtotalRow`, ...inRow });
  // A data line with a shorter path than there are row fields has further levels beneath it. With
  // two row fields, a path of one item is a heading and gets `firstRowSubheading`; a path of two
  // is an ordinary line.
  const isHeading = rowLine.type === 'data' && rowLine.path.length < rows.fields.length;
  if (isHeading && look.rowHeaders) places.push({ part: `${level}RowSubheading`, ...inRow });
  if (rowLine.type === 'grand') places.push({ part: 'totalRow', ...inRow });
  return places;
}
