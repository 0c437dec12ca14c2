// Reads a list of recipients: the first table of a document, the sheet in front of a workbook, or delimited text.

import type { Recipients } from '#docx/edit/merge/recipients.ts';
import { cellContent } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { datetimeFromSerial } from '#formats/dates/serials.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { decodeText } from '#xlsx/text-files/encoding.ts';
import { delimiterOf, splitRecords } from '#xlsx/text-files/records.ts';

/** The first row names the columns. Fails for a file without any. `table` names a sheet of a workbook. */
export function readRecipients(name: string, bytes: Uint8Array, table?: string): Recipients {
  const [head, ...rows] = rowsOf(name, bytes, table).filter(({ texts }) =>
    texts.some(field => field.trim() !== ''),
  );
  const fields = head?.texts ?? [];
  if (fields.length === 0 || rows.length === 0)
    throw new UserFacingError(
      tr('“{name}” holds no list: the first row names the columns, and each row below is a recipient.', {
        name,
      }),
    );
  return {
    name,
    fields: fields.map((field, at) => field.trim() || tr('Column {number}', { number: at + 1 })),
    rows: rows.map(({ texts }) => texts),
    ...(head?.values && { values: rows.map(({ values = [] }) => values) }),
  };
}

interface SourceRow {
  readonly texts: readonly string[];
  /** The numbers and dates that a workbook holds; its texts show them in one form only. */
  readonly values?: readonly (number | Date | undefined)[];
}

function rowsOf(name: string, bytes: Uint8Array, table?: string): readonly SourceRow[] {
  if (isWorkbook(name)) return sheetRows(bytes, table);
  if (/\.doc[xm]?$/i.test(name)) return tableRows(bytes).map(texts => ({ texts }));
  const { text } = decodeText(bytes);
  return splitRecords(text, delimiterOf(text) || ',').map(texts => ({ texts }));
}

/** The sheets of a workbook that hold anything, the one in front first; nothing for other files. */
export function recipientSheets(name: string, bytes: Uint8Array): readonly string[] {
  if (!isWorkbook(name)) return [];
  const { sheets, activeSheet } = parseXlsx(bytes);
  const filled = sheets.filter(({ cells }) => cells.usedBounds().rows > 0);
  return [
    ...filled.filter(({ id }) => id === activeSheet),
    ...filled.filter(({ id }) => id !== activeSheet),
  ].map(sheet => sheet.name);
}

const isWorkbook = (name: string) => /\.xls[xm]?$/i.test(name);

function sheetRows(bytes: Uint8Array, table = ''): readonly SourceRow[] {
  const book = parseXlsx(bytes);
  // Other programs write a sheet as 'My List$'.
  const asked = table.replace(/^'(.*)'$/, '$1').replace(/\$$/, '');
  const sheet =
    book.sheets.find(each => each.name === asked) ??
    book.sheets.find(each => each.id === book.activeSheet) ??
    book.sheets[0];
  const { rows, columns } = sheet.cells.usedBounds();
  const look = { date1904: book.date1904, locale: region(), builtinDateLocale: region() };
  return Array.from({ length: rows }, (_, row) => {
    const cells = Array.from({ length: columns }, (_, column) => sheet.cells.at(row + 1, column + 1));
    return {
      // Formats of money leave room around the number, which is no part of a letter.
      texts: cells.map(cell => (cell ? formatCell(cell, look).trim() : '')),
      values: cells.map(cell => cell && storedValue(cell, book.date1904)),
    };
  });
}

function storedValue({ value, style }: Cell, date1904: boolean): number | Date | undefined {
  if (typeof value !== 'number') return undefined;
  const date = isDateFormat(style.numberFormat)
    ? datetimeFromSerial(date1904 ? 1904 : 1900, value)
    : undefined;
  if (!date) return value;
  const { year, month, day, hour, minute, second } = date;
  return new Date(year, month - 1, day, hour, minute, second);
}

function tableRows(bytes: Uint8Array): readonly (readonly string[])[] {
  const table = parseDocx(bytes).blocks.find(block => block.kind === 'table');
  return (
    table?.rows.map(row =>
      row.cells.map(cell =>
        cellContent(cell)
          .flatMap(block => (block.kind === 'paragraph' ? [block.runs.map(run => run.text).join('')] : []))
          .join('\n'),
      ),
    ) ?? []
  );
}
