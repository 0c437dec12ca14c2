// Colors, borders, shadings and dates of old Word files, as today's markup writes them.
import { u8, u16, u32 } from '#legacy/shared/bytes.ts';

const palette =
  'auto 000000 0000FF 00FFFF 00FF00 FF00FF FF0000 FFFF00 FFFFFF 000080 008080 008000 800080 800000 808000 808080 C0C0C0'.split(
    ' ',
  );

/** The color of an index into the one palette of old files. */
export const indexedColor = (index: number): string => palette[index] ?? 'auto';

/** A color of three bytes, red first; with a fourth one it is the automatic color. */
export function colorOf(data: Uint8Array, at = 0): string {
  const value = u32(data, at);
  if (value >>> 24 !== 0) return 'auto';
  const parts = [value & 0xff, (value >> 8) & 0xff, (value >> 16) & 0xff];
  return parts.map(each => each.toString(16).padStart(2, '0').toUpperCase()).join('');
}

const highlights = [
  undefined,
  'black',
  'blue',
  'cyan',
  'green',
  'magenta',
  'red',
  'yellow',
  'white',
  'darkBlue',
  'darkCyan',
  'darkGreen',
  'darkMagenta',
  'darkRed',
  'darkYellow',
  'darkGray',
  'lightGray',
];
export const highlightOf = (index: number): string => highlights[index] ?? 'none';

export interface Border {
  /** A kind of line of today's markup; `nil` for one that is taken away. */
  readonly val: string;
  /** Eighths of a point. */
  readonly sz: number;
  /** Points between the line and what it surrounds. */
  readonly space: number;
  readonly color: string;
  readonly shadow: boolean;
}

const borderKinds: Readonly<Record<number, string>> = {
  0: 'nil',
  1: 'single',
  2: 'thick',
  3: 'double',
  5: 'single',
  6: 'dotted',
  7: 'dashed',
  8: 'dotDash',
  9: 'dotDotDash',
  10: 'triple',
  11: 'thinThickSmallGap',
  12: 'thickThinSmallGap',
  13: 'thinThickThinSmallGap',
  14: 'thinThickMediumGap',
  15: 'thickThinMediumGap',
  16: 'thinThickThinMediumGap',
  17: 'thinThickLargeGap',
  18: 'thickThinLargeGap',
  19: 'thinThickThinLargeGap',
  20: 'wave',
  21: 'doubleWave',
  22: 'dashSmallGap',
  23: 'dashDotStroked',
  24: 'threeDEmboss',
  25: 'threeDEngrave',
  26: 'outset',
  27: 'inset',
};
export const noBorder: Border = { val: 'nil', sz: 0, space: 0, color: 'auto', shadow: false };

function border(kind: number, sz: number, place: number, color: string): Border {
  const val = borderKinds[kind] ?? (kind === 0xff ? 'nil' : 'single');
  if (val === 'nil') return noBorder;
  return { val, sz, space: place & 31, color, shadow: (place & 32) !== 0 };
}

/** The border of four bytes that files until 2000 have. */
export function border80(data: Uint8Array, at = 0): Border {
  if (u32(data, at) === 0xffffffff) return noBorder;
  return border(u8(data, at + 1), u8(data, at), u8(data, at + 3), indexedColor(u8(data, at + 2)));
}

/** The later border of eight bytes, with any color. */
export function borderOf(data: Uint8Array, at = 0): Border {
  if (u32(data, at) === 0xffffffff && u32(data, at + 4) === 0xffffffff) return noBorder;
  return border(u8(data, at + 5), u8(data, at + 4), u8(data, at + 6), colorOf(data, at));
}

/** A border of Word 6, which has two bytes, in four. */
export function brc80FromWord6(value: number): Uint8Array {
  const [width, kind] = [value & 7, (value >> 3) & 3];
  if (width === 0 && kind === 0) return new Uint8Array(4);
  const type = width === 6 ? 6 : width === 7 ? 7 : kind === 3 ? 3 : 1;
  const line = width >= 6 ? 6 : Math.max(1, width) * 6 * (kind === 2 ? 2 : 1);
  const place = (value >> 11) | (value & 32);
  return Uint8Array.of(line, type, (value >> 6) & 31, place);
}

export interface Shading {
  readonly val: string;
  readonly color: string;
  readonly fill: string;
}

const patterns: Readonly<Record<number, string>> = {
  1: 'solid',
  2: 'pct5',
  3: 'pct10',
  4: 'pct20',
  5: 'pct25',
  6: 'pct30',
  7: 'pct40',
  8: 'pct50',
  9: 'pct60',
  10: 'pct70',
  11: 'pct75',
  12: 'pct80',
  13: 'pct90',
  14: 'horzStripe',
  15: 'vertStripe',
  16: 'reverseDiagStripe',
  17: 'diagStripe',
  18: 'horzCross',
  19: 'diagCross',
  20: 'thinHorzStripe',
  21: 'thinVertStripe',
  22: 'thinReverseDiagStripe',
  23: 'thinDiagStripe',
  24: 'thinHorzCross',
  25: 'thinDiagCross',
  35: 'pct5',
  36: 'pct10',
  37: 'pct12',
  38: 'pct15',
  39: 'pct15',
  40: 'pct20',
  41: 'pct25',
  42: 'pct30',
  43: 'pct35',
  44: 'pct37',
  45: 'pct40',
  46: 'pct45',
  47: 'pct45',
  48: 'pct50',
  49: 'pct55',
  50: 'pct55',
  51: 'pct62',
  52: 'pct65',
  53: 'pct65',
  54: 'pct70',
  55: 'pct75',
  56: 'pct80',
  57: 'pct85',
  58: 'pct87',
  59: 'pct90',
  60: 'pct95',
  61: 'pct95',
};
const noShading: Shading = { val: 'clear', color: 'auto', fill: 'auto' };

/** The shading of two bytes that files until 2000 have. */
export function shading80(data: Uint8Array, at = 0): Shading {
  const value = u16(data, at);
  if (value === 0xffff) return noShading;
  return {
    val: patterns[value >> 10] ?? 'clear',
    color: indexedColor(value & 31),
    fill: indexedColor((value >> 5) & 31),
  };
}

/** The later shading of ten bytes, with any color. */
export function shadingOf(data: Uint8Array, at = 0): Shading {
  const pattern = u16(data, at + 8);
  if (pattern === 0xffff) return noShading;
  return { val: patterns[pattern] ?? 'clear', color: colorOf(data, at), fill: colorOf(data, at + 4) };
}

/** A time to the minute, as tracked changes have it; nothing for none, and for one that no calendar has. */
export function dttmDate(dttm: number): string | undefined {
  const [minute, hour, day, month] = [dttm & 63, (dttm >> 6) & 31, (dttm >> 11) & 31, (dttm >> 16) & 15];
  if (dttm === 0 || day === 0 || month === 0 || month > 12 || hour > 23 || minute > 59) return undefined;
  const year = 1900 + ((dttm >> 20) & 511);
  const two = (value: number) => String(value).padStart(2, '0');
  return `${year}-${two(month)}-${two(day)}T${two(hour)}:${two(minute)}:00Z`;
}
