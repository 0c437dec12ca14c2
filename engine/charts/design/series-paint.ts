// The look that new series have, and that series take over when their chart becomes another kind: a color fills bars and
// slices, but draws lines.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, valueIn } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import type { ChartForm } from './kinds.ts';
import { closeGap, recolorSlices, sliceCount } from './recolor.ts';

const accents = 6;

/** Every further row of six colors is darker or lighter than the one before. */
const shades = [
  '',
  '|lumMod=60000',
  '|lumMod=80000|lumOff=20000',
  '|lumMod=80000',
  '|lumMod=60000|lumOff=40000',
];

const seriesColor = (index: number): string =>
  `theme:accent${(index % accents) + 1}${shades[Math.floor(index / accents) % shades.length]}`;

const solid = (color: LosslessNode) => create('a:solidFill', {}, [cloneTree(color)]);
const round = { cap: 'rnd' };

/** The one color in which a series is drawn; nothing for one with a pattern, gradient or no look of its own. */
export function ownColor(series: LosslessNode): LosslessNode | undefined {
  const properties = first(series, 'spPr');
  const marker = first(first(first(series, 'marker'), 'spPr'), 'solidFill');
  const own = first(properties, 'solidFill') ?? first(first(properties, 'ln'), 'solidFill') ?? marker;
  const isPlain = elements(properties ?? series).every(
    child => !/^(?:grad|patt|blip)Fill$/.test(localName(child)),
  );
  return isPlain ? own && first(own) : undefined;
}

/** Whether nobody chose another color than a new series has at that place. */
export function hasUsualColor(series: LosslessNode, index: number): boolean {
  const color = ownColor(series);
  return color !== undefined && serialize(color) === serialize(makeColorElement(seriesColor(index)));
}

/** The color that a series of that group takes along to another kind: the outline of bars and slices isn't theirs. */
export const keptColor = (series: LosslessNode, group: LosslessNode): LosslessNode | undefined =>
  /^(?:line|line3D|scatter|radar|stock)Chart$/.test(localName(group)) ||
  first(first(series, 'spPr'), 'solidFill')
    ? ownColor(series)
    : undefined;

/** Draws a series as its kind does, in the color that it had, or in that of its place. */
export function paintSeries(
  series: LosslessNode,
  form: ChartForm,
  index: number,
  own: LosslessNode | undefined,
): void {
  const usual = makeColorElement(seriesColor(index));
  const color = own ?? usual;
  const isRound = form.axes === 'none';
  if (form.shows === 'fill') {
    removeChildren(series, 'marker');
    // Slices have colors of their own; one that a person chose for all waits below these for bars or lines.
    if (isRound && serialize(color) === serialize(usual)) removeChildren(series, 'spPr');
    else setChild(series, create('c:spPr', {}, [solid(color)]));
    return;
  }
  const line =
    form.shows === 'markers'
      ? create('a:ln', { w: 19_050 }, [create('a:noFill')])
      : create('a:ln', { w: 28_575, ...round }, [solid(color), create('a:round')]);
  setChild(series, create('c:spPr', {}, [line]));
  setChild(series, form.shows === 'line' ? noMarker() : markerIn(color));
}

const noMarker = () => create('c:marker', {}, [create('c:symbol', { val: 'none' })]);

const markerIn = (color: LosslessNode) =>
  create('c:marker', {}, [
    create('c:symbol', { val: 'circle' }),
    create('c:size', { val: 5 }),
    create('c:spPr', {}, [solid(color), create('a:ln', { w: 9525 }, [solid(color)])]),
  ]);

/** Of a slice, by its place. */
export const sliceColor = (index: number): LosslessNode => makeColorElement(seriesColor(index));

/** Points keep the color that a person gave them; slices have one each. `wereSlices` tells what they were before. */
export function paintPoints(series: LosslessNode, form: ChartForm, wereSlices: boolean): void {
  const isLine = form.shows !== 'fill';
  for (const point of isLine ? [] : elements(series, 'dPt')) {
    const marked = first(first(first(point, 'marker'), 'spPr'), 'solidFill');
    if (marked && !first(point, 'spPr')) setChild(point, create('c:spPr', {}, [solid(first(marked)!)]));
    removeChildren(point, 'marker');
  }
  if (form.axes === 'none') {
    recolorSlices(series, sliceColor, true);
    return;
  }
  const automatic = wereSlices ? automaticSlices(series) : new Set();
  series.children = series.children.filter(child => !automatic.has(child));
  for (const point of elements(series, 'dPt')) {
    closeGap(point);
    removeChildren(point, 'explosion');
    if (form.element !== 'barChart' && form.element !== 'bar3DChart')
      removeChildren(point, 'invertIfNegative');
    const fill = first(first(point, 'spPr'), 'solidFill');
    if (isLine && fill) {
      setChild(point, markerIn(first(fill)!));
      removeChildren(point, 'spPr');
    }
    const isEmpty = elements(point).every(
      child => hasLocalName(child, 'idx') || hasLocalName(child, 'bubble3D'),
    );
    if (isEmpty) series.children.splice(series.children.indexOf(point), 1);
  }
}

/** Those whose color nobody chose. */
function automaticSlices(series: LosslessNode): ReadonlySet<unknown> {
  const slices = elements(series, 'dPt');
  const colors = slices.map(point => {
    const color = first(first(first(point, 'spPr'), 'solidFill'));
    return color && serialize(color);
  });
  const usual = (index: number) => serialize(sliceColor(index));
  // Where slices came between others or left, all still have one of the usual colors, each its own.
  const known = new Set<unknown>(Array.from({ length: slices.length + accents }, (_, at) => usual(at)));
  const areAll = new Set(colors).size === sliceCount(series) && colors.every(color => known.has(color));
  const isOfPlace = (point: LosslessNode, at: number) =>
    colors[at] === usual(Number(valueIn(point, 'idx') ?? 0));
  return new Set(slices.filter((point, at) => areAll || isOfPlace(point, at)));
}
