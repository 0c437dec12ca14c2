// The tables of a web page as cells; the text around them stands in rows of its own.
import { normalizeColor } from '#pptx/generate/css/colors.ts';
import type { StyleMap } from '#pptx/generate/css/declarations.ts';
import { childElements, descendantsOf, type HtmlElement } from '#pptx/generate/css/html-tree.ts';
import { type CssRule, mergedStyle } from '#pptx/generate/css/rules.ts';
import type { StylePatch } from '#xlsx/model/style.ts';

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
  readonly look: StylePatch;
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
export function cellsOfPage(page: HtmlElement, rules: readonly CssRule[]): readonly PageCell[] | undefined {
  if (!descendantsOf(page).some(({ tagName }) => tagName === 'table')) return undefined;
  const looks = new Looks(rules);
  const cells: PageCell[] = [];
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
  return cells;
}

const rowsOf = (table: HtmlElement): readonly HtmlElement[] =>
  childElements(table).flatMap(each =>
    each.tagName === 'tr' ? [each] : /^t(?:head|body|foot)$/.test(each.tagName) ? rowsOf(each) : [],
  );

/** Places that a cell covers are left free by those that come after it. */
function tableCells(table: HtmlElement, top: number, looks: Looks) {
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
        look: looks.of(cell, line),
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

/** Names that spreadsheets have for number formats in pages. */
const namedFormats: Readonly<Record<string, string>> = {
  fixed: '0.00',
  standard: '#,##0.00',
  percent: '0.00%',
  scientific: '0.00E+00',
  'short date': 'm/d/yyyy',
  'medium date': 'd-mmm-yy',
  'long date': 'dddd, mmmm d, yyyy',
  'short time': 'h:mm',
  'medium time': 'h:mm AM/PM',
  'long time': 'h:mm:ss AM/PM',
};

function formatOf(stored: string | undefined): string | undefined {
  const code = stored
    ?.replace(/^"|"$/g, '')
    .replaceAll('\\0022', '"')
    .replace(/\\(?=[^\\])/g, '')
    .trim();
  return code && /^[a-z ]{3,}$/i.test(code) ? namedFormats[code.toLowerCase()] : code || undefined;
}

const alignments = /^(?:left|center|right|justify)$/;

/** Cells with the same marks look the same, so each look is made out once. */
class Looks {
  readonly #rules: readonly CssRule[];
  readonly #known = new Map<string, StylePatch>();

  constructor(rules: readonly CssRule[]) {
    this.#rules = rules;
  }

  of(cell: HtmlElement, line: HtmlElement): StylePatch {
    const marks = [cell, line].flatMap(({ tagName, attrs }) => [
      tagName,
      attrs.class,
      attrs.style,
      attrs.bgcolor,
      attrs.align,
      attrs.id,
    ]);
    const only = onlyElement(cell)?.tagName ?? '';
    const key = JSON.stringify([marks, only]);
    let look = this.#known.get(key);
    if (!look) {
      const css = { ...mergedStyle(line, this.#rules), ...mergedStyle(cell, this.#rules) };
      look = lookOf(css, cell, line, only);
      this.#known.set(key, look);
    }
    return look;
  }
}

/** What stands alone in a cell holds for all of it. */
function onlyElement({ children }: HtmlElement): HtmlElement | undefined {
  const [first, ...others] = children.filter(each => typeof each !== 'string' || each.trim() !== '');
  return others.length === 0 && typeof first === 'object' ? first : undefined;
}

function lookOf(css: StyleMap, cell: HtmlElement, line: HtmlElement, only: string): StylePatch {
  const isBold = css['font-weight']
    ? /bold|[6-9]00/.test(css['font-weight'])
    : cell.tagName === 'th' || only === 'b' || only === 'strong';
  const color = normalizeColor(css.color);
  const ground = css['background-color'] ?? css.background ?? cell.attrs.bgcolor ?? line.attrs.bgcolor;
  const fill = normalizeColor(ground);
  const align = (css['text-align'] ?? cell.attrs.align ?? line.attrs.align ?? '').toLowerCase();
  const numberFormat = formatOf(css['mso-number-format']);
  const font = {
    ...(isBold && { bold: true }),
    ...((css['font-style'] === 'italic' || only === 'i' || only === 'em') && { italic: true }),
    ...(color && color !== '#000000' && { color }),
  };
  return {
    ...(Object.keys(font).length > 0 && { font }),
    ...(fill && fill !== '#FFFFFF' && { fill }),
    ...(alignments.test(align) && { horizontal: align as 'left' }),
    ...(numberFormat && numberFormat !== 'General' && { numberFormat }),
  };
}
