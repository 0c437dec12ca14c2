// What an edit leaves of the pages: those before it, and those behind it as soon as the text flows as it did.
import { type ChangedText, changedText } from './changed-text.ts';
import type { PageStart } from './flow-place.ts';
import type { LayoutJob } from './layout-job.ts';
import type { LaidFrom } from './layout-page.ts';

export class KeptPages {
  /** The pages in front of the edit, as they stay. */
  readonly before: readonly LaidFrom[];
  readonly #pages: readonly LaidFrom[];
  readonly #job: LayoutJob;
  readonly #old: LayoutJob;
  /** The first old block from which on all blocks are the same, and how far they have moved. */
  readonly #same: number;
  readonly #moved: number;

  /**
   * `laid` are the pages of the old version from the first one on; `further` are pages behind them that an edit before
   * this one has left, and that may still be taken up.
   */
  constructor(laid: readonly LaidFrom[], further: readonly LaidFrom[], old: LayoutJob, job: LayoutJob) {
    const changed = changedText(old, job);
    this.before = changed ? laid.slice(0, firstReached(laid, changed, old, job)) : [];
    this.#pages = [...laid, ...further];
    this.#job = job;
    this.#old = old;
    this.#same = changed ? old.blocks.length - changed.tail : Number.POSITIVE_INFINITY;
    this.#moved = job.blocks.length - old.blocks.length;
  }

  /** The pages that may still be taken up, as the new version counts its blocks. */
  get further(): readonly LaidFrom[] {
    return this.#pages
      .filter(page => page.start.place.block >= this.#same)
      .map(page => this.#rebased(page, 0));
  }

  /** The old pages from the one that begins as the next one would; none where the text flows otherwise. */
  from(start: PageStart): readonly LaidFrom[] {
    const block = start.place.block - this.#moved;
    if (block < this.#same) return [];
    const at = this.#pages.findIndex(
      page => page.start.place.block === block && sameStart(page.start, start),
    );
    if (at < 0) return [];
    const shift = start.number - this.#pages[at]!.start.number;
    if (shift !== 0 && (this.#countsAgain(block) || this.#minds(shift))) return [];
    let end = at + 1;
    while (end < this.#pages.length && follows(this.#pages[end - 1]!, this.#pages[end]!)) end++;
    return this.#pages.slice(at, end).map(page => this.#rebased(page, shift));
  }

  /** Whether left and right pages differ, so that a page can't change its side. */
  #minds(shift: number): boolean {
    const { mirrorMargins, differentOddEvenPages } = this.#job.doc;
    return shift % 2 !== 0 && Boolean(mirrorMargins || differentOddEvenPages);
  }

  #countsAgain(block: number): boolean {
    return this.#old.sections.some(
      section => section.startBlock > block && section.pageNumberStart !== undefined,
    );
  }

  #rebased(laid: LaidFrom, shift: number): LaidFrom {
    const moved = (start: PageStart): PageStart => ({
      ...start,
      number: start.number + shift,
      place: { ...start.place, block: start.place.block + this.#moved },
    });
    const { page } = laid;
    return {
      ...laid,
      start: moved(laid.start),
      page: shift === 0 ? page : { ...page, number: page.number + shift },
      reach: laid.reach + this.#moved,
      ...(laid.next && { next: moved(laid.next) }),
    };
  }
}

/** The index of the first page that an edit had a say in. */
function firstReached(
  laid: readonly LaidFrom[],
  { head }: ChangedText,
  old: LayoutJob,
  job: LayoutJob,
): number {
  if (head === old.blocks.length && head === job.blocks.length) return laid.length;
  const first = laid.findIndex(page => page.reach >= head || !page.next);
  return first < 0 ? laid.length : first;
}

const follows = ({ next }: LaidFrom, { start }: LaidFrom): boolean =>
  next === start ||
  (next?.place.block === start.place.block && next.number === start.number && sameStart(next, start));

const sameStart = (one: PageStart, other: PageStart): boolean =>
  one.isSetBreak === other.isSetBreak &&
  one.isFirstOfSection === other.isFirstOfSection &&
  one.line === other.line &&
  JSON.stringify([one.place.text, one.place.table, one.notes]) ===
    JSON.stringify([other.place.text, other.place.table, other.notes]);
