// A large sheet shows its first rows at once. The rest is read while these can be scrolled already.
import type { Paced } from '#core/bytes/paced.ts';
import { eventLoopTurn } from '#core/bytes/slices.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { withFirstRows } from '#xlsx/read/opening/first-rows.ts';
import { readingSheet } from '#xlsx/read/sheet.ts';
import { readWorkbook } from '#xlsx/read/workbook.ts';

/** So long at a time, in milliseconds, the sheet that is looked at stands still. */
const sliceMs = 12;

/** Goes through work between which the event loop has its turns; `tell` hears how much is done after each slice. */
export async function inBackground(
  work: Paced<void>,
  tell: (share: number) => void = () => {},
): Promise<void> {
  for (let until = performance.now() + sliceMs; ; ) {
    const { done, value } = work.next();
    if (done) return;
    if (performance.now() < until) continue;
    tell(value);
    await eventLoopTurn();
    until = performance.now() + sliceMs;
  }
}

export interface StagedReading {
  /** With the first rows only, and nothing of what the file says behind all rows; it must not be changed or saved. */
  readonly first: Workbook;
  /** `complete` gets the first rows again, now with their merged cells, rules and protection. */
  whole(complete: (first: Workbook) => Promise<void>, tell: (share: number) => void): Promise<Workbook>;
}

/** Nothing for a workbook that is read at once. */
export function stagedReading(source: OfficePackage): StagedReading | undefined {
  const early = withFirstRows(source);
  if (!early) return undefined;
  return {
    first: readWorkbook(early),
    async whole(complete, tell) {
      const book = readWorkbook(source);
      const front = book.sheets.find(({ id }) => id === book.activeSheet) ?? book.sheets[0];
      await source.inflateAhead(front.part);
      // Begun first, the reading holds the inflated bytes.
      const reading = inBackground(readingSheet(front), tell);
      const completing = async () => complete(readWorkbook(withFirstRows(source, true)!));
      await Promise.all([reading, completing()]);
      return book;
    },
  };
}
