// Declarations as they stand in style attributes and rules, read without a browser.

/** Property names in lower case, with values as written. */
export type StyleMap = Record<string, string>;

/** A semicolon ends a declaration wherever it stands; the last of a name counts. */
export function parseStyle(text: string): StyleMap {
  const style: StyleMap = {};
  for (const piece of text.split(';')) {
    const colon = piece.indexOf(':');
    const name = piece.slice(0, Math.max(0, colon)).trim().toLowerCase();
    if (name !== '') style[name] = piece.slice(colon + 1).trim();
  }
  expandFontShorthand(style);
  return style;
}

const fontSize = /(?:^|\s)(\d+(?:\.\d+)?(?:px|pt|em|rem|%))(?:\s*\/\s*(\S+))?\s+(\S.*)$/is;

/** Sets the longhands that the `font` shorthand stands for, where they aren't there already. */
export function expandFontShorthand(style: StyleMap): void {
  const { font } = style;
  const found = font ? fontSize.exec(font) : null;
  if (!font || !found) return;
  const before = font.slice(0, found.index).toLowerCase();
  const longhands = {
    'font-size': found[1],
    'line-height': found[2],
    'font-family': found[3]?.trim(),
    'font-style': /\bitalic\b/.test(before) ? 'italic' : undefined,
    'font-weight': /\b(?:bolder|bold|[1-9]00)\b/.exec(before)?.[0],
  };
  for (const [name, value] of Object.entries(longhands)) if (value !== undefined) style[name] ??= value;
}

const pixelsPerUnit: Readonly<Record<string, number>> = {
  '': 1,
  px: 1,
  pt: 96 / 72,
  em: 16,
  rem: 16,
  in: 96,
  cm: 96 / 2.54,
  mm: 96 / 25.4,
  '%': 1,
};

/** A length in pixels, with the bare number of a percentage; `fallback` for what is no length. */
export function numericCss(value: string | undefined, fallback = 0): number {
  const [, number, unit = ''] = /^\s*(-?(?:\d+(?:\.\d*)?|\.\d+))([a-z%]*)/i.exec(value ?? '') ?? [];
  const factor = pixelsPerUnit[unit.toLowerCase()];
  return number === undefined || factor === undefined ? fallback : Number(number) * factor;
}

export interface BoxValues {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

/** The four sides of `margin` or `padding` in pixels; a side's own declaration goes first. */
export function boxValuesPx(style: StyleMap, name: string): BoxValues {
  const said = (style[name] ?? '')
    .split(/\s+/)
    .filter(Boolean)
    .map(piece => numericCss(piece));
  const side = (key: string, usual: number | undefined) => {
    const own = style[`${name}-${key}`];
    return own === undefined ? (usual ?? 0) : numericCss(own);
  };
  const [top, right = top, bottom = top, left = right] = said;
  return {
    top: side('top', top),
    right: side('right', right),
    bottom: side('bottom', bottom),
    left: side('left', left),
  };
}

const named: Readonly<Record<string, string>> = {
  black: '#000000',
  white: '#FFFFFF',
  red: '#FF0000',
  green: '#008000',
  blue: '#0000FF',
  gray: '#808080',
  grey: '#808080',
};

/** `#RRGGBB`, also for the first color within a longer value such as a gradient; null where there is none. */
export function normalizeColor(value: string | undefined): string | null {
  const text = value?.trim() ?? '';
  if (text === '' || /^transparent$/i.test(text)) return null;
  const hex = /#([\da-f]{6}|[\da-f]{3})\b/i.exec(text)?.[1];
  if (hex) return `#${hex.length === 3 ? hex.replace(/./g, '$&$&') : hex}`.toUpperCase();
  const rgb = /rgba?\(\s*(\d{1,3})\s*,\s*(\d{1,3})\s*,\s*(\d{1,3})/i.exec(text);
  if (rgb)
    return `#${rgb
      .slice(1)
      .map(channel => Math.min(255, Number(channel)).toString(16).padStart(2, '0'))
      .join('')}`.toUpperCase();
  return named[text.toLowerCase()] ?? null;
}

/** From 0 to 1: what a color of four parts says of its opacity. */
export function colorOpacity(value: string | undefined): number {
  const [, alpha] = /rgba\([^)]*,\s*([\d.]+%?)\s*\)/i.exec(value ?? '') ?? [];
  if (alpha === undefined) return 1;
  return Math.min(1, Number.parseFloat(alpha) / (alpha.endsWith('%') ? 100 : 1));
}

/** A color with its opacity; nothing for one that can't be seen. */
export function colorOf(value: string | undefined, opacity = 1): string | undefined {
  const color = normalizeColor(value);
  const alpha = colorOpacity(value) * opacity;
  if (!color || alpha <= 0) return undefined;
  return alpha < 1 ? `${color}|alpha=${Math.round(alpha * 100_000)}` : color;
}

/** Points of pixels, to hundredths. */
export const pxToPptx = (pixels: number): number => Math.round(pixels * 75) / 100;

/** A white pixel in the place of a picture that is still to be made. */
const whitePixel =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR4nGP4/x8AAwAB//wl3FEAAAAASUVORK5CYII=';

export interface PictureSource {
  readonly imageContentType: string;
  readonly imageBase64: string;
}

/** The picture of a data address; null for any other address. */
export function dataUrlImage(source: string | undefined): PictureSource | null {
  if (!source) return null;
  if (source.startsWith('asset://generated/'))
    return { imageContentType: 'image/png', imageBase64: whitePixel };
  const [, type, data] = /^data:([^;,]+);base64,([A-Za-z0-9+/=\s]*)$/.exec(source) ?? [];
  return type === undefined ? null : { imageContentType: type, imageBase64: data!.replace(/\s+/g, '') };
}
