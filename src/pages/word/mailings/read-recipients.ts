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
import { calculatedWorkbook } from '#xlsx/editor/calculated-workbook.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { parseRange, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { decodeText } from '#xlsx/text-files/encoding.ts';
import { delimiterOf, splitRecords } from '#xlsx/text-files/records.ts';
import { readSeparatorLine } from '#xlsx/text-files/separator-line.ts';

/** The first row names the columns. Fails for a file without any. `table` names a sheet, range or table of a workbook. */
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
    fields: columnNames(fields),
    rows: rows.map(({ texts }) => texts),
    ...(head?.values && { values: rows.map(({ values = [] }) => values) }),
  };
}

/** The headings; those that are there again have a number behind them, as in other programs. */
function columnNames(headings: readonly string[]): readonly string[] {
  const taken = new Set<string>();
  return headings.map((heading, at) => {
    const wanted = heading.trim() || tr('Column {number}', { number: at + 1 });
    let name = wanted;
    for (let number = 1; taken.has(name.toLowerCase()); number++) name = wanted + number;
    taken.add(name.toLowerCase());
    return name;
  });
}

interface SourceRow {
  readonly texts: readonly string[];
  /** The numbers and dates that a workbook holds; its texts show them in one form only. */
  readonly values?: readonly (number | Date | undefined)[];
}

function rowsOf(name: string, bytes: Uint8Array, table?: string): readonly SourceRow[] {
  if (isWorkbook(name, bytes)) return listIn(sheetRows(name, bytes, table));
  if (/\.doc[xm]?$/i.test(name)) return tableRows(bytes).map(texts => ({ texts }));
  const { delimiter, rows } = readSeparatorLine(decodeText(bytes).text);
  return splitRecords(rows, delimiter ?? (delimiterOf(rows) || ',')).map(texts => ({ texts }));
}

/** Also a text file that is open as a workbook, with unsaved edits. */
const isWorkbook = (name: string, bytes: Uint8Array) =>
  /\.xls[xm]?$/i.test(name) || (bytes[0] === 0x50 && bytes[1] === 0x4b && !/\.doc[xm]?$/i.test(name));

/** What of a workbook may be a list: a sheet, a named range or a table. */
export interface RecipientSource {
  /** As programs name it: a sheet with a `$` at its end. */
  readonly table: string;
  readonly label: string;
}

/** The sheets of a workbook that hold anything, the one in front first, then its ranges; nothing for other files. */
export function recipientSources(name: string, bytes: Uint8Array): readonly RecipientSource[] {
  if (!isWorkbook(name, bytes)) return [];
  const book = parseXlsx(bytes);
  const filled = book.sheets.filter(({ cells }) => cells.usedBounds().rows > 0);
  const sheets = [
    ...filled.filter(({ id }) => id === book.activeSheet),
    ...filled.filter(({ id }) => id !== book.activeSheet),
  ];
  const ranges = [
    ...book.sheets.flatMap(sheet => sheet.tables.map(({ name, range }) => ({ name, sheet, range }))),
    ...book.names.flatMap(({ name, hidden }) => {
      const area = hidden || name.startsWith('_xlnm') ? undefined : namedArea(book, name);
      return area ? [{ name, ...area }] : [];
    }),
  ].filter(({ range }) => range.bottom > range.top);
  // A range that is all of its sheet is no other list.
  const isWhole = ({ sheet, range }: (typeof ranges)[number]) => {
    const { rows, columns } = sheet.cells.usedBounds();
    return range.top === 1 && range.left === 1 && range.bottom >= rows && range.right >= columns;
  };
  return [
    ...sheets.map(sheet => ({ table: `${sheet.name}$`, label: sheet.name })),
    ...ranges.filter(each => !isWhole(each)).map(({ name }) => ({ table: name, label: name })),
  ];
}

/** The cells that a letter names; those of the sheet in front where it names none, or the only sheet got another name. */
function areaOf(book: Workbook, table: string): { readonly sheet: Sheet; readonly range: Range } | undefined {
  // Other programs write a sheet as 'My List$', and cells of it behind that.
  const [, name = '', cells] = /^(.*?)(?:\$([A-Z]+\d+:[A-Z]+\d+)?)?$/is.exec(
    table.replace(/^'(.*)'$/s, '$1'),
  )!;
  const named = book.sheets.find(each => each.name.toLowerCase() === name.toLowerCase());
  const front = book.sheets.find(each => each.id === book.activeSheet) ?? book.sheets[0];
  const isRenamed = /\$'?$/.test(table) && book.sheets.length === 1;
  const sheet = named ?? (table === '' || isRenamed ? front : undefined);
  if (!sheet) return tableArea(book, name) ?? namedArea(book, name);
  if (cells) return { sheet, range: parseRange(cells) };
  const { rows, columns } = sheet.cells.usedBounds();
  return { sheet, range: { top: 1, left: 1, bottom: rows, right: columns } };
}

/** The cells that a name stands for; nothing for a name that is computed. */
function namedArea(book: Workbook, name: string) {
  const formula = book.names.find(each => each.name.toLowerCase() === name.toLowerCase())?.formula ?? '';
  const [, prefix = '', cells] = /^(.+)!(\$?[A-Z]+\$?\d+:\$?[A-Z]+\$?\d+)$/i.exec(formula) ?? [];
  const [own] = prefixSheets(prefix);
  const sheet = book.sheets.find(each => each.name === own);
  return sheet && cells ? { sheet, range: parseRange(cells.replaceAll('$', '')) } : undefined;
}

const tableArea = (book: Workbook, name: string) =>
  book.sheets
    .flatMap(sheet => sheet.tables.map(table => ({ sheet, range: table.range, name: table.name })))
    .find(each => each.name.toLowerCase() === name.toLowerCase());

function sheetRows(file: string, bytes: Uint8Array, table = ''): readonly SourceRow[] {
  const book = calculatedWorkbook(bytes);
  const area = areaOf(book, table);
  if (!area)
    throw new UserFacingError(
      tr('“{name}” no longer has “{table}”. Choose the list again: Mailings ▸ Select Recipients.', {
        name: file,
        table,
      }),
    );
  const { sheet, range } = area;
  const look = { date1904: book.date1904, locale: region(), builtinDateLocale: region() };
  const places = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => from + at);
  return places(range.top, range.bottom).map(row => {
    const cells = places(range.left, range.right).map(column => sheet.cells.at(row, column));
    return {
      // Formats of money leave room around the number, which is no part of a letter.
      texts: cells.map(cell => (cell ? formatCell(cell, look).trim() : '')),
      values: cells.map(cell => cell && storedValue(cell, book.date1904)),
    };
  });
}

/** The rows from the headings on, without titles above them and empty columns beside. */
function listIn(rows: readonly SourceRow[]): readonly SourceRow[] {
  const counts = rows.map(({ texts }) => texts.filter(Boolean).length);
  const most = Math.max(0, ...counts);
  const head = counts.findIndex(count => count > 0 && count * 2 >= most && !(count === 1 && most > 2));
  const list = rows.slice(Math.max(0, head));
  const columns = [...(list[0]?.texts.keys() ?? [])].filter(at => list.some(({ texts }) => texts[at]));
  return list.map(({ texts, values = [] }) => ({
    texts: columns.map(at => texts[at]!),
    values: columns.map(at => values[at]),
  }));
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
