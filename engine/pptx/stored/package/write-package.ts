// Writes a presentation's parts as a file.
import { entryFor, hasEntry, rememberEntry, type StoredData } from '#core/zip/entries.ts';
import { entryTime, zipEntries } from '#core/zip/write-archive.ts';
import { LazyPartMap } from './lazy-part-map.ts';
import type { PartMap } from './part-map.ts';

export interface WriteOptions {
  /** Stores pictures and films, which are compressed already, instead of deflating them again; on by default. */
  readonly storeCompressedMedia?: boolean;
}

const compressedMedia =
  /\.(?:png|jpe?g|jfif|gif|webp|heic|mp[34]|m4[av]|mov|wm[av]|avi|mpe?g|docx|xlsx|pptx|fntdata)$/i;

/** Whether a part's format is compressed already. */
export function isCompressedMediaPath(name: string): boolean {
  return compressedMedia.test(name);
}

/**
 * The bytes of the zip file that holds the parts, in their order. What nobody has changed is copied as it lay in the
 * file that it was read from.
 */
export function writePackage(parts: PartMap, { storeCompressedMedia = true }: WriteOptions = {}): Uint8Array {
  const lazy = parts instanceof LazyPartMap ? parts : undefined;
  const entries = new Map<string, StoredData>();
  for (const part of parts.keys()) {
    const stored = lazy?.storedEntry(part) ?? newEntry(part, parts.get(part)!, storeCompressedMedia);
    entries.set(part.replace(/^\//, ''), stored);
  }
  return zipEntries(entries, entryTime);
}

function newEntry(part: string, bytes: Uint8Array, storeCompressedMedia: boolean): StoredData {
  if (storeCompressedMedia && isCompressedMediaPath(part) && !hasEntry(bytes)) {
    rememberEntry(bytes, { method: 0, data: bytes, size: bytes.length });
  }
  return entryFor(bytes);
}
