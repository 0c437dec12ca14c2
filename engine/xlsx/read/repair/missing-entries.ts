// Sheets whose cells name a format or a text that the workbook lacks: other programs call such a file damaged, so that
// the next save mends them.
import type { CellTables } from '#xlsx/model/cells/cell-grid.ts';

/** How many entries there are: larger numbers in cells lead nowhere. */
export interface EntryCounts {
  readonly formats: number;
  readonly texts: number;
}

const missing = new WeakMap<object, EntryCounts>();

/** `largest` are the largest numbers that the sheet's cells name; `version` is that of its part. */
export function noteMissingEntries(
  version: object | undefined,
  largest: { readonly style: number; readonly text: number },
  { formats, strings }: CellTables,
): void {
  const counts = { formats: formats.storedCount, texts: strings.storedCount };
  if (version && (largest.style >= counts.formats || largest.text >= counts.texts))
    missing.set(version, counts);
}

/** Nothing for a sheet without such cells, and for one that nobody has read. */
export const missingEntries = (version: object | undefined): EntryCounts | undefined =>
  version && missing.get(version);
