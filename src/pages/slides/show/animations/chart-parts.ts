// Which effect brings what of a chart, where that comes by series or by categories.
import type { ChartSeries } from '#charts/model/series.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { PathCommand, Primitive } from '#types/scene.ts';

interface Piece {
  readonly piece: Primitive;
  readonly effect: AnimationEffect;
}

/** `effects` are those about parts of the chart. What none of them brings has no pieces. */
export function piecesOfChart(
  effects: readonly AnimationEffect[],
  { chartData }: SlideShape,
  drawing: readonly Primitive[],
): (item: Primitive) => readonly Piece[] {
  const groups = chartData?.chart?.groups ?? [];
  const all = groups
    .flatMap(({ kind, series }) => series.map(each => ({ kind, series: each })))
    .sort((one, other) => one.series.position - other.series.position);
  const around = effects.find(({ chartPart }) => isAround(chartPart));
  const marks = effects.filter(({ chartPart }) => !isAround(chartPart));
  return piece => {
    const found = /^series:(\d+)(?:\/point:(\d+))?/.exec(piece.source?.element ?? '');
    const whole = (effect: AnimationEffect | undefined) => (effect ? [{ piece, effect }] : []);
    if (!found) return whole(around);
    const index = Math.max(
      all.findIndex(({ series }) => series.position === Number(found[1])),
      0,
    );
    const own = marks.filter(({ chartPart }) => (chartPart?.series ?? index) === index);
    if (found[2] !== undefined) {
      const category = Number(found[2]);
      return whole(own.find(({ chartPart }) => (chartPart?.category ?? category) === category));
    }
    const drawn = all[index];
    const runsAcross = drawn?.kind === 'line' || drawn?.kind === 'area';
    const line = drawing.filter(({ source }) => source?.element === piece.source?.element);
    const cut = runsAcross
      ? cutAtCategories(piece, placesOf(line, drawn.series), own)
      : sidesOfWeb(piece, drawn, own);
    // A form around all points is there with the last of them.
    return cut.length > 0 ? cut : whole(own.at(-1));
  };
}

const isAround = (part: AnimationEffect['chartPart']) =>
  part?.series === undefined && part?.category === undefined;

/** Each category brings the side that leads to its point, and the last one also the way back. */
function sidesOfWeb(
  item: Primitive,
  drawn: { readonly kind: string; readonly series: ChartSeries } | undefined,
  effects: readonly AnimationEffect[],
): readonly Piece[] {
  // What is filled has an inside only as a whole.
  if (drawn?.kind !== 'radar' || item.kind !== 'path' || item.fill || item.gradient || item.pattern)
    return [];
  const corners = item.commands
    .filter(({ length }) => length === 3)
    .map(([, x, y]) => [Number(x), Number(y)] as const);
  if (corners.length !== drawn.series.values.length) return [];
  return effects.flatMap(effect => {
    const { category = 0 } = effect.chartPart ?? {};
    const [start, end] = [corners[category - 1], corners[category]];
    if (!start || !end) return [];
    const back = category === corners.length - 1 ? corners.slice(0, 1) : [];
    const commands = [start, end, ...back].map((to, at): PathCommand => [at === 0 ? 'M' : 'L', ...to]);
    return [{ piece: { ...item, commands }, effect }];
  });
}

/** Where the points of a line or area lie from left to right, by their categories. */
function placesOf(line: readonly Primitive[], { values }: ChartSeries): readonly number[] {
  const across = line.flatMap(item =>
    item.kind === 'path'
      ? item.commands.flatMap(command => (command.length > 1 ? [item.x + Number(command.at(-2))] : []))
      : [],
  );
  const [left, right] = [Math.min(...across), Math.max(...across)];
  const isThere = (value: number | undefined) => value !== undefined;
  const [first, last] = [values.findIndex(isThere), values.findLastIndex(isThere)];
  return last > first && right > left
    ? values.map((_, index) => left + ((index - first) / (last - first)) * (right - left))
    : [];
}

/** Two pieces share as much, or a fine line would be seen between them. */
const overlap = 0.25;
/** Farther than any slide reaches. */
const far = 1e5;

/** Each category brings the way to its point, and the first one nothing but that. */
function cutAtCategories(
  item: Primitive,
  places: readonly number[],
  effects: readonly AnimationEffect[],
): readonly Piece[] {
  return effects.flatMap(effect => {
    const category = effect.chartPart?.category;
    const to = category === undefined ? undefined : places[category];
    if (category === undefined || to === undefined) return [];
    const left = category === 0 ? -far : places[category - 1]! - overlap;
    // Round ends reach beyond the last point.
    const right = category === places.length - 1 ? far : to;
    const clip = item.clip ?? { x: -far, y: -far, width: 2 * far, height: 2 * far };
    const x = Math.max(clip.x, left);
    const width = Math.max(0, Math.min(clip.x + clip.width, right) - x);
    return [{ piece: { ...item, clip: { ...clip, x, width } }, effect }];
  });
}
