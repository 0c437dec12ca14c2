// From characters to the glyphs of a face.

/** The glyph of a code point; 0 for one that the face lacks. */
export type GlyphOf = (codePoint: number) => number;

/** Full Unicode first, then its first plane, then symbol fonts, then old Macintosh ones. */
const preferred = ['3,10', '0,6', '0,4', '3,1', '0,3', '0,2', '0,1', '0,0', '3,0', '1,0'];

/** Reads a `cmap` table; nothing when it has no map that can be read. */
export function characterMap(table: DataView): GlyphOf | undefined {
  const places = new Map<string, number>();
  for (let index = 0; index < table.getUint16(2); index++) {
    const at = 4 + 8 * index;
    places.set(`${table.getUint16(at)},${table.getUint16(at + 2)}`, table.getUint32(at + 4));
  }
  for (const key of preferred) {
    const at = places.get(key);
    const glyphOf = at === undefined ? undefined : readMap(table, at);
    if (!glyphOf) continue;
    // Symbol fonts keep their characters in a private area, which old texts leave out.
    return key === '3,0' ? code => glyphOf(code) || (code < 256 ? glyphOf(0xf000 + code) : 0) : glyphOf;
  }
  return undefined;
}

function readMap(table: DataView, at: number): GlyphOf | undefined {
  switch (table.getUint16(at)) {
    case 0:
      return code => (code < 256 ? table.getUint8(at + 6 + code) : 0);
    case 4:
      return segments(table, at);
    case 6: {
      const first = table.getUint16(at + 6);
      const count = table.getUint16(at + 8);
      return code =>
        code >= first && code < first + count ? table.getUint16(at + 10 + 2 * (code - first)) : 0;
    }
    case 12:
      return groups(table, at);
    default:
      return undefined;
  }
}

/** The place of the first of `count` rising entries that isn't below the wanted one. */
function search(count: number, isBelow: (index: number) => boolean): number {
  let [from, to] = [0, count];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (isBelow(middle)) from = middle + 1;
    else to = middle;
  }
  return from;
}

function segments(table: DataView, at: number): GlyphOf {
  const count = table.getUint16(at + 6) / 2;
  const ends = at + 14;
  const starts = ends + 2 * count + 2;
  const deltas = starts + 2 * count;
  const offsets = deltas + 2 * count;
  return code => {
    if (code > 0xffff) return 0;
    const segment = search(count, index => table.getUint16(ends + 2 * index) < code);
    if (segment === count) return 0;
    const start = table.getUint16(starts + 2 * segment);
    if (code < start) return 0;
    const delta = table.getUint16(deltas + 2 * segment);
    const place = offsets + 2 * segment;
    const offset = table.getUint16(place);
    if (offset === 0) return (code + delta) & 0xffff;
    const glyph = table.getUint16(place + offset + 2 * (code - start));
    return glyph === 0 ? 0 : (glyph + delta) & 0xffff;
  };
}

function groups(table: DataView, at: number): GlyphOf {
  const count = table.getUint32(at + 12);
  return code => {
    const group = search(count, index => table.getUint32(at + 16 + 12 * index + 4) < code);
    if (group === count) return 0;
    const entry = at + 16 + 12 * group;
    const start = table.getUint32(entry);
    return code < start ? 0 : table.getUint32(entry + 8) + code - start;
  };
}
