// Device-independent bitmaps, as metafiles hold them.
import type { Raster } from './png.ts';

const uncompressed = 0;
const runLength8 = 1;
const runLength4 = 2;
const bitFields = 3;

/**
 * A bitmap whose header stands at `at` and whose pixels follow its colors, or stand at `pixels`. Nothing when it
 * is damaged, of a kind that isn't known, or larger than `budget` pixels.
 */
export function decodeDib(
  view: DataView,
  at: number,
  end: number,
  budget: number,
  pixels?: number,
): Raster | undefined {
  // The shortest header has 12 bytes. Since `end` may not pass the view either, reads checked
  // against `end` below stay inside it.
  if (at + 12 > end || end > view.byteLength) return undefined;
  const headerSize = view.getUint32(at, true);
  const isOld = headerSize === 12;
  // Besides the old header of 12 bytes, one needs at least the 40 that hold the fields read below.
  if (!isOld && (headerSize < 40 || at + headerSize > end)) return undefined;
  // Old headers store both sizes as unsigned 16-bit numbers. Newer ones have signed 32-bit
  // numbers, where negative rows mean that the top row comes first.
  const width = isOld ? view.getUint16(at + 4, true) : view.getInt32(at + 4, true);
  const rows = isOld ? view.getUint16(at + 6, true) : view.getInt32(at + 8, true);
  const depth = view.getUint16(at + (isOld ? 10 : 14), true);
  const packing = isOld ? uncompressed : view.getUint32(at + 16, true);
  const height = Math.abs(rows);
  // Checked before anything is allocated, since a few damaged bytes can claim a huge size.
  if (!(width > 0 && height > 0 && width * height <= budget)) return undefined;
  const used = isOld ? 0 : view.getUint32(at + 32, true);
  // Zero colors used means a full table: a depth of 4 then has 16 colors, which take 64 bytes in a
  // newer header's layout.
  const colorCount = depth <= 8 ? used || 2 ** depth : 0;
  // After a header of 40 bytes the three masks take 12 more, before the colors. Longer headers
  // hold them inside, also at byte 40, so that `masksAt` reads the same place for both.
  const colorsAt = at + headerSize + (packing === bitFields && headerSize === 40 ? 12 : 0);
  const colorSize = isOld ? 3 : 4;
  const dataAt = pixels ?? colorsAt + colorCount * colorSize;
  if (colorsAt + colorCount * colorSize > end || dataAt > end) return undefined;
  // Colors are stored blue first. Numbers beyond the table take its last color rather than bytes
  // of the pixels.
  const color = (index: number): number => {
    const place = colorsAt + Math.min(index, colorCount - 1) * colorSize;
    return (view.getUint8(place + 2) << 16) | (view.getUint8(place + 1) << 8) | view.getUint8(place);
  };
  const source: Source = { view, dataAt, end, width, height, depth };
  const indices = packing === runLength8 || packing === runLength4 ? unpacked(source, packing) : undefined;
  if (!indices && packing !== uncompressed && packing !== bitFields) return undefined;
  // Both readers count rows as they are stored; `painted` alone turns them over.
  const read = indices
    ? (x: number, y: number) => opaque(color(indices[y * width + x]!))
    : pixelReader(source, color, packing === bitFields ? masksAt(view, at + 40) : undefined);
  return read && { width, height, rgba: painted(width, height, rows < 0, read) };
}

/** The same pixels with what the fourth byte of each says of its opacity; colors are stored weakened by it. */
export function withStoredAlpha(raster: Raster, view: DataView, pixels: number): Raster {
  const { width, height } = raster;
  // Without a fourth byte for every pixel, the picture stays as it was.
  if (pixels + 4 * width * height > view.byteLength) return raster;
  const rgba = raster.rgba.slice();
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      // Pixels are read from the bottom row up, while those of `raster` begin at the top.
      const alpha = view.getUint8(pixels + 4 * ((height - 1 - y) * width + x) + 3);
      const at = 4 * (y * width + x);
      // A stored 64 with an alpha of 128 becomes 128 again: 64 * 255 / 128, rounded. Colors above
      // their alpha would pass 255 and are capped; an alpha of zero is skipped, as it can't be
      // divided by.
      for (let channel = 0; channel < 3 && alpha > 0; channel++) {
        rgba[at + channel] = Math.min(255, Math.round((rgba[at + channel]! * 255) / alpha));
      }
      rgba[at + 3] = alpha;
    }
  }
  return { ...raster, rgba };
}

interface Source {
  readonly view: DataView;
  readonly dataAt: number;
  readonly end: number;
  readonly width: number;
  readonly height: number;
  readonly depth: number;
}

/** Alpha in the highest byte, then red, green and blue. */
type Pixel = number;
/**
 * The shift by zero makes the number unsigned again, since `|` gives a negative one once the
 * highest bit is set.
 */
const opaque = (color: number): Pixel => (0xff000000 | color) >>> 0;

function painted(
  width: number,
  height: number,
  isTopDown: boolean,
  read: (x: number, row: number) => Pixel,
): Uint8Array {
  const rgba = new Uint8Array(4 * width * height);
  for (let y = 0; y < height; y++) {
    const row = isTopDown ? y : height - 1 - y;
    for (let x = 0; x < width; x++) {
      const pixel = read(x, row);
      const at = 4 * (y * width + x);
      // The array keeps the lowest eight bits of what is assigned, so the higher channels needn't
      // be masked away.
      rgba[at] = pixel >>> 16;
      rgba[at + 1] = pixel >>> 8;
      rgba[at + 2] = pixel;
      rgba[at + 3] = pixel >>> 24;
    }
  }
  return rgba;
}

type Masks = readonly [number, number, number];
const masksAt = (view: DataView, at: number): Masks => [
  view.getUint32(at, true),
  view.getUint32(at + 4, true),
  view.getUint32(at + 8, true),
];

function pixelReader(
  { view, dataAt, end, width, height, depth }: Source,
  color: (index: number) => number,
  masks: Masks | undefined,
): ((x: number, row: number) => Pixel) | undefined {
  // Rows are filled up to whole groups of four bytes: 5 pixels of 24 bits need 15 bytes and take
  // 16.
  const stride = ((width * depth + 31) >> 5) * 4;
  // The last row may lack its padding.
  if (dataAt + stride * (height - 1) + Math.ceil((width * depth) / 8) > end) return undefined;
  const rowAt = (row: number) => dataAt + stride * row;
  switch (depth) {
    case 1:
      // The leftmost pixel is the highest bit: pixel 10 is in byte 1, shifted right by 5.
      return (x, row) => opaque(color((view.getUint8(rowAt(row) + (x >> 3)) >> (7 - (x & 7))) & 1));
    case 4:
      return (x, row) => opaque(color((view.getUint8(rowAt(row) + (x >> 1)) >> (x & 1 ? 0 : 4)) & 15));
    case 8:
      return (x, row) => opaque(color(view.getUint8(rowAt(row) + x)));
    case 16: {
      // Five bits for each channel, unless the bitmap brings masks of its own.
      const read = masked(masks ?? [0x7c00, 0x3e0, 0x1f]);
      return (x, row) => opaque(read(view.getUint16(rowAt(row) + 2 * x, true)));
    }
    case 24:
      return (x, row) => {
        const at = rowAt(row) + 3 * x;
        return opaque((view.getUint8(at + 2) << 16) | (view.getUint8(at + 1) << 8) | view.getUint8(at));
      };
    case 32: {
      const read = masked(masks ?? [0xff0000, 0xff00, 0xff]);
      return (x, row) => opaque(read(view.getUint32(rowAt(row) + 4 * x, true)));
    }
    default:
      return undefined;
  }
}

/** Brings the bits of each channel to eight. */
function masked(masks: Masks): (value: number) => number {
  const channels = masks.map(mask => {
    // `mask & -mask` leaves the lowest set bit, whose position is the shift. For 0x3e0 that is 5
    // and `full` is 31, so a stored 16 becomes 132. An empty mask gets a `full` of 1, which avoids
    // dividing by zero and leaves its channel at 0.
    const shift = mask ? 31 - Math.clz32(mask & -mask) : 0;
    const full = mask >>> shift || 1;
    return (value: number) => Math.round((((value & mask) >>> shift) / full) * 255);
  });
  return value => (channels[0]!(value) << 16) | (channels[1]!(value) << 8) | channels[2]!(value);
}

/** The color numbers of a run-length packed bitmap, row by row as stored. */
function unpacked({ view, dataAt, end, width, height }: Source, packing: number): Uint8Array {
  // Pixels that the packed data skips or doesn't reach keep color number 0.
  const indices = new Uint8Array(width * height);
  const half = packing === runLength4;
  let [x, y] = [0, 0];
  // Counts on even outside the bitmap, so that runs which are too long write nothing and don't
  // spill into the next row.
  const put = (value: number) => {
    if (x < width && y < height) indices[y * width + x] = value;
    x++;
  };
  for (let at = dataAt; at + 2 <= end; ) {
    const [count, value] = [view.getUint8(at), view.getUint8(at + 1)];
    at += 2;
    if (count > 0) {
      // A run of four-bit pixels alternates between the two halves of its byte: 5 times 0x12 gives
      // 1, 2, 1, 2, 1.
      for (let index = 0; index < count; index++) put(half ? (value >> (index & 1 ? 0 : 4)) & 15 : value);
    } else if (value === 0) [x, y] = [0, y + 1];
    else if (value === 1) break;
    else if (value === 2 && at + 2 <= end) {
      // Moves right and on by rows, from the current place, without writing.
      [x, y] = [x + view.getUint8(at), y + view.getUint8(at + 1)];
      at += 2;
    } else {
      // Here `value` counts pixels that are stored one by one; five of four bits take 3 bytes.
      const length = half ? (value + 1) >> 1 : value;
      // Data that breaks off ends the picture with what was read until then.
      if (at + length > end) break;
      for (let index = 0; index < value; index++) {
        const byte = view.getUint8(at + (half ? index >> 1 : index));
        put(half ? (byte >> (index & 1 ? 0 : 4)) & 15 : byte);
      }
      // Such stretches are filled up to an even number of bytes, so 3 are followed by one to skip.
      at += (length + 1) & ~1;
    }
  }
  return indices;
}
