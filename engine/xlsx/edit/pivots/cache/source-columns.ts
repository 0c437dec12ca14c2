// The values that a PivotTable's cache is made of: read from the cells of its source, or from the records that it has.
import type { Paced } from '#core/bytes/paced.ts';
import { isDateFormat } from '#formats/number-format/format-number.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { WorkbookHost } from '#xlsx/calculation/workbook-host.ts';
import { type CellLook, formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { evaluateAreas } from '#xlsx/formula/evaluate/evaluator.ts';
import { lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { aboveTotals, type Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';
import { RecordReader } from '#xlsx/pivots/layout/items.ts';
import { cacheRecords, type PivotCache, type PivotSource } from '#xlsx/pivots/model/cache.ts';
import { blankValue, type PivotValue } from '#xlsx/pivots/model/values.ts';

/** What isn't a number, by the record. A text that comes often is kept once. */
class OtherValues {
  readonly #values: PivotValue[] = [];
  readonly #texts = new Map<string, PivotValue>();

  get(record: number): PivotValue | undefined {
    return this.#values[record];
  }

  set(record: number, value: PivotValue): void {
    this.#values[record] = value;
  }

  setText(record: number, text: string): void {
    let value = this.#texts.get(text);
    if (!value) this.#texts.set(text, (value = { kind: 's', value: text }));
    this.#values[record] = value;
  }
}

export interface SourceColumn {
  /** As its heading reads. */
  readonly name: string;
  /** What a number as a heading may be called in files of another region or of an earlier version. */
  readonly otherNames: readonly string[];
  /** The code by which the first value is shown. */
  readonly format: string;
  /** Numbers in a flat array; not a number where the record holds something else. */
  readonly numbers: Float64Array;
  readonly others: Pick<OtherValues, 'get'>;
}

export interface SourceRecords {
  readonly count: number;
  readonly columns: readonly SourceColumn[];
}

export const valueIn = ({ numbers, others }: SourceColumn, record: number): PivotValue => {
  const number = numbers[record]!;
  return Number.isNaN(number) ? (others.get(record) ?? blankValue) : { kind: 'n', value: number };
};

export class PivotTableError extends UserFacingError {
  override name = 'PivotTableError';
}

interface SourceArea {
  readonly sheet: Sheet;
  readonly range: Range;
}

/** Where the source lies now; nothing when it is gone, or lies outside of the workbook. */
export function sourceArea(book: Workbook, source: PivotSource): SourceArea | undefined {
  if (!source) return undefined;
  if ('ref' in source) {
    const sheet = sheetNamed(book, source.sheet);
    return sheet && { sheet, range: parseRange(source.ref) };
  }
  const wanted = source.name.toLowerCase();
  for (const sheet of book.sheets) {
    const table = sheet.tables.find(({ name }) => name.toLowerCase() === wanted);
    if (table) return { sheet, range: aboveTotals(table) };
  }
  return namedArea(book, source.name);
}

/** A name that stands for cells. */
function namedArea(book: Workbook, name: string): SourceArea | undefined {
  if (!book.names.some(each => each.name.toLowerCase() === name.toLowerCase())) return undefined;
  const place = { sheet: book.sheets[0]!.id, row: 1, column: 1 };
  const [area] = evaluateAreas(name, new WorkbookHost(book), place) ?? [];
  const sheet = area && book.sheets.find(({ id }) => id === area.sheet);
  return sheet && { sheet, range: area };
}

const rowsAtOnce = 10_000;

/** The first row names the fields, as that look shows it. */
export function* readingSource({ sheet, range }: SourceArea, look: CellLook): Paced<SourceRecords> {
  const { top, left, right } = range;
  // Whole columns end with the last row that holds something; of other blank rows at the end, one stands for all.
  const end = range.bottom === lastRow ? usedRows(sheet, range).bottom : sheet.cells.rowsEnd;
  const bottom = Math.min(range.bottom, Math.max(end, top + 1));
  const count = bottom - top;
  const headings = Array.from({ length: right - left + 1 }, (_, at) => sheet.cells.at(top, left + at));
  const names = headings.map(heading => headingNames(heading, look));
  if (count < 1 || names.some(([name]) => name.trim() === '')) {
    throw new PivotTableError(
      tr(
        'The PivotTable field name is not valid. To create a PivotTable report, you must use data that is organized as a list with labeled columns.',
      ),
    );
  }
  const columns = uniqueNames(names.map(([name]) => name)).map((name, at) => ({
    name,
    otherNames: names[at]!.slice(1),
    format: 'General',
    numbers: new Float64Array(count).fill(Number.NaN),
    others: new OtherValues(),
  }));
  // Most cells of a column have the same format.
  const dates = new Map<string, boolean>();
  const isDate = (format: string) => {
    let known = dates.get(format);
    if (known === undefined) dates.set(format, (known = isDateFormat(format)));
    return known;
  };
  const take = ({ row, column, value, valueType, style }: Cell) => {
    const field = columns[column - left]!;
    const record = row - top - 1;
    if (record === 0) field.format = style.numberFormat;
    if (value === null) return;
    const isNumber = typeof value === 'number';
    if (isNumber && !isDate(style.numberFormat)) field.numbers[record] = value;
    else if (isNumber) field.others.set(record, { kind: 'd', value: Math.round(value * 86_400) / 86_400 });
    else if (valueType === 'e') field.others.set(record, { kind: 'e', value });
    else if (typeof value === 'string') field.others.setText(record, value);
    else field.others.set(record, { kind: 'b', value });
  };
  for (let from = top + 1; from <= bottom; from += rowsAtOnce) {
    const to = Math.min(from + rowsAtOnce - 1, bottom);
    sheet.cells.forEachIn({ top: from, bottom: to, left, right }, take);
    yield (to - top) / count;
  }
  return { count, columns };
}

type HeadingNames = readonly [name: string, ...others: string[]];

/** Between them they write dates in the ways that colleagues may have, whose files are refreshed here. */
const regions = ['en-US', 'en-GB', 'de-DE', 'fr-FR', 'es-ES', 'it-IT', 'sv-SE'];

/** Dates and other numbers are called what their cells show. */
function headingNames(heading: Cell | undefined, look: CellLook): HeadingNames {
  const plain = String(heading?.value ?? '');
  if (!heading || typeof heading.value !== 'number') return [plain];
  const elsewhere = regions.map(locale =>
    formatCell(heading, lookFor({ date1904: look.date1904 === true }, { locale })),
  );
  return [formatCell(heading, look) || plain, ...elsewhere, plain];
}

function uniqueNames(names: readonly string[]): readonly string[] {
  const taken = new Set<string>();
  return names.map(wanted => {
    let name = wanted;
    for (let number = 2; taken.has(name.toLowerCase()); number++) name = wanted + number;
    taken.add(name.toLowerCase());
    return name;
  });
}

/** The records as the cache has them, whatever became of its source. */
export function cachedColumns(
  book: Workbook,
  cache: PivotCache,
  formatOf: (id: number) => string,
): SourceRecords {
  const system = book.date1904 ? 1904 : 1900;
  const records = cacheRecords(book.package, cache.part, system);
  if (!records) throw new PivotTableError(tr('The PivotTable was saved without its data. Refresh it first.'));
  const reader = new RecordReader(cache, records, system);
  const columns = cache.fields.flatMap(({ name, isStored, numberFormat }, at) => {
    if (!isStored) return [];
    const numbers = new Float64Array(records.count).fill(Number.NaN);
    const others = new OtherValues();
    const value = reader.values(at);
    for (let record = 0; record < records.count; record++) {
      const read = value(record);
      if (typeof read === 'number') numbers[record] = read;
      else if (read.kind === 'n') numbers[record] = Number(read.value);
      else if (read.kind !== 'm') others.set(record, read);
    }
    return [{ name, otherNames: [], format: formatOf(numberFormat), numbers, others }];
  });
  return { count: records.count, columns };
}
