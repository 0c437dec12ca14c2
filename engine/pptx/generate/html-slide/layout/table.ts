// Tables: columns as wide as what they hold, and cells in rows.
import { type ComputedStyle, computeStyle } from '#pptx/generate/css/computed-style.ts';
import { childElements, type HtmlElement } from '#pptx/generate/css/html-tree.ts';
import type { Box } from './box.ts';
import type { Content, Item, SlideLayout } from './slide-layout.ts';

/** A cell where it stands among the columns and rows, with how many of them it takes. */
export interface TableCell extends Item {
  readonly element: HtmlElement;
  readonly row: number;
  readonly column: number;
  readonly rows: number;
  readonly columns: number;
}

export interface TableGrid {
  readonly cells: readonly TableCell[];
  readonly rows: number;
  readonly columns: number;
}

/** The cells of a table, with their looks. */
export function tableGrid(
  table: HtmlElement,
  style: ComputedStyle,
  layout: Pick<SlideLayout, 'rules'>,
): TableGrid {
  const cells: TableCell[] = [];
  // Places already covered, by row and column, including those that a cell reaches into in rows
  // still to come.
  const taken = new Set<string>();
  let rows = 0;
  const addRow = (row: HtmlElement, own: ComputedStyle) => {
    const elements = childElements(row).filter(({ tagName }) => tagName === 'td' || tagName === 'th');
    // A row without cells isn't counted, so it takes no height and no row number.
    if (elements.length === 0) return;
    let column = 0;
    for (const element of elements) {
      // Steps past cells that reach down from above: if the first cell of row 0 has a `rowspan` of
      // 2, the first cell of row 1 lands in column 1.
      while (taken.has(`${rows} ${column}`)) column++;
      const [across, down] = [spanOf(element, 'colspan'), spanOf(element, 'rowspan')];
      for (let at = 0; at < across * down; at++)
        taken.add(`${rows + Math.floor(at / across)} ${column + (at % across)}`);
      const look = withRowFill(computeStyle(element, own, layout.rules), own);
      cells.push({ element, style: look, row: rows, column, rows: down, columns: across });
      column += across;
    }
    rows++;
  };
  const collect = (element: HtmlElement, around: ComputedStyle) => {
    // Rows may stand in the table itself or in its sections. Styles are computed level by level,
    // so that a cell inherits from its row, and the row from its section.
    for (const child of childElements(element)) {
      const own = computeStyle(child, around, layout.rules);
      if (/^(?:thead|tbody|tfoot)$/.test(child.tagName)) collect(child, own);
      if (child.tagName === 'tr') addRow(child, own);
    }
  };
  collect(table, style);
  // A cell can't reach below the last row, and how many rows there are is known only now.
  const within = cells.map(cell => ({ ...cell, rows: Math.min(cell.rows, rows - cell.row) }));
  return { cells: within, rows, columns: Math.max(0, ...within.map(cell => cell.column + cell.columns)) };
}

const mostSpanned = 100;
/**
 * Missing, unreadable or zero spans count as 1. The upper limit bounds how many places a single
 * cell can mark as taken.
 */
const spanOf = ({ attrs }: HtmlElement, name: 'colspan' | 'rowspan') =>
  Math.min(mostSpanned, Math.max(1, Number.parseInt(attrs[name] ?? '1', 10) || 1));

/** A row's color shows in cells without one. */
function withRowFill(cell: ComputedStyle, { css }: ComputedStyle): ComputedStyle {
  const fill = css['background-color'] ?? css.background;
  const hasOwn = cell.css['background-color'] !== undefined || cell.css.background !== undefined;
  return fill === undefined || hasOwn ? cell : { ...cell, css: { ...cell.css, background: fill } };
}

const sum = (sizes: readonly number[]) => sizes.reduce((whole, each) => whole + each, 0);

interface Spanning {
  /** The first column or row, and how many there are. */
  readonly at: number;
  readonly count: number;
  readonly size: number;
}

/** How large each column or row has to be; what a cell over several lacks, they get in equal parts. */
function sizesFor(count: number, least: number, cells: readonly Spanning[]): number[] {
  const sizes = new Array<number>(count).fill(least);
  // Cells over fewer tracks go first, so that wider ones add only what is still lacking. Columns
  // of 40 and 60 under a cell of 130 lack 30, get 15 each and end at 55 and 75.
  for (const cell of cells.toSorted((one, other) => one.count - other.count)) {
    const end = cell.at + cell.count;
    const missing = cell.size - sum(sizes.slice(cell.at, end));
    for (let at = cell.at; missing > 0 && at < end; at++) sizes[at]! += missing / cell.count;
  }
  return sizes;
}

export function layOutTable(
  layout: SlideLayout,
  table: HtmlElement,
  style: ComputedStyle,
  inner: { readonly width: number; readonly height?: number | undefined },
): Content {
  const { cells, rows, columns } = tableGrid(table, style, layout);
  // Each column wants at least 1, so the sum that the widths are divided by isn't 0 in a table
  // with cells.
  const wanted = sizesFor(
    columns,
    1,
    cells.map(cell => ({ at: cell.column, count: cell.columns, size: layout.outerWidth(cell) })),
  );
  // Columns share the whole width in proportion: wants of 100 and 300 in a width of 200 become 50
  // and 150.
  const widths = wanted.map(width => (width / sum(wanted)) * inner.width);
  const widthOf = ({ column, columns: count }: TableCell) => sum(widths.slice(column, column + count));
  const natural = sizesFor(
    rows,
    0,
    cells.map(cell => {
      // Heights depend on where the text breaks, so the column widths have to be final before any
      // cell is tried.
      const width = widthOf(cell);
      const { height } = layout.probe(cell, { width, fixedWidth: width, isApart: true });
      return { at: cell.row, count: cell.rows, size: height };
    }),
  );
  // Rows only ever grow to fill a given height: 200 of content in 300 makes each row 1.5 times as
  // high, while a smaller height leaves them as they are.
  const stretch = Math.max(1, (inner.height ?? 0) / (sum(natural) || 1));
  const heights = natural.map(height => height * stretch);
  const children = cells.map((cell): Box => {
    const width = widthOf(cell);
    const fixedHeight = sum(heights.slice(cell.row, cell.row + cell.rows));
    // Laid out again with the height of all its rows, so that cells beside a taller one reach down
    // as far as it does.
    const box = layout.box(cell, { width, fixedWidth: width, fixedHeight, isApart: true });
    const place = { left: sum(widths.slice(0, cell.column)), top: sum(heights.slice(0, cell.row)) };
    return Object.assign(box, place);
  });
  return { children, height: sum(heights) };
}
