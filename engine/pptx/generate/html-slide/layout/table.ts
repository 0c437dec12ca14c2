// Tables: columns as wide as what they hold, and cells in rows.
import { type ComputedStyle, computeStyle } from '#pptx/generate/css/computed-style.ts';
import { childElements, type HtmlElement } from '#pptx/generate/css/html-tree.ts';
import type { Box } from './box.ts';
import type { Content, Item, SlideLayout } from './slide-layout.ts';

/** The cells of a table row by row, with their looks. */
export function tableRows(
  table: HtmlElement,
  style: ComputedStyle,
  layout: Pick<SlideLayout, 'rules'>,
): Item[][] {
  const rows: Item[][] = [];
  const collect = (element: HtmlElement, around: ComputedStyle) => {
    for (const child of childElements(element)) {
      const own = computeStyle(child, around, layout.rules);
      if (/^(?:thead|tbody|tfoot)$/.test(child.tagName)) collect(child, own);
      if (child.tagName !== 'tr') continue;
      const cells = childElements(child)
        .filter(({ tagName }) => tagName === 'td' || tagName === 'th')
        .map(cell => ({ element: cell, style: withRowFill(computeStyle(cell, own, layout.rules), own) }));
      if (cells.length > 0) rows.push(cells);
    }
  };
  collect(table, style);
  return rows;
}

/** A row's color shows in cells without one. */
function withRowFill(cell: ComputedStyle, { css }: ComputedStyle): ComputedStyle {
  const fill = css['background-color'] ?? css.background;
  const hasOwn = cell.css['background-color'] !== undefined || cell.css.background !== undefined;
  return fill === undefined || hasOwn ? cell : { ...cell, css: { ...cell.css, background: fill } };
}

export function layOutTable(
  layout: SlideLayout,
  table: HtmlElement,
  style: ComputedStyle,
  inner: { readonly width: number; readonly height?: number | undefined },
): Content {
  const rows = tableRows(table, style, layout);
  const count = Math.max(1, ...rows.map(row => row.length));
  const wanted = Array.from({ length: count }, (_, column) =>
    Math.max(1, ...rows.map(row => (row[column] ? layout.outerWidth(row[column]) : 0))),
  );
  const whole = wanted.reduce((sum, each) => sum + each, 0);
  const widths = wanted.map(width => (width / whole) * inner.width);
  const heights = rows.map(row =>
    Math.max(
      ...row.map(
        (cell, column) =>
          layout.probe(cell, { width: widths[column]!, fixedWidth: widths[column], isApart: true }).height,
      ),
    ),
  );
  const natural = heights.reduce((sum, each) => sum + each, 0);
  const stretch = inner.height !== undefined && inner.height > natural ? inner.height / natural : 1;
  const children: Box[] = [];
  let top = 0;
  for (const [index, row] of rows.entries()) {
    const height = heights[index]! * stretch;
    let left = 0;
    for (const [column, cell] of row.entries()) {
      const width = widths[column]!;
      const box = layout.box(cell, { width, fixedWidth: width, fixedHeight: height, isApart: true });
      children.push(Object.assign(box, { left, top }));
      left += width;
    }
    top += height;
  }
  return { children, height: top };
}
