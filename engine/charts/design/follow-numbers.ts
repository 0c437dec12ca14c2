// What a chart does by itself when it gets other numbers.
import { axisIdsOf, isGroup, plotOf, seriesOf } from '#charts/data/series-sources.ts';
import { writeValue } from '#charts/stored/values.ts';
import { elements, textContent, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { dressNewSeries } from './new-series.ts';
import { paintNewSlices, sliceCounts } from './new-slices.ts';

/** To be called before the part keeps them; what it gives, after that. */
export function followNumbers(root: LosslessNode): () => void {
  const slices = sliceCounts(root);
  const hadBelow = reachesBelow(root);
  const before = new Set(seriesOf(root).map(({ series }) => series));
  return () => {
    dressNewSeries(root, before);
    paintNewSlices(slices);
    if (!hadBelow) freeNames(root);
  };
}

const standsOnNames = /^(?:bar|line|area)(?:3D)?Chart$/;

const reachesBelow = (root: LosslessNode): boolean =>
  seriesOf(root)
    .filter(({ group }) => standsOnNames.test(localName(group)))
    .flatMap(({ series }) => elements(series, 'val').flatMap(values => walk(values, 'v')))
    .some(value => textContent(value).startsWith('-'));

/** Bars below 0 would cover the names beside the axis, so these move to the edge of the plot. */
export function freeNames(root: LosslessNode): void {
  const plot = plotOf(root);
  if (!plot || !reachesBelow(root)) return;
  const ids = elements(plot)
    .filter(each => isGroup(each) && standsOnNames.test(localName(each)))
    .flatMap(axisIdsOf);
  for (const axis of elements(plot)) {
    if (!/^(?:cat|date)Ax$/.test(localName(axis)) || !ids.includes(valueIn(axis, 'axId') ?? '')) continue;
    if ((valueIn(axis, 'tickLblPos') ?? 'nextTo') === 'nextTo') writeValue(axis, 'tickLblPos', 'low');
  }
}
