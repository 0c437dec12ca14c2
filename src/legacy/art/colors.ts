// Colors of drawn objects: red, green and blue, or a reference that a fourth byte tells.
import type { ColorText } from '#drawing/model/paint.ts';
import type { ArtProperties } from './shape.ts';

/** What a reference to a palette or scheme means in a format; nothing when it means nothing there. */
export type FormatColor = (value: number) => ColorText | undefined;

const SYSTEM = 0x10;
const REFERENCES = 0x01 | 0x08;

const two = (value: number) =>
  Math.round(Math.min(255, Math.max(0, value)))
    .toString(16)
    .padStart(2, '0')
    .toUpperCase();

const parts = (value: number) => [value & 255, (value >> 8) & 255, (value >> 16) & 255] as const;
const written = (color: readonly number[]): ColorText => `#${color.map(two).join('')}`;

/** Windows' own colors, by their numbers; people hardly ever changed them. */
const windowColors: Readonly<Record<number, string>> = {
  5: '#FFFFFF',
  6: '#000000',
  7: '#000000',
  8: '#000000',
  13: '#0A246A',
  14: '#FFFFFF',
  15: '#D4D0C8',
  16: '#808080',
  17: '#808080',
  18: '#000000',
  24: '#FFFFE1',
};

/** Properties of the same object to which a color may refer. */
const ownColors: Readonly<Record<number, number>> = {
  240: 0x181,
  242: 0x1c0,
  243: 0x201,
  245: 0x183,
  246: 0x1c2,
  247: 0x181,
};
const usualColors: Readonly<Record<number, number>> = { 385: 0xffffff, 387: 0xffffff, 513: 0x808080 };

/** A color of an object; nothing when it refers to something that isn't there. */
export function artColor(
  value: number,
  properties: ArtProperties,
  format: FormatColor,
  depth = 0,
): ColorText | undefined {
  const flags = value >>> 24;
  if ((flags & SYSTEM) !== 0) return systemColor(value, properties, format, depth);
  if ((flags & REFERENCES) !== 0) return format(value);
  return written(parts(value));
}

/** A color of Windows or of the object itself, made darker or lighter. */
function systemColor(
  value: number,
  properties: ArtProperties,
  format: FormatColor,
  depth: number,
): ColorText | undefined {
  const number = ownColors[value & 255];
  if (number === undefined) return windowColors[value & 255];
  const stated = properties.get(number)?.value ?? usualColors[number] ?? 0;
  const color = depth > 3 ? undefined : artColor(stated, properties, format, depth + 1);
  const share = ((value >> 16) & 255) / 255;
  const change = (value >> 8) & 15;
  if (!color || change === 0) return color;
  if (!color.startsWith('#')) {
    // Old programs reckon with the numbers as they are stored, and not as light mixes.
    const step = `${change === 2 ? 'tint' : 'shade'}=${Math.round(share * 100_000)}`;
    return `${color}|gamma|${step}|invGamma`;
  }
  const own = [1, 3, 5].map(at => Number.parseInt(color.slice(at, at + 2), 16));
  const gray = share * 255;
  switch (change) {
    case 1:
      return written(own.map(part => part * share));
    case 2:
      return written(own.map(part => 255 - (255 - part) * share));
    case 3:
      return written(own.map(part => part + gray));
    case 4:
      return written(own.map(part => part - gray));
    case 5:
      return written(own.map(part => gray - part));
    default:
      return color;
  }
}
