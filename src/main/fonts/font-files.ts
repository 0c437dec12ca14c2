// Reads what a font file says of its faces, without reading their outlines.
import { type FileHandle, open } from 'node:fs/promises';
import { type FaceNames, faceNames, nameTables } from '#painting/fonts/face-names.ts';

export interface ScannedFace extends FaceNames {
  readonly path: string;
  /** The face's place in a collection. */
  readonly index?: number;
}

/** Bytes at a place of an open file; fewer at its end. */
type Read = (at: number, length: number) => Promise<DataView>;

/**
 * Counts and lengths come from the file itself, so a damaged one could claim billions. These caps
 * bound the loops and reads that follow from them while faces are listed.
 */
const mostFaces = 256;
const mostTables = 128;
const mostTableBytes = 1024 * 1024;

/**
 * The reader is good only until `work` settles, since the file is closed then, whether it failed
 * or not. Without the inner `await` the file would close while reads are still under way.
 */
async function withReader<Result>(path: string, work: (read: Read) => Promise<Result>): Promise<Result> {
  const file: FileHandle = await open(path, 'r');
  try {
    return await work(async (at, length) => {
      const { buffer, bytesRead } = await file.read(new Uint8Array(length), 0, length, at);
      // The view ends where the file did, so callers notice a short read by `byteLength`, and a
      // getter past the end throws instead of giving zeros.
      return new DataView(buffer.buffer, 0, bytesRead);
    });
  } finally {
    await file.close();
  }
}

/** Where each face of a collection starts; nothing for a file with a single one. */
async function collectionFaceOffsets(read: Read): Promise<number[] | undefined> {
  const head = await read(0, 12);
  // The four bytes spell `ttcf`. The length is compared first because `getUint32` would throw on
  // an empty or tiny file.
  if (head.byteLength < 12 || head.getUint32(0) !== 0x74746366) return undefined;
  const count = head.getUint32(8);
  if (count === 0 || count > mostFaces) return undefined;
  const offsets = await read(12, 4 * count);
  return offsets.byteLength < 4 * count
    ? undefined
    : Array.from({ length: count }, (_, index) => offsets.getUint32(4 * index));
}

interface TableEntry {
  readonly tag: string;
  readonly record: Uint8Array;
  readonly offset: number;
  readonly length: number;
}

async function tableEntries(read: Read, start: number): Promise<{ version: number; entries: TableEntry[] }> {
  const head = await read(start, 12);
  const count = Math.min(mostTables, head.getUint16(4));
  const records = await read(start + 12, 16 * count);
  // Only whole records count. A file of the seven bytes `no font` claims 28526 tables, capped to
  // 128, but the read at 12 finds nothing, so no entries come out.
  const entries = Array.from({ length: Math.floor(records.byteLength / 16) }, (_, index) => {
    const record = new Uint8Array(records.buffer, 16 * index, 16);
    return {
      tag: String.fromCharCode(...record.subarray(0, 4)),
      record,
      offset: records.getUint32(16 * index + 8),
      length: records.getUint32(16 * index + 12),
    };
  });
  return { version: head.getUint32(0), entries };
}

/** The faces of a font file; none when it isn't one. */
export function readFontFile(path: string): Promise<ScannedFace[]> {
  return withReader(path, async read => {
    const offsets = await collectionFaceOffsets(read);
    const faces: ScannedFace[] = [];
    // A plain file counts as one face at 0 but gets no `index`, which is how later code knows that
    // the file can be served as it is.
    for (const [index, start] of (offsets ?? [0]).entries()) {
      const { entries } = await tableEntries(read, start);
      const tables = new Map<string, DataView>();
      for (const { tag, offset, length } of entries) {
        const isWanted = (nameTables as readonly string[]).includes(tag) && length <= mostTableBytes;
        if (isWanted) tables.set(tag, await read(offset, length));
      }
      const names = faceNames(tables);
      if (names) faces.push({ path, ...names, ...(offsets && { index }) });
    }
    return faces;
  });
}

/** One face of a collection as a font file of its own, which is what pages can load. */
export function readCollectionFace(path: string, index: number): Promise<Uint8Array> {
  return withReader(path, async read => {
    const start = (await collectionFaceOffsets(read))?.[index];
    if (start === undefined) throw new Error(`${path} has no face ${index}`);
    const { version, entries } = await tableEntries(read, start);
    // Tables start at multiples of four: 5 bytes take 8, while 8 stay 8. The gap stays zero and
    // the record keeps the true length.
    const padded = (length: number) => (length + 3) & ~3;
    const head = 12 + 16 * entries.length;
    const size = entries.reduce((sum, entry) => sum + padded(entry.length), head);
    const bytes = new Uint8Array(size);
    const view = new DataView(bytes.buffer);
    // The largest power of two within the table count, which the header's search fields need. Ten
    // tables give power 3, so the fields hold 128, 3 and 32.
    const power = Math.floor(Math.log2(Math.max(1, entries.length)));
    view.setUint32(0, version);
    view.setUint16(4, entries.length);
    view.setUint16(6, 16 * 2 ** power);
    view.setUint16(8, power);
    view.setUint16(10, 16 * (entries.length - 2 ** power));
    let at = head;
    for (const [place, { record, offset, length }] of entries.entries()) {
      const table = await read(offset, length);
      // The buffer is as long as was asked for, so a short read would otherwise pass as a table
      // that ends in zeros.
      if (table.byteLength < length) throw new Error(`${path} is cut off`);
      bytes.set(record, 12 + 16 * place);
      // Offsets count from the start of the whole file, not of the face, so each is rewritten.
      // Tag, checksum and length stay as copied.
      view.setUint32(12 + 16 * place + 8, at);
      bytes.set(new Uint8Array(table.buffer, 0, length), at);
      at += padded(length);
    }
    return bytes;
  });
}
