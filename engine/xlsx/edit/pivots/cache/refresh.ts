// Reads the source of PivotTables again.
import { finished, type Paced, portion } from '#core/bytes/paced.ts';
import { booleanAttr } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { lookFor } from '#xlsx/display/cell-text.ts';
import { assertDataEditable, reportLimit } from '#xlsx/edit/pivots/limits.ts';
import { type FormerReport, formerReport, writingReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, cacheOf, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { PivotTableError, readingSource, type SourceRecords, sourceArea } from './source-columns.ts';
import { updatingCache } from './update-cache.ts';

/** All reports on the same data follow. `mayCover` lets the report itself grow over cells that hold something. */
export function* refreshingReport(editor: WorkbookEditor, part: string, mayCover = false): Paced<void> {
  assertDataEditable(editor.book, part);
  const cache = editor.book.package.related(part, 'pivotCacheDefinition')!;
  yield* refreshingCache(editor, cache, mayCover ? part : undefined);
}

/** Those that can't be laid out anew stay as they are, with all on the same data; tells how many were read. */
export function* refreshingAllReports(editor: WorkbookEditor): Paced<number> {
  const caches = new Set(allReports(editor.book).flatMap(({ cache }) => (cache ? [cache] : [])));
  const lasting = new Set(lastingReports(editor.book).map(({ cache }) => cache));
  const able = [...caches].filter(cache => !lasting.has(cache));
  for (const [at, cache] of able.entries())
    yield* portion(refreshingCache(editor, cache), at / able.length, (at + 1) / able.length);
  return able.length;
}

/** The reports that a refresh of all leaves as they are, each with the reason. */
export function lastingReports(book: Workbook): readonly (ReportPlace & { readonly reason: string })[] {
  const reports = allReports(book);
  const limits = reports.map(
    ({ part, cache }) =>
      reportLimit(book, part) ??
      (cache && cacheOf(book, cache).isFromElsewhere
        ? tr('its data comes from outside of this workbook')
        : undefined),
  );
  return reports.flatMap((report, at) => {
    const reason =
      limits[at] ??
      limits.find((limit, other) => limit !== undefined && reports[other]!.cache === report.cache);
    return reason === undefined ? [] : [{ ...report, reason }];
  });
}

/**
 * Reads the sources again that shall be read at each opening, and those of reports that were saved without their cells.
 * What can't be read stays as it is. Nothing counts as changed by that.
 */
export function refreshOpenedReports(editor: WorkbookEditor): void {
  const { package: source } = editor.book;
  const reports = allReports(editor.book);
  const isEmpty = ({ sheet, part }: ReportPlace) => {
    const { range, values } = definitionOf(editor.book, part);
    let filled = values.length === 0;
    sheet.cells.forEachIn(range, cell => {
      filled ||= !isBlank(cell);
    });
    return !filled;
  };
  const asks = (cache: string) => booleanAttr(source.xml(cache), 'refreshOnLoad') === true;
  const wanted = reports.filter(each => each.cache && (asks(each.cache) || isEmpty(each)));
  for (const cache of new Set(wanted.map(each => each.cache!))) {
    const own = reports.filter(each => each.cache === cache);
    if (own.some(({ part }) => reportLimit(editor.book, part) !== undefined)) continue;
    try {
      editor.changeAsOpened(() => finished(refreshingCache(editor, cache)));
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error;
    }
  }
}

function* refreshingCache(editor: WorkbookEditor, cache: string, growing?: string): Paced<void> {
  const { source: origin, isFromElsewhere } = cacheOf(editor.book, cache);
  if (isFromElsewhere) {
    throw new PivotTableError(
      tr(
        'The data of the PivotTable is in another workbook. Refresh it there and copy it again, or copy the data here and choose it with Change Data Source.',
      ),
    );
  }
  const area = sourceArea(editor.book, origin);
  if (!area)
    throw new PivotTableError(tr('The cells that the PivotTable shows are gone. Give it another source.'));
  const source = yield* portion(readingSource(area, lookFor(editor.book, editor.options)), 0, 0.3);
  yield* portion(renewingReports(editor, cache, source, growing), 0.3, 1);
}

/**
 * Writes the cache and all reports on it; `growing` may cover cells. `former` tells what reports were whose definition has
 * changed already.
 */
export function* renewingReports(
  editor: WorkbookEditor,
  cache: string,
  source: SourceRecords,
  growing?: string,
  former?: ReadonlyMap<string, FormerReport>,
): Paced<void> {
  const reports = allReports(editor.book)
    .filter(each => each.cache === cache)
    .map(each => ({
      ...each,
      before: former?.get(each.part) ?? formerReport(editor.book, each.sheet, each.part),
    }));
  yield* portion(updatingCache(editor, cache, source), 0, 0.5);
  for (const [at, { sheet, part, before }] of reports.entries()) {
    const writing = writingReport(editor, sheet, part, before, part === growing);
    yield* portion(writing, 0.5 + at / reports.length / 2, 0.5 + (at + 1) / reports.length / 2);
  }
}
