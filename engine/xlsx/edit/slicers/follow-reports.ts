// The caches of slicers tell which items of a field are chosen, and which have no data: they follow the PivotTables.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { recordTest } from '#xlsx/pivots/layout/counted-records.ts';
import { fieldItems, RecordReader } from '#xlsx/pivots/layout/items.ts';
import { cacheRecords } from '#xlsx/pivots/model/cache.ts';
import { cacheOf, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { type Connection, connectionsOf } from '#xlsx/slicers/connections.ts';
import { isoDay } from '#xlsx/slicers/periods.ts';
import { inSlicerOrder } from './slicer-order.ts';
import { yearsOfField } from './years-of-field.ts';

/** Call it within a step, once the report is laid out. */
export function followReports(editor: WorkbookEditor, part: string): void {
  followDates(editor, part);
  // One PivotTable can have several slicers, and a choice in one field changes which items of the
  // other fields still have data, so each connected cache is written anew.
  for (const connection of connectionsOf(editor.book, part, 'slicer')) {
    const { cachePart, field, reports } = connection;
    // What is chosen is read from the first connected report and stands for all; only the “nd”
    // marks look at every report.
    const [first] = reports;
    // A negative index means that the field wasn't found in the data.
    if (field < 0 || !first) continue;
    const chosen = chosenItems(editor.book, first, field);
    const filled = filledItems(editor.book, connection);
    const values = fieldItems(cacheOf(editor.book, first.cache!).fields[field]!);
    editPart(editor, cachePart, root => {
      const [tabular] = walk(root, 'tabular');
      if (!tabular) return false;
      // “x” is the item's index in the cache's field, whatever order the list gets. With three
      // items, the second hidden and the third without data, this gives x=0 s=1, then x=1 alone,
      // then x=2 s=1 nd=1.
      const items = chosen.map((isChosen, x) =>
        create(sameNamespace(root, 'i'), {
          x,
          s: isChosen ? 1 : undefined,
          nd: filled.has(x) ? undefined : 1,
        }),
      );
      const list = create(
        sameNamespace(tabular, 'items'),
        { count: items.length },
        inSlicerOrder(tabular, items, values),
      );
      setChild(tabular, list);
      return true;
    });
  }
}

/** Timelines reach as far as the dates of their field. */
function followDates(editor: WorkbookEditor, part: string): void {
  for (const { cachePart, field, reports } of connectionsOf(editor.book, part, 'timeline')) {
    // The test for a negative field comes first, so that no report is looked up for a field that
    // wasn't found.
    const years = field < 0 ? undefined : yearsOfField(editor.book, reports[0]!.cache!, field);
    if (!years) continue;
    editPart(editor, cachePart, root => {
      const [bounds] = walk(root, 'bounds');
      const days = [isoDay(years.start), isoDay(years.end)] as const;
      // Bounds that already match are left alone, so following a report whose dates didn't move
      // writes nothing.
      const isSame = attribute(bounds, 'startDate') === days[0] && attribute(bounds, 'endDate') === days[1];
      if (!bounds || isSame) return false;
      setAttribute(bounds, 'startDate', days[0]);
      setAttribute(bounds, 'endDate', days[1]);
      return true;
    });
  }
}

/**
 * Gives one flag for each item of the cache's field, by cache index. A page filter set to a single
 * item overrules the hidden marks: “item” is a position in the report's own list, so if position 2
 * there holds index 5, only flag 5 is true.
 */
function chosenItems(book: Workbook, { part, cache }: ReportPlace, at: number): readonly boolean[] {
  const { pages, fields } = definitionOf(book, part);
  const { items } = fields[at]!;
  const hidden = new Set(items.flatMap(({ index, isHidden }) => (isHidden ? [index] : [])));
  const page = pages.find(({ field, item }) => field === at && item !== undefined);
  const only = page && items[page.item!]?.index;
  // The length comes from the cache, not from the report, so items that the report doesn't list
  // yet still get a flag, and count as chosen unless a page item is set.
  const { length } = fieldItems(cacheOf(book, cache!).fields[at]!);
  return Array.from({ length }, (_, item) => (only === undefined ? !hidden.has(item) : item === only));
}

/** Those that some record has which all other filters let through, in any of the PivotTables. */
function filledItems(book: Workbook, { field, reports }: Connection): ReadonlySet<number> {
  const system = book.date1904 ? 1904 : 1900;
  const filled = new Set<number>();
  for (const { part, cache: cachePart } of reports) {
    const records = cachePart && cacheRecords(book.package, cachePart, system);
    // Reports without stored records add nothing; their items can still be filled by another
    // report.
    if (!records) continue;
    const cache = cacheOf(book, cachePart);
    const reader = new RecordReader(cache, records, system);
    // The slicer's own field is left out of the test. Otherwise items that the slicer itself
    // filters out would be marked as having no data.
    const counts = recordTest(definitionOf(book, part), cache, reader, new Set([field]));
    const items = reader.items(field);
    for (let record = 0; record < reader.count; record++) {
      // An item already found needs no second test, which spares the costlier check of all filters
      // for most repeated values.
      if (!filled.has(items[record]!) && counts(record)) filled.add(items[record]!);
    }
  }
  return filled;
}
