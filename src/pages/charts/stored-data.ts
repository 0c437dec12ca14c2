// Where the series of charts on slides and Word pages come from, and whether they can come from somewhere else.
import type { StoredChart } from '#charts/create/edit-stored-chart.ts';
import { editEmbeddedChart } from '#charts/create/embedded-chart.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources } from '#charts/data/series-sources.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { first } from '#core/lossless/find.ts';
import type { ChartBook } from './chart-host.ts';
import { readyWorkbooks, workbookToEdit } from './ready-workbooks.ts';

type Stored = Omit<StoredChart, 'owner'>;

export function storedSources({ parts, part }: Stored): readonly SeriesSource[] {
  const root = first(parts.read(part));
  return root ? readSources(root) : [];
}

export async function bookOfChart(
  stored: Stored,
  form: ChartFormName | undefined,
): Promise<ChartBook | undefined> {
  const bytes = await workbookToEdit(stored.parts, stored.part);
  return bytes && { bytes, chart: { sources: storedSources(stored), form } };
}

/** Fails as the edit would, whose own step may come too late to tell why. The parts are used up by that. */
export async function tryData(stored: Stored, change: ChartEdit): Promise<void> {
  await readyWorkbooks();
  editEmbeddedChart({ ...stored, owner: '' }, { change }, {});
}
