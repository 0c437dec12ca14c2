// Cells of worksheets and other tables on their way to a slide.
import { blockTags } from '#pages/shared/clipboard/html/block-tags.ts';
import { hexColor } from '#pages/shared/clipboard/html/css-colors.ts';
import { foreignPage } from '#pages/shared/clipboard/html/foreign-page.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import type { ExcelCellFormat, TableInsert } from '#pptx/edit/tables/new-table.ts';

/** What a cell looks like around its text. */
export interface PastedLook {
  readonly fill?: string;
  readonly borders: Readonly<
    Partial<Record<Side, { readonly color: string; readonly widthPt: number } | undefined>>
  >;
}

export interface PastedTable extends Pick<TableInsert, 'values' | 'excelCells'> {
  /** Cells that are one; their text is that of the first. */
  readonly merged: readonly CellArea[];
  /** How wide the columns are beside each other, where the table tells it. */
  readonly columnWidths?: readonly number[];
  readonly looks: readonly (readonly (PastedLook | null)[])[];
}

const sides = ['top', 'right', 'bottom', 'left'] as const;
type Side = (typeof sides)[number];

/**
 * The cells of the one table that a piece of HTML consists of, with how they look; nothing for any other HTML. `keepsLooks`:
 * also with the sizes and faces of letters within their paragraphs.
 */
export function tableOfHtml(html: string, keepsLooks = false): PastedTable | undefined {
  const parsed = foreignPage(html);
  const [table, ...others] = parsed.body.querySelectorAll('table');
  if (!table || others.length > 0) return undefined;
  const around = (parsed.body.textContent ?? '').trim().length - (table.textContent ?? '').trim().length;
  if (around > 0) return undefined;
  const cells = placedCells(table);
  const width = Math.max(0, ...cells.map(({ column, columns }) => column + columns));
  if (width === 0) return undefined;
  const rules = rulesOf(parsed);
  const grid = <Value>(value: (cell: HTMLTableCellElement) => Value, rest: Value): Value[][] => {
    const rows = Array.from(table.rows, () => Array.from({ length: width }, () => rest));
    for (const { cell, row, column } of cells) rows[row]![column] = value(cell);
    return rows;
  };
  const formats = grid(cell => formatOf(cell, rules, keepsLooks), null);
  const isFormatted = formats.some(row => row.some(format => format !== null));
  const columnWidths = widthsOf(table, width);
  return {
    values: grid(textOf, ''),
    merged: cells.flatMap(({ cell: _, ...area }) => (area.rows * area.columns > 1 ? [area] : [])),
    ...(isFormatted && { excelCells: formats }),
    ...(columnWidths && { columnWidths }),
    looks: grid(cell => boxLookOf(cell, rules), null),
  };
}

/** Cells take the first places that no cell above or beside them reaches into. */
function placedCells({ rows }: HTMLTableElement): (CellArea & { readonly cell: HTMLTableCellElement })[] {
  const taken = Array.from(rows, () => new Set<number>());
  return Array.from(rows).flatMap(({ cells }, row) =>
    Array.from(cells, cell => {
      let column = 0;
      while (taken[row]!.has(column)) column++;
      // None at all means down to the end.
      const down = cell.rowSpan || rows.length;
      const area = { row, column, rows: Math.min(down, rows.length - row), columns: cell.colSpan };
      for (let y = row; y < row + area.rows; y++)
        for (let x = column; x < column + area.columns; x++) taken[y]!.add(x);
      return { cell, ...area };
    }),
  );
}

function widthsOf(table: HTMLTableElement, count: number): readonly number[] | undefined {
  const widths = Array.from(table.querySelectorAll('col')).flatMap(col => {
    const width = Number.parseFloat(col.style.width || col.width);
    return Array.from({ length: col.span }, () => width);
  });
  const known = widths.slice(0, count).filter(width => width > 0);
  return known.length === count ? known : undefined;
}

/** Paragraphs are lines, and so is what marked line breaks part. Other line ends are those of the HTML itself. */
function textOf(cell: Element): string {
  const copy = cell.cloneNode(true) as Element;
  for (const br of copy.querySelectorAll('br')) br.replaceWith('\v');
  for (const block of copy.querySelectorAll([...blockTags].join())) {
    block.before('\f');
    block.after('\f');
  }
  return (copy.textContent ?? '')
    .replace(/\v?[ \t\r\n]*(?:\f[ \t\r\n]*)+/g, '\f')
    .replace(/^\f|\f$/g, '')
    .split(/[\v\f]/)
    .map(line => line.replace(/\s+/g, ' ').trim())
    .join('\n');
}

/** Programs put the looks of cells into classes. */
function rulesOf(parsed: Document): readonly CSSStyleRule[] {
  return Array.from(parsed.querySelectorAll('style')).flatMap(({ textContent }) => {
    const sheet = new CSSStyleSheet();
    // What a browser doesn't know, such as the comment around the rules, would end the list.
    sheet.replaceSync((textContent ?? '').replace(/<!--|-->/g, ''));
    return Array.from(sheet.cssRules).filter(rule => rule instanceof CSSStyleRule);
  });
}

const sizes: Readonly<Record<string, number>> = { pt: 1, px: 0.75 };

const stylesOf = (element: Element, rules: readonly CSSStyleRule[]): readonly CSSStyleDeclaration[] => [
  ...rules.filter(rule => element.matches(rule.selectorText)).map(rule => rule.style),
  (element as HTMLElement).style,
];

function boxLookOf(cell: Element, rules: readonly CSSStyleRule[]): PastedLook | null {
  const styles = stylesOf(cell, rules);
  const last = (name: string) =>
    styles.map(style => style.getPropertyValue(name)).findLast(value => value !== '');
  const fill = digitsOf(last('background-color'));
  const borders = sides.flatMap(side => {
    const color = digitsOf(last(`border-${side}-color`)) ?? '000000';
    const [, width, unit = ''] = /^([\d.]+)(pt|px)$/.exec(last(`border-${side}-width`) ?? '') ?? [];
    const widthPt = Number(width) * (sizes[unit] ?? 1);
    const isDrawn = widthPt > 0 && !/^(?:none|hidden)?$/.test(last(`border-${side}-style`) ?? '');
    return isDrawn ? [[side, { color: `#${color}`, widthPt }] as const] : [];
  });
  if (!fill && borders.length === 0) return null;
  return { ...(fill && { fill: `#${fill}` }), borders: Object.fromEntries(borders) };
}

function alignOf(cell: Element, styles: readonly CSSStyleDeclaration[]): ExcelCellFormat['align'] {
  const side = styles.map(({ textAlign }) => textAlign).findLast(Boolean) ?? cell.getAttribute('align');
  return (['left', 'center', 'right'] as const).find(each => each === side?.toLowerCase());
}

/** The cell, and what stands in it around all of its text; of several paragraphs the first speaks for them. */
function aroundText(cell: Element): readonly Element[] {
  const found = [cell];
  const textIn = (element: Element) => (element.textContent ?? '').trim();
  for (let at = cell.firstElementChild; at && at.localName !== 'br'; at = at.firstElementChild) {
    const [whole, text] = [textIn(found.at(-1)!), textIn(at)];
    if (blockTags.has(at.localName) ? !whole.startsWith(text) : text !== whole) break;
    found.push(at);
  }
  return found;
}

function formatOf(
  cell: Element,
  rules: readonly CSSStyleRule[],
  keepsLooks: boolean,
): ExcelCellFormat | null {
  const elements = aroundText(cell);
  const styles = elements.flatMap(element => stylesOf(element, rules));
  const align = alignOf(cell, styles);
  const last = (read: (style: CSSStyleDeclaration) => string, from = styles) =>
    from.map(read).findLast(value => value !== '');
  // Cells of spreadsheets say it themselves. Paragraphs of a page have the letters of that page.
  const own = keepsLooks ? styles : elements.slice(0, 2).flatMap(element => stylesOf(element, rules));
  const [, size, unit = ''] = /^([\d.]+)(pt|px)$/.exec(last(style => style.fontSize, own) ?? '') ?? [];
  const sizePt = Number(size) * (sizes[unit] ?? 1);
  const family = last(style => style.fontFamily, own)
    ?.split(',')[0]
    ?.replace(/["']/g, '')
    .trim();
  const color = digitsOf(last(style => style.color));
  const weight = last(style => style.fontWeight) ?? '';
  const bold =
    weight === 'bold' ||
    Number(weight) >= 600 ||
    elements.some(each => /^(?:b|strong)$/.test(each.localName));
  const italic = last(style => style.fontStyle) === 'italic';
  if (!(sizePt >= 1) && !family && !color && !bold && !italic) return align ? { align } : null;
  return {
    ...(align && { align }),
    ...(sizePt >= 1 && { sizePt }),
    ...(family && { fontName: family }),
    ...(color && { color }),
    bold,
    italic,
  };
}

const digitsOf = (color: string | undefined) => hexColor(color)?.slice(1).toLowerCase();
