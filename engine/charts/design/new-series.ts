// Series that come to a chart look like those that it has, in a color of their own.
import { seriesOf } from '#charts/data/series-sources.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { colorsAfter } from './new-slices.ts';
import { isRound } from './recolor.ts';
import { ownColor } from './series-paint.ts';

/** What of a look belongs to a whole series, and to no place or number in it. */
const shared = ['spPr', 'marker', 'invertIfNegative', 'smooth', 'shape', 'bubble3D'];

/** `before` are the series that the chart had; without any, nobody knows how others shall look. */
export function dressNewSeries(root: LosslessNode, before: ReadonlySet<LosslessNode>): void {
  const all = seriesOf(root);
  for (const { group, series } of all) {
    if (before.has(series)) continue;
    const known = all.filter(each => each.group === group && before.has(each.series));
    const model = known.at(-1)?.series;
    if (!model) continue;
    for (const name of shared) copyChild(model, series, name);
    if (known.every(each => showsLabels(each.series))) copyLabels(model, series);
    if (!isRound(group)) takeColor(series, model, all);
  }
}

function copyChild(from: LosslessNode, to: LosslessNode, name: string): void {
  const child = first(from, name);
  if (child && !first(to, name)) setChild(to, cloneTree(child));
}

const showsLabels = (series: LosslessNode): boolean =>
  elements(first(series, 'dLbls') ?? series).some(
    each => /^show(?!LeaderLines)/.test(localName(each)) && /^(?:1|true)$/.test(attribute(each, 'val') ?? ''),
  );

/** Those of single points tell of other numbers, and texts from cells of other cells. */
function copyLabels(from: LosslessNode, to: LosslessNode): void {
  copyChild(from, to, 'dLbls');
  removeChildren(first(to, 'dLbls')!, 'dLbl', 'extLst');
}

function takeColor(series: LosslessNode, model: LosslessNode, all: ReturnType<typeof seriesOf>): void {
  const look = first(series, 'spPr');
  const color = ownColor(model);
  if (!color) {
    if (look) removeChildren(look, 'gradFill', 'pattFill', 'blipFill');
    return;
  }
  const numberOf = (each: LosslessNode) => Number(valueIn(each, 'idx') ?? 0);
  const others = all.flatMap(({ series: each }) => {
    const own = each === series ? undefined : ownColor(each);
    return own ? [[numberOf(each), serialize(own)] as const] : [];
  });
  const next = colorsAfter(new Map(others), new Set(others.map(([, text]) => text)))(numberOf(series));
  const before = serialize(color);
  for (const fill of [look, first(series, 'marker')].flatMap(part => (part ? walk(part, 'solidFill') : [])))
    if (serialize(first(fill)!) === before) fill.children = [cloneTree(next)];
}
