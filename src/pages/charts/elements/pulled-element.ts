// What the pointer does with the chosen element of a chart: texts and the legend move, the plot is resized as well, slices
// come out of their pie, and the end of a bar changes its number.
import type { NumberChange } from '#charts/edit/chart-edit.ts';
import type { AnyChange } from '#charts/edit/element-change.ts';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { ElementFacts } from '#charts/edit/facts/element-facts.ts';
import { type Grip, placeOf } from '#charts/model/places.ts';
import type { ShownPlaces } from '#pages/charts/chart-host.ts';
import type { InnerObject } from '#pages/shared/objects/place/inner-handles.ts';
import { resizeHandles } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';

interface PulledFrom {
  readonly facts: ChartFacts;
  readonly element: ElementFacts;
  readonly shown: ShownPlaces;
  /** In fractions of the chart, as everything here. */
  readonly box: Box;
}

/** Bars that count things, or add them up, stand for no single cell. */
const counting: readonly (string | undefined)[] = ['histogram', 'pareto'];

const gripOf = ({ facts, element, shown }: PulledFrom): Grip | undefined =>
  element.kind === 'point' && !counting.includes(facts.form)
    ? placeOf(shown.places, element.name)?.grip
    : undefined;

/** Labels of points and trendlines count from where they would stand by themselves. */
const isFromPlace = (name: string): boolean => /\/(?:point|trendline):\d+\/label$/.test(name);

/** How it can be pulled. The younger kinds of charts only know at which side their legend stands. */
export function pullsOf(from: PulledFrom): Omit<InnerObject, 'box'> {
  const { facts, element } = from;
  const grip = gripOf(from);
  if (facts.isNewer)
    return element.kind === 'legend' ? { moves: true } : grip ? { handles: [grip.side] } : {};
  if (element.kind === 'title') return { moves: true };
  if (['legend', 'plot', 'drawing', 'drawnGroup'].includes(element.kind))
    return { moves: true, handles: resizeHandles };
  if (isFromPlace(element.name) || (element.kind === 'point' && facts.isRound)) return { moves: true };
  return grip ? { handles: [grip.side] } : {};
}

/** What the element becomes; nothing for a bar, whose number changes. */
export function pulledChange(from: PulledFrom, to: Box): AnyChange | undefined {
  const { element, box, facts } = from;
  if (facts.isNewer) return element.kind === 'legend' ? { position: sideOf(to) } : undefined;
  const by = { x: to.x - box.x, y: to.y - box.y };
  if (isFromPlace(element.name)) {
    const { x = 0, y = 0 } = element.now.place ?? {};
    return { place: { x: x + by.x, y: y + by.y } };
  }
  if (element.kind === 'point') return gripOf(from) ? undefined : { explosion: explosionOf(from, by) };
  // Pixels don't divide a chart evenly.
  const isOther = (one: number, other: number) => Math.abs(one - other) > 1e-4;
  const isResized = isOther(to.width, box.width) || isOther(to.height, box.height);
  const size = isResized || element.kind === 'plot' ? { w: within(to.width), h: within(to.height) } : {};
  return { place: { x: within(to.x), y: within(to.y), ...size } };
}

/** Of the chart, to which the box is nearest. */
function sideOf({ x, y, width, height }: Box): 'l' | 'r' | 't' | 'b' {
  const [across, down] = [x + width / 2, y + height / 2];
  const ways = { l: across, r: 1 - across, t: down, b: 1 - down };
  return (['t', 'b', 'l', 'r'] as const).reduce((best, side) => (ways[side] < ways[best] ? side : best));
}

const within = (fraction: number) => Math.min(Math.max(fraction, 0), 1);

/** How the number behind a bar changes when its end is pulled there. */
export function pulledNumber(from: PulledFrom, to: Box): NumberChange {
  const { box, shown, element, facts } = from;
  const { side, perPoint } = gripOf(from)!;
  const moved = {
    n: (to.y - box.y) * shown.height,
    s: (to.y + to.height - box.y - box.height) * shown.height,
    w: (to.x - box.x) * shown.width,
    e: (to.x + to.width - box.x - box.width) * shown.width,
  }[side];
  const [series, point] = element.name.split('/point:') as [string, string];
  return {
    series: facts.series.findIndex(({ name }) => name === series),
    point: Number(point),
    by: moved * perPoint,
    step: 10 ** Math.floor(Math.log10(Math.abs(perPoint))),
  };
}

/** How far the slice stands from the middle of its pie, in percent of the radius. */
function explosionOf({ element, shown, box }: PulledFrom, by: { readonly x: number; readonly y: number }) {
  const { width, height } = shown;
  const plot = placeOf(shown.places, 'plot')?.box ?? { x: 0, y: 0, width, height };
  const out = {
    x: (box.x + box.width / 2) * width - plot.x - plot.width / 2,
    y: (box.y + box.height / 2) * height - plot.y - plot.height / 2,
  };
  const length = Math.hypot(out.x, out.y) || 1;
  const way = (by.x * width * out.x + by.y * height * out.y) / length;
  const radius = Math.min(plot.width, plot.height) / 2 || 1;
  return Math.round(Math.min(Math.max((element.now.explosion ?? 0) + (way / radius) * 100, 0), 400));
}
