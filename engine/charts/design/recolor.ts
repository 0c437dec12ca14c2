// Gives the series of a chart, or the slices of a round one, a row of colors.
import { seriesOf } from '#charts/data/series-sources.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';

export interface ColorRow {
  readonly id: string;
  readonly colors: readonly string[];
}

const accents = (...numbers: readonly number[]) => numbers.map(number => `theme:accent${number}`);
const shades = [
  '|lumMod=50000',
  '|lumMod=75000',
  '',
  '|lumMod=60000|lumOff=40000',
  '|lumMod=40000|lumOff=60000',
];

/** Rows that the gallery offers: of several colors, then of shades of one. */
export const colorRows: readonly ColorRow[] = [
  { id: 'colorful1', colors: accents(1, 2, 3, 4, 5, 6) },
  { id: 'colorful2', colors: accents(1, 3, 5) },
  { id: 'colorful3', colors: accents(2, 4, 6) },
  { id: 'colorful4', colors: accents(6, 5, 4, 3, 2, 1) },
  ...accents(1, 2, 3, 4, 5, 6).map((accent, at) => ({
    id: `shades${at + 1}`,
    colors: shades.map(shade => accent + shade),
  })),
];

export const isRound = (group: LosslessNode): boolean =>
  /^(?:pie|pie3D|doughnut|ofPie)Chart$/.test(localName(group));

export function recolor(root: LosslessNode, colors: readonly string[]): void {
  if (colors.length === 0) return;
  for (const [at, { group, series }] of seriesOf(root).entries()) {
    const color = (index: number) => makeColorElement(colors[index % colors.length]!);
    if (isRound(group)) recolorSlices(series, color);
    else recolorSeries(series, color(at));
  }
}

export const solid = (color: LosslessNode): LosslessNode => create('a:solidFill', {}, [color]);

function recolorSeries(series: LosslessNode, color: LosslessNode): void {
  const stated = [first(series, 'spPr'), first(first(series, 'marker'), 'spPr')].filter(
    each => each !== undefined,
  );
  // A single point keeps no color of its own in a new row.
  for (const point of elements(series, 'dPt')) removeChildren(point, 'spPr');
  for (const properties of stated) {
    const line = first(properties, 'ln');
    if (line && first(line, 'solidFill')) setChild(line, solid(color));
    if (!line || first(properties, 'solidFill')) setChild(properties, solid(color));
  }
  if (stated.length === 0) setChild(ensureChild(series, 'spPr'), solid(color));
  for (const trendline of elements(series, 'trendline')) {
    const line = first(first(trendline, 'spPr'), 'ln');
    if (line && first(line, 'solidFill')) setChild(line, solid(color));
  }
}

const mostSlices = 100;

/** Each slice is a point with a look of its own; `keepsOwn` leaves those that have one. */
export function recolorSlices(
  series: LosslessNode,
  color: (index: number) => LosslessNode,
  keepsOwn = false,
): void {
  const count = sliceCount(series);
  for (let index = 0; index < count; index++) {
    const point = slice(series, index);
    if (!keepsOwn || !first(point, 'spPr')) setChild(ensureChild(point, 'spPr'), solid(color(index)));
    if (!first(first(point, 'spPr'), 'ln')) setChild(first(point, 'spPr')!, gap());
  }
}

/** A white line keeps slices apart. */
const gap = () => create('a:ln', { w: 19_050 }, [solid(makeColorElement('theme:lt1'))]);

/** What was a slice needs no such line in another kind of chart. */
export function closeGap(point: LosslessNode): void {
  const look = first(point, 'spPr');
  const line = first(look, 'ln');
  if (look && line && serialize(line) === serialize(gap())) removeChildren(look, 'ln');
}

/** The point of that number, made where there is none; points stand in their order, before what is said of all of them. */
export function slice(series: LosslessNode, index: number): LosslessNode {
  const isAfter = (child: LosslessNode) =>
    /^(?:dLbls|cat|val|extLst)$/.test(localName(child)) ||
    (localName(child) === 'dPt' && Number(valueIn(child, 'idx')) > index);
  const known = elements(series, 'dPt').find(point => valueIn(point, 'idx') === String(index));
  if (known) return known;
  const point = create('c:dPt', {}, [create('c:idx', { val: index }), create('c:bubble3D', { val: 0 })]);
  const next = elements(series).find(isAfter);
  series.children.splice(next ? series.children.indexOf(next) : series.children.length, 0, point);
  return point;
}

/** As far as anybody tells them apart. */
export function sliceCount(series: LosslessNode): number {
  const values = first(series, 'val');
  const [count] = values ? walk(values, 'ptCount') : [];
  return Math.min(Number(attribute(count, 'val') ?? 0), mostSlices);
}
