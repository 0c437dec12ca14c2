// Where the series of charts on slides and Word pages come from, and whether they can come from somewhere else.
import type { StoredChart } from '#charts/create/edit-stored-chart.ts';
import { editEmbeddedChart } from '#charts/create/embedded-chart.ts';
import { linkedWorkbook, updatesItself } from '#charts/create/linked-workbook.ts';
import { nameOwnCells } from '#charts/create/own-references.ts';
import { otherCells } from '#charts/data/other-cells.ts';
import { readAllSources, readSources } from '#charts/data/series-sources.ts';
import { type ShownSources, shownSources } from '#charts/data/shown-sources.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { ownPoints } from '#charts/edit/series/own-points.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import type { ChartBook, LinkedData } from '#pages/charts/chart-host.ts';
import { readyWorkbooks, workbookToEdit } from './ready-workbooks.ts';

type Stored = Omit<StoredChart, 'owner'>;

export const noSources: ShownSources = { sources: [], names: [] };

export function storedSources({ parts, part }: Stored): ShownSources {
  const root = first(parts.read(part));
  return root ? shownSources(root) : noSources;
}

export function linkedData({ parts, part }: Stored): LinkedData | undefined {
  const address = linkedWorkbook(parts, part);
  return address === undefined ? undefined : { address, updatesItself: updatesItself(parts, part) };
}

export async function bookOfChart(
  stored: Stored,
  form: ChartFormName | undefined,
): Promise<ChartBook | undefined> {
  const bytes = await workbookToEdit(stored.parts, stored.part);
  const shown = first(stored.parts.read(stored.part));
  if (!bytes || !shown) return undefined;
  await readyWorkbooks();
  const root = cloneTree(shown);
  nameOwnCells(root, bytes);
  const sources = readSources(root);
  return {
    bytes,
    chart: {
      sources,
      hidden: readAllSources(root).slice(sources.length),
      form,
      ownPoints: ownPoints(root),
      showsHidden: showsHidden(root),
      others: otherCells(root),
    },
  };
}

/** Whether the chart shows what its own cells hold. The parts are used up by that. */
export async function isCurrent(stored: Stored): Promise<boolean> {
  const shown = () => walk(stored.parts.read(stored.part), 'v').map(textContent).join('\n');
  const before = shown();
  await tryData(stored, { refresh: true });
  return shown() === before;
}

/** Why the chart can't take the change over; nothing where it can. The parts are used up by that. */
export async function refusalOf(stored: Stored, change: ChartEdit): Promise<string | undefined> {
  try {
    await tryData(stored, change);
    return undefined;
  } catch (error) {
    if (error instanceof ChartEditError) return error.message;
    throw error;
  }
}

/** Fails as the edit would, whose own step may come too late to tell why. The parts are used up by that. */
export async function tryData(stored: Stored, change: ChartEdit): Promise<void> {
  await readyWorkbooks();
  editEmbeddedChart({ ...stored, owner: '' }, { change }, {});
}
