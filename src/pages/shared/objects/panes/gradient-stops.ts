// The colors between which a gradient runs, in the order of their places.
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText, GradientStop } from '#drawing/model/paint.ts';
import { withTransparency } from './colors.ts';

type Stops = readonly GradientStop[];

const inOrder = (stops: Stops): Stops => stops.toSorted((one, other) => one.position - other.position);

/** With another color in the middle of the widest gap. It begins as what shows there, so that nothing jumps. */
export function withAnotherStop(stops: Stops, colors: ColorsBySlot): Stops {
  const ordered = inOrder(stops);
  const gaps = ordered.slice(1).map((stop, index) => stop.position - ordered[index]!.position);
  const widest = gaps.indexOf(Math.max(...gaps));
  const [before, after] = [ordered[widest], ordered[widest + 1]];
  if (!before || !after) return stops;
  const position = (before.position + after.position) / 2;
  return ordered.toSpliced(widest + 1, 0, { position, color: between(before.color, after.color, colors) });
}

function between(one: ColorText, other: ColorText, colors: ColorsBySlot): ColorText {
  const [first, second] = [one, other].map(color => parseCssColor(resolveColorText(color, colors) ?? ''));
  if (!first || !second) return one;
  const middle = (a: number, b: number) => (a + b) / 2;
  const [red, green, blue] = first.rgb.map((channel, index) => middle(channel, second.rgb[index]!));
  const percent = Math.round(100 - middle(first.alpha, second.alpha) * 100);
  return withTransparency(hexOf([red!, green!, blue!]), percent);
}

export const withStopAt = (stops: Stops, index: number, position: number): Stops =>
  inOrder(stops.with(index, { ...stops[index]!, position }));
