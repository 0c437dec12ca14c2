// Fonts and formats of cells as old workbooks number them.
import { i16, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { longText, shortText } from '#legacy/workbook/records/texts.ts';

/**
 * Bits and units of the record are already resolved here, but underline, family and charset stay
 * the numbers that were stored.
 */
export interface OldFont {
  readonly name: string;
  /** In points. */
  readonly size: number;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly strike: boolean;
  readonly outline: boolean;
  readonly shadow: boolean;
  readonly underline: number;
  /** 1 above, 2 below the line. */
  readonly script: number;
  /**
   * A number that stands for a color, not the color itself; a palette in the workbook can change
   * what it means.
   */
  readonly color: number;
  readonly family: number;
  readonly charset: number;
}

/**
 * Sizes are stored in twentieths of a point, so 220 becomes 11. Boldness is stored as a weight:
 * 700 counts as bold, 400 doesn't. The name is cut at its first zero character, and the `s` flag
 * lets that cut run across line breaks.
 */
export function readFont(data: Uint8Array): OldFont {
  const flags = u16(data, 2);
  return {
    size: u16(data, 0) / 20,
    italic: (flags & 2) !== 0,
    strike: (flags & 8) !== 0,
    outline: (flags & 0x10) !== 0,
    shadow: (flags & 0x20) !== 0,
    color: u16(data, 4),
    bold: u16(data, 6) >= 600,
    script: u16(data, 8),
    underline: u8(data, 10),
    family: u8(data, 11),
    charset: u8(data, 12),
    name: shortText(data, 14).text.replace(/\0.*$/s, ''),
  };
}

/** No font has the number 4. */
export const fontIndex = (number: number): number => (number > 4 ? number - 1 : number);

/**
 * The record leaves four bits for a style and seven for a color, so they reach 15 and 127 at most.
 */
export interface OldEdge {
  readonly style: number;
  readonly color: number;
}

/** A color that newer programs added: exact, or by a place in the theme. */
export interface ExactColor {
  /**
   * Six upper-case hex digits without a sign in front.
   */
  readonly rgb?: string;
  readonly theme?: number;
  readonly tint: number;
}

/** What a newer program keeps of a cell format beyond the old record. */
export interface FormatExtras {
  readonly foreground?: ExactColor;
  readonly background?: ExactColor;
  readonly top?: ExactColor;
  readonly bottom?: ExactColor;
  readonly left?: ExactColor;
  readonly right?: ExactColor;
  readonly diagonal?: ExactColor;
  readonly text?: ExactColor;
  /** 1 for headings, 2 for text: the font follows the theme. */
  readonly fontScheme?: number;
  /**
   * Read from 16 bits, so it can go beyond the 15 that the old record has room for.
   */
  readonly indent?: number;
}

export interface OldCellFormat {
  /**
   * As stored, before `fontIndex`: 5 here means the font at place 4 of the list.
   */
  readonly font: number;
  readonly format: number;
  readonly locked: boolean;
  readonly hidden: boolean;
  readonly isStyle: boolean;
  readonly quotePrefix: boolean;
  /**
   * What is left of the flags above their low four bits, so 0 to 4095.
   */
  readonly parent: number;
  readonly horizontal: number;
  readonly vertical: number;
  readonly wrap: boolean;
  readonly justifyLast: boolean;
  readonly rotation: number;
  readonly indent: number;
  readonly shrink: boolean;
  readonly readingOrder: number;
  /** For number, font, alignment, border, pattern, protection: whether it differs from the style. */
  readonly used: number;
  readonly left: OldEdge;
  readonly right: OldEdge;
  readonly top: OldEdge;
  readonly bottom: OldEdge;
  /**
   * Both diagonals share one style and color; the two flags tell which of them are drawn.
   */
  readonly diagonal: OldEdge & { readonly down: boolean; readonly up: boolean };
  readonly pattern: number;
  readonly foreground: number;
  readonly background: number;
  /**
   * Not set by `readCellFormat`: it comes from a record of its own and is joined by the place of
   * the format in the list.
   */
  readonly extras?: FormatExtras;
}

/**
 * Reads up to byte 19, so a body needs 20 bytes. The edges are split: `sides` has the styles of
 * the four outer ones and the colors of left and right, while `ends` has the colors of top and
 * bottom and the style and color of the diagonal.
 */
export function readCellFormat(data: Uint8Array): OldCellFormat {
  const flags = u16(data, 4);
  const alignment = u8(data, 6);
  const more = u8(data, 8);
  const sides = u32(data, 10);
  const ends = u32(data, 14);
  // Two colors of seven bits each: 0x20c0 gives foreground 64 and background 65.
  const fills = u16(data, 18);
  // Takes `count` bits from bit `from` up. An alignment byte of 0x21 gives horizontal 1 and
  // vertical 2. `count` must stay below 32, because `1 << 32` is 1 again and the mask would be 0.
  const bits = (value: number, from: number, count: number) => (value >>> from) & ((1 << count) - 1);
  return {
    font: u16(data, 0),
    format: u16(data, 2),
    locked: (flags & 1) !== 0,
    hidden: (flags & 2) !== 0,
    isStyle: (flags & 4) !== 0,
    quotePrefix: (flags & 8) !== 0,
    parent: flags >> 4,
    horizontal: bits(alignment, 0, 3),
    wrap: bits(alignment, 3, 1) === 1,
    vertical: bits(alignment, 4, 3),
    justifyLast: bits(alignment, 7, 1) === 1,
    rotation: u8(data, 7),
    indent: bits(more, 0, 4),
    shrink: bits(more, 4, 1) === 1,
    readingOrder: bits(more, 6, 2),
    used: u8(data, 9) >> 2,
    left: { style: bits(sides, 0, 4), color: bits(sides, 16, 7) },
    right: { style: bits(sides, 4, 4), color: bits(sides, 23, 7) },
    top: { style: bits(sides, 8, 4), color: bits(ends, 0, 7) },
    bottom: { style: bits(sides, 12, 4), color: bits(ends, 7, 7) },
    diagonal: {
      style: bits(ends, 21, 4),
      color: bits(ends, 14, 7),
      down: bits(sides, 30, 1) === 1,
      up: bits(sides, 31, 1) === 1,
    },
    pattern: bits(ends, 26, 6),
    foreground: bits(fills, 0, 7),
    background: bits(fills, 7, 7),
  };
}

/**
 * Only the types whose body is a color. 14 and 15 hold plain numbers and are read apart; other
 * types are stepped over by their length.
 */
const extraKeys: Readonly<Record<number, keyof FormatExtras>> = {
  4: 'foreground',
  5: 'background',
  7: 'top',
  8: 'bottom',
  9: 'left',
  10: 'right',
  11: 'diagonal',
  13: 'text',
};

/** The format that the extension belongs to, and what it adds. */
export function readFormatExtras(data: Uint8Array): { readonly xf: number; readonly extras: FormatExtras } {
  const extras: Record<string, unknown> = {};
  let at = 20;
  // The stored count is an upper bound: the loop also ends when no header of four bytes fits any
  // more.
  for (let rest = u16(data, 18); rest > 0 && at + 4 <= data.length; rest--) {
    const type = u16(data, at);
    const length = u16(data, at + 2);
    // The length includes its own header of four bytes. With 0, the same piece would be read again
    // and again until the count ran out. What was found before stays.
    if (length < 4) break;
    const key = extraKeys[type];
    if (key) {
      const color = exactColor(data, at + 4);
      if (color) extras[key] = color;
    } else if (type === 14) extras.fontScheme = u8(data, at + 4);
    else if (type === 15) extras.indent = u16(data, at + 4);
    at += length;
  }
  return { xf: u16(data, 14), extras };
}

/**
 * Type 2 has the color itself and type 3 a place in the theme. For other types there is no result,
 * and the caller then leaves the field out.
 */
function exactColor(data: Uint8Array, at: number): ExactColor | undefined {
  const type = u16(data, at);
  // Scales the signed number to about -1 to 1: 16384 becomes roughly 0.5.
  const tint = i16(data, at + 2) / 32_767;
  if (type === 2) {
    // The padding keeps two digits for each byte: 255, 10, 0 become FF0A00, where they would
    // otherwise give FFA0.
    const digits = [4, 5, 6].map(offset =>
      u8(data, at + offset)
        .toString(16)
        .padStart(2, '0'),
    );
    return { rgb: digits.join('').toUpperCase(), tint };
  }
  return type === 3 ? { theme: u32(data, at + 4), tint } : undefined;
}

/**
 * Has either a name or a built-in number with its level, never both.
 */
export interface OldStyle {
  readonly xf: number;
  readonly name?: string;
  readonly builtIn?: number;
  readonly level?: number;
}

export function readStyle(data: Uint8Array): OldStyle {
  const head = u16(data, 0);
  // The low twelve bits are the format and the highest bit tells the kind: 0x8010 is a built-in
  // style with format 16.
  const xf = head & 0xfff;
  if (head & 0x8000) return { xf, builtIn: u8(data, 2), level: u8(data, 3) };
  return { xf, name: longText(data, 2).text };
}
