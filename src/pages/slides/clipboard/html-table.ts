// Cells of worksheets and other tables on their way to a slide.
import type { ExcelCellFormat, TableInsert } from '#pptx/edit/tables/new-table.ts';

export type PastedTable = Pick<TableInsert, 'values' | 'excelCells'>;

/** The cells of the one table that a piece of HTML consists of, with how they look; nothing for any other HTML. */
export function tableOfHtml(html: string): PastedTable | undefined {
  const parsed = new DOMParser().parseFromString(html, 'text/html');
  const [table, ...others] = parsed.body.querySelectorAll('table');
  if (!table || others.length > 0) return undefined;
  const around = (parsed.body.textContent ?? '').trim().length - (table.textContent ?? '').trim().length;
  if (around > 0) return undefined;
  const rows = Array.from(table.rows, row => Array.from(row.cells));
  const width = Math.max(0, ...rows.map(row => row.length));
  if (width === 0) return undefined;
  const rules = rulesOf(parsed);
  const filled = <Value>(row: readonly Value[], rest: Value): Value[] => [
    ...row,
    ...Array.from({ length: width - row.length }, () => rest),
  ];
  const formats = rows.map(row => row.map(cell => formatOf(cell, rules)));
  const isFormatted = formats.some(row => row.some(format => format !== null));
  return {
    values: rows.map(row => filled(row.map(textOf), '')),
    ...(isFormatted && { excelCells: formats.map(row => filled(row, null)) }),
  };
}

/** Only marked line breaks are some; the others are those of the HTML itself. */
function textOf(cell: Element): string {
  const copy = cell.cloneNode(true) as Element;
  for (const br of copy.querySelectorAll('br')) br.replaceWith('\v');
  return (copy.textContent ?? '')
    .split('\v')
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

function formatOf(cell: Element, rules: readonly CSSStyleRule[]): ExcelCellFormat | null {
  const inner = cell.children.length === 1 && cell.firstElementChild?.localName !== 'br' ? cell.children : [];
  const elements = [cell, ...inner];
  const styles = elements.flatMap(element => [
    ...rules.filter(rule => element.matches(rule.selectorText)).map(rule => rule.style),
    (element as HTMLElement).style,
  ]);
  const last = (read: (style: CSSStyleDeclaration) => string) =>
    styles.map(read).findLast(value => value !== '');
  const [, size, unit = ''] = /^([\d.]+)(pt|px)$/.exec(last(style => style.fontSize) ?? '') ?? [];
  const sizePt = Number(size) * (sizes[unit] ?? 1);
  const family = last(style => style.fontFamily)
    ?.split(',')[0]
    ?.replace(/["']/g, '')
    .trim();
  const color = hexOf(last(style => style.color));
  const weight = last(style => style.fontWeight) ?? '';
  const bold =
    weight === 'bold' ||
    Number(weight) >= 600 ||
    elements.some(each => /^(?:b|strong)$/.test(each.localName));
  const italic = last(style => style.fontStyle) === 'italic';
  if (!(sizePt >= 1) && !family && !color && !bold && !italic) return null;
  return {
    ...(sizePt >= 1 && { sizePt }),
    ...(family && { fontName: family }),
    ...(color && { color }),
    bold,
    italic,
  };
}

/** Six digits, from the ways in which browsers write colors. */
function hexOf(color: string | undefined): string | undefined {
  const numbers = /^rgb\((\d+), (\d+), (\d+)\)$/.exec(color ?? '')?.slice(1);
  return numbers?.map(value => Number(value).toString(16).padStart(2, '0')).join('');
}
