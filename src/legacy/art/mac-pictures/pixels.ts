// Pixels within pictures of Macintosh programs: rows that are packed by repeats, with one bit each up to whole colors.
import type { Corners, Pixels, Rgb } from './emf-writer.ts';
import type { Reader } from './reader.ts';

export interface PlacedPixels {
  readonly pixels: Pixels;
  readonly to: Corners;
  /** White lets what lies below show. */
  readonly isClear: boolean;
}

interface Layout {
  readonly rowBytes: number;
  readonly width: number;
  readonly height: number;
  /** Bits. */
  readonly depth: number;
  readonly packing: number;
  readonly parts: number;
  readonly colors: readonly Rgb[];
}

/**
 * Checked before the rows are read: at three bytes a pixel, a picture of this size already takes
 * 192 MB once unpacked.
 */
const mostPixels = 64_000_000;

/** The record behind its number; `ink` and `ground` are the colors of pictures with two. */
export function readPixels(
  reader: Reader,
  { isDirect, isPacked, hasMask }: { isDirect: boolean; isPacked: boolean; hasMask: boolean },
  [ink, ground]: readonly [Rgb, Rgb],
): PlacedPixels {
  if (isDirect) reader.skip(4);
  // The highest bit marks a picture that tells its own depth and colors, the lower 14 bits are the
  // bytes of a row: 0x800c is colored, with 12 bytes each.
  const stored = reader.word();
  const [[left, top], [right, bottom]] = reader.box();
  const size = { rowBytes: stored & 0x3fff, width: right - left, height: bottom - top };
  // Swapped sides give a negative size and fail here, too. As a RangeError this lets `read` keep
  // what was drawn before.
  if (!(size.width > 0 && size.height > 0 && size.width * size.height <= mostPixels))
    throw new RangeError('A picture has no size');
  // A bit of 0 takes the ground and a bit of 1 the ink, by their places in `colors`.
  const plain = { ...size, depth: 1, packing: 0, parts: 1, colors: [ground, ink] };
  // Has to come before the next two boxes are read, because `colored` moves the reader over what
  // is stored in front of them.
  const layout = (stored & 0x8000) !== 0 || isDirect ? colored(reader, size, isDirect) : plain;
  const [[fromX, fromY], [endX, endY]] = reader.box();
  const to = reader.box();
  const mode = reader.word() & 7;
  // The length counts its own two bytes, which are read by then.
  if (hasMask) reader.skip(Math.max(0, reader.word() - 2));
  // Of the stored pixels only some may show.
  const [x1, x2] = [Math.max(0, fromX - left), Math.min(size.width, endX - left)];
  const [y1, y2] = [Math.max(0, fromY - top), Math.min(size.height, endY - top)];
  const [width, height] = [Math.max(0, x2 - x1), Math.max(0, y2 - y1)];
  const rgb = new Uint8Array(width * height * 3);
  // Rows outside the wanted part are read as well: packed rows differ in length, and the reader
  // has to end behind the last one for the next step.
  for (let y = 0; y < size.height; y++) {
    const row = rowOf(reader, layout, isPacked);
    if (y < y1 || y >= y2) continue;
    for (let x = 0; x < width; x++) rgb.set(colorAt(row, x1 + x, layout), ((y - y1) * width + x) * 3);
  }
  return { pixels: { width, height, rgb }, to, isClear: mode === 1 };
}

function colored(
  reader: Reader,
  size: Pick<Layout, 'rowBytes' | 'width' | 'height'>,
  isDirect: boolean,
): Layout {
  reader.skip(2);
  const packing = reader.word();
  reader.skip(14);
  const [depth, parts] = [reader.word(), reader.word()];
  reader.skip(14);
  const colors: Rgb[] = [];
  if (!isDirect) {
    reader.skip(4);
    const isInOrder = (reader.word() & 0x8000) !== 0;
    // Stored is the last index, so 1 means two colors.
    const count = reader.word() + 1;
    for (let index = 0; index < count; index++) {
      const number = reader.word();
      // Colors either follow one another or carry their own number. Numbers that are left out stay
      // empty, and `colorAt` shows them as black.
      colors[isInOrder ? index : number] = reader.color();
    }
  }
  return { ...size, depth, packing, parts, colors };
}

function rowOf(reader: Reader, { rowBytes, depth, packing }: Layout, isPacked: boolean): Uint8Array {
  // Rows of fewer than 8 bytes have no length in front, even in a packed picture.
  if (!isPacked || rowBytes < 8 || packing === 1) return reader.bytes(rowBytes);
  if (packing === 2) return reader.bytes((rowBytes * 3) / 4);
  const length = rowBytes > 250 ? reader.word() : reader.byte();
  return unpacked(reader.bytes(length), rowBytes, depth === 16 ? 2 : 1);
}

/** Stretches as they are, and one unit that is repeated. */
function unpacked(data: Uint8Array, length: number, unit: number): Uint8Array {
  const row = new Uint8Array(length);
  let [at, to] = [0, 0];
  while (at < data.length && to < length) {
    // Gives the byte its sign: 0x02 announces 3 units as they are, 0xf5 is -11 and repeats one
    // unit 12 times.
    const count = (data[at++]! << 24) >> 24;
    if (count >= 0) {
      // Cut to what is left of the row, since `set` throws when the data does not fit.
      const own = data.subarray(at, at + Math.min((count + 1) * unit, length - to));
      row.set(own, to);
      at += (count + 1) * unit;
      to += (count + 1) * unit;
    } else if (count !== -128) {
      const repeated = data.subarray(at, at + unit);
      for (let index = 0; index <= -count && to + unit <= length; index++, to += unit) row.set(repeated, to);
      at += unit;
    }
  }
  return row;
}

function colorAt(row: Uint8Array, x: number, { width, depth, packing, parts, colors }: Layout): Rgb {
  if (depth === 16) {
    const value = (row[x * 2]! << 8) | row[x * 2 + 1]!;
    // Five bits for each color, stretched so that 31 becomes 255 and 16 becomes 132.
    return [10, 5, 0].map(shift => Math.round((((value >> shift) & 31) * 255) / 31)) as unknown as Rgb;
  }
  if (depth === 32) {
    if (packing === 2) return [row[x * 3]!, row[x * 3 + 1]!, row[x * 3 + 2]!];
    if (packing === 1) return [row[x * 4 + 1]!, row[x * 4 + 2]!, row[x * 4 + 3]!];
    // One part of all colors behind the other, perhaps with how solid they are in front.
    const from = (parts - 3) * width + x;
    return [row[from]!, row[from + width]!, row[from + 2 * width]!];
  }
  const bit = x * depth;
  // With 4 bits, pixel 3 starts at bit 12: byte 1, moved by 0, so its lower half. The leftmost
  // pixel has the highest bits.
  const number = (row[bit >> 3]! >> (8 - depth - (bit & 7))) & ((1 << depth) - 1);
  return colors[number] ?? [0, 0, 0];
}
