// The part of a TrueType font that draws glyphs by their numbers. Canvases embed only the glyphs that a run of pages has,
// each under its own number, so that the programs of several runs can be put together.
import { joinArrays } from '#core/bytes/join-arrays.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { fromLatin1, latin1 } from '#painting/pdf/pdf-syntax.ts';

interface Glyph {
  readonly outline: Uint8Array;
  /** Its advance and the room before it, as the font stores them. */
  readonly metrics: number;
}

export interface GlyphProgram {
  /** All tables but those of single glyphs. */
  readonly common: ReadonlyMap<string, Uint8Array>;
  readonly glyphs: ReadonlyMap<number, Glyph>;
}

/** What a PDF needs besides the glyphs themselves; the text stands in tables of its own. */
const commonTables = ['cvt ', 'fpgm', 'head', 'hhea', 'maxp', 'prep'];

const headSize = 12;
const entrySize = 16;
const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.length);

/** Nothing for a font of another kind, or a damaged one. */
export function readGlyphProgram(file: Uint8Array): GlyphProgram | undefined {
  try {
    const tables = tablesOf(file);
    const [head, hhea, maxp, hmtx, loca, glyf] = ['head', 'hhea', 'maxp', 'hmtx', 'loca', 'glyf'].map(
      name => {
        const table = tables.get(name);
        return table && viewOf(table);
      },
    );
    if (!head || !hhea || !maxp || !hmtx || !loca || !glyf) return undefined;
    const isLong = head.getInt16(50) === 1;
    const place = (glyph: number) => (isLong ? loca.getUint32(4 * glyph) : 2 * loca.getUint16(2 * glyph));
    const wide = hhea.getUint16(34);
    const glyphs = new Map<number, Glyph>();
    for (let glyph = 0; glyph < maxp.getUint16(4); glyph++) {
      const outline = tables.get('glyf')!.subarray(place(glyph), place(glyph + 1));
      const advance = hmtx.getUint16(4 * Math.min(glyph, wide - 1));
      const before = hmtx.getUint16(glyph < wide ? 4 * glyph + 2 : 4 * wide + 2 * (glyph - wide));
      const metrics = advance * 0x10000 + before;
      if (outline.length > 0 || metrics > 0) glyphs.set(glyph, { outline, metrics });
    }
    return { common: withoutCounts(tables), glyphs };
  } catch (error) {
    if (error instanceof RangeError) return undefined;
    throw error;
  }
}

function tablesOf(file: Uint8Array): ReadonlyMap<string, Uint8Array> {
  const view = viewOf(file);
  return new Map(
    Array.from({ length: view.getUint16(4) }, (_, table) => {
      const entry = headSize + entrySize * table;
      const at = view.getUint32(entry + 8);
      return [latin1(file, entry, entry + 4), file.subarray(at, at + view.getUint32(entry + 12))] as const;
    }),
  );
}

/** Equal for all subsets of one font: what tells of their glyphs is zero. */
function withoutCounts(tables: ReadonlyMap<string, Uint8Array>): ReadonlyMap<string, Uint8Array> {
  const common = commonTables.flatMap(name => {
    const table = tables.get(name);
    return table ? [[name, table.slice()] as const] : [];
  });
  const kept = new Map(common);
  const clear = (name: string, from: number, to: number) => kept.get(name)!.fill(0, from, to);
  // The checksum of the file, and the form of the places of glyphs.
  clear('head', 8, 12);
  clear('head', 50, 52);
  clear('hhea', 34, 36);
  clear('maxp', 4, 6);
  return kept;
}

/** Both with all their glyphs; nothing where they are of different fonts. */
export function joinedPrograms(one: GlyphProgram, other: GlyphProgram): GlyphProgram | undefined {
  if (one.common.size !== other.common.size) return undefined;
  for (const [name, table] of one.common) if (!sameBytes(table, other.common.get(name))) return undefined;
  const glyphs = new Map(one.glyphs);
  for (const [number, glyph] of other.glyphs) {
    const known = glyphs.get(number);
    if (known && (known.metrics !== glyph.metrics || !sameBytes(known.outline, glyph.outline)))
      return undefined;
    if (!known) glyphs.set(number, glyph);
  }
  return { common: one.common, glyphs };
}

/** A font file for a PDF. */
export function writeGlyphProgram({ common, glyphs }: GlyphProgram): Uint8Array {
  const count = Math.max(0, ...glyphs.keys()) + 1;
  const places = new DataView(new ArrayBuffer(4 * (count + 1)));
  const metrics = new DataView(new ArrayBuffer(4 * count));
  const outlines: Uint8Array[] = [];
  let at = 0;
  for (let number = 0; number < count; number++) {
    const glyph = glyphs.get(number);
    places.setUint32(4 * number, at);
    if (!glyph) continue;
    metrics.setUint32(4 * number, glyph.metrics);
    outlines.push(glyph.outline, new Uint8Array(-glyph.outline.length & 3));
    at += (glyph.outline.length + 3) & ~3;
  }
  places.setUint32(4 * count, at);
  const tables = new Map<string, Uint8Array>(Array.from(common, ([name, table]) => [name, table.slice()]));
  viewOf(tables.get('head')!).setInt16(50, 1);
  viewOf(tables.get('hhea')!).setUint16(34, count);
  viewOf(tables.get('maxp')!).setUint16(4, count);
  tables.set('glyf', joinArrays(outlines));
  tables.set('loca', new Uint8Array(places.buffer));
  tables.set('hmtx', new Uint8Array(metrics.buffer));
  return fontFile(tables);
}

function fontFile(tables: ReadonlyMap<string, Uint8Array>): Uint8Array {
  const sorted = [...tables].sort(([one], [other]) => (one < other ? -1 : 1));
  const head = new Uint8Array(headSize + entrySize * sorted.length);
  const view = viewOf(head);
  const step = 2 ** Math.floor(Math.log2(sorted.length));
  view.setUint32(0, 0x10000);
  view.setUint16(4, sorted.length);
  view.setUint16(6, entrySize * step);
  view.setUint16(8, Math.log2(step));
  view.setUint16(10, entrySize * (sorted.length - step));
  const pieces: Uint8Array[] = [head];
  let at = head.length;
  for (const [index, [name, table]] of sorted.entries()) {
    const entry = headSize + entrySize * index;
    const padded = joinArrays([table, new Uint8Array(-table.length & 3)]);
    head.set(fromLatin1(name), entry);
    view.setUint32(entry + 4, checksum(padded));
    view.setUint32(entry + 8, at);
    view.setUint32(entry + 12, table.length);
    pieces.push(padded);
    at += padded.length;
  }
  return joinArrays(pieces);
}

function checksum(table: Uint8Array): number {
  const view = viewOf(table);
  let sum = 0;
  for (let at = 0; at < table.length; at += 4) sum = (sum + view.getUint32(at)) >>> 0;
  return sum;
}
