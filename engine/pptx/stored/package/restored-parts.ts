// Tells whether a damaged part of a presentation is read as it was saved.
import type { FileContent } from '#core/zip/pieced-file.ts';
import { damageOfPart } from './damage-marks.ts';
import { canonicalPartPath } from './part-map.ts';
import { newRepairBudget } from './repair-entry.ts';
import { partEntries, readEntry } from './zip-entries.ts';

export function isRestored(file: FileContent, part: string): boolean {
  const entry = partEntries(file).get(canonicalPartPath(part));
  const read = entry && readEntry(entry, newRepairBudget());
  return read !== undefined && damageOfPart(read) === 'recovered';
}
