// Reads the file of a presentation, or of a smaller package that one meets, whole.
import { StoredNames } from './careless-links.ts';
import { mendedPart } from './mended-part.ts';
import type { PartMap } from './part-map.ts';
import { newRepairBudget } from './repair-entry.ts';
import { partEntries, readEntry } from './zip-entries.ts';

export interface ReadOptions {
  /** Told each entry's name (no leading slash); true keeps the entry. */
  readonly filter?: (name: string) => boolean;
}

/**
 * The parts of a zip file as a map of its own. Damaged parts are mended where possible and marked; a picture, font or
 * embedded file that can't be read is left out. Fails when the file or another part can't be
 * read.
 */
export function readPackage(bytes: Uint8Array, { filter }: ReadOptions = {}): PartMap {
  const parts: PartMap = new Map();
  const budget = newRepairBudget();
  const entries = partEntries(bytes);
  const names = new StoredNames(entries.keys());
  for (const [name, entry] of entries) {
    if (filter !== undefined && !filter(name.slice(1))) continue;
    const part = readEntry(entry, budget);
    if (part !== undefined) parts.set(name, mendedPart(names, name, part));
  }
  return parts;
}
