// A chart of the same cells as another kind, with all that this can show of it.

import { isNewerRoot } from '#charts/data/newer-data.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources } from '#charts/data/series-sources.ts';
import { isOfForm } from '#charts/design/change-form.ts';
import { type ChartFormName, isNewerForm, newerFormOf } from '#charts/design/forms.ts';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import type { EditHost } from '#charts/edit/edit-host.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { carryLooks, tellsPoints, titleText } from './carried-looks.ts';
import { chartFor } from './chart-part.ts';
import { type ChartMemory, chartMemory, formerChart, remember } from './former-kinds.ts';

/** The root of a part, which isn't linked to others. `owner` is the part that is to show it. */
export function chartAsKind(
  owner: string,
  root: LosslessNode,
  form: ChartFormName,
  host: EditHost,
): LosslessNode {
  const memory = chartMemory(root, host.cells);
  const made = madeOf(owner, memory, form, host);
  remember(made, memory);
  return made;
}

export const isOfKind = (root: LosslessNode, form: ChartFormName): boolean =>
  isNewerForm(form) ? newerFormOf(root) === form : !isNewerRoot(root) && isOfForm(root, form);

function madeOf(owner: string, memory: ChartMemory, form: ChartFormName, host: EditHost): LosslessNode {
  const { source } = memory;
  const isNewer = isNewerRoot(source);
  if (isOfKind(source, form)) return cloneTree(source);
  const former = isNewer || isNewerForm(form) ? formerChart(memory, form, host.cells) : undefined;
  if (!former && isNewer === isNewerForm(form)) {
    const made = cloneTree(source);
    applyChartEdit(made, { form }, host);
    if (isNewer) carryLooks(source, made, host);
    return made;
  }
  // A line has its color elsewhere than what both forms of parts fill.
  const filled = isNewerForm(form) ? form : 'column';
  const made = former ?? chartFor(owner, { form: filled, series: namedSeries(source), cells: host.cells });
  carryTitle(source, made, host);
  carryLooks(isNewer || tellsPoints(source) ? source : asColumns(source, host), made, host);
  if (!isNewerForm(form)) applyChartEdit(made, { form }, host);
  return made;
}

function asColumns(root: LosslessNode, host: EditHost): LosslessNode {
  const made = cloneTree(root);
  applyChartEdit(made, { form: 'column' }, host);
  return made;
}

function namedSeries(root: LosslessNode): readonly SeriesSource[] {
  const sources = readSources(root);
  // Some programs keep the names with one of the series alone.
  const named = sources.find(({ categories }) => categories !== undefined)?.categories;
  return sources.map(({ from: _, ...source }) => ({ ...(named && { categories: named }), ...source }));
}

/** The one that a person gave the chart. */
function carryTitle(from: LosslessNode, to: LosslessNode, host: EditHost): void {
  const [before, now] = [from, to].map(root => first(first(root, 'chart'), 'title'));
  const title = titleText(before);
  if (!before) applyChartEdit(to, { elements: { title: null } }, host);
  else if (title !== '' && title !== titleText(now))
    applyChartEdit(to, { elements: { title: { text: title } } }, host);
}
