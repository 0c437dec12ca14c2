// The numbers that charts of a file keep, beside what their cells hold: of the workbook itself, or of that which a chart
// brings along.

import { workbookOfChart } from '#charts/create/embedded-chart.ts';
import { checkCaches } from '#charts/data/caches.ts';
import type { CheckedCache } from '#charts/data/checked-cache.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { first } from '#core/lossless/find.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { embeddedWorkbooks } from '#xlsx/embedded/chart-workbook.ts';

export interface ChartCaches {
  readonly part: string;
  readonly caches: readonly CheckedCache[];
}

/** Charts without any cells to compare are left out; so are parts that can't be read. */
export function checkedCaches(file: Uint8Array): readonly ChartCaches[] {
  const parts = new StagedParts(new OfficePackage(file));
  const main = parts.related('', 'officeDocument') ?? '';
  let own: ReadCells | undefined;
  return parts.partNames().flatMap((part): ChartCaches[] => {
    if (!/\/charts\/chart[^/]*\.xml$/i.test(part)) return [];
    try {
      const workbook = workbookOfChart(parts, part);
      const root = first(parts.read(part));
      const isSheet = main.startsWith('xl/');
      // A worksheet's charts keep hidden cells, too, and leave them out when they are drawn.
      const cells = isSheet
        ? (own ??= embeddedWorkbooks.cellsOf(file, true))
        : workbook && embeddedWorkbooks.cellsOf(workbook, root && showsHidden(root));
      return cells && root ? [{ part, caches: checkCaches(root, cells) }] : [];
    } catch {
      return [];
    }
  });
}

/** For the survey: how many caches hold what the cells do, and how many were compared. */
export function cacheCount(charts: readonly ChartCaches[]): readonly [equal: number, compared: number] {
  const compared = charts
    .flatMap(({ caches }) => caches)
    .filter(({ state }) => state === 'equal' || state === 'different');
  return [compared.filter(({ state }) => state === 'equal').length, compared.length];
}
