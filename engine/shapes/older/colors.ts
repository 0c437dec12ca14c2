// Colors and opacities of older shapes.
import { vmlFraction } from './style.ts';

const NAMED: Readonly<Record<string, string>> = {
  black: '000000',
  white: 'FFFFFF',
  red: 'FF0000',
  lime: '00FF00',
  green: '008000',
  blue: '0000FF',
  yellow: 'FFFF00',
  aqua: '00FFFF',
  cyan: '00FFFF',
  fuchsia: 'FF00FF',
  magenta: 'FF00FF',
  silver: 'C0C0C0',
  gray: '808080',
  grey: '808080',
  maroon: '800000',
  olive: '808000',
  purple: '800080',
  teal: '008080',
  navy: '000080',
};

/** Six upper-case hexadecimal digits; nothing for system colors and other forms. */
export function vmlColor(value: string | undefined): string | undefined {
  const text = (value ?? '')
    .replace(/\[\d+\]/, '')
    .trim()
    .toLowerCase();
  if (Object.hasOwn(NAMED, text)) return NAMED[text];
  const digits = /^#([0-9a-f]{3}|[0-9a-f]{6})$/.exec(text)?.[1];
  if (digits === undefined) return undefined;
  return (digits.length === 3 ? digits.replace(/./g, '$&$&') : digits).toUpperCase();
}

/** An opacity in thousandths of a percent; nothing when opaque. */
export function vmlAlpha(value: string | undefined): number | undefined {
  const opacity = vmlFraction(value);
  return opacity !== undefined && opacity >= 0 && opacity < 1 ? Math.round(opacity * 100000) : undefined;
}
