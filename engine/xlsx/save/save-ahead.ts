// Large sheets take seconds to compress. That is done while nobody edits, so that the save itself only takes what is
// ready: the compressed rows are remembered by the bytes that they come from.
import { eventLoopTurn, inSlices, unhurriedTurn } from '#core/bytes/slices.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { findKeptRows } from './rows/kept-rows.ts';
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
  #running: Promise<void> | undefined;
  /** What is being prepared, as long as nobody waits for it. */
  #begun: { readonly book: Workbook; readonly giveUp: AbortController } | undefined;
  /** The workbook changed again while it was prepared. */
  #isOutdated = false;
  #hurried = eventLoopTurn;
  /** Settles when somebody waits for what is being prepared: it no longer rests then. */
  #awaited = Promise.withResolvers<void>();
  #last: Promise<void> = Promise.resolve();
  /** How many saves are under way or wait. */
  #saves = 0;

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
    if (this.#begun && this.#saves === 0 && isOtherwise(this.#current(), this.#begun.book)) {
      this.#begun.giveUp.abort();
      this.#begun = undefined;
    }
    this.#timer = setTimeout(() => this.#prepare(), this.#delay);
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#isOutdated = false;
    this.prepared = undefined;
  }

  /**
   * Saves one after the other: what is under way has written most of what the next one needs, and two at once would write
   * it twice. Who saves tells the `turn` that it takes, since from now on somebody waits for the rest.
   */
  async save<T>(work: () => Promise<T>, turn = eventLoopTurn): Promise<T> {
    this.#saves++;
    this.#hurried = turn;
    this.#awaited.resolve();
    const save = Promise.all([this.#last, this.#running]).then(work);
    // The file itself isn't held.
    this.#last = save.then(
      () => undefined,
      () => undefined,
    );
    try {
      return await save;
    } finally {
      this.#saves--;
      this.#again();
    }
  }

  #prepare(): void {
    if (this.#running || this.#saves > 0) {
      this.#isOutdated = true;
      return;
    }
    const book = this.#current();
    if (!hasLargeChange(book, this.#opened)) return;
    this.#running = this.#written(book).finally(() => {
      this.#running = undefined;
      this.#again();
    });
  }

  async #written(book: Workbook): Promise<void> {
    const { promise: awaited } = (this.#awaited = Promise.withResolvers<void>());
    const turn = () => (this.#saves > 0 ? this.#hurried() : Promise.race([this.#turn(), awaited]));
    const giveUp = new AbortController();
    const { signal } = giveUp;
    this.#begun = { book, giveUp };
    try {
      const written = await writtenPackage(book, this.#opened, { yield: turn, signal });
      await written.toBytesViewAsync({ yield: turn, signal });
      this.prepared = written;
      const finding = findKeptRows(this.#opened);
      await inSlices(() => !finding.next().done, { yield: turn, signal });
    } catch (error) {
      // The save itself will meet it again, and tell.
      if (!signal.aborted) console.error('Preparing the next save failed', error);
    } finally {
      this.#begun = undefined;
    }
  }

  #again(): void {
    if (this.#isOutdated && !this.#running && this.#saves === 0) {
      this.#isOutdated = false;
      this.changed();
    }
  }
}

/** Whether a sheet became another one, as by a sort: little of what is written for the old one would be of use. */
function isOtherwise(book: Workbook, before: Workbook): boolean {
  const old = new Map(before.sheets.map(({ id, cells }) => [id, cells]));
  return book.sheets.some(({ id, cells }) => {
    const then = old.get(id);
    return then !== undefined && then !== cells && cells.changesSince(then) > cells.size / 2;
  });
}

function hasLargeChange(book: Workbook, opened: Workbook): boolean {
  const before = new Set(opened.sheets);
  return book.sheets.some(
    sheet => !before.has(sheet) && (book.package.partLength(sheet.part) ?? 0) >= largeSheet,
  );
}
