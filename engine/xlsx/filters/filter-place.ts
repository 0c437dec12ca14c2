// Where the filters of sheets and tables stand, and which rows they cover.
import { remembered } from '#core/lists/remembered.ts';
import { attribute, booleanAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { child } from '#core/xml/node.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { parseRange, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { aboveTotals, type Sheet, type Table } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { storedShell } from '#xlsx/read/sheet-shell.ts';
import { type ColumnFilter, hasCriteria, readFilterColumns } from './column-filter.ts';

export interface FilterPlace {
  /** Headers included, totals not. */
  readonly range: Range;
  /** By the column's place in the range. */
  readonly columns: ReadonlyMap<number, ColumnFilter>;
  /** Something is asked of a column, known or not. */
  readonly active: boolean;
  /** Columns without a button. */
  readonly bare: ReadonlySet<number>;
  /** Nothing for the sheet's own filter. */
  readonly table?: Table;
}

const storedFilter = (
  { package: source }: Workbook,
  part: string,
  isSheet: boolean,
): LosslessNode | undefined =>
  source.has(part) ? filterIn(source.partVersion(part)!, source, part, isSheet) : undefined;

/** The stored element, read once for each version of its part; nobody changes it. */
const filterIn = remembered(
  (_version: object, source: OfficePackage, part: string, isSheet: boolean): LosslessNode | undefined =>
    isSheet ? filterOfSheet(source, part) : first(storedRoot(source, part), 'autoFilter'),
);

/** Most sheets have none, as what was read to paint them tells already. */
const filterOfSheet = (source: OfficePackage, part: string) =>
  child(storedShell(source, part), 'autoFilter') &&
  first(sheetMarkup(source.partPeekBytes(part)).root, 'autoFilter');

/** The sheet's own filter; nothing where it has no buttons. */
export function sheetFilter(book: Workbook, sheet: Sheet): FilterPlace | undefined {
  const filter = storedFilter(book, sheet.part, true);
  const range = filter && rangeIn(attribute(filter, 'ref'));
  return range && { range, ...asked(filter) };
}

const asked = (filter: LosslessNode): Pick<FilterPlace, 'columns' | 'active' | 'bare'> => ({
  columns: readFilterColumns(filter),
  active: hasCriteria(filter),
  bare: new Set(
    elements(filter, 'filterColumn')
      .filter(
        each =>
          (booleanAttribute(each, 'hiddenButton') ?? false) ||
          !(booleanAttribute(each, 'showButton') ?? true),
      )
      .map(each => Number(attribute(each, 'colId') ?? 0)),
  ),
});

export function tableFilter(book: Workbook, table: Table): FilterPlace | undefined {
  const filter = table.headerRows > 0 ? storedFilter(book, table.part, false) : undefined;
  if (!filter) return undefined;
  return { range: aboveTotals(table), ...asked(filter), table };
}

/** The filter that covers the cell: a table's before the sheet's. */
export function filterAt(book: Workbook, sheet: Sheet, row: number, column: number): FilterPlace | undefined {
  const table = sheet.tables.find(each => rangeHolds(each.range, row, column));
  if (table) return tableFilter(book, table);
  const own = sheetFilter(book, sheet);
  return own && rangeHolds(own.range, row, column) ? own : undefined;
}

/** The same filter after a change. */
export function currentPlace(
  { book }: { readonly book: Workbook },
  sheet: Sheet,
  place: FilterPlace,
): FilterPlace | undefined {
  if (!place.table) return sheetFilter(book, sheet);
  const table = sheet.tables.find(each => each.part === place.table!.part);
  return table && tableFilter(book, table);
}

/** Whether the header cell has a button. */
export const hasButton = ({ range, bare }: FilterPlace, row: number, column: number): boolean =>
  row === range.top && !bare.has(column - range.left);

/** The rows below the headers. */
export const filteredRows = ({ range }: FilterPlace): Range => ({ ...range, top: range.top + 1 });

function rangeIn(text: string | undefined): Range | undefined {
  try {
    return text ? parseRange(text) : undefined;
  } catch {
    return undefined;
  }
}
