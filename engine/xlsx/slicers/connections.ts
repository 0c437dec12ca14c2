// Which PivotTables are filtered together, because a slicer is connected to them.
import { attr } from '#core/xml/node.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { cacheOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { cachesOf, connectedReports, type FrameKind } from './frame-parts.ts';

export interface Connection {
  readonly cachePart: string;
  /** The number of the field that it filters. */
  readonly field: number;
  readonly reports: readonly ReportPlace[];
}

/** The caches of slicers or timelines that filter the report. */
export function connectionsOf(book: Workbook, part: string, kind: FrameKind): readonly Connection[] {
  return cachesOf(book, kind).flatMap(cachePart => {
    const cache = book.package.xml(cachePart);
    const reports = connectedReports(book, cache);
    const pivotCache = reports.find(each => each.part === part)?.cache;
    if (!pivotCache) return [];
    const name = attr(cache, 'sourceName');
    return [
      { cachePart, field: cacheOf(book, pivotCache).fields.findIndex(each => each.name === name), reports },
    ];
  });
}

/** The fields by which slicers filter the report, whether it shows them or not. */
export const slicedFields = (book: Workbook, part: string): ReadonlySet<number> =>
  new Set(connectionsOf(book, part, 'slicer').map(({ field }) => field));

/** The other PivotTables that a slicer filters by the same field. */
export function reportsFilteredWith(book: Workbook, part: string, field: number): readonly ReportPlace[] {
  const together = connectionsOf(book, part, 'slicer')
    .filter(each => each.field === field)
    .flatMap(({ reports }) => reports);
  return [...new Map(together.map(each => [each.part, each])).values()].filter(each => each.part !== part);
}
