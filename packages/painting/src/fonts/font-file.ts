// Reads tables of font files: TrueType and OpenType, collections of them, and both web forms (WOFF, WOFF 2).
// Numbers are big-endian throughout. A table that runs past the file's end is an error.

/** Unpacks compressed tables; a host without that format answers nothing. */
export type Decompress = (bytes: Uint8Array, format: 'deflate' | 'brotli') => Uint8Array | undefined;

export type FontTables = ReadonlyMap<string, DataView>;

const knownTags =
  'cmap head hhea hmtx maxp name OS/2 post cvt  fpgm glyf loca prep CFF  VORG EBDT EBLC gasp hdmx kern LTSH PCLT VDMX vhea vmtx BASE GDEF GPOS GSUB EBSC JSTF MATH CBDT CBLC COLR CPAL SVG  sbix acnt avar bdat bloc bsln cvar fdsc feat fmtx fvar gvar hsty just lcar mort morx opbd prop trak Zapf Silf Glat Gloc Feat Sill';

const tagAt = (view: DataView, at: number) =>
  String.fromCharCode(view.getUint8(at), view.getUint8(at + 1), view.getUint8(at + 2), view.getUint8(at + 3));

const part = (view: DataView, offset: number, length: number) =>
  new DataView(view.buffer, view.byteOffset + offset, length);

const bytesOf = (view: DataView) => new Uint8Array(view.buffer, view.byteOffset, view.byteLength);

export const viewOf = (bytes: Uint8Array): DataView =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** How many faces the file holds: 1 unless it is a collection. */
export function faceCount(view: DataView): number {
  return tagAt(view, 0) === 'ttcf' ? view.getUint32(8) : 1;
}

/**
 * The named tables of a face, all of them when none are named. WOFF 2 keeps outlines in a form of its own,
 * which comes as it is stored. Nothing when the host can't unpack the file.
 */
export function fontTables(
  view: DataView,
  wanted?: readonly string[],
  decompress: Decompress = () => undefined,
  face = 0,
): FontTables | undefined {
  const isWanted = (tag: string) => !wanted || wanted.includes(tag);
  switch (tagAt(view, 0)) {
    case 'wOFF':
      return woffTables(view, isWanted, decompress);
    case 'wOF2':
      return woff2Tables(view, isWanted, decompress);
    case 'ttcf':
      return sfntTables(view, view.getUint32(12 + 4 * face), isWanted);
    default:
      return sfntTables(view, 0, isWanted);
  }
}

function sfntTables(view: DataView, start: number, isWanted: (tag: string) => boolean): FontTables {
  const tables = new Map<string, DataView>();
  const count = view.getUint16(start + 4);
  for (let index = 0; index < count; index++) {
    const entry = start + 12 + 16 * index;
    const tag = tagAt(view, entry);
    const offset = view.getUint32(entry + 8);
    const length = view.getUint32(entry + 12);
    if (offset + length > view.byteLength) throw new Error(`truncated ${tag}`);
    if (isWanted(tag)) tables.set(tag, part(view, offset, length));
  }
  return tables;
}

function woffTables(
  view: DataView,
  isWanted: (tag: string) => boolean,
  decompress: Decompress,
): FontTables | undefined {
  const tables = new Map<string, DataView>();
  const count = view.getUint16(12);
  for (let index = 0; index < count; index++) {
    const entry = 44 + 20 * index;
    const tag = tagAt(view, entry);
    if (!isWanted(tag)) continue;
    const packed = view.getUint32(entry + 8);
    const stored = part(view, view.getUint32(entry + 4), packed);
    if (packed >= view.getUint32(entry + 12)) {
      tables.set(tag, stored);
      continue;
    }
    const bytes = decompress(bytesOf(stored), 'deflate');
    if (!bytes) return undefined;
    tables.set(tag, viewOf(bytes));
  }
  return tables;
}

function woff2Tables(
  view: DataView,
  isWanted: (tag: string) => boolean,
  decompress: Decompress,
): FontTables | undefined {
  if (tagAt(view, 4) === 'ttcf') return undefined;
  let at = 48;
  let from = 0;
  const number = () => {
    let value = 0;
    for (let count = 0; count < 5; count++) {
      const byte = view.getUint8(at++);
      value = value * 128 + (byte & 127);
      if (byte < 128) return value;
    }
    throw new Error('bad UIntBase128');
  };
  const found: { tag: string; from: number; length: number }[] = [];
  const count = view.getUint16(12);
  for (let index = 0; index < count; index++) {
    const flags = view.getUint8(at++);
    let tag = knownTags.slice((flags & 63) * 5, (flags & 63) * 5 + 4);
    if ((flags & 63) === 63) {
      tag = tagAt(view, at);
      at += 4;
    }
    const full = number();
    const outlines = tag === 'glyf' || tag === 'loca';
    const transformed = outlines ? flags >> 6 === 0 : flags >> 6 !== 0;
    const length = transformed ? number() : full;
    if (isWanted(tag)) found.push({ tag, from, length });
    from += length;
  }
  if (found.length === 0) return new Map();
  const stream = decompress(bytesOf(part(view, at, view.getUint32(20))), 'brotli');
  if (!stream) return undefined;
  const all = viewOf(stream);
  return new Map(found.map(table => [table.tag, part(all, table.from, table.length)]));
}
