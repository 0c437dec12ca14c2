// Reads the file of a presentation, or of a smaller package that one meets.
import { LazyPart } from '#core/part/lazy-part.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import type { PartMap } from './part-map.ts';

export interface ReadOptions {
  /** Told each entry's name (no leading slash); true keeps the entry. */
  readonly filter?: (name: string) => boolean;
}

/** The parts of a zip file as a map of its own. Fails when the file can't be read. */
export function readPackage(bytes: Uint8Array, options: ReadOptions = {}): PartMap {
  const parts: PartMap = new Map();
  for (const entry of readZipDirectory(bytes)) {
    if (entry.name.endsWith('/') || options.filter?.(entry.name) === false) continue;
    parts.set(entry.name.startsWith('/') ? entry.name : `/${entry.name}`, new LazyPart(entry).bytes());
  }
  return parts;
}
