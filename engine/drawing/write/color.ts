// Writes colors as DrawingML from the texts by which the program knows them.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { hexOf } from '#drawing/colors/color-spaces.ts';
import { parseCssColor } from '#drawing/colors/color-text.ts';
import { isColorTransform } from '#drawing/colors/transforms.ts';

const schemeNames: Readonly<Record<string, string>> = {
  text1: 'tx1',
  text2: 'tx2',
  background1: 'bg1',
  background2: 'bg2',
  light1: 'lt1',
  light2: 'lt2',
  dark1: 'dk1',
  dark2: 'dk2',
  hyperlink: 'hlink',
  followedhyperlink: 'folHlink',
  folhlink: 'folHlink',
  phclr: 'phClr',
};

/** The name by which files call a slot of the theme, however it is written (`ACCENT_1`, `theme:text1`). */
export function normalizeSchemeRef(slot: string): string {
  const plain = slot
    .trim()
    .replace(/^scheme:/i, '')
    .replace(/^theme:/i, '')
    .replace(/[_\-\s]/g, '')
    .toLowerCase();
  return schemeNames[plain] ?? plain;
}

/**
 * The element of a color: `theme:accent1|lumMod=75000`, `prst:red`, `scrgb:r,g,b`, `#rrggbb`, `rgba(…)`, each with
 * further transforms after bars. Fails on any other text: it may come from outside.
 */
export function makeColorElement(color: string): LosslessNode {
  const [base = '', ...steps] = color.trim().split('|');
  const transforms = steps.map(step => {
    const [, name = '', value] = /^([A-Za-z]+)(?:=(-?\d+))?$/.exec(step) ?? [];
    if (!isColorTransform(name)) throw new Error(`Unsupported theme color transform: ${step}`);
    return create(`a:${name}`, value === undefined ? {} : { val: value });
  });
  const [, kind, name = ''] = /^(theme|scheme|prst|scrgb):(.*)$/i.exec(base) ?? [];
  switch (kind?.toLowerCase()) {
    case 'theme':
    case 'scheme':
      if (!/^[\w\s-]+$/.test(name)) break;
      return create('a:schemeClr', { val: normalizeSchemeRef(name) }, transforms);
    case 'prst':
      if (!/^[A-Za-z]+$/.test(name)) break;
      return create('a:prstClr', { val: name }, transforms);
    case 'scrgb': {
      const [r, g, b] = name.split(',').map(each => Math.round(Number(each)));
      if (![r, g, b].every(Number.isSafeInteger)) break;
      return create('a:scrgbClr', { r: r!, g: g!, b: b! }, transforms);
    }
    default: {
      const found = parseCssColor(base) ?? parseShortHex(base) ?? parsePercentColor(base);
      if (found === undefined) break;
      const alpha =
        found.alpha < 1 ? [create('a:alpha', { val: Math.round(Math.max(0, found.alpha) * 100_000) })] : [];
      return create('a:srgbClr', { val: hexOf(found.rgb).slice(1).toUpperCase() }, [...alpha, ...transforms]);
    }
  }
  throw new Error(`Unsupported text color format: ${color.trim()}`);
}

/** `#rgb`, and hexadecimal digits with an opacity behind them, as web pages write them. */
function parseShortHex(text: string) {
  const digits = /^#([\da-f]{3,4}|[\da-f]{8})$/i.exec(text.trim())?.[1];
  if (digits === undefined) return undefined;
  const parts = digits.length === 8 ? digits.match(/../g)! : [...digits].map(each => each + each);
  const [red, green, blue, alpha = 1] = parts.map(each => Number.parseInt(each, 16) / 255);
  return { rgb: [red!, green!, blue!] as const, alpha };
}

/** `rgb()` and `rgba()` with parts in percent. */
function parsePercentColor(text: string) {
  const parts =
    /^rgba?\(([^)]*)\)$/i
      .exec(text.trim())?.[1]
      ?.split(/[\s,/]+/)
      .filter(Boolean) ?? [];
  if (parts.length < 3 || parts.length > 4 || !text.includes('%')) return undefined;
  const value = (part: string, whole: number) =>
    part.endsWith('%') ? Number.parseFloat(part) / 100 : Number(part) / whole;
  const unit = (number: number) => Math.min(1, Math.max(0, number));
  const [red, green, blue] = parts.slice(0, 3).map(part => unit(value(part, 255)));
  const alpha = parts[3] === undefined ? 1 : unit(value(parts[3], 1));
  if ([red, green, blue, alpha].some(Number.isNaN)) return undefined;
  return { rgb: [red!, green!, blue!] as const, alpha };
}

/** The same color with an opacity from 0 to 1 in the place of its own. */
export function withOpacity(color: string, opacity: number | undefined): string {
  if (opacity === undefined || opacity >= 1) return color;
  const css = parseCssColor(color);
  const plain = css ? hexOf(css.rgb) : color.replace(/\|alpha=-?\d+/g, '');
  return `${plain}|alpha=${Math.round(Math.max(0, opacity) * 100_000)}`;
}
