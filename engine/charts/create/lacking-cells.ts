// A workbook that lacks the cells from which a chart takes its numbers: it would go on with old ones, or lose them.
import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { tr } from '#types/tr.ts';

/** Throws where the chart would lose cells that it names, which doesn't tell that they were emptied. */
export function assertSheets(
  sources: readonly SeriesSource[],
  cells: ReadCells,
  before: () => ReadCells | undefined = () => undefined,
): void {
  const named = sources.flatMap(({ values }) => (values.startsWith('=') ? [values.slice(1)] : []));
  const lost = named.filter(reference => !cells(reference));
  if (lost.length === 0) return;
  const known = before();
  // Single series may have lost their cells long ago.
  if (known && lost.length < named.length && !lost.some(reference => known(reference))) return;
  throw new ChartEditError(
    tr('The workbook lacks {cells}, from where this chart takes its numbers.', { cells: lost[0]! }),
  );
}
