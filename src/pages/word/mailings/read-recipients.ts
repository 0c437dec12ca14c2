// Reads a list of recipients: the first table of a document, the sheet in front of a workbook, or delimited text.
import type { Recipients } from '#docx/edit/merge/recipients.ts';
import { cellContent } from '#docx/model/table.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { region } from '#pages/shared/settings/writing.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { decodeText } from '#xlsx/text-files/encoding.ts';
import { delimiterOf, splitRecords } from '#xlsx/text-files/records.ts';

/** The first row names the columns. Fails for a file without any. `table` names a sheet of a workbook. */
export function readRecipients(name: string, bytes: Uint8Array, table?: string): Recipients {
  const [fields = [], ...rows] = rowsOf(name, bytes, table).filter(row =>
    row.some(field => field.trim() !== ''),
  );
  if (fields.length === 0 || rows.length === 0)
    throw new UserFacingError(
      tr('“{name}” holds no list: the first row names the columns, and each row below is a recipient.', {
        name,
      }),
    );
  return {
    name,
    fields: fields.map((field, at) => field.trim() || tr('Column {number}', { number: at + 1 })),
    rows,
  };
}

function rowsOf(name: string, bytes: Uint8Array, table?: string): readonly (readonly string[])[] {
  if (/\.xls[xm]$/i.test(name)) return sheetRows(bytes, table);
  if (/\.doc[xm]$/i.test(name)) return tableRows(bytes);
  const { text } = decodeText(bytes);
  return splitRecords(text, delimiterOf(text) || ',');
}

function sheetRows(bytes: Uint8Array, table = ''): readonly (readonly string[])[] {
  const book = parseXlsx(bytes);
  // Other programs write a sheet as 'My List$'.
  const asked = table.replace(/^'(.*)'$/, '$1').replace(/\$$/, '');
  const sheet =
    book.sheets.find(each => each.name === asked) ??
    book.sheets.find(each => each.id === book.activeSheet) ??
    book.sheets[0];
  const { rows, columns } = sheet.cells.usedBounds();
  const look = { date1904: book.date1904, locale: region(), builtinDateLocale: region() };
  return Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (_, column) => {
      const cell = sheet.cells.at(row + 1, column + 1);
      return cell ? formatCell(cell, look) : '';
    }),
  );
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
