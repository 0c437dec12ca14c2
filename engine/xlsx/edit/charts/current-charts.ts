// What charts keep of their cells, as these are now: another workbook reads nothing else of them.
import { renewCaches } from '#charts/data/caches.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { first } from '#core/lossless/find.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { countShown } from '#xlsx/drawings/hidden-points.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The workbook as its charts on this sheet are to leave it: with what they show, and so without hidden cells. */
export function withCurrentCharts(book: Workbook, sheet: { readonly part: string }): Workbook {
  const { package: source } = book;
  const drawing = source.has(sheet.part) ? source.related(sheet.part, 'drawing') : undefined;
  if (!drawing) return book;
  const parts = new StagedParts(source);
  const [home] = book.sheets;
  for (const { type, target, external } of source.relationships(drawing)) {
    if (external || !/\/chart(?:Ex)?$/.test(type) || !source.has(target)) continue;
    const root = first(parts.write(target));
    if (!root) continue;
    const leavesOutHidden = !showsHidden(root);
    if (leavesOutHidden) countShown(root, book);
    renewCaches(root, chartCells(book, { home, leavesOutHidden }));
  }
  return { ...book, package: changedPackage(source, parts) };
}
