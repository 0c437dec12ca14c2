// Puts a new PivotTable on a sheet: empty at first, since only a person knows what it shall show.
import { finished } from '#core/bytes/paced.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { sameNamespace, serialize } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { lookFor } from '#xlsx/display/cell-text.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import { renewingReports } from '#xlsx/edit/pivots/cache/refresh.ts';
import { PivotTableError, readingSource, sourceArea } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { updatingCache } from '#xlsx/edit/pivots/cache/update-cache.ts';
import { reportLimit } from '#xlsx/edit/pivots/limits.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { type Position, type Range, rangesMeet, rangeText } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { PivotSource } from '#xlsx/pivots/model/cache.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { assertRoom } from './write-report.ts';

/**
 * Builds a new report from a cache definition, which lists the columns of the source, and a table
 * definition whose fields aren't placed yet. The place is checked and the source read first; then
 * a cache that fits is shared or a new one is added, registered in the workbook and filled. The
 * table definition comes last, because it needs the cache's registered number and its count of
 * fields. Changes go through the editor, so its book has to be read anew after them.
 */
const namespace = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const relationships = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const type = (name: string) => `application/vnd.openxmlformats-officedocument.spreadsheetml.${name}+xml`;

export const reportType = type('pivotTable');
export const cacheType = type('pivotCacheDefinition');

/** An empty report is drawn as large as this. */
const emptySize = { rows: 18, columns: 3 };

/** Cells within a table mean the whole table, which may grow. */
export function sourceOf(sheet: Sheet, range: Range): NonNullable<PivotSource> {
  // The range must lie wholly within the table. With a table in A1:D10, B2:C5 gives the table's
  // name, while A1:E10 stays a plain address on its sheet.
  const table = sheet.tables.find(
    each =>
      range.top >= each.range.top &&
      range.bottom <= each.range.bottom &&
      range.left >= each.range.left &&
      range.right <= each.range.right,
  );
  return table ? { name: table.name } : { sheet: sheet.name, ref: rangeText(range) };
}

/**
 * Gives the part of the new report. What its place holds is only replaced when `mayCover` says that somebody agreed, and
 * never its own source. Call it within a step.
 */
export function insertReport(
  editor: WorkbookEditor,
  ref: SheetRef,
  { row, column }: Position,
  source: PivotSource,
  mayCover = false,
): string {
  // The checks and the reading of the source all come before the first part is added, so that a
  // refusal leaves no half-made report or unused cache.
  assertUnprotected(editor.sheet(ref));
  const area = sourceArea(editor.book, source);
  if (!area) throw new PivotTableError(tr('Reference isn’t valid.'));
  // Both ends belong to the range, hence the minus one: put at row 3, column 1, the empty report
  // takes rows 3 to 20 and columns 1 to 3.
  const range = {
    top: row,
    left: column,
    bottom: row + emptySize.rows - 1,
    right: column + emptySize.columns - 1,
  };
  // The ranges carry no sheet of their own, so the sheets are compared as well: equal addresses on
  // two sheets don't clash. This holds even with mayCover.
  if (area.sheet.id === editor.sheet(ref).id && rangesMeet(area.range, range)) {
    throw new PivotTableError(
      tr('A PivotTable can’t lie on the cells that it sums up. Choose another place.'),
    );
  }
  assertRoom(editor, ref, undefined, range, undefined, mayCover);
  const records = finished(readingSource(area, lookFor(editor.book, editor.options)));
  const names = records.columns.map(({ name }) => name);
  const shared = cacheFor(editor.book, source, names);
  const cache = shared ?? addCache(editor, source, names);
  // What changed since the others were made shows in all of them.
  finished(shared ? renewingReports(editor, shared, records) : updatingCache(editor, cache, records));
  // Counted in the cache and not in names: a shared cache may also have fields that aren't stored,
  // which cacheFor leaves out when it compares. The definition needs a pivotField for each of them
  // too.
  const fields = cacheOf(editor.book, cache).fields.length;
  const part = changeParts(editor, parts => {
    const markup = definitionMarkup(
      freeReportName(editor.book),
      registeredCacheId(editor.book, cache),
      range,
      fields,
    );
    // The path that add gives back is the one to link and return; the one asked for is the same
    // for each new report.
    const made = parts.add('xl/pivotTables/pivotTable1.xml', markup, reportType);
    parts.relate(made, 'pivotCacheDefinition', cache);
    // This link puts the report on its sheet. Without it nothing would lead to the part.
    parts.relate(editor.sheet(ref).part, 'pivotTable', made);
    return made;
  });
  return part;
}

/** The data that other reports have of the same cells, unless one of them would lose something by sharing it anew. */
function cacheFor(book: Workbook, source: PivotSource, names: readonly string[]): string | undefined {
  const reports = allReports(book);
  return reports.find(({ cache }) => {
    if (!cache) return false;
    // Both comparisons go by JSON text, so order counts: the same columns in another order, or one
    // renamed header, lead to a new cache. Fields that aren't stored are left out, since the
    // source has no column for them.
    const { source: own, fields } = cacheOf(book, cache);
    const stored = fields.filter(({ isStored }) => isStored).map(({ name }) => name);
    return (
      JSON.stringify(own) === JSON.stringify(source) &&
      JSON.stringify(stored) === JSON.stringify(names) &&
      reports.every(each => each.cache !== cache || reportLimit(book, each.part) === undefined)
    );
  })?.cache;
}

/** The next of PivotTable1, PivotTable2 and so on. */
export function freeReportName(book: Workbook): string {
  // Names are compared in lower case, and the first gap is filled: with "pivottable1" and
  // "PivotTable3" taken, the result is PivotTable2.
  const taken = new Set(allReports(book).map(({ part }) => definitionOf(book, part).name.toLowerCase()));
  for (let number = 1; ; number++) if (!taken.has(`pivottable${number}`)) return `PivotTable${number}`;
}

function addCache(editor: WorkbookEditor, source: PivotSource, names: readonly string[]): string {
  const made = (name: string, attrs = {}, children: Parameters<typeof create>[2] = []) =>
    create(name, attrs, children);
  // The fields start with empty sharedItems, and the record count below starts at 0. The caller
  // must run updatingCache afterwards to bring in the data.
  const fields = names.map(name =>
    made('cacheField', { name: escapedText(name), numFmtId: 0 }, [made('sharedItems')]),
  );
  const versions = { createdVersion: 8, refreshedVersion: 8, minRefreshableVersion: 3, recordCount: 0 };
  const root = made('pivotCacheDefinition', { xmlns: namespace, 'xmlns:r': relationships, ...versions }, [
    made('cacheSource', { type: 'worksheet' }, [made('worksheetSource', { ...source })]),
    made('cacheFields', { count: names.length }, fields),
  ]);
  const part = changeParts(editor, parts =>
    parts.add('xl/pivotCache/pivotCacheDefinition1.xml', serialize(root), cacheType),
  );
  // The part has to exist before the workbook can link to it, and it must be registered before
  // registeredCacheId is asked for its number.
  registerCache(editor, part);
  return part;
}

/** The workbook lists its caches by numbers, by which reports name them; gives the new one. */
export function registerCache(editor: WorkbookEditor, part: string): number {
  // The 0 makes the first cache number 1 where the list is empty. Otherwise it is one above the
  // highest: 3 and 7 give 8, and gaps stay unused.
  const id = Math.max(0, ...cacheIds(editor.book).keys()) + 1;
  changeParts(editor, parts => {
    const link = parts.relate(editor.book.part, 'pivotCacheDefinition', part);
    const workbook = parts.root(editor.book.part);
    const list = ensureChild(workbook, 'pivotCaches');
    // The entry points to the part by the id of the relationship, not by path. The attribute takes
    // the prefix that this workbook has for the relationships namespace, which need not be "r".
    const named = { cacheId: id, [`${relationshipsPrefix(workbook)}:id`]: link };
    list.children.push(create(sameNamespace(workbook, 'pivotCache'), named));
  });
  return id;
}

/** The numbers by which reports name their caches. */
function cacheIds({ package: source, part }: Workbook): ReadonlyMap<number, string | undefined> {
  // Resolving takes two steps: an entry in the list gives a relationship id, and the relationship
  // gives the path of the cache.
  const links = new Map(source.relationships(part).map(({ id, target }) => [id, target]));
  const lists = source.xml(part).children.filter(({ name }) => name === 'pivotCaches');
  const entries = lists.flatMap(({ children }) => children);
  return new Map(
    entries.map(({ attributes }) => {
      // Any prefix will do, and "cacheId" itself doesn't match, having no colon. An entry whose
      // link leads nowhere stays in the map with undefined, so registerCache still counts its
      // number as taken.
      const link = Object.entries(attributes).find(([name]) => name === 'id' || name.endsWith(':id'))?.[1];
      return [Number(attributes.cacheId ?? 0), links.get(link ?? '')];
    }),
  );
}

/** The number by which reports name that cache. */
export const registeredCacheId = (book: Workbook, cache: string): number =>
  [...cacheIds(book)].find(([, part]) => part?.toLowerCase() === cache.toLowerCase())?.[0] ?? 1;

function definitionMarkup(name: string, cache: number, range: Range, fields: number): string {
  const made = (local: string, attrs = {}, children: Parameters<typeof create>[2] = []) =>
    create(local, attrs, children);
  // One pivotField for each field of the cache, in the same order, since the two are matched by
  // position alone.
  const listed = Array.from({ length: fields }, () => made('pivotField', { showAll: 0 }));
  const newer = 'http://schemas.microsoft.com/office/spreadsheetml/2009/9/main';
  // A setting newer than the base format goes into an extension with its own namespace, which
  // programs that don't know it can pass over.
  const extension = made('ext', { uri: '{962EF5D1-5CA2-4c93-8EF4-DBF5C05439D2}', 'xmlns:x14': newer }, [
    made('x14:pivotTableDefinition', { hideValuesRow: 1 }),
  ]);
  // The schema fixes the order of the children: location, pivotFields, style, then extLst. The
  // offsets in location are 0 because an empty report has neither headers nor data yet.
  const root = made(
    'pivotTableDefinition',
    {
      xmlns: namespace,
      name,
      cacheId: cache,
      applyNumberFormats: 0,
      applyBorderFormats: 0,
      applyFontFormats: 0,
      applyPatternFormats: 0,
      applyAlignmentFormats: 0,
      applyWidthHeightFormats: 1,
      dataCaption: tr('Values'),
      updatedVersion: 8,
      minRefreshableVersion: 3,
      useAutoFormatting: 1,
      itemPrintTitles: 1,
      createdVersion: 8,
      indent: 0,
      outline: 1,
      outlineData: 1,
      multipleFieldFilters: 0,
    },
    [
      made('location', { ref: rangeText(range), firstHeaderRow: 0, firstDataRow: 0, firstDataCol: 0 }),
      made('pivotFields', { count: fields }, listed),
      made('pivotTableStyleInfo', {
        name: 'PivotStyleLight16',
        showRowHeaders: 1,
        showColHeaders: 1,
        showRowStripes: 0,
        showColStripes: 0,
        showLastColumn: 1,
      }),
      made('extLst', {}, [extension]),
    ],
  );
  return serialize(root);
}
