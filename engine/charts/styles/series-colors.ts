// The colors of series and points for which a chart states none.
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { type ColorTransform, transformed } from '#drawing/colors/transforms.ts';

/** How light the grays of the colorless styles are, in thousandths of a percent of the text's color. */
const grays = [88_500, 55_000, 78_000, 92_500, 70_000, 30_000];

/**
 * Each eight styles begin with one in grays and one with the accents in turn; every further set of six series is
 * darker or lighter, spread evenly over all sets. The other six run from dark to light through one accent.
 */
export function automaticColor(
  style: number,
  { position, count }: { readonly position: number; readonly count: number },
  colors: ColorsBySlot,
): string {
  const variant = (style - 1) % 8;
  const accent = (index: number) => colors[`accent${index}`] ?? '#4F81BD';
  if (variant >= 2) return shifted(accent(variant - 1), (position + 1) / (count + 1));
  const place = position % 6;
  const text = colors.dk1 ?? '#000000';
  const base = variant === 0 ? changed(text, { name: 'tint', value: grays[place]! }) : accent(place + 1);
  return shifted(base, (Math.floor(position / 6) + 1) / (Math.floor(count / 6) + 2));
}

/** Darker in the first half of the way from 0 to 1, lighter in the second. */
function shifted(color: string, way: number): string {
  const shift = 1.4 * way - 0.7;
  if (Math.abs(shift) < 1e-9) return color;
  return changed(color, {
    name: shift < 0 ? 'shade' : 'tint',
    value: Math.round((1 - Math.abs(shift)) * 100_000),
  });
}

/** A color after one transform of the drawing model. */
export function changed(color: string, transform: ColorTransform): string {
  const rgb = parseHex(color);
  return rgb ? hexOf(transformed({ rgb, alpha: 1 }, [transform]).rgb) : color;
}
