// What a zip file stores for the bytes of a part. Bytes remember it, so nothing is compressed twice.
import { crc32, inflate } from '#core/bytes/codecs.ts';
import { forEachRange, joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';
import { chunkedFrom, deflatePart } from '#core/deflate/deflate-part.ts';
import type { EntryData } from './distant-data.ts';

/** The data of an entry and how to read it. */
export interface StoredData {
  /** 0 (stored) or 8 (deflated). */
  readonly method: number;
  readonly data: EntryData;
  /** How many bytes the data holds, and their CRC-32. */
  readonly size: number;
  readonly crc: number;
}

/** An entry as it was read: its CRC-32 is computed once a save needs it. */
type KnownEntry = Omit<StoredData, 'crc'> & { crc: number | undefined };

const knownEntries = new WeakMap<PartBytes, KnownEntry>();

/** Whether the entry that writes these bytes is knownEntries already. */
export function hasEntry(bytes: PartBytes): boolean {
  return knownEntries.has(bytes);
}

/** Notes the entry that writes these bytes; without a CRC-32 the bytes must be exactly what the data holds. */
export function rememberEntry(bytes: PartBytes, entry: Omit<StoredData, 'crc'>, crc?: number): void {
  knownEntries.set(bytes, { ...entry, crc });
}

/** The entry that writes these bytes: the one that they were read from, or a new one. */
export function entryFor(bytes: PartBytes): StoredData {
  let entry = knownEntries.get(bytes);
  if (entry === undefined) {
    entry = checkedEntry(
      bytes,
      attempt(() => deflatePart(bytes)),
    );
    knownEntries.set(bytes, entry);
  }
  const { method, data, size } = entry;
  entry.crc ??= partCrc32(bytes);
  return { method, data, size, crc: entry.crc };
}

/**
 * The entry with this deflate data, once it is shown to inflate back to exactly the bytes; else one that stores them as
 * they are, since a document must never be saved as data that can't be read.
 */
export function checkedEntry(bytes: PartBytes, data: Uint8Array | undefined): StoredData {
  const size = bytes.length;
  const crc = partCrc32(bytes);
  if (data !== undefined && data.length < size) {
    // The chunks of a large part were shown one by one.
    if (size >= chunkedFrom || inflatesTo(data, size, crc)) return { method: 8, data, size, crc };
    console.warn(`[zip] a ${size}-byte part's deflate data did not inflate back to it; stored uncompressed`);
  }
  return { method: 0, data: joinedBytes(bytes), size, crc };
}

function partCrc32(bytes: PartBytes): number {
  let crc = 0;
  forEachRange(bytes, 0, bytes.length, (source, start, end) => {
    crc = crc32(source.subarray(start, end), crc);
  });
  return crc;
}

function inflatesTo(data: Uint8Array, size: number, crc: number): boolean {
  const back = attempt(() => inflate(data, size));
  return back?.length === size && crc32(back) === crc;
}

function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
