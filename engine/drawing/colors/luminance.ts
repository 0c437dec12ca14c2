// How light colors are to the eye, and how well one reads on another.
import { linearOf, parseHex } from './color-spaces.ts';

/** From 0 for black to 1 for white, of `#rrggbb`; 0 for any other text. */
export function relativeLuminance(hex: string): number {
  const [red, green, blue] = parseHex(hex) ?? [0, 0, 0];
  return 0.2126 * linearOf(red) + 0.7152 * linearOf(green) + 0.0722 * linearOf(blue);
}

/** From 1 for the same color to 21 for black on white. */
export function contrastRatio(one: string, other: string): number {
  const [dark, light] = [relativeLuminance(one), relativeLuminance(other)].sort(
    (first, second) => first - second,
  );
  return (light! + 0.05) / (dark! + 0.05);
}

/** Whether white reads better on a color than black does. */
export const isDarkColor = (hex: string): boolean => relativeLuminance(hex) <= 0.179;
