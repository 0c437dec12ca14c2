// Colors as style sheets write them.
import { hexOf, parseHex, type Rgb, rgbOf, unit } from '#drawing/colors/color-spaces.ts';
import { presetColor } from '#drawing/colors/preset-colors.ts';

interface CssColor {
  /** `#RRGGBB` */
  readonly hex: string;
  /** From 0 to 1. */
  readonly alpha: number;
}

const written = /#[\da-f]{3,8}\b|\b(?:rgb|hsl)a?\([^)]*\)|[a-z]+/gi;

/** The first color in a value, such as that of a line or a gradient. */
function firstColor(value = ''): CssColor | undefined {
  for (const [text] of value.replace(/url\([^)]*\)/gi, '').matchAll(written)) {
    const color = text.startsWith('#') ? ofDigits(text.slice(1)) : (ofFunction(text) ?? ofName(text));
    if (color) return color;
  }
  return undefined;
}

function ofDigits(digits: string): CssColor | undefined {
  if (digits.length === 5 || digits.length === 7) return undefined;
  const all = digits.length < 5 ? digits.replace(/./g, '$&$&') : digits;
  const alpha = all.length === 8 ? Number.parseInt(all.slice(6), 16) / 255 : 1;
  return { hex: `#${all.slice(0, 6)}`.toUpperCase(), alpha };
}

function ofName(name: string): CssColor | undefined {
  const hex = presetColor(name);
  return hex === undefined ? undefined : { hex: hex.toUpperCase(), alpha: 1 };
}

/** A number, of a whole where it is a percentage. */
const part = (text: string, whole: number) =>
  unit(Number.parseFloat(text) / (text.endsWith('%') ? 100 : whole));

function ofFunction(text: string): CssColor | undefined {
  const [, kind = '', list = ''] = /^(rgb|hsl)a?\((.*)\)$/i.exec(text) ?? [];
  const [first, second, third, alpha = '1'] = list.match(/-?[\d.]+(?:%|[a-z]+)?/gi) ?? [];
  if (!first || !second || !third) return undefined;
  const color =
    kind.toLowerCase() === 'rgb'
      ? ([part(first, 255), part(second, 255), part(third, 255)] as const)
      : rgbOf([Number.parseFloat(first), part(second, 100), part(third, 100)]);
  return { hex: hexOf(color).toUpperCase(), alpha: part(alpha, 1) };
}

/** `#RRGGBB`, also for the first color within a longer value such as a gradient; null where there is none. */
export const normalizeColor = (value: string | undefined): string | null => firstColor(value)?.hex ?? null;

/** From 0 to 1. */
export const colorOpacity = (value: string | undefined): number => firstColor(value)?.alpha ?? 1;

/** A color with its opacity; nothing for one that can't be seen. */
export function colorOf(value: string | undefined, opacity = 1): string | undefined {
  const color = firstColor(value);
  const alpha = color ? color.alpha * opacity : 0;
  if (!color || alpha <= 0) return undefined;
  return alpha < 1 ? `${color.hex}|alpha=${Math.round(alpha * 100_000)}` : color.hex;
}

/** The color that is seen where one that may let through lies on another. */
export function shownOn(ground: string, value: string | undefined): string {
  const color = firstColor(value);
  const [over, under] = [color && parseHex(color.hex), parseHex(ground)];
  if (!color || !over || !under) return ground;
  const mixed = over.map((channel, at) => channel * color.alpha + under[at]! * (1 - color.alpha));
  return hexOf(mixed as unknown as Rgb).toUpperCase();
}
