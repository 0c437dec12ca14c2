// What a zip file stores for the bytes of a part. Bytes remember it, so nothing is compressed twice.
import { crc32, deflate, inflate } from '#core/bytes/codecs.ts';
import { joinedBytes, type PartBytes } from '#core/bytes/spliced-bytes.ts';

/** The data of an entry and how to read it. */
export interface StoredData {
  /** 0 (stored) or 8 (deflated). */
  readonly method: number;
  readonly data: Uint8Array;
  /** How many bytes the data holds, and their CRC-32. */
  readonly size: number;
  readonly crc: number;
}

/** An entry as it was read: its CRC-32 is computed once a save needs it. */
type KnownEntry = Omit<StoredData, 'crc'> & { crc: number | undefined };

const known = new WeakMap<PartBytes, KnownEntry>();

/** Whether the entry that writes these bytes is known already. */
export function hasEntry(bytes: PartBytes): boolean {
  return known.has(bytes);
}

/** Notes the entry that writes these bytes; without a CRC-32 the bytes must be exactly what the data holds. */
export function rememberEntry(bytes: PartBytes, entry: Omit<StoredData, 'crc'>, crc?: number): void {
  known.set(bytes, { ...entry, crc });
}

/** The entry that writes these bytes: the one that they were read from, or a new one. */
export function entryFor(bytes: PartBytes): StoredData {
  let entry = known.get(bytes);
  if (entry === undefined) {
    entry = checkedEntry(joinedBytes(bytes));
    known.set(bytes, entry);
  }
  const { method, data, size } = entry;
  entry.crc ??= crc32(joinedBytes(bytes));
  return { method, data, size, crc: entry.crc };
}

/**
 * Deflated bytes, once they are shown to inflate back to exactly the same; else the bytes as they are, since a
 * document must never be saved as data that can't be read.
 */
function checkedEntry(bytes: Uint8Array): StoredData {
  const size = bytes.length;
  const crc = crc32(bytes);
  const data = deflate(bytes);
  if (data.length < size) {
    if (inflatesTo(data, size, crc)) return { method: 8, data, size, crc };
    console.warn(`[zip] a ${size}-byte part's deflate data did not inflate back to it; stored uncompressed`);
  }
  return { method: 0, data: bytes, size, crc };
}

function inflatesTo(data: Uint8Array, size: number, crc: number): boolean {
  try {
    const back = inflate(data, size);
    return back.length === size && crc32(back) === crc;
  } catch {
    return false;
  }
}
