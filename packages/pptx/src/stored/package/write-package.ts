// Writes a presentation's parts as a file.
import { type Zippable, zipSync } from 'fflate';
import type { PartMap } from './part-map.ts';

/** The time that every entry gets, so that equal parts give equal files. */
export const packageEntryTime = new Date(1980, 0, 1);

export interface WriteOptions {
  /** Stores pictures and films, which are compressed already, instead of deflating them again; on by default. */
  readonly storeCompressedMedia?: boolean;
  readonly mtime?: Date;
}

const compressedMedia =
  /\.(?:png|jpe?g|jfif|gif|webp|heic|mp[34]|m4[av]|mov|wm[av]|avi|mpe?g|docx|xlsx|pptx|fntdata)$/i;

/** Whether a part's format is compressed already. */
export function isCompressedMediaPath(name: string): boolean {
  return compressedMedia.test(name);
}

/** The bytes of the zip file that holds the parts, in their order. */
export function writePackage(parts: PartMap, options: WriteOptions = {}): Uint8Array {
  const { storeCompressedMedia = true, mtime = packageEntryTime } = options;
  const entries: Zippable = {};
  for (const [name, bytes] of parts) {
    const stored = storeCompressedMedia && isCompressedMediaPath(name);
    entries[name.replace(/^\//, '')] = stored ? [bytes, { level: 0 }] : bytes;
  }
  return zipSync(entries, { mtime });
}
