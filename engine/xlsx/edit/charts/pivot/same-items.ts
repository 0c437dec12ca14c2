// Items of a PivotTable that a chart shows: its series and points look as they did, wherever their items stand now.

import { cachesIn } from '#charts/data/caches.ts';
import { levelsOf } from '#charts/data/levels.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { seriesOf } from '#charts/data/series-sources.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

type Names = readonly (string | undefined)[];

/** What each point is called; items of outer fields are named where they begin. */
function itemNames([inner = [], ...outer]: readonly Names[]): readonly string[] {
  const filled = outer.map(level => {
    let last = '';
    return inner.map((_, at) => (last = level[at] || last));
  });
  return inner.map((name = '', at) => [name, ...filled.map(level => level[at])].join('\n'));
}

/** The names that the chart keeps of the last report. */
function keptNames(source: LosslessNode | undefined): readonly string[] {
  const [kept] = source ? cachesIn(source) : [];
  if (!kept) return [];
  const { cache } = kept;
  const count = Number(attribute(first(cache, 'ptCount'), 'val') ?? 0);
  const levels = elements(cache, 'lvl');
  return itemNames(
    (levels.length > 0 ? levels : [cache]).map(level => {
      const names: string[] = new Array(count).fill('');
      for (const point of elements(level, 'pt'))
        names[Number(attribute(point, 'idx'))] = textContent(first(point, 'v') ?? '');
      return names;
    }),
  );
}

/** Tells of each series from which one it comes, and where its points were. */
export function sameItems(
  root: LosslessNode,
  sources: readonly SeriesSource[],
  cells: ReadCells,
): readonly SeriesSource[] {
  const namesAt = (reference: string | undefined) =>
    itemNames(levelsOf(cells(reference?.slice(1) ?? '') ?? []).map(level => level.map(({ text }) => text)));
  const known = seriesOf(root).map(({ series }) => ({
    name: keptNames(first(series, 'tx')).at(0),
    points: keptNames(first(series, 'cat')),
  }));
  const found = sources.map(({ name }) => {
    const [item] = namesAt(name);
    return known.findIndex(each => each.name === item);
  });
  // A report of other fields takes over the looks as they come.
  const isOther = found.every(at => at < 0);
  const points = new Map(namesAt(sources[0]?.categories).map((name, at) => [name, at]));
  return sources.map((source, index) => {
    const from = isOther ? index : found[index]!;
    const was = known[from]?.points;
    if (!was) return source;
    const moves = was.flatMap((name, at) => {
      const is = points.get(name);
      return is === undefined ? [] : [[at, is] as const];
    });
    return { ...source, from, ...(moves.length > 0 && { points: moves }) };
  });
}

/** Items that come back take colors that no other one has, the first ones first. */
export function takeFreeColors(root: LosslessNode, before: ReadonlySet<LosslessNode>): void {
  const all = seriesOf(root).map(({ series }) => series);
  const numberOf = (series: LosslessNode) => first(series, 'idx')!;
  const taken = new Set(all.filter(each => before.has(each)).map(each => attribute(numberOf(each), 'val')));
  let free = 0;
  for (const series of all.filter(each => !before.has(each))) {
    while (taken.has(String(free))) free++;
    setAttribute(numberOf(series), 'val', String(free++));
  }
}
