// A delimited text file as a workbook of one sheet.
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { putChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { escapeText } from '#core/xml/entities.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalDate } from '#formats/locale/regional-dates.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { columnName } from '#xlsx/model/address.ts';
import { numberFormatId } from '#xlsx/package/number-format-id.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { guessDates } from './date-columns.ts';
import { decodeText } from './encoding.ts';
import { guessSeparators } from './number-signs.ts';
import { codeColumns, delimiterOf, fitsSheet, splitLongFields, splitRecords } from './records.ts';
import { readSeparatorLine } from './separator-line.ts';
import { measuredRows, usualWidth, widthForText } from './text-widths.ts';
import { blankOf, looksNumeric, type TypedField, typedField } from './typed-field.ts';

export interface TextFile {
  readonly bytes: Uint8Array;
  readonly name: string;
  readonly locale: string;
}

/** `blank` is a workbook with one empty sheet, in which the fields go. */
export function textIntoWorkbook({ bytes, name, locale }: TextFile, blank: Uint8Array): Uint8Array {
  // A separator line is taken off before anything is judged, so it neither becomes a row nor sways
  // the guesses below.
  const { delimiter: told, rows: text } = readSeparatorLine(decodeText(bytes).text);
  // A delimiter named in the file wins over the file's ending, and that over a guess. The guess
  // may be "", which makes each line a single field.
  const delimiter = told ?? (/\.(?:tsv|tab)$/i.test(name) ? '\t' : delimiterOf(text));
  // Long fields are split before the size is checked, because each split adds a row.
  const records = splitLongFields(splitRecords(text, delimiter));
  if (!fitsSheet(records)) {
    throw new UserFacingError(
      tr('{name} has more rows or columns than a worksheet holds (1,048,576 rows by 16,384 columns).', {
        name,
      }),
    );
  }
  const source = new OfficePackage(blank);
  const formats = new FormatList(source);
  // Building the rows also fills `formats` with the cell formats they refer to, so `finish` has to
  // come after this.
  const rows = new TextEncoder().encode(rowsOf(records, { locale, blank: blankOf(text) }, formats));
  const part = 'xl/worksheets/sheet1.xml';
  const markup = sheetMarkup(source.bytes(part));
  // The columns have to be in the tree before `written` puts the sheet together.
  putChild(markup.root, 'cols', widthsOf(markup.root, records));
  const sheet = markup.written([{ source: rows, start: 0, end: rows.length }]);
  source.replacePart(part, joinedBytes(sheet));
  formats.finish();
  // A copy, so that the result doesn't hold on to the buffer behind the view.
  return source.toBytesView().slice();
}

/** Dates and long numbers need wider columns to be seen at all. */
function widthsOf(root: LosslessNode, records: readonly string[][]): LosslessNode | undefined {
  // The longest field of each column, in UTF-16 units, among the first rows only.
  const lengths: number[] = [];
  for (const record of records.slice(0, measuredRows)) {
    for (const [at, { length }] of record.entries()) lengths[at] = Math.max(lengths[at] ?? 0, length);
  }
  const columns = lengths.flatMap((length, at) => {
    // Such a column gets no entry and keeps the sheet's usual width.
    if (length < usualWidth) return [];
    const width = widthForText(length);
    return [
      create(sameNamespace(root, 'col'), { min: at + 1, max: at + 1, width, bestFit: 1, customWidth: 1 }),
    ];
  });
  return columns.length > 0 ? create(sameNamespace(root, 'cols'), {}, columns) : undefined;
}

/**
 * Decides for whole columns first and then for each field: codes and fields with a foreign decimal
 * sign are texts, the others get a value if `typedField` finds one. Row and column numbers come
 * from the position in the records, so skipping empty fields shifts nothing.
 */
function rowsOf(
  records: readonly string[][],
  { locale, blank }: { readonly locale: string; readonly blank: string | undefined },
  formats: FormatList,
): string {
  // One name for each column of the longest record, worked out once instead of for each cell.
  const names = Array.from(
    { length: records.reduce((most, { length }) => Math.max(most, length), 0) },
    (_, at) => columnName(at + 1),
  );
  const codes = codeColumns(records);
  const foreign = foreignDates(records, locale);
  const decimal = foreignDecimal(records, locale);
  const rows: string[] = [];
  for (const [index, record] of records.entries()) {
    let cells = '';
    for (const [at, field] of record.entries()) {
      if (field === '') continue;
      // Checked before `typedField`, which sees a single field and can't know what its column or
      // the file says.
      const isText = codes.has(at) || (decimal !== undefined && field.includes(decimal));
      const typed = isText ? undefined : typedField(field, locale, blank, foreign.get(at));
      const address = `${names[at]}${index + 1}`;
      cells += typed ? cellOf(address, typed, formats) : textCell(address, field, locale, formats);
    }
    // A record of empty fields writes no row, but still counts: the next one's number comes from
    // `index`.
    if (cells) rows.push(`<row r="${index + 1}">${cells}</row>`);
  }
  return rows.join('');
}

/** Enough to meet a day behind the twelfth. */
const judgedRecords = 5000;

/**
 * For each sign a region that writes the day first with it; its locale then reads the column in
 * place of the file's own.
 */
const dayFirstRegions: Readonly<Record<string, string>> = { '.': 'de-DE', '/': 'en-GB', '-': 'nl-NL' };

/**
 * Columns whose dates aren't written like those of the region, with one that has theirs: else the 3rd of April would come as
 * the 4th of March, and the 25th or 25.04.2026 as a text.
 */
function foreignDates(records: readonly string[][], locale: string): ReadonlyMap<number, string> {
  const own = regionalDate(locale);
  const found = new Map<number, string>();
  const judged = records.slice(0, judgedRecords);
  for (const [column, order] of guessDates(judged)) {
    // Dates from the year on don't depend on the order of a region.
    if (order === 'YMD') continue;
    // Headings and other fields that don't begin like a date add nothing. The first sign found
    // stands for the column.
    const signs = judged.flatMap(record => /^\s*\d\d?([./-])\d/.exec(record[column] ?? '')?.[1] ?? []);
    const isDayFirst = order === 'DMY';
    // Both must agree: 25/04/2026 has the day first as in Germany, but its slash sends the column
    // to en-GB.
    if (isDayFirst === own.dayFirst && signs[0] === own.separator) continue;
    found.set(column, isDayFirst ? dayFirstRegions[signs[0]!]! : 'en-US');
  }
  return found;
}

/**
 * The decimal sign of a file that the region has between thousands: 12,5 stays a text there, and 333,333 is no third of a
 * million beside it.
 */
function foreignDecimal(records: readonly string[][], locale: string): string | undefined {
  // Nothing where the sampled numbers contradict each other or none tells; then each field is read
  // by the region's signs alone.
  const decimal = guessSeparators(records.slice(0, judgedRecords))?.decimal;
  // For en-US with the fields 333,333 and 12,5, only the second is clear and makes the comma the
  // decimal sign. That is the region's sign between thousands, so both stay texts.
  return decimal === punctuationOf(locale).group ? decimal : undefined;
}

/** Codes such as 007 have the format of texts: they stay what they are when somebody edits them, or adds more below. */
function textCell(address: string, field: string, locale: string, formats: FormatList): string {
  const text = escapeText(escapedText(field));
  // Only texts that could pass for numbers need the format; words do without.
  const style = looksNumeric(field, locale) ? ` s="${formats.index('@')}"` : '';
  return `<c r="${address}"${style} t="inlineStr"><is><t xml:space="preserve">${text}</t></is></c>`;
}

/**
 * A boolean has a cell type of its own and no style. Index 0 is left out, as a cell without a
 * style uses the first format anyway.
 */
function cellOf(address: string, typed: TypedField, formats: FormatList): string {
  if (typeof typed.value === 'boolean') return `<c r="${address}" t="b"><v>${Number(typed.value)}</v></c>`;
  const style = formats.index(typed.numberFormat);
  return `<c r="${address}"${style ? ` s="${style}"` : ''}><v>${typed.value}</v></c>`;
}

/** Adds a cell format for each number format to the blank workbook's stylesheet. */
class FormatList {
  readonly #source: OfficePackage;
  readonly #parts: WorkbookParts;
  readonly #root: LosslessNode;
  readonly #list: LosslessNode;
  /**
   * General is taken to be the first format of the blank workbook, so asking for it adds nothing.
   */
  readonly #indexes = new Map([['General', 0]]);

  constructor(source: OfficePackage) {
    this.#source = source;
    this.#parts = new WorkbookParts(source);
    this.#root = this.#parts.root('xl/styles.xml');
    this.#list = first(this.#root, 'cellXfs')!;
  }

  index(code: string): number {
    let index = this.#indexes.get(code);
    if (index === undefined) {
      const numFmtId = numberFormatId(this.#root, code);
      const attributes = { numFmtId, fontId: 0, fillId: 0, borderId: 0, xfId: 0, applyNumberFormat: 1 };
      // A cell refers to its format by position, so the index is the length before the new one is
      // appended: with one format in the list the next gets 1, and the count becomes 2. Formats
      // may only be added at the end, or cells already written would point to others.
      index = elements(this.#list).length;
      this.#list.children.push(create(sameNamespace(this.#root, 'xf'), attributes));
      setAttribute(this.#list, 'count', index + 1);
      this.#indexes.set(code, index);
    }
    return index;
  }

  /**
   * Until this is called, the new formats exist only in the parsed stylesheet and not in the
   * package, while the sheet already refers to them.
   */
  finish(): void {
    this.#source.replacePart('xl/styles.xml', this.#parts.bytes('xl/styles.xml'));
  }
}
