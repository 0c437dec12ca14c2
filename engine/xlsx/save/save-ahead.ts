// Large sheets take seconds to compress. That is done while nobody edits, so that the save itself only takes what is
// ready: the compressed rows are remembered by the bytes that they come from.
import { unhurriedTurn } from '#core/bytes/slices.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { writtenPackage } from './save-workbook.ts';

const pause = 2000;
const largeSheet = 4 * 1024 * 1024;

export class SaveAhead {
  readonly #opened: Workbook;
  readonly #current: () => Workbook;
  readonly #turn: () => Promise<void>;
  readonly #delay: number;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** What was prepared last: as long as it is held, the compression of its bytes is known. */
  prepared: OfficePackage | undefined;
  #running = false;
  /** The workbook changed again while it was prepared. */
  #isOutdated = false;

  /** `opened` is the workbook as it was read, `current` gives it as it is now; `turn` is the pause between slices. */
  constructor(opened: Workbook, current: () => Workbook, turn = unhurriedTurn, delay = pause) {
    this.#opened = opened;
    this.#current = current;
    this.#turn = turn;
    this.#delay = delay;
  }

  /** Call it after each change: the work begins when none has followed for a while. */
  changed(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#prepare(), this.#delay);
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#isOutdated = false;
    this.prepared = undefined;
  }

  async #prepare(): Promise<void> {
    if (this.#running) {
      this.#isOutdated = true;
      return;
    }
    const book = this.#current();
    if (!hasLargeChange(book, this.#opened)) return;
    this.#running = true;
    try {
      const written = await writtenPackage(book, this.#opened, { yield: this.#turn });
      await written.toBytesViewAsync(this.#turn);
      this.prepared = written;
    } catch (error) {
      // The save itself will meet it again, and tell.
      console.error('Preparing the next save failed', error);
    } finally {
      this.#running = false;
      if (this.#isOutdated) this.changed();
      this.#isOutdated = false;
    }
  }
}

function hasLargeChange(book: Workbook, opened: Workbook): boolean {
  const before = new Set(opened.sheets);
  return book.sheets.some(
    sheet => !before.has(sheet) && (book.package.partLength(sheet.part) ?? 0) >= largeSheet,
  );
}
