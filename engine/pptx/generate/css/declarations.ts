// Declarations as they stand in style attributes and rules, read without a browser.
import { toBase64 } from '#core/bytes/base64.ts';

/** Property names in lower case, with values as written. */
export type StyleMap = Record<string, string>;

/** The last declaration of a name counts. */
export function parseStyle(text: string): StyleMap {
  const style: StyleMap = {};
  for (const piece of text.split(/;(?![^()]*\))/)) {
    const colon = piece.indexOf(':');
    const name = piece.slice(0, Math.max(0, colon)).trim().toLowerCase();
    if (name !== '') style[name] = piece.slice(colon + 1).trim();
  }
  expandFontShorthand(style);
  return style;
}

const fontSize = /(?:^|\s)(\d+(?:\.\d+)?(?:px|pt|em|rem|%))(?:\s*\/\s*(\S+))?\s+(\S.*)$/is;

/** Sets the longhands that the `font` shorthand stands for, where they aren't there already. */
function expandFontShorthand(style: StyleMap): void {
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

/** Points of pixels, to hundredths. */
export const pxToPptx = (pixels: number): number => Math.round(pixels * 75) / 100;

/** A white pixel in the place of a picture that is still to be made. */
const whitePixel =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR4nGP4/x8AAwAB//wl3FEAAAAASUVORK5CYII=';

export interface PictureSource {
  readonly imageContentType: string;
  readonly imageBase64: string;
}

/** Authors often leave a percent sign as it is. */
const withoutEscapes = (text: string) =>
  text.replace(/(?:%[\da-f]{2})+/gi, escapes => {
    try {
      return decodeURIComponent(escapes);
    } catch {
      return escapes;
    }
  });

/** The picture of a data address; null for any other address. */
export function dataUrlImage(source: string | undefined): PictureSource | null {
  if (!source) return null;
  if (source.startsWith('asset://generated/'))
    return { imageContentType: 'image/png', imageBase64: whitePixel };
  const [, type, parameters = '', data = ''] = /^data:([^;,]+)((?:;[^;,]*)*),([\s\S]*)$/.exec(source) ?? [];
  if (type === undefined) return null;
  const imageBase64 = /;base64$/i.test(parameters)
    ? data.replace(/\s+/g, '')
    : toBase64(new TextEncoder().encode(withoutEscapes(data)));
  return { imageContentType: type, imageBase64 };
}
