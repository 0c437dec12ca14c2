// The pixels of a PNG file before they are compressed: only the bytes that they need, each row told by what differs from its
// neighbors.
import type { Raster } from './png.ts';

export interface PngRows {
  /** As the file's header names it: 2 for colors, 3 for those of a palette, 6 for colors that may be see-through. */
  readonly colorType: 2 | 3 | 6;
  readonly palette?: Uint8Array;
  readonly bytes: Uint8Array;
}

export const plainRows = ({ width, height, rgba }: Raster): PngRows => ({
  colorType: 6,
  bytes: unfiltered(rgba, width * 4, height),
});

export function packedRows({ width, height, rgba }: Raster): PngRows {
  const words = new Uint32Array(width * height);
  const view = new DataView(rgba.buffer, rgba.byteOffset, rgba.byteLength);
  let isOpaque = true;
  for (let at = 0; at < words.length; at++) {
    const word = view.getUint32(at * 4);
    words[at] = word;
    if ((word & 255) !== 255) isOpaque = false;
  }
  if (!isOpaque) return { colorType: 6, bytes: filtered(rgba, width * 4, height, 4) };
  const colors = fewColors(words);
  if (colors) {
    const indexes = Uint8Array.from(words, word => colors.get(word)!);
    const palette = Uint8Array.from(
      [...colors.keys()].flatMap(word => [word >>> 24, word >>> 16, word >>> 8]),
    );
    // Numbers of colors don't come near each other.
    return { colorType: 3, palette, bytes: unfiltered(indexes, width, height) };
  }
  const colored = new Uint8Array(words.length * 3);
  for (let at = 0; at < words.length; at++) {
    const word = words[at]!;
    colored[at * 3] = word >>> 24;
    colored[at * 3 + 1] = word >>> 16;
    colored[at * 3 + 2] = word >>> 8;
  }
  return { colorType: 2, bytes: filtered(colored, width * 3, height, 3) };
}

/** The colors with their numbers, where a palette has room for them. */
function fewColors(words: Uint32Array): ReadonlyMap<number, number> | undefined {
  const colors = new Map<number, number>();
  for (const word of words) {
    if (colors.has(word)) continue;
    if (colors.size === 256) return undefined;
    colors.set(word, colors.size);
  }
  return colors;
}

function unfiltered(bytes: Uint8Array, length: number, height: number): Uint8Array {
  const rows = new Uint8Array(height * (length + 1));
  for (let y = 0; y < height; y++)
    rows.set(bytes.subarray(y * length, (y + 1) * length), y * (length + 1) + 1);
  return rows;
}

/** What a byte is foretold to be, from those to the left, above, and above to the left, in the order of the format. */
const foretold: readonly ((left: number, above: number, corner: number) => number)[] = [
  () => 0,
  left => left,
  (_, above) => above,
  (left, above) => (left + above) >> 1,
  (left, above, corner) => {
    const a = Math.abs(above - corner);
    const b = Math.abs(left - corner);
    const c = Math.abs(left + above - 2 * corner);
    return a <= b && a <= c ? left : b <= c ? above : corner;
  },
];

/** Of each row the way that leaves the smallest differences. */
function filtered(bytes: Uint8Array, length: number, height: number, pixel: number): Uint8Array {
  const rows = new Uint8Array(height * (length + 1));
  const tried = new Uint8Array(length);
  for (let y = 0; y < height; y++) {
    const [from, above, to] = [y * length, (y - 1) * length, y * (length + 1)];
    let least = Number.POSITIVE_INFINITY;
    for (const [way, foretell] of foretold.entries()) {
      let sum = 0;
      for (let x = 0; x < length && sum < least; x++) {
        const left = x < pixel ? 0 : bytes[from + x - pixel]!;
        const up = y === 0 ? 0 : bytes[above + x]!;
        const corner = x < pixel || y === 0 ? 0 : bytes[above + x - pixel]!;
        const rest = (bytes[from + x]! - foretell(left, up, corner)) & 255;
        tried[x] = rest;
        sum += rest < 128 ? rest : 256 - rest;
      }
      if (sum >= least) continue;
      least = sum;
      rows[to] = way;
      rows.set(tried, to + 1);
    }
  }
  return rows;
}
