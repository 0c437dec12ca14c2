// The sheet in front of a workbook as delimited text.
import { formatCell } from '#xlsx/display/cell-text.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { decodeText, type EncodedText, encodeText } from './encoding.ts';
import { delimiterOf } from './records.ts';
import { readSeparatorLine } from './separator-line.ts';
import { blankOf, withBlank } from './typed-field.ts';

export interface DelimitedText {
  readonly delimiter: string;
  readonly lineEnd: string;
  /** The last row ends as the others do. */
  readonly endsLastLine: boolean;
  readonly encoding: ReturnType<typeof decodeText>['encoding'];
  readonly bom: boolean;
  /** Between thousands, where the file has a blank there. */
  readonly blank?: string | undefined;
  /** Before the rows, with its end: `sep=;`. */
  readonly separatorLine?: string;
}

/** How the text file is written, so that a save keeps to it. */
export function formatOfText(bytes: Uint8Array): DelimitedText {
  const { text: whole, encoding, bom } = decodeText(bytes);
  const { line, delimiter, rows: text } = readSeparatorLine(whole);
  const lineEnd = /\r\n?|\n/.exec(whole)?.[0] ?? '\r\n';
  return {
    delimiter: delimiter ?? (delimiterOf(text) || (text.includes(',') ? ';' : ',')),
    lineEnd,
    endsLastLine: text.endsWith(lineEnd),
    encoding,
    bom,
    blank: blankOf(text),
    ...(line && { separatorLine: line }),
  };
}

/** Commas or tabs, in UTF-8 with the mark by which other programs know it. */
export const newText = (delimiter: string): DelimitedText => ({
  delimiter,
  lineEnd: '\r\n',
  endsLastLine: false,
  encoding: 'utf-8',
  bom: true,
});

export interface SheetText extends EncodedText {
  /** The workbook holds more than this text: formulas, or other sheets with content. */
  readonly leavesOut: boolean;
}

/** As the cells are shown; rows and columns from the first one to the last used one. */
export function sheetIntoText(book: Workbook, format: DelimitedText, locale: string): SheetText {
  const sheet = book.sheets.find(each => each.id === book.activeSheet) ?? firstSheet(book);
  const { cells } = sheet;
  const { rows, columns } = cells.usedBounds();
  const look = { date1904: book.date1904, locale, builtinDateLocale: locale };
  const { delimiter, lineEnd, endsLastLine, blank, separatorLine = '' } = format;
  const lines: string[] = [];
  for (let row = 1; row <= rows; row++) {
    const fields: string[] = [];
    for (let column = 1; column <= columns; column++) {
      const cell = cells.at(row, column);
      const shown = cell ? formatCell(cell, look) : '';
      fields.push(quoted(typeof cell?.value === 'number' ? withBlank(shown, blank) : shown, delimiter));
    }
    lines.push(fields.join(delimiter));
  }
  const text = separatorLine + lines.join(lineEnd) + (endsLastLine && rows > 0 ? lineEnd : '');
  let formulas = 0;
  cells.forEachFormula(() => formulas++);
  const others = book.sheets.some(each => each !== sheet && each.cells.usedBounds().rows > 0);
  const leavesOut = formulas > 0 || others || book.chartSheets.length > 0;
  return { ...encodeText(text, format), leavesOut };
}

const quoted = (text: string, delimiter: string) =>
  text.includes(delimiter) || /["\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
