// The series of a chart as a person chooses them: where they come from, and what they are called.
import { elements, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { isNewerRoot, newerSeries } from './newer-data.ts';
import type { SeriesSource } from './series-source.ts';
import { readSources, seriesOf } from './series-sources.ts';

export interface ShownSources {
  readonly sources: readonly SeriesSource[];
  /** One for each, as their cells say; empty for those without a name. */
  readonly names: readonly string[];
}

export const shownSources = (root: LosslessNode): ShownSources => ({
  sources: readSources(root),
  names: (isNewerRoot(root) ? newerSeries(root) : seriesOf(root).map(({ series }) => series)).map(nameOf),
});

const nameOf = (series: LosslessNode): string =>
  elements(series, 'tx')
    .flatMap(name => walk(name, 'v').map(textContent))
    .join(' ');
