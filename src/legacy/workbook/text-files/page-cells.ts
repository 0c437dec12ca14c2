// The tables of a web page as cells; the text around them stands in rows of its own.
import { childElements, descendantsOf, type HtmlElement } from '#pptx/generate/css/html-tree.ts';
import type { CssRule } from '#pptx/generate/css/rules.ts';
import type { StylePatch } from '#xlsx/model/style.ts';
import { CellLooks } from './page-looks.ts';
import { columnPixels, rowPoints } from './page-sizes.ts';

export interface PageCell {
  /** From 1. */
  readonly row: number;
  readonly column: number;
  readonly rows: number;
  readonly columns: number;
  readonly text: string;
  /** Spreadsheets tell a number beside the text that shows it. */
  readonly number?: number;
  /** The page says that it is a text, whatever it looks like. */
  readonly isText: boolean;
  /** As spreadsheets keep it beside its result, in English, with the equals sign. */
  readonly formula?: string;
  readonly address?: string;
  readonly look: StylePatch;
}

export interface PageTables {
  readonly cells: readonly PageCell[];
  /** Widths that the page gives its columns, by their numbers. */
  readonly pixels: ReadonlyMap<number, number>;
  /** Heights that somebody gave rows, by their numbers. */
  readonly points: ReadonlyMap<number, number>;
}

const lastRow = 1_048_576;
const lastColumn = 16_384;
const unseen = new Set('script style title template noscript svg math select textarea xml'.split(' '));
const blocks = new Set(
  'p div h1 h2 h3 h4 h5 h6 li dt dd blockquote pre section article header footer main nav aside tr center hr'.split(
    ' ',
  ),
);

/** Nothing for a page without a table. */
export function tablesOfPage(page: HtmlElement, rules: readonly CssRule[]): PageTables | undefined {
  if (!descendantsOf(page).some(({ tagName }) => tagName === 'table')) return undefined;
  const looks = new CellLooks(rules);
  const cells: PageCell[] = [];
  const pixels = new Map<number, number>();
  const points = new Map<number, number>();
  let row = 1;
  let text = '';
  const endLine = () => {
    const line = tidied(text);
    text = '';
    if (line && row <= lastRow) {
      cells.push({ row: row++, column: 1, rows: 1, columns: 1, text: line, isText: false, look: {} });
    }
  };
  const visit = (node: HtmlElement | string) => {
    if (typeof node === 'string') {
      text += node.replace(/[ \t\r\n\f]+/g, ' ');
      return;
    }
    if (unseen.has(node.tagName)) return;
    if (node.tagName === 'table') {
      endLine();
      const table = tableCells(node, row, looks);
      for (const cell of table.cells) cells.push(cell);
      for (const [column, wide] of columnPixels(node))
        pixels.set(column, Math.max(wide, pixels.get(column) ?? 0));
      for (const [index, line] of rowsOf(node).entries()) {
        const high = rowPoints(line);
        if (high !== undefined) points.set(row + index, high);
      }
      row = table.end;
      return;
    }
    const isBlock = blocks.has(node.tagName) || node.tagName === 'br';
    if (isBlock) endLine();
    for (const child of node.children) visit(child);
    if (isBlock) endLine();
  };
  visit(page);
  endLine();
  return { cells, pixels, points };
}

const rowsOf = (table: HtmlElement): readonly HtmlElement[] =>
  childElements(table).flatMap(each =>
    each.tagName === 'tr' ? [each] : /^t(?:head|body|foot)$/.test(each.tagName) ? rowsOf(each) : [],
  );

/** Places that a cell covers are left free by those that come after it. */
function tableCells(table: HtmlElement, top: number, looks: CellLooks) {
  const cells: PageCell[] = [];
  const lines = rowsOf(table);
  /** By columns: the row from which on the place is free again. */
  const taken: number[] = [];
  for (const [index, line] of lines.entries()) {
    const row = top + index;
    let column = 1;
    for (const cell of childElements(line)) {
      if (cell.tagName !== 'td' && cell.tagName !== 'th') continue;
      while ((taken[column] ?? 0) > row) column++;
      const columns = span(cell.attrs.colspan, lastColumn + 1 - column);
      const rows = span(cell.attrs.rowspan, lines.length - index);
      if (row > lastRow || column > lastColumn) break;
      for (let at = column; at < column + columns; at++) taken[at] = row + rows;
      const number = Number(cell.attrs['x:num'] || cell.attrs.sdval || Number.NaN);
      cells.push({
        row,
        column,
        rows,
        columns,
        text: tidied(textWithin(cell)),
        ...(Number.isFinite(number) && { number }),
        isText: cell.attrs['x:str'] !== undefined,
        ...(cell.attrs['x:fmla'] && { formula: cell.attrs['x:fmla'] }),
        ...addressOf(cell),
        look: looks.of(cell, line, table),
      });
      column += columns;
    }
  }
  return { cells, end: top + lines.length };
}

const span = (value: string | undefined, most: number) =>
  Math.max(1, Math.min(Math.trunc(Number(value)) || 1, most));

/** As it is seen: breaks and blocks begin a line. */
function textWithin(node: HtmlElement | string): string {
  if (typeof node === 'string') return node.replace(/[ \t\r\n\f]+/g, ' ');
  if (unseen.has(node.tagName)) return '';
  const text = node.children.map(textWithin).join('');
  return node.tagName === 'br' ? '\n' : blocks.has(node.tagName) ? `\n${text}\n` : text;
}

const tidied = (text: string) =>
  text
    .replaceAll('\u00a0', ' ')
    .replace(/ {2,}/g, ' ')
    .replace(/ *\n\s*/g, '\n')
    .trim();

/** Where the only link of a cell leads, unless the page alone can follow it. */
function addressOf(cell: HtmlElement): { readonly address?: string } {
  const [link, ...others] = descendantsOf(cell).filter(({ tagName, attrs }) => tagName === 'a' && attrs.href);
  const address = link?.attrs.href?.trim() ?? '';
  return others.length === 0 && /^(?:https?|mailto|ftp):/i.test(address) ? { address } : {};
}
