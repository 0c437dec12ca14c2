// The colors of series and points for which a chart states none.
import { hexOf, parseHex } from '#drawing/colors/color-spaces.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import { transformed } from '#drawing/colors/transforms.ts';

/**
 * The accents of the theme in turn. Every further set of six is darker or lighter, spread evenly over all sets that
 * so many series take.
 */
export function automaticColor(position: number, count: number, colors: ColorsBySlot): string {
  const accent = colors[`accent${(position % 6) + 1}`] ?? '#4F81BD';
  const cycles = Math.floor(count / 6) + 1;
  const shift = (1.4 * (Math.floor(position / 6) + 1)) / (cycles + 1) - 0.7;
  const rgb = parseHex(accent);
  if (!rgb || Math.abs(shift) < 1e-9) return accent;
  const value = Math.round((1 - Math.abs(shift)) * 100_000);
  return hexOf(transformed({ rgb, alpha: 1 }, [{ name: shift < 0 ? 'shade' : 'tint', value }]).rgb);
}
