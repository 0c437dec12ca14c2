// Writes a presentation's parts as a file.

import { entryTime, zipEntries, zipWithGaps } from '#core/part/write-archive.ts';
import { DistantData, type Gap, type PartialFile, partialFile } from '#core/zip/distant-data.ts';
import { entryFor, hasEntry, rememberEntry, type StoredData } from '#core/zip/entries.ts';
import { LazyPartMap } from './lazy-part-map.ts';
import type { PartMap } from './part-map.ts';

export interface WriteOptions {
  /** Stores pictures and films, which are compressed already, instead of deflating them again; on by default. */
  readonly storeCompressedMedia?: boolean;
}

const compressedMedia =
  /\.(?:png|jpe?g|jfif|gif|webp|heic|mp[34]|m4[av]|mov|wm[av]|avi|mpe?g|docx|xlsx|pptx|fntdata)$/i;

/** Whether a part's format is compressed already. */
function isCompressedMediaPath(name: string): boolean {
  return compressedMedia.test(name);
}

/**
 * The bytes of the zip file that holds the parts, in their order. What nobody has changed is copied as it lay in the
 * file that it was read from.
 */
export function writePackage(parts: PartMap, options?: WriteOptions): Uint8Array {
  return zipEntries(storedEntries(parts, options), entryTime);
}

/** Smaller ones are copied sooner than named. */
const leastLeftOut = 64 * 1024;

/**
 * The same file without the large entries that it has in common with `source`, from which the parts were read: their
 * addresses are their places there.
 */
export function writeChanges(parts: LazyPartMap, source: Uint8Array): PartialFile {
  const entries = storedEntries(parts);
  for (const [name, stored] of entries) {
    const { data } = stored;
    if (!(data instanceof Uint8Array) || data.buffer !== source.buffer || data.length < leastLeftOut)
      continue;
    const place = String(data.byteOffset - source.byteOffset);
    entries.set(name, { ...stored, data: new DistantData(place, data.length, () => data) });
  }
  return partialFile(zipWithGaps(entries, entryTime));
}

/** What `writeChanges` left out of a file, as it lies in `source`. */
export const leftInSource = (source: Uint8Array, { address, length }: Gap): Uint8Array =>
  source.subarray(Number(address), Number(address) + length);

function storedEntries(
  parts: PartMap,
  { storeCompressedMedia = true }: WriteOptions = {},
): Map<string, StoredData> {
  const lazy = parts instanceof LazyPartMap ? parts : undefined;
  const entries = new Map<string, StoredData>();
  for (const part of parts.keys()) {
    const stored = lazy?.storedEntry(part) ?? newEntry(part, parts.get(part)!, storeCompressedMedia);
    entries.set(part.replace(/^\//, ''), stored);
  }
  return entries;
}

function newEntry(part: string, bytes: Uint8Array, storeCompressedMedia: boolean): StoredData {
  if (storeCompressedMedia && isCompressedMediaPath(part) && !hasEntry(bytes)) {
    rememberEntry(bytes, { method: 0, data: bytes, size: bytes.length });
  }
  return entryFor(bytes);
}
