// The legend of a map that is colored by numbers: a bar with all colors, and the numbers at its ends.
import { cornerAt, type PlacedLegend } from '#charts/layout/legend.ts';
import type { ChartLegend } from '#charts/model/chart.ts';
import type { ChartBrush } from '#charts/paint/brush.ts';
import type { Fill } from '#drawing/model/paint.ts';
import type { Box } from '#types/scene.ts';
import type { ColorStop } from './region-colors.ts';

const gap = 4;
const thickness = 10;

/**
 * Places each color by its number between the first and the last: 10, 15 and 30 lie at 0, 0.25 and
 * 1. If the last isn't above the first, the colors spread evenly, which needs two stops or more.
 */
const fillOf = (stops: readonly ColorStop[], angle: number): Fill => {
  const [first, last] = [stops[0]!.number, stops.at(-1)!.number];
  const gradientStops = stops.map(({ number, color }, at) => ({
    color,
    position: last > first ? (number - first) / (last - first) : at / (stops.length - 1),
  }));
  return { type: 'gradient', gradientStops, gradientAngle: angle } as Fill;
};

/**
 * The bar lies level at the top or bottom and stands upright elsewhere. Size comes first, then the
 * corner, and the bar and texts are placed from the box.
 */
export function placeScale(
  legend: ChartLegend,
  { stops, write }: { readonly stops: readonly ColorStop[]; readonly write: (value: number) => string },
  room: Box,
  brush: ChartBrush,
): PlacedLegend {
  const { font, position } = legend;
  const isLevel = position === 't' || position === 'b';
  // The largest comes first, and the places below keep the same order, since both are matched by
  // index.
  const texts = [stops.at(-1)!, stops[0]!].map(({ number }) => write(number));
  const [high, low] = texts.map(text => brush.widthOf(text, font)) as [number, number];
  const length = Math.min((isLevel ? room.width : room.height) / 2, 110);
  // A level box holds gap, low text, gap, bar, gap, high text and gap: texts of 20 and 30 with a
  // bar of 110 take 176. An upright one needs room beyond the bar's length, because its texts sit
  // at the very ends.
  const size = isLevel
    ? { width: low + length + high + 4 * gap, height: Math.max(font.size * 1.2, thickness) + gap }
    : { width: thickness + Math.max(high, low) + 3 * gap, height: length + font.size + gap };
  const box = { ...cornerAt(position, size, room), ...size };
  const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  const bar = isLevel
    ? { x: box.x + low + 2 * gap, y: middle.y - thickness / 2, width: length, height: thickness }
    : { x: box.x + gap, y: middle.y - length / 2, width: thickness, height: length };
  const places = isLevel
    ? [
        { x: bar.x + length + gap, y: middle.y },
        { x: box.x + gap, y: middle.y },
      ]
    : [bar.y, bar.y + length].map(y => ({ x: bar.x + thickness + gap, y }));
  const entries = texts.map((text, index) => {
    const { x, y } = places[index]!;
    return { entry: { index, text, font }, text, x, y, textX: x };
  });
  // The angle has to agree with the places above: the least number is at the left of a level bar
  // and at the foot of an upright one.
  return { box, room: box, keyWidth: 0, entries, bar: { box: bar, fill: fillOf(stops, isLevel ? 0 : 270) } };
}
