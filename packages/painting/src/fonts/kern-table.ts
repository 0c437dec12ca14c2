// Pair kerning from a face's `kern` table, the older form that many office fonts rely on.
import { characterMap, type GlyphOf } from './character-map.ts';
import { type Decompress, type FontTables, fontTables, viewOf } from './font-file.ts';

export interface LegacyKernTable {
  /** About how many bytes the table keeps alive, for those who bound their caches. */
  readonly byteLength: number;
  /** What stands between two code points, in ems; negative brings them together. */
  pairEm(left: number, right: number): number;
}

const needed = ['kern', 'cmap', 'head'] as const;
const mostGlyphs = 4096;

/** The kerning of a font file of any kind; nothing when it has none or can't be read. */
export function legacyKernTableFromFontBytes(
  bytes: Uint8Array,
  decompress?: Decompress,
): LegacyKernTable | undefined {
  try {
    const tables = fontTables(viewOf(bytes), needed, decompress);
    return tables && tableFrom(tables);
  } catch {
    return undefined;
  }
}

function tableFrom(tables: FontTables): LegacyKernTable | undefined {
  const [kern, cmap, head] = needed.map(tag => tables.get(tag));
  const em = head && head.byteLength >= 20 ? head.getUint16(18) : 0;
  const glyphOf = cmap && characterMap(cmap);
  const pairs = kern && readKernPairs(kern);
  if (!em || !glyphOf || !pairs?.size) return undefined;
  const remembered = rememberingGlyphs(glyphOf);
  return {
    byteLength: cmap.buffer.byteLength + 32 * pairs.size + 131_072,
    pairEm(left, right) {
      const [one, other] = [remembered(left), remembered(right)];
      return one && other ? (pairs.get(one * 65_536 + other) ?? 0) / em : 0;
    },
  };
}

function rememberingGlyphs(glyphOf: GlyphOf): GlyphOf {
  const glyphs = new Map<number, number>();
  return code => {
    let glyph = glyphs.get(code);
    if (glyph === undefined) {
      glyph = glyphOf(code);
      if (glyphs.size >= mostGlyphs) glyphs.clear();
      glyphs.set(code, glyph);
    }
    return glyph;
  };
}

/** Values by left glyph × 65536 + right glyph; several tables of one pair add up. */
export function readKernPairs(table: DataView): Map<number, number> {
  const pairs = new Map<number, number>();
  const version = table.getUint16(0);
  if (version === 0) readWindowsTables(table, pairs);
  else if (version === 1) readMacintoshTables(table, pairs);
  return pairs;
}

function readWindowsTables(table: DataView, pairs: Map<number, number>): void {
  let at = 4;
  for (let left = table.getUint16(2); left > 0 && at + 6 <= table.byteLength; left--) {
    const coverage = table.getUint16(at + 4);
    const isPairs = coverage >> 8 === 0;
    // Level and neither a least value nor one across the line.
    if (isPairs && (coverage & 7) === 1) addPairs(table, at + 6, pairs);
    // Large tables don't fit into the length field, so their pairs are counted.
    const length =
      isPairs && at + 8 <= table.byteLength ? 14 + 6 * table.getUint16(at + 6) : table.getUint16(at + 2);
    if (length < 6) return;
    at += length;
  }
}

function readMacintoshTables(table: DataView, pairs: Map<number, number>): void {
  let at = 8;
  for (let left = table.getUint32(4); left > 0 && at + 8 <= table.byteLength; left--) {
    const length = table.getUint32(at);
    const coverage = table.getUint16(at + 4);
    if (length < 8) return;
    if ((coverage & 0xe0ff) === 0) addPairs(table, at + 8, pairs);
    at += length;
  }
}

function addPairs(table: DataView, at: number, pairs: Map<number, number>): void {
  if (at + 8 > table.byteLength) return;
  const count = table.getUint16(at);
  for (let place = at + 8, left = count; left > 0 && place + 6 <= table.byteLength; left--, place += 6) {
    const key = table.getUint16(place) * 65_536 + table.getUint16(place + 2);
    pairs.set(key, (pairs.get(key) ?? 0) + table.getInt16(place + 4));
  }
}

/** One table over several fonts: the first that kerns a pair decides. */
export function mergeLegacyKernTables(tables: readonly LegacyKernTable[]): LegacyKernTable | undefined {
  if (tables.length < 2) return tables[0];
  return {
    byteLength: tables.reduce((sum, table) => sum + table.byteLength, 0),
    pairEm(left, right) {
      for (const table of tables) {
        const value = table.pairEm(left, right);
        if (value !== 0) return value;
      }
      return 0;
    },
  };
}
