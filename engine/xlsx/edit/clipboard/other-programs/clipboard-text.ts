// Cells as other programs take them: lines of text parted by tabs, and a table in HTML; and such text read back.
import { escapeText } from '#core/xml/entities.ts';
import { numberFormatColor } from '#formats/number-format/format-number.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import { columnPixels, defaultColumnWidthForBase } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { type Range, rangeHolds, rangesMeet } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type Sheet, sheetColumnHidden, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Border, CellFont, CellStyle } from '#xlsx/model/style.ts';
import { usualPalette } from '#xlsx/read/styles/colors.ts';
import type { StyleAt } from './shown-styles.ts';

/** The range without the empty lines at its end; its first cell stays. */
function usedPart({ cells }: Sheet, { top, left, bottom, right }: Range): Range {
  const { rows, columns } = cells.usedBounds();
  return {
    top,
    left,
    bottom: Math.min(bottom, Math.max(rows, top)),
    right: Math.min(right, Math.max(columns, left)),
  };
}

/** As shown, hidden lines included. */
export function textOfCells(sheet: Sheet, range: Range, look: CellLook): string {
  const { top, left, bottom, right } = usedPart(sheet, range);
  const lines: string[] = [];
  for (let row = top; row <= bottom; row++) {
    const texts: string[] = [];
    for (let column = left; column <= right; column++) {
      const cell = sheet.cells.at(row, column);
      const text = cell ? formatCell(cell, look) : '';
      texts.push(/["\t\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);
    }
    lines.push(texts.join('\t'));
  }
  return lines.join('\n');
}

const mostHtmlCells = 50_000;

/** Without the style, other spreadsheets begin a new row at it. */
const lineBreak = '<br style="mso-data-placement:same-cell">';

/** Those that are seen, or all where none is. */
function shownLines(first: number, last: number, isHidden: (line: number) => boolean): readonly number[] {
  const all = Array.from({ length: last - first + 1 }, (_, index) => first + index);
  const shown = all.filter(line => !isHidden(line));
  return shown.length > 0 ? shown : all;
}

/**
 * Without what is hidden: nobody finds that in a mail before it is sent. Nothing for an area that is too large to be of use
 * in a text. Without `styleAt`, cells have their own formats only.
 */
export function htmlOfCells(
  sheet: Sheet,
  range: Range,
  look: CellLook,
  styleAt: StyleAt = (row, column) => sheet.cells.at(row, column)?.style,
): string | undefined {
  const used = usedPart(sheet, range);
  const { top, left, bottom, right } = used;
  if ((bottom - top + 1) * (right - left + 1) > mostHtmlCells) return undefined;
  const merges = sheet.merges.filter(merge => rangesMeet(merge, used));
  const shownRows = shownLines(top, bottom, row => sheetRowHidden(sheet, row));
  const shownColumns = shownLines(left, right, column => sheetColumnHidden(sheet, column));
  const rows: string[] = [];
  for (const row of shownRows) {
    const cells: string[] = [];
    for (const column of shownColumns) {
      const merge = merges.find(each => rangeHolds(each, row, column));
      const down = merge ? shownRows.filter(each => each >= merge.top && each <= merge.bottom) : [row];
      const across = merge
        ? shownColumns.filter(each => each >= merge.left && each <= merge.right)
        : [column];
      if (down[0] !== row || across[0] !== column) continue;
      const cell = sheet.cells.at(merge?.top ?? row, merge?.left ?? column);
      const span = merge ? ` colspan="${across.length}" rowspan="${down.length}"` : '';
      const shown = styleAt(row, column);
      const style = shown ? ` style="${escapeText(cssOf(shown)).replaceAll('"', '&quot;')}"` : '';
      const isNumber = typeof cell?.value === 'number' && cell.valueType === 'n';
      const kind = isNumber
        ? ` x:num="${cell.value}" sdval="${cell.value}"`
        : typeof cell?.value === 'string' && cell.valueType !== 'e'
          ? ' x:str'
          : '';
      const isRight = isNumber && cell.style.horizontal === 'general' && cell.style.numberFormat !== '@';
      const side = isRight ? ' align="right"' : '';
      cells.push(`<td${span}${side}${style}${kind}>${cell ? cellMarkup(cell, shown, look) : ''}</td>`);
    }
    rows.push(`<tr>${cells.join('')}</tr>`);
  }
  const columns = shownColumns.map(column => `<col width="${widthOf(sheet, column)}">`);
  const widths = `<colgroup>${columns.join('')}</colgroup>`;
  // The lines between cells are only those that somebody drew.
  return `<table border="0" style="border-collapse:collapse">${widths}${rows.join('')}</table>`;
}

/** Texts with the letters that have a font of their own, and numbers in the color that their format gives them. */
export function cellMarkup(cell: Cell, style: CellStyle = cell.style, look: CellLook): string {
  const { value, richText } = cell;
  const text = formatCell(cell, look);
  const { numberFormat, font } = style;
  if (richText && text === value)
    return richText.map(run => (run.font ? lettersIn(run.font, run.text) : markupOf(run.text))).join('');
  const color =
    typeof value === 'number' && numberFormat.includes('[')
      ? numberFormatColor(numberFormat, value, index => usualPalette[index])
      : undefined;
  const raised = raisedText(font, markupOf(text));
  return color ? `<span style="color:${color}">${raised}</span>` : raised;
}

const markupOf = (text: string) => escapeText(text).replaceAll('\n', lineBreak);

const lettersIn = (font: CellFont, text: string) =>
  `<span style="${escapeText(cssOfFont(font)).replaceAll('"', '&quot;')}">${raisedText(font, markupOf(text))}</span>`;

function raisedText({ verticalAlign }: CellFont, markup: string): string {
  if (!verticalAlign || markup === '') return markup;
  const tag = verticalAlign === 'superscript' ? 'sup' : 'sub';
  return `<${tag}>${markup}</${tag}>`;
}

/** Pixels of a digit in the usual font: columns only have to be as wide beside each other as they were. */
const usualDigit = 7;

function widthOf({ columnWidths, defaultColumnWidth, baseColumnWidth }: Sheet, column: number): number {
  const usual = defaultColumnWidth ?? defaultColumnWidthForBase(baseColumnWidth, usualDigit);
  return columnPixels(columnWidths.get(column) ?? usual, usualDigit);
}

/** As other spreadsheets read it from a style: each sign of the code is escaped. */
const storedCode = (code: string) =>
  code.replace(/[^\w\s]/g, sign => (sign === '"' ? '\\0022' : `\\${sign}`));

/** Lines as other spreadsheets write them, from which they also read them. */
function cssLine({ line, color = '#000000' }: Border): string {
  const width = /^medium/.test(line) ? '1pt' : { thick: '1.5pt', double: '2.25pt' }[line as string];
  const kind = /dash/i.test(line)
    ? 'dashed'
    : { double: 'double', dotted: 'dotted', hair: 'dotted' }[line as string];
  return `${width ?? '.5pt'} ${kind ?? 'solid'} ${color}`;
}

function cssOfFont(font: CellFont): string {
  const marks = [font.underline && 'underline', font.strike && 'line-through'].filter(Boolean);
  return [
    `font:${font.italic ? 'italic ' : ''}${font.bold ? 'bold ' : ''}${font.size}pt '${font.family}'`,
    font.color && `color:${font.color}`,
    marks.length > 0 && `text-decoration:${marks.join(' ')}`,
  ]
    .filter(Boolean)
    .join(';');
}

export function cssOf({ font, fill, horizontal, borders, numberFormat }: CellStyle): string {
  const line = (side: 'top' | 'right' | 'bottom' | 'left') =>
    borders[side] && `border-${side}:${cssLine(borders[side])}`;
  return [
    cssOfFont(font),
    fill?.kind === 'solid' && `background:${fill.color}`,
    ['left', 'center', 'right'].includes(horizontal) && `text-align:${horizontal}`,
    ...(['top', 'right', 'bottom', 'left'] as const).map(line),
    numberFormat !== 'General' && `mso-number-format:"${storedCode(numberFormat)}"`,
  ]
    .filter(Boolean)
    .join(';');
}

/** The cells of a pasted text: tabs part columns, and quoted cells may hold line breaks. */
export function cellsOfText(text: string): string[][] {
  const rows: string[][] = [];
  const cell = /[\t\n](?:"((?:[^"]|"")*)"(?=[\t\n]|$)|([^\t\n]*))/g;
  const clean = text.replace(/\r\n?/g, '\n').replace(/\n$/, '');
  // A line break before the first row, too: so each cell has a sign before it, also an empty one.
  for (const [whole, quoted, plain] of `\n${clean}`.matchAll(cell)) {
    if (whole.startsWith('\n')) rows.push([]);
    rows.at(-1)!.push(quoted === undefined ? plain : quoted.replaceAll('""', '"'));
  }
  return rows;
}
