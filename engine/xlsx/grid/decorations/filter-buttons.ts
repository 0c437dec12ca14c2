// The buttons in the headers of filtered ranges and tables.
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Box, PathCommand, Primitive } from '#types/scene.ts';
import type { Decorator } from '#xlsx/grid/cells/cell-source.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import { splitSheet } from '#xlsx/read/sheet-shell.ts';

type Glyph = 'dropdown' | 'filtered' | 'ascending' | 'descending';
type Polygon = readonly (readonly [number, number])[];

/**
 * Here y grows downwards, so the tip at 10.5 lies below the flat edge at 5.5.
 */
const arrow: Polygon = [
  [3.5, 5.5],
  [11.5, 5.5],
  [11.5, 6.5],
  [7.5, 10.5],
  [3.5, 6.5],
];
/**
 * Kept to the left, to leave room for the funnel or the sorting arrow that shares the button with
 * it.
 */
const smallArrow: Polygon = [
  [1.5, 6.5],
  [6, 6.5],
  [3.75, 9],
];

/** Corners in a button of 15 points. */
const glyphs: Readonly<Record<Glyph, readonly Polygon[]>> = {
  dropdown: [arrow],
  filtered: [
    smallArrow,
    [
      [5.5, 3.5],
      [13.5, 3.5],
      [13.5, 4.5],
      [10, 7],
      [10, 11],
      [8, 11],
      [8, 7],
      [5.5, 4.5],
    ],
  ],
  ascending: [
    smallArrow,
    [
      [10, 6.5],
      [11, 6.5],
      [11, 11.5],
      [10, 11.5],
    ],
    [
      [10.75, 3.5],
      [13, 5.75],
      [13, 6.5],
      [8.5, 6.5],
      [8.5, 5.75],
    ],
  ],
  descending: [
    smallArrow,
    [
      [10, 3.5],
      [11, 3.5],
      [11, 8.5],
      [10, 8.5],
    ],
    [
      [8.5, 8.5],
      [13, 8.5],
      [13, 9],
      [10.75, 11.25],
      [8.5, 9],
    ],
  ],
};

/** Nothing for a sheet without filters. */
export function filterButtons(book: Workbook, sheet: Sheet): Decorator | undefined {
  // The buttons are gathered once, when the decorator is made; drawing a cell is then a single
  // lookup. A changed filter therefore needs a new decorator.
  const buttons = buttonsOn(book, sheet);
  if (buttons.size === 0) return undefined;
  return ({ scale }, row, column, box) => {
    const glyph = buttons.get(`${row},${column}`);
    return glyph ? filterButton(glyph, box, scale) : [];
  };
}

/** The cells with a button, each as its row, a comma and its column. */
export function buttonsOn({ package: source }: Workbook, sheet: Sheet): ReadonlyMap<string, Glyph> {
  // A sheet whose part is not in the package has no markup to split, so this has to come before
  // the part is read.
  if (!source.has(sheet.part)) return new Map();
  const { shell } = splitSheet(source.partPeek(sheet.part));
  const buttons = new Map<string, Glyph>();
  // The sheet's own filter goes first; where a table has a button at the same cell, the table's
  // glyph replaces it.
  addButtons(buttons, child(shell, 'autoFilter'), child(shell, 'sortState'));
  for (const table of sheet.tables) {
    // Buttons stand in the header row, so a table without one gets none.
    if (table.headerRows === 0 || !source.has(table.part)) continue;
    const root = source.xml(table.part);
    const filter = child(root, 'autoFilter');
    // A table that was moved is found by its own range.
    if (filter) addButtons(buttons, filter, child(root, 'sortState'), table.range);
  }
  return buttons;
}

/**
 * Puts a button into the top row of the range for each column that doesn't hide it. Without a
 * given range, the first one in the filter's ref counts.
 */
function addButtons(
  buttons: Map<string, Glyph>,
  filter: XmlNode | undefined,
  outerSort: XmlNode | undefined,
  range = rangesIn(attr(filter, 'ref'))[0],
): void {
  if (!filter || !range) return;
  // The keys are offsets from the left of the range: in a range that starts at column 3, colId 2
  // means column 5. A missing colId counts as 0.
  const columns = new Map(children(filter, 'filterColumn').map(each => [numberAttr(each, 'colId', 0), each]));
  // Unlike the filter columns, sorts are keyed by the sheet's own column numbers. The outer sort
  // state comes second, so it wins where both name the same column.
  const sorts = new Map(
    [child(filter, 'sortState'), outerSort].flatMap(state =>
      // Sorted from left to right, each condition names a row.
      (booleanAttr(state, 'columnSort') ? [] : children(state, 'sortCondition')).flatMap(each => {
        // A condition counts for the leftmost column of its first range; without a range it is
        // dropped.
        const [sorted] = rangesIn(attr(each, 'ref'));
        const glyph: Glyph = booleanAttr(each, 'descending') ? 'descending' : 'ascending';
        return sorted ? [[sorted.left, glyph] as const] : [];
      }),
    ),
  );
  for (let column = range.left; column <= range.right; column++) {
    const filtered = columns.get(column - range.left);
    // The comparison is with false itself, so a showButton that is undefined leaves the button in
    // place.
    if (booleanAttr(filtered, 'hiddenButton') || booleanAttr(filtered, 'showButton') === false) continue;
    // A filter goes before a sort: a column with both shows the funnel, and one with neither the
    // plain arrow.
    buttons.set(`${range.top},${column}`, filtered ? 'filtered' : (sorts.get(column) ?? 'dropdown'));
  }
}

/** Square, at the cell's lower right corner. */
export function filterButton(glyph: Glyph, box: Box, scale: number): Primitive[] {
  // At scale 1, a box of 64 by 20 gives a size of 16, placed at 47, 3 within the box, one unit
  // from the right and lower edges. Low rows and narrow columns shrink the button.
  const size = Math.min(16 * scale, box.height - scale, box.width);
  // Too small to be read: a row of 5 units at scale 1 leaves a size of 4, and nothing is drawn.
  // This also stops sizes below zero.
  if (size <= 4 * scale) return [];
  const [x, y] = [box.x + box.width - size - scale, box.y + box.height - size - scale];
  // Corners are scaled by a sixteenth of the size, so in a button of size 8 the corner 11.5, 5.5
  // lands at 5.75, 2.75.
  const unit = size / 16;
  const shapes = glyphs[glyph].map(
    (corners): Primitive => ({
      kind: 'path',
      x,
      y,
      width: size,
      height: size,
      commands: [
        ...corners.map(([cx, cy], at): PathCommand => [at === 0 ? 'M' : 'L', cx * unit, cy * unit]),
        ['Z'],
      ],
      fill: '#555555',
    }),
  );
  // The plate comes first because the shapes have to lie over it.
  return [
    {
      kind: 'rect',
      x,
      y,
      width: size,
      height: size,
      fill: '#FAFAFA',
      stroke: '#00000040',
      strokeWidth: scale,
    },
    ...shapes,
  ];
}
