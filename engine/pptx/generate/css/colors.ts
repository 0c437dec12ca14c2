// Colors as style sheets write them.
import { encodedOf, hexOf, parseHex, type Rgb, rgbOf, unit } from '#drawing/colors/color-spaces.ts';
import { presetColor } from '#drawing/colors/preset-colors.ts';

interface CssColor {
  /** `#RRGGBB` */
  readonly hex: string;
  /** From 0 to 1. */
  readonly alpha: number;
}

const written = /#[\da-f]{3,8}\b|\b(?:(?:rgb|hsl)a?|oklch|oklab)\([^)]*\)|[a-z]+/gi;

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
  const [, kind = '', list = ''] = /^(rgb|hsl|oklch|oklab)a?\((.*)\)$/i.exec(text) ?? [];
  const [first, second, third, alpha = '1'] = list.match(/-?[\d.]+(?:%|[a-z]+)?/gi) ?? [];
  if (!first || !second || !third) return undefined;
  const hex = hexOf(rgbFrom[kind.toLowerCase()]!(first, second, third)).toUpperCase();
  return { hex, alpha: part(alpha, 1) };
}

const rgbFrom: Readonly<Record<string, (...parts: readonly [string, string, string]) => Rgb>> = {
  rgb: (red, green, blue) => [part(red, 255), part(green, 255), part(blue, 255)],
  hsl: (hue, saturation, lightness) =>
    rgbOf([Number.parseFloat(hue), part(saturation, 100), part(lightness, 100)]),
  oklab: (lightness, a, b) => ofLab(part(lightness, 1), chroma(a), chroma(b)),
  oklch: (lightness, strength, hue) => {
    const angle = (Number.parseFloat(hue) * Math.PI) / 180;
    return ofLab(part(lightness, 1), chroma(strength) * Math.cos(angle), chroma(strength) * Math.sin(angle));
  },
};

const chroma = (text: string) => Number.parseFloat(text) * (text.endsWith('%') ? 0.004 : 1);

/** From lightness and two opposed colors, as eyes see them, by way of the three kinds of cones. */
function ofLab(lightness: number, a: number, b: number): Rgb {
  const long = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const middle = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const short = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    encodedOf(unit(4.0767416621 * long - 3.3077115913 * middle + 0.2309699292 * short)),
    encodedOf(unit(-1.2684380046 * long + 2.6097574011 * middle - 0.3413193965 * short)),
    encodedOf(unit(-0.0041960863 * long - 0.7034186147 * middle + 1.707614701 * short)),
  ];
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
