// What a part says of single points of a series, by their numbers: looks, labels, totals of waterfalls, names in the legend,
// slices in a second plot.
import { isNewerRoot, newerSeries } from '#charts/data/newer-data.ts';
import { seriesOf } from '#charts/data/series-sources.ts';
import { valueIn, writeValue } from '#charts/stored/values.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

interface OwnPoint {
  readonly parent: LosslessNode;
  readonly node: LosslessNode;
  readonly number: number;
  renumber(next: number): void;
}

/** For each series, in the order of `readSources`, the numbers of its points that the part says something of. */
export const ownPoints = (root: LosslessNode): readonly (readonly number[])[] =>
  (isNewerRoot(root) ? newerSeries(root) : seriesOf(root)).map((_, series) => [
    ...new Set(pointsIn(root, series).map(({ number }) => number)),
  ]);

/** Points get the numbers that `moves` gives them; what is said of all others goes. */
export function movePoints(root: LosslessNode, series: number, moves: ReadonlyMap<number, number>): void {
  for (const { parent, node, number, renumber } of pointsIn(root, series)) {
    const next = moves.get(number);
    if (next === undefined) remove(parent, node);
    else if (next !== number) renumber(next);
  }
}

function pointsIn(root: LosslessNode, place: number): readonly OwnPoint[] {
  if (isNewerRoot(root)) {
    const series = newerSeries(root)[place];
    const labels = first(series, 'dataLabels');
    const totals = first(first(series, 'layoutPr'), 'subtotals');
    return [
      ...byAttribute(series, ['dataPt'], 'idx'),
      ...byAttribute(labels, ['dataLabel', 'dataLabelHidden'], 'idx'),
      ...byAttribute(totals, ['idx'], 'val'),
    ];
  }
  const { group, series } = seriesOf(root)[place] ?? {};
  const legend = first(first(root, 'chart'), 'legend');
  return [
    ...byChild(series, 'dPt'),
    ...byChild(first(series, 'dLbls'), 'dLbl'),
    ...byAttribute(group && first(group, 'custSplit'), ['secondPiePt'], 'val'),
    ...(group && namesPoints(root, group) ? byChild(legend, 'legendEntry') : []),
  ];
}

/** The legend of a single series whose points differ in color lists these. */
const namesPoints = (root: LosslessNode, group: LosslessNode): boolean =>
  seriesOf(root).length === 1 &&
  /^(?:1|true)$/.test(
    valueIn(group, 'varyColors') ?? (/(?:pie|Pie|doughnut)/.test(localName(group)) ? '1' : '0'),
  );

const byAttribute = (
  parent: LosslessNode | undefined,
  names: readonly string[],
  key: string,
): readonly OwnPoint[] =>
  (parent ? elements(parent) : [])
    .filter(node => names.includes(localName(node)))
    .map(node => ({
      parent: parent!,
      node,
      number: Number(attribute(node, key) ?? 0),
      renumber: next => setAttribute(node, key, String(next)),
    }));

const byChild = (parent: LosslessNode | undefined, name: string): readonly OwnPoint[] =>
  (parent ? elements(parent, name) : []).map(node => ({
    parent: parent!,
    node,
    number: Number(valueIn(node, 'idx') ?? 0),
    renumber: next => writeValue(node, 'idx', next),
  }));
