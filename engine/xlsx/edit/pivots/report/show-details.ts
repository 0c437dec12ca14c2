// The records behind a value of a PivotTable, as a table on a sheet of their own.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { booleanAttr } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { restyled } from '#xlsx/edit/cells/enter.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { makeTable } from '#xlsx/edit/tables/make-table.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastRow, type Position } from '#xlsx/model/address.ts';
import { blankCell } from '#xlsx/model/blank-cell.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type PivotLayout, type PivotPlace, pivotLayouts, pivotPlace } from '#xlsx/pivots/data/layouts.ts';
import { recordTest } from '#xlsx/pivots/layout/counted-records.ts';
import { RecordReader } from '#xlsx/pivots/layout/items.ts';
import { cacheRecords } from '#xlsx/pivots/model/cache.ts';
import type { PivotDefinition } from '#xlsx/pivots/model/definition.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';
import { cacheOf, definitionOf, formatCode, type ReportPlace } from '#xlsx/pivots/reports.ts';

/** The value of a report that a cell shows, where its records can be shown. */
export function detailsAt(
  book: Workbook,
  { sheet, part }: ReportPlace,
  { row, column }: Position,
): { readonly layout: PivotLayout; readonly place: PivotPlace } | undefined {
  // A missing attribute allows it; only a stored false refuses.
  if (booleanAttr(book.package.xml(part), 'enableDrill') === false) return undefined;
  const layout = pivotLayouts(book, sheet).find(each => each.part === part);
  // Cells above or left of the first result are ruled out before pivotPlace() is asked.
  const place =
    layout && row >= layout.firstRow && column >= layout.firstColumn && pivotPlace(layout, row, column);
  return layout && place ? { layout, place } : undefined;
}

/** The new sheet stands before that of the report, and shows. Run it within a step. */
export function* showingDetails(editor: WorkbookEditor, report: ReportPlace, at: Position): Paced<void> {
  // Held from before the sheet is inserted: records, cache, definition and formats are all read
  // from this version of the book.
  const { book } = editor;
  const found = detailsAt(book, report, at);
  if (!found) throw new PivotTableError(tr('Select a value of a PivotTable that may show its details.'));
  const system = book.date1904 ? 1904 : 1900;
  // This check and the one above come before insertSheet(), so a refusal leaves no empty sheet
  // behind.
  const records = report.cache && cacheRecords(book.package, report.cache, system);
  if (!records) throw new PivotTableError(tr('The PivotTable was saved without its data. Refresh it first.'));
  const cache = cacheOf(book, report.cache!);
  const definition = definitionOf(book, report.part);
  const reader = new RecordReader(cache, records, system);
  const counts = recordTest(definition, cache, reader, new Set());
  const leadsThere = placeTest(definition, found.layout, found.place, reader);
  // Fields that aren't stored get no column, but the reader still needs the number from the full
  // list: with field 1 of three not stored, fields 0 and 2 fill columns 1 and 2.
  const fields = cache.fields.flatMap(({ name, numberFormat, isStored }, field) =>
    isStored ? [{ name, format: formatCode(book, numberFormat), readValue: reader.values(field) }] : [],
  );
  const sheet = insertSheet(editor, undefined, report.sheet.tab);
  const put = (row: number, column: number, value: PivotValue, format?: string) => {
    const cell = cellOf(sheet, row, column, value);
    if (cell) editor.putCell(sheet, format ? restyled(editor, cell, { numberFormat: format }) : cell);
  };
  for (const [column, { name }] of fields.entries()) put(1, column + 1, { kind: 's', value: name });
  // The last row written, so far the header. The loop ends once this reaches lastRow, and further
  // records are left out.
  let row = 1;
  for (let record = 0; record < reader.count && row < lastRow; record++) {
    // Comes before the tests, so that pauses and progress go on through long runs of records that
    // don't match.
    if (record % pauseEvery === 0) yield record / reader.count;
    if (!counts(record) || !leadsThere(record)) continue;
    row++;
    for (const [column, { format, readValue }] of fields.entries()) {
      const read = readValue(record);
      const value = typeof read === 'number' ? ({ kind: 'n', value: read } as const) : read;
      // Only numbers get the format of their field, dates held as numbers among them.
      put(row, column + 1, value, typeof value.value === 'number' ? format : undefined);
    }
  }
  // The table reaches to row 2 at least, so without a matching record it has one empty row below
  // its header.
  const range = { top: 1, left: 1, bottom: Math.max(row, 2), right: fields.length };
  makeTable(editor, sheet, range, { hasHeaders: true });
}

function cellOf(sheet: Sheet, row: number, column: number, { kind, value }: PivotValue): Cell | undefined {
  // Missing values give no cell at all, so put() writes nothing for them.
  if (kind === 'm' || value === null) return undefined;
  // A date that no calendar knows is kept as a text.
  const valueType = kind === 'd' ? (typeof value === 'number' ? 'n' : 's') : kind;
  return { ...blankCell(sheet, row, column), value, valueType };
}

/** Tests a record for the items that lead to the cell, and for those that filters by values left in the report. */
function placeTest(
  { fields, topFilters, conditionFilters }: PivotDefinition,
  { rows, columns }: PivotLayout,
  { items }: PivotPlace,
  reader: RecordReader,
): (record: number) => boolean {
  // Turns places in the list of a field into the indexes of its items, which is what the reader
  // tells of each record.
  const itemsOf = (field: number, places: readonly number[]) =>
    new Set(places.map(place => fields[field]?.items[place]?.index));
  const wanted = items.map(({ field, place }) => ({ field, shown: itemsOf(field, [place]) }));
  // Such filters go by results, which a single record can't tell. So what they have left is read
  // from the lines of the layout instead.
  const byValue = new Set(
    [...topFilters, ...conditionFilters.filter(({ about }) => about === 'value')].map(({ field }) => field),
  );
  for (const axis of [rows, columns]) {
    axis.fields.forEach((field, depth) => {
      // Lines of totals are passed over. On a data line the path at this depth is the place shown:
      // [2, 0] gives place 0 at depth 1.
      const left = axis.lines.flatMap(({ type, path }) => (type === 'data' ? (path[depth] ?? []) : []));
      if (byValue.has(field)) wanted.push({ field, shown: itemsOf(field, left) });
    });
  }
  const tests = wanted.map(({ field, shown }) => ({ shown, own: reader.items(field) }));
  // A field may be tested twice, for the item of the cell and for what a filter has left, and a
  // record has to pass both. With nothing wanted, each record passes.
  return record => tests.every(({ shown, own }) => shown.has(own[record]!));
}
