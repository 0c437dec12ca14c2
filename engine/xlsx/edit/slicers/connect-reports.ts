// Which PivotTables a slicer or a timeline filters. Only those on the same data can be connected.
import { first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { attr, descendants } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { filterItems, listedItems } from '#xlsx/edit/pivots/fields/change-items.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, cacheOf, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { connectedReports, type StoredFrame } from '#xlsx/slicers/frame-parts.ts';
import { parseDay } from '#xlsx/slicers/periods.ts';
import { filterByDates } from './choose-periods.ts';
import { followReports } from './follow-reports.ts';
import { pivotCacheIdOf, reportEntry } from './pivot-links.ts';

/**
 * Finds the PivotTables that a slicer or timeline could filter and switches which of them it does
 * filter. A candidate is a PivotTable whose data has the same number as the one in the frame's
 * cache part. Connecting compares the wanted list with the connected one, rewrites the list in the
 * cache part, and then moves the filter itself: it is lifted from reports that leave and carried
 * over to reports that join. A timeline hands over a span of days, a slicer the labels that an
 * already connected report shows.
 */
export interface PossibleConnection {
  readonly report: ReportPlace;
  readonly sheet: string;
  readonly name: string;
  readonly isConnected: boolean;
}

/** All PivotTables that could be connected, sheet by sheet; none for a slicer of a table. */
export function possibleConnections(book: Workbook, { cache }: StoredFrame): readonly PossibleConnection[] {
  // The caches of slicers keep the number on “tabular”, those of timelines on “state”. With
  // neither, the id becomes 0.
  const holder = [...descendants(cache, 'tabular'), ...descendants(cache, 'state')][0];
  const id = Number(attr(holder, 'pivotCacheId') || 0);
  const connected = new Set(connectedReports(book, cache).map(({ part }) => part));
  return allReports(book).flatMap(report => {
    // pivotCacheIdOf also gives 0 for data without a number, so without the test for 0 a slicer of
    // a table would match all such PivotTables.
    if (id === 0 || !report.cache || pivotCacheIdOf(book, report.cache) !== id) return [];
    const { name } = definitionOf(book, report.part);
    return [{ report, sheet: report.sheet.name, name, isConnected: connected.has(report.part) }];
  });
}

/**
 * Those that are connected take over what is chosen; those that aren't any more show all again. Call it within a step.
 */
export function connectReports(
  editor: WorkbookEditor,
  frame: StoredFrame,
  wanted: readonly ReportPlace[],
): void {
  const { cachePart, cache } = frame;
  const before = connectedReports(editor.book, cache);
  const [isWanted, wasConnected] = [wanted, before].map(
    list => (each: ReportPlace) => list.some(({ part }) => part === each.part),
  ) as [(each: ReportPlace) => boolean, (each: ReportPlace) => boolean];
  const added = wanted.filter(each => !wasConnected(each));
  const removed = before.filter(each => !isWanted(each));
  // Checked for joining and leaving reports alike before the first edit, as both get their filters
  // changed below.
  for (const { part } of [...added, ...removed]) assertEditable(editor.book, part);
  editPart(editor, cachePart, root => {
    const list = first(root, 'pivotTables')!;
    const name = sameNamespace(root, 'pivotTable');
    list.children = wanted.map(each => reportEntry(editor.book, each, name));
    return true;
  });
  const source = attr(cache, 'sourceName');
  const [state] = descendants(cache, 'state');
  if (state) {
    const cacheName = attr(cache, 'name');
    const selection = descendants(state, 'selection')[0];
    const [start, last] = ['startDate', 'endDate'].map(name => parseDay(attr(selection, name)));
    // The stored last day is included, but a period ends where the next day starts: 2026-01-01 to
    // 2026-01-31 ends at the start of 2026-02-01.
    const period = start !== undefined && last !== undefined ? { start, end: last + 86_400_000 } : undefined;
    for (const each of removed) filterByDates(editor, each, { source, cacheName }, undefined);
    for (const each of added) filterByDates(editor, each, { source, cacheName }, period);
    return;
  }
  const [model] = before;
  const at = model ? cacheOf(editor.book, model.cache!).fields.findIndex(({ name }) => name === source) : -1;
  // Read before any filter is lifted, because the model may itself be among the removed reports.
  const shown = model && listedItems(editor, model.part, at).filter(({ isShown }) => isShown);
  for (const each of removed) filterItems(editor, each.sheet, each.part, source, null);
  const labels = shown?.map(({ label }) => label) ?? [];
  const [firstReport] = added;
  // Without labels no filter is set: either no report was connected before, or its field wasn't
  // found, or none of its items showed.
  if (firstReport && labels.length > 0)
    filterItems(editor, firstReport.sheet, firstReport.part, source, labels);
  if (wanted[0]) followReports(editor, wanted[0].part);
}
