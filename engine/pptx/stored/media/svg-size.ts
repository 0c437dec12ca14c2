// The size of an SVG picture, from its root element.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { readAttributes } from '#pptx/stored/markup/attributes.ts';

const inPixels: Readonly<Record<string, number>> = {
  '': 1,
  px: 1,
  in: 96,
  cm: 96 / 2.54,
  mm: 96 / 25.4,
  pt: 96 / 72,
  pc: 16,
};

/** A width or height in CSS pixels; nothing for a percentage, an unknown unit, or what is not above zero. */
function parseSvgLength(value: string | undefined): number | undefined {
  const match = /^([+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)\s*([a-z]*)$/i.exec(value?.trim() ?? '');
  const length = Number(match?.[1]) * (inPixels[match?.[2]?.toLowerCase() ?? ''] ?? Number.NaN);
  return Number.isFinite(length) && length > 0 ? length : undefined;
}

export interface SvgViewBox {
  readonly minX: number;
  readonly minY: number;
  readonly width: number;
  readonly height: number;
}

/** The four numbers of a `viewBox`; nothing unless they are four, with a width and a height. */
function parseSvgViewBox(value: string | undefined): SvgViewBox | undefined {
  const numbers = (value ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(text => (text === '' ? Number.NaN : Number(text)));
  const [minX = 0, minY = 0, width = 0, height = 0] = numbers;
  const sound = numbers.length === 4 && numbers.every(Number.isFinite) && width > 0 && height > 0;
  return sound ? { minX, minY, width, height } : undefined;
}

/** The size that an SVG asks for; what it leaves out follows from its view box. */
export function readSvgDimensions(bytes: Uint8Array): PictureSize | undefined {
  const head = decodeXmlPart(bytes.subarray(0, 8000)).slice(0, 2000);
  const tag = /<svg\b[^>]*>/i.exec(head)?.[0];
  if (tag === undefined) return undefined;
  const attributes = readAttributes(tag);
  const [width, height] = [parseSvgLength(attributes.width), parseSvgLength(attributes.height)];
  if (width !== undefined && height !== undefined) return { width, height };
  const box = parseSvgViewBox(attributes.viewBox);
  if (box === undefined) return undefined;
  if (width !== undefined) return { width, height: (width * box.height) / box.width };
  if (height !== undefined) return { width: (height * box.width) / box.height, height };
  return { width: box.width, height: box.height };
}
