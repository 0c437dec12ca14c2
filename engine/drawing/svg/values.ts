// The small languages inside SVG: declarations, style sheets, numbers, colors.
import { hexOf, rgbOf } from '#drawing/colors/color-spaces.ts';
import { presetColor } from '#drawing/colors/preset-colors.ts';
import type { ColorText } from '#drawing/model/paint.ts';

/** By lower-case property; what comes later wins. */
export type Declarations = ReadonlyMap<string, string>;

/**
 * `tag` and `id` are absent, never empty, where the selector names none; `.a.b` gives only the
 * classes `a` and `b`.
 */
export interface StyleRule {
  readonly tag?: string;
  readonly classes: readonly string[];
  readonly id?: string;
  readonly declarations: Declarations;
}

export const parseDeclarations = (text: string): Declarations =>
  new Map(
    text.split(';').flatMap(piece => {
      // Only the first colon splits, so a value may hold more of them.
      const at = piece.indexOf(':');
      const name = piece.slice(0, at).trim().toLowerCase();
      const value = piece
        .slice(at + 1)
        .replace(/!important/i, '')
        .trim();
      // Without a colon, `at` is -1 and the slices above give nonsense (`fill` becomes the name
      // `fil` with the value `fill`), so such pieces are dropped here.
      return at < 0 || !name || !value ? [] : [[name, value] as const];
    }),
  );

/**
 * Matches an empty text too, which is why `parseStyleSheet` tests `whole`. Spaces, `>`, `:` or `*`
 * make it fail, and the selector is skipped.
 */
const selector = /^([a-z][\w-]*)?((?:[.#][\w-]+)*)$/i;

/** The rules whose selectors name an element alone, by its tag, classes and id. */
export function parseStyleSheet(text: string): readonly StyleRule[] {
  // Comments go first, since a brace or comma within one would cut the rules in the wrong place.
  const plain = text.replace(/\/\*[\s\S]*?\*\//g, '');
  return [...plain.matchAll(/([^{}]*)\{([^{}]*)\}/g)].flatMap(([, selectors = '', block = '']) => {
    // Read once for the block: the rules of `.a, .b` share this map.
    const declarations = parseDeclarations(block);
    return selectors.split(',').flatMap(each => {
      const [whole, tag, parts = ''] = selector.exec(each.trim()) ?? [];
      if (!whole) return [];
      const id = parts
        .match(/#[\w-]+/g)
        ?.at(-1)
        ?.slice(1);
      const classes = (parts.match(/\.[\w-]+/g) ?? []).map(name => name.slice(1));
      return [{ classes, declarations, ...(tag && { tag }), ...(id && { id }) }];
    });
  });
}

/** Every number in a text; neighbors need nothing between them. */
export const numbers = (text: string): readonly number[] =>
  (text.match(/[-+]?(?:\d+\.?\d*|\.\d+)(?:e[-+]?\d+)?/gi) ?? []).map(Number);

/** The number at the beginning of a length, whatever its unit. */
export function length(text: string | undefined, fallback = 0): number {
  // `12.5px` gives 12.5 and `50%` gives 50, so callers must handle percentages themselves, as
  // `openViewport` does.
  const value = Number.parseFloat(text ?? '');
  return Number.isFinite(value) ? value : fallback;
}

/**
 * NaN passes through, so callers rule it out beforehand.
 */
export const clamp01 = (value: number): number => Math.min(1, Math.max(0, value));

export function opacity(text: string | undefined): number {
  if (text === undefined) return 1;
  const plain = text.trim();
  // `40%` gives 0.4. An empty text would be 0 as a number, hence the NaN, which ends as opaque.
  const value = plain.endsWith('%') ? Number(plain.slice(0, -1)) / 100 : Number(plain || Number.NaN);
  return Number.isFinite(value) ? clamp01(value) : 1;
}

export interface SvgColor {
  /** `#RRGGBB`. */
  readonly color: ColorText;
  readonly alpha: number;
}

/**
 * Brought into range before it is written, so that there are always two digits: 300 gives `FF`, 5
 * gives `05`.
 */
const hex = (value: number) =>
  Math.round(Math.min(255, Math.max(0, value)))
    .toString(16)
    .padStart(2, '0')
    .toUpperCase();

/** The color of a paint; null for none, nothing for what isn't a color. */
export function parseColor(text: string): SvgColor | null | undefined {
  const plain = text.trim();
  if (/^(?:none|transparent)$/i.test(plain)) return null;
  const reference = /^url\([^)]*\)\s*(.*)$/.exec(plain);
  // The reference itself isn't followed; what counts is the color after it, so `url(#a) red` is
  // red and `url(#a)` alone is null.
  if (reference) return reference[1] ? parseColor(reference[1]) : null;
  const [, short] = /^#([\da-f]{3})$/i.exec(plain) ?? [];
  if (short) return { color: `#${[...short].map(digit => digit + digit).join('')}`.toUpperCase(), alpha: 1 };
  const [, whole, more] = /^#([\da-f]{6})([\da-f]{2})?$/i.exec(plain) ?? [];
  if (whole) return { color: `#${whole.toUpperCase()}`, alpha: more ? Number.parseInt(more, 16) / 255 : 1 };
  const [, inner] = /^rgba?\(([^)]*)\)$/i.exec(plain) ?? [];
  if (inner !== undefined) {
    // The slash separates like a comma, so `rgb(255 0 0 / 50%)` has its alpha as the fourth part,
    // just as `rgba(255, 0, 0, 0.5)` does.
    const parts = inner.split(/[\s,/]+/).filter(Boolean);
    const channel = (part = '0') =>
      part.endsWith('%') ? (Number.parseFloat(part) * 255) / 100 : Number(part);
    // A channel that is missing or unreadable counts as 0; `50%` is 127.5 and becomes `80`.
    const [red, green, blue] = [0, 1, 2].map(at => hex(channel(parts[at]) || 0));
    return { color: `#${red}${green}${blue}`, alpha: opacity(parts[3]) };
  }
  const [, turned] = /^hsla?\(([^)]*)\)$/i.exec(plain) ?? [];
  if (turned !== undefined) {
    const parts = turned.split(/[\s,/]+/).filter(Boolean);
    const [hue = 0, saturation = 0, lightness = 0] = parts.map(part => Number.parseFloat(part) || 0);
    // `0.5turn` is 180 degrees; other units are ignored and the number is taken as degrees.
    const degrees = /turn$/i.test(parts[0] ?? '') ? hue * 360 : hue;
    const rgb = rgbOf([degrees, clamp01(saturation / 100), clamp01(lightness / 100)]);
    return { color: hexOf(rgb).toUpperCase(), alpha: opacity(parts[3]) };
  }
  const named = presetColor(plain.toLowerCase().replace('grey', 'gray'));
  return named ? { color: named.toUpperCase(), alpha: 1 } : undefined;
}
