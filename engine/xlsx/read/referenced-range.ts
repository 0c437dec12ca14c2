// The cells that drawings name: one area, written as in a formula.
import { lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';

export interface ReferencedRange {
  readonly sheet: Sheet;
  readonly range: Range;
}

/** Nothing for lists, names, other workbooks and sheets that aren't there. Without a sheet's name, `home` is meant. */
export function referencedRange(book: Workbook, home: Sheet, reference: string): ReferencedRange | undefined {
  const mark = reference.lastIndexOf('!');
  const name = reference
    .slice(0, Math.max(mark, 0))
    .replace(/^'([\s\S]*)'$/, '$1')
    .replaceAll("''", "'");
  const sheet = mark < 0 ? home : sheetNamed(book, name);
  if (!sheet) return undefined;
  try {
    return { sheet, range: parseRange(reference.slice(mark + 1).replaceAll('$', '')) };
  } catch {
    return undefined;
  }
}

const wholeColumns = /(?<=^|!)\$?([A-Z]{1,3}):\$?([A-Z]{1,3})$/i;

/** The same as people write it, and as a click on column headers does: also whole columns, and behind an equals sign. */
export function typedRange(book: Workbook, home: Sheet, text: string): ReferencedRange | undefined {
  const plain = text.trim().replace(/^=/, '');
  const cells = plain.replace(wholeColumns, (_, from, to) => `${from}1:${to}${lastRow}`);
  return referencedRange(book, home, cells);
}
