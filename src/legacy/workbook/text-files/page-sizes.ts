// How wide and high a web page has the columns and rows of its tables.
import { numericCss, parseStyle } from '#pptx/generate/css/declarations.ts';
import { childElements, descendantsOf, type HtmlElement } from '#pptx/generate/css/html-tree.ts';

const mostColumns = 16_384;

/** By the number of the column. Shares of the window say nothing about a sheet. */
export function columnPixels(table: HtmlElement): ReadonlyMap<number, number> {
  const found = new Map<number, number>();
  const columns = childElements(table).flatMap(each =>
    each.tagName === 'col' ? [each] : each.tagName === 'colgroup' ? columnsOf(each) : [],
  );
  let column = 1;
  for (const each of columns) {
    const next = column + Math.max(1, Math.trunc(Number(each.attrs.span)) || 1);
    const wide = lengthOf(each, 'width');
    for (; column < next && column <= mostColumns; column++) if (wide) found.set(column, wide);
  }
  return found;
}

const columnsOf = (group: HtmlElement): readonly HtmlElement[] => {
  const columns = descendantsOf(group).filter(({ tagName }) => tagName === 'col');
  return columns.length > 0 ? columns : [group];
};

/** Nothing for a row that is as high as its text. */
export const rowPoints = (row: HtmlElement): number | undefined =>
  /mso-height-source:\s*userset/i.test(row.attrs.style ?? '')
    ? (lengthOf(row, 'height') ?? 0) * 0.75 || undefined
    : undefined;

function lengthOf({ attrs }: HtmlElement, name: 'width' | 'height'): number | undefined {
  const said = parseStyle(attrs.style ?? '')[name] ?? attrs[name] ?? '';
  return /^\s*[\d.]+(?:px|pt|in|cm|mm)?\s*$/i.test(said) ? numericCss(said) : undefined;
}
