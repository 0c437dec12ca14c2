// Writes one picture as a GIF file: at most 256 colors, chosen by what the picture shows most.
import { joinArrays } from '#core/bytes/join-arrays.ts';

/** Five bits for each channel. */
const cells = 1 << 15;
/**
 * Drops the low three bits of each channel and packs the rest into 15 bits, red highest. For
 * example 200, 100, 50 become 25, 12, 6, and the cell is 25 * 1024 + 12 * 32 + 6 = 25990.
 */
const cellOf = (red: number, green: number, blue: number) =>
  ((red >> 3) << 10) | ((green >> 3) << 5) | (blue >> 3);
/**
 * Undoes that packing for one channel: 0 is red, 1 green, 2 blue. The result runs from 0 to 31.
 */
const channel = (cell: number, index: number) => (cell >> (10 - 5 * index)) & 31;

/** `pixels` are RGBA; what shines through is laid on white before. */
export function gifFile(pixels: Uint8ClampedArray, width: number, height: number): Uint8Array {
  // Colors are counted by cell, so the later steps work on at most 32768 cells however large the
  // picture is. The alpha byte is never read.
  const counts = new Uint32Array(cells);
  const places = new Uint16Array(width * height);
  for (let index = 0; index < places.length; index++) {
    const at = 4 * index;
    const cell = cellOf(pixels[at]!, pixels[at + 1]!, pixels[at + 2]!);
    places[index] = cell;
    counts[cell]!++;
  }
  const boxes = medianCut(counts, 256);
  // Always 256 entries, as the 0xf7 in the header announces; those without a box stay black.
  const palette = new Uint8Array(3 * 256);
  const colorOf = new Uint8Array(cells);
  boxes.forEach((box, color) => {
    palette.set(meanColor(box, counts), 3 * color);
    for (const cell of box) colorOf[cell] = color;
  });
  // `from` reads the 16-bit cells and stores bytes, which `places.map` would not do.
  const indices = Uint8Array.from(places, cell => colorOf[cell]!);
  // GIF numbers stand with their low byte first: 300 becomes 44, 1.
  const words = (...values: number[]) => values.flatMap(value => [value & 255, value >> 8]);
  // The 8 before the data is the color width that readers derive the code table from, so it has to
  // agree with `clear` and the first code size in `compress`. The 0 after the data ends its
  // pieces, and 0x3b ends the file.
  return joinArrays([
    new TextEncoder().encode('GIF89a'),
    Uint8Array.from([...words(width, height), 0xf7, 0, 0]),
    palette,
    Uint8Array.from([0x2c, ...words(0, 0, width, height), 0, 8]),
    blocks(compress(indices)),
    Uint8Array.from([0, 0x3b]),
  ]);
}

/** Splits the colors where they spread widest, until there are enough groups. */
function medianCut(counts: Uint32Array, most: number): readonly (readonly number[])[] {
  const used = Array.from(counts.keys()).filter(cell => counts[cell]! > 0);
  const boxes = [{ cells: used, ...spreadOf(used) }];
  while (boxes.length < most) {
    const widest = boxes.reduce((one, other) => (other.spread > one.spread ? other : one));
    // Different cells differ in some channel, so no spread means that no box has two cells left. A
    // picture with up to 256 cells thus gets an entry for each.
    if (widest.spread === 0) break;
    const sorted = widest.cells.toSorted((a, b) => channel(a, widest.axis) - channel(b, widest.axis));
    const total = sorted.reduce((sum, cell) => sum + counts[cell]!, 0);
    let seen = 0;
    const half = sorted.findIndex(cell => (seen += counts[cell]!) * 2 >= total);
    // Both parts need a cell, or a box would be split without end. With counts 90, 5, 5 the first
    // cell already reaches half, so `half` is 0 and is raised to 1.
    const middle = Math.min(Math.max(1, half), sorted.length - 1);
    const parts = [sorted.slice(0, middle), sorted.slice(middle)];
    boxes.splice(boxes.indexOf(widest), 1, ...parts.map(part => ({ cells: part, ...spreadOf(part) })));
  }
  return boxes.map(box => box.cells);
}

/** The channel in which these colors differ most, weighted by how many there are. */
function spreadOf(box: readonly number[]): { readonly axis: number; readonly spread: number } {
  const spreads = [0, 1, 2].map(axis => {
    let [least, most] = [31, 0];
    for (const cell of box) {
      least = Math.min(least, channel(cell, axis));
      most = Math.max(most, channel(cell, axis));
    }
    // An empty box would give 0 - 31, so it counts as no spread.
    return Math.max(0, most - least);
  });
  const spread = Math.max(...spreads);
  return { axis: spreads.indexOf(spread), spread };
}

function meanColor(box: readonly number[], counts: Uint32Array): number[] {
  // An empty box has no total; dividing by 1 gives black rather than NaN.
  const total = box.reduce((sum, cell) => sum + counts[cell]!, 0) || 1;
  return [0, 1, 2].map(axis => {
    const sum = box.reduce((all, cell) => all + channel(cell, axis) * counts[cell]!, 0);
    // Scaling by 31 brings the brightest cell back to 255, so that pure white stays white.
    return Math.round((sum / total / 31) * 255);
  });
}

/**
 * Codes below 256 are the colors themselves. Table entries begin after the two control codes, and
 * 4096 is the first code that 12 bits can't hold.
 */
const [clear, end, firstFree, fullTable] = [256, 257, 258, 4096];

/** Repeated rows of colors become codes that grow from 9 to 12 bits; a full table begins anew. */
function compress(indices: Uint8Array): Uint8Array {
  const bytes: number[] = [];
  let [bits, filled] = [0, 0];
  let size = 9;
  // Packs codes from the lowest bit up. At most 7 bits wait from before, so with 12 more the
  // number never overflows.
  const write = (code: number) => {
    bits |= code << filled;
    filled += size;
    for (; filled >= 8; filled -= 8, bits >>>= 8) bytes.push(bits & 255);
  };
  let known = new Map<number, number>();
  let next = firstFree;
  write(clear);
  let prefix = indices[0] ?? 0;
  for (const color of indices.subarray(1)) {
    // A color fills 8 bits, so each pair of prefix and color has a key of its own.
    const key = (prefix << 8) | color;
    const code = known.get(key);
    if (code !== undefined) {
      prefix = code;
      continue;
    }
    write(prefix);
    prefix = color;
    if (next === fullTable) {
      // Must be written before `size` is reset, as a reader still expects 12 bits here.
      write(clear);
      known = new Map();
      next = firstFree;
      size = 9;
      continue;
    }
    // A reader's table is one entry behind, so codes widen just as the entry 512, 1024 or 2048 is
    // stored, not one earlier.
    if (next === 1 << size) size++;
    known.set(key, next++);
  }
  write(prefix);
  write(end);
  if (filled > 0) bytes.push(bits & 255);
  return Uint8Array.from(bytes);
}

/** Data stands in pieces of up to 255 bytes, each behind its length. */
function blocks(data: Uint8Array): Uint8Array {
  const pieces: Uint8Array[] = [];
  for (let at = 0; at < data.length; at += 255) {
    // The last piece may be shorter: 600 bytes become 255, 255 and 90. No piece is empty, since a
    // length of 0 would end the data.
    const piece = data.subarray(at, at + 255);
    pieces.push(Uint8Array.of(piece.length), piece);
  }
  return joinArrays(pieces);
}
