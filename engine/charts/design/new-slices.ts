// Slices that come to a pie whose others have colors of their own get one, too.
import { seriesOf } from '#charts/data/series-sources.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import { colorRows, isRound, slice, sliceCount, solid } from './recolor.ts';
import { sliceColor } from './series-paint.ts';

/** How many slices each series of a round chart has. */
export type SliceCounts = ReadonlyMap<LosslessNode, number>;

export const sliceCounts = (root: LosslessNode): SliceCounts =>
  new Map(
    seriesOf(root)
      .filter(({ group }) => isRound(group))
      .map(({ series }) => [series, sliceCount(series)]),
  );

/** To be called once the part keeps the new numbers. */
export function paintNewSlices(before: SliceCounts): void {
  for (const [series, count] of before) paintSlices(series, count, sliceCount(series));
}

const colorOf = (element: LosslessNode): string | undefined => {
  const color = first(first(first(element, 'spPr'), 'solidFill'));
  return color && serialize(color);
};

/** For a series that had so many slices `before`. One that takes the color of the series, as the first often does, keeps it. */
export function paintSlices(series: LosslessNode, before: number, now: number): void {
  const painted = elements(series, 'dPt').filter(point => colorOf(point) !== undefined);
  const last = painted.at(-1);
  if (!last || now <= before) return;
  const known = new Map(painted.map(point => [Number(valueIn(point, 'idx')), colorOf(point)!]));
  const taken = new Set([...known.values(), colorOf(series)]);
  const color = colorsAfter(known, taken);
  const plain = Array.from({ length: now }, (_, index) => index).filter(index => !known.has(index));
  for (const index of plain.slice(before - now)) {
    const next = color(index);
    taken.add(serialize(next));
    const look = cloneTree(first(last, 'spPr')!);
    setChild(look, solid(next));
    setChild(slice(series, index), look);
  }
}

/** The next ones of the row that a person chose; else the first that no slice has. Few colors may belong to several rows. */
export function colorsAfter(known: ReadonlyMap<number, string>, taken: ReadonlySet<string | undefined>) {
  const row = colorRows.find(({ colors }) => {
    const texts = colors.map(color => serialize(makeColorElement(color)));
    return [...known].every(([index, color]) => texts[index % texts.length] === color);
  });
  return (index: number): LosslessNode => {
    if (row && row !== colorRows[0]) return makeColorElement(row.colors[index % row.colors.length]!);
    const free = Array.from({ length: 30 }, (_, at) => sliceColor(index + at));
    return free.find(each => !taken.has(serialize(each))) ?? free[0]!;
  };
}
