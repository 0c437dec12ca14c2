// Tables with room between their cells: each cell is a box of its own, and the table has a border around them all.
import { resolveTableCellBorder } from '#docx/layout/borders/border-conflicts.ts';
import { type BorderEdge, borderExtent, tableBorderLines } from '#docx/layout/borders/border-strokes.ts';
import type { Margins, WordTable, WordTableCell, WordTableRow } from '#docx/model/table.ts';
import type { Primitive } from '#types/scene.ts';
import type { CellBox, TableBox } from './table-box.ts';

/**
 * A row's own spacing goes before the table's, and a 0 there turns it off for that row.
 */
export const cellSpacingOf = (table: WordTable, row: WordTableRow): number =>
  row.exceptions?.cellSpacing ?? table.cellSpacing ?? 0;

/**
 * True for the sides of a cell that lie on the table's own edge.
 */
type Sides = Readonly<Record<BorderEdge, boolean>>;

/** Half of the room between two boxes, and all of it at the table's own edges. */
const insetsOf = (spacing: number, { top, right, bottom, left }: Sides): Margins => ({
  top: spacing * (top ? 2 : 1),
  right: spacing * (right ? 2 : 1),
  bottom: spacing * (bottom ? 2 : 1),
  left: spacing * (left ? 2 : 1),
});

/**
 * The columns of a table with room between its cells: their widths are those of the boxes, and the room comes on top.
 * Tables whose rows aren't all alike keep the columns that they have.
 */
export function spacedTableColumns(table: WordTable, columns: readonly number[]): readonly number[] {
  const { rows, fixedLayout } = table;
  // The first row sets the spacing that all the others must match; a table without rows has none.
  const spacing = rows[0] ? cellSpacingOf(table, rows[0]) : 0;
  const isPlain = (row: WordTableRow) =>
    cellSpacingOf(table, row) === spacing &&
    !row.gridBefore &&
    !row.gridAfter &&
    row.cells.length === columns.length &&
    row.cells.every(cell => cell.span === 1 && cell.widthType === 'dxa' && cell.width > 0);
  // A single column would be first and last at once, while the sum below adds the outer room once
  // per column, so at least two are needed.
  if (fixedLayout || columns.length < 2 || !(spacing > 0) || !rows.every(isPlain)) return columns;
  const wanted = columns.map((_, at) => Math.max(...rows.map(row => row.cells[at]!.width)));
  const sum = (widths: readonly number[]) => widths.reduce((total, width) => total + width, 0);
  // The table keeps its total width, and the gaps are taken out of it. Two columns of 100 with
  // spacing 2 have three gaps of 4, which leaves 188 for the boxes.
  const room = sum(columns) - 2 * spacing * (columns.length + 1);
  if (room <= 0) return columns;
  const isOuter = (at: number) => at === 0 || at === columns.length - 1;
  // The boxes share the room in proportion to their widest cells, then get their gaps back. With
  // 60 and 34 wanted out of 188, they become 120 and 68, and 6 more each makes 126 and 74, again
  // 200 together.
  return wanted.map((width, at) => (room * width) / sum(wanted) + 2 * spacing + (isOuter(at) ? spacing : 0));
}

const edges = ['top', 'right', 'bottom', 'left'] as const;

/**
 * Repeated calls with one table object return the same copy, so the table must not change after
 * the first call.
 */
const spaced = new WeakMap<WordTable, WordTable>();

/** The table with cell margins that make room for the gaps and for each cell's own borders. */
export function withSpacedMargins(table: WordTable): WordTable {
  if (!table.rows.some(row => cellSpacingOf(table, row) > 0)) return table;
  let found = spaced.get(table);
  if (!found) {
    const last = table.rows.length - 1;
    const rows = table.rows.map((row, index) => spacedRow(table, row, index === 0, index === last));
    spaced.set(table, (found = { ...table, rows }));
  }
  return found;
}

function spacedRow(table: WordTable, row: WordTableRow, top: boolean, bottom: boolean): WordTableRow {
  const spacing = cellSpacingOf(table, row);
  // Rows without spacing keep their margins even when other rows of the table have some.
  if (!(spacing > 0)) return row;
  const cells = row.cells.map((cell, at): WordTableCell => {
    const sides = { top, bottom, left: at === 0, right: at === row.cells.length - 1 };
    const insets = insetsOf(spacing, sides);
    // On the table's edge the outer border needs room too. With margin 5, spacing 1, a cell border
    // of 0.5 and a table border of 1.5, an outer side grows to 5 + 2 + 0.5 + 1.5 = 9, and an inner
    // one to 5 + 1 + 0.5 = 6.5.
    const grown = (edge: BorderEdge) => {
      const outer = sides[edge] ? borderExtent(table.borders[edge]) : 0;
      return (
        cell.margins[edge] +
        insets[edge] +
        borderExtent(resolveTableCellBorder(table, cell, edge, false)) +
        outer
      );
    };
    const margins = {
      top: grown('top'),
      right: grown('right'),
      bottom: grown('bottom'),
      left: grown('left'),
    };
    return { ...cell, margins };
  });
  return { ...row, cells };
}

/**
 * Coordinates count from the row's top left corner, and `height` is the height to paint, which the
 * caller chooses.
 */
export function paintSpacedRow({ table, rows, width }: TableBox, index: number, height: number): Primitive[] {
  const { row, cells } = rows[index]!;
  const { source, spacingFill, spacingFillPattern } = row;
  const painted: Primitive[] = [];
  // The fill of the spacing covers the whole row, so it must come before the cells' boxes.
  if (spacingFill || spacingFillPattern) {
    const paint = {
      ...(spacingFill && { fill: spacingFill }),
      ...(spacingFillPattern && { pattern: spacingFillPattern }),
    };
    painted.push({ kind: 'rect', x: 0, y: 0, width, height, source, printAfterRules: true, ...paint });
  }
  const [top, bottom] = [index === 0, index === rows.length - 1];
  const spacing = cellSpacingOf(table, row);
  for (const [at, cell] of cells.entries()) {
    // These must be the same insets that `spacedRow` added to the margins; otherwise the text no
    // longer fits the box drawn around it.
    const insets = insetsOf(spacing, { top, bottom, left: at === 0, right: at === cells.length - 1 });
    painted.push(...paintCell(table, cell, height, insets));
  }
  for (const edge of edges) {
    // The table's top and bottom borders belong to its first and last row, while each row draws
    // its own stretch of the left and right ones.
    if ((edge === 'top' && !top) || (edge === 'bottom' && !bottom)) continue;
    painted.push(
      ...tableBorderLines(table.borders[edge], { ...edgeOf(edge, 0, 0, width, height), source }, edge),
    );
  }
  return painted;
}

function paintCell(
  table: WordTable,
  { cell, x, width }: CellBox,
  height: number,
  insets: Margins,
): Primitive[] {
  const { fill, fillPattern, source } = cell;
  const [left, top] = [x + insets.left, insets.top];
  // Insets wider than the cell collapse the box instead of turning it inside out: a cell at 0 that
  // is 5 wide, with 4 on both sides, has left and right at 4.
  const right = Math.max(left, x + width - insets.right);
  const bottom = Math.max(top, height - insets.bottom);
  const painted: Primitive[] = [];
  if (fill || fillPattern) {
    const paint = { ...(fill && { fill }), ...(fillPattern && { pattern: fillPattern }) };
    painted.push({
      kind: 'rect',
      x: left,
      y: top,
      width: right - left,
      height: bottom - top,
      source,
      ...paint,
    });
  }
  // Borders follow the fill, so that it doesn't cover them.
  for (const edge of edges) {
    const border = resolveTableCellBorder(table, cell, edge, false);
    painted.push(...tableBorderLines(border, { ...edgeOf(edge, left, top, right, bottom), source }, edge));
  }
  return painted;
}

function edgeOf(edge: BorderEdge, left: number, top: number, right: number, bottom: number) {
  if (edge === 'top') return { x1: left, y1: top, x2: right, y2: top };
  if (edge === 'bottom') return { x1: left, y1: bottom, x2: right, y2: bottom };
  const x = edge === 'left' ? left : right;
  return { x1: x, y1: top, x2: x, y2: bottom };
}
