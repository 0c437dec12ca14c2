// Reads the source of PivotTables again.
import { booleanAttr } from '#core/xml/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import { assertEditable, reportLimit } from './limits.ts';
import { allReports, cacheOf, definitionOf, type ReportPlace } from './reports.ts';
import { PivotTableError, type SourceRecords, sourceArea, sourceColumns } from './source-columns.ts';
import { updateCache } from './update-cache.ts';
import { type FormerReport, formerReport, writeReport } from './write-report.ts';

/** All reports on the same data follow. `mayCover` lets the report itself grow over cells that hold something. */
export function refreshReport(editor: WorkbookEditor, part: string, mayCover = false): void {
  assertEditable(editor.book, part);
  const cache = editor.book.package.related(part, 'pivotCacheDefinition')!;
  refreshCache(editor, cache, mayCover ? part : undefined);
}

/** Those that can't be laid out anew stay as they are; tells how many were read. */
export function refreshAllReports(editor: WorkbookEditor): number {
  const reports = allReports(editor.book);
  const caches = new Set(reports.flatMap(({ cache }) => (cache ? [cache] : [])));
  const able = [...caches].filter(cache =>
    reports.every(each => each.cache !== cache || reportLimit(editor.book, each.part) === undefined),
  );
  for (const cache of able) refreshCache(editor, cache);
  return able.length;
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
      editor.changeAsOpened(() => refreshCache(editor, cache));
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error;
    }
  }
}

function refreshCache(editor: WorkbookEditor, cache: string, growing?: string): void {
  const area = sourceArea(editor.book, cacheOf(editor.book, cache).source);
  if (!area)
    throw new PivotTableError(tr('The cells that the PivotTable shows are gone. Give it another source.'));
  renewReports(editor, cache, sourceColumns(area), growing);
}

/**
 * Writes the cache and all reports on it; `growing` may cover cells. `former` tells what reports were whose definition has
 * changed already.
 */
export function renewReports(
  editor: WorkbookEditor,
  cache: string,
  source: SourceRecords,
  growing?: string,
  former?: ReadonlyMap<string, FormerReport>,
): void {
  const reports = allReports(editor.book)
    .filter(each => each.cache === cache)
    .map(each => ({
      ...each,
      before: former?.get(each.part) ?? formerReport(editor.book, each.sheet, each.part),
    }));
  updateCache(editor, cache, source);
  for (const { sheet, part, before } of reports) writeReport(editor, sheet, part, before, part === growing);
}
