// What an edit leaves of the pages: those before it, and those behind it as soon as the text flows as it did.
import { sameBesides } from '#docx/equality/content-equality.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordSection } from '#docx/model/section.ts';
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
    const isAlike = sameSurroundings(old.doc, job.doc) && sameSections(old.sections, job.sections);
    const head = isAlike ? sameHead(old.blocks, job.blocks) : 0;
    const tail = isAlike ? sameTail(old.blocks, job.blocks, head) : 0;
    const isChanged = !isAlike || head < old.blocks.length || head < job.blocks.length;
    const first = isChanged ? laid.findIndex(page => page.reach >= head || !page.next) : -1;
    this.before = laid.slice(0, !isAlike ? 0 : first < 0 ? laid.length : first);
    this.#pages = [...laid, ...further];
    this.#job = job;
    this.#old = old;
    this.#same = isAlike ? old.blocks.length - tail : Number.POSITIVE_INFINITY;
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
    const section = this.#job.sections[this.#old.sections.indexOf(laid.page.section)] ?? laid.page.section;
    const isSame = shift === 0 && section === laid.page.section;
    return {
      start: moved(laid.start),
      page: isSame ? laid.page : { ...laid.page, section, number: laid.page.number + shift },
      reach: laid.reach + this.#moved,
      ...(laid.next && { next: moved(laid.next) }),
    };
  }
}

function sameHead<T>(old: readonly T[], now: readonly T[]): number {
  const most = Math.min(old.length, now.length);
  let at = 0;
  while (at < most && old[at] === now[at]) at++;
  return at;
}

function sameTail<T>(old: readonly T[], now: readonly T[], head: number): number {
  const most = Math.min(old.length, now.length) - head;
  let count = 0;
  while (count < most && old[old.length - 1 - count] === now[now.length - 1 - count]) count++;
  return count;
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

/** Everything but the text itself: page settings, headers, notes. Drawings and comments come with their paragraphs. */
const sameSurroundings = (one: WordDocumentModel, other: WordDocumentModel): boolean =>
  sameBesides(one, other, [
    'blocks',
    'sections',
    'package',
    'blockKeys',
    'textBoxes',
    'images',
    'comments',
    'diagnostics',
    'hyphenateWord',
    'emptyParagraphFonts',
  ]);

const sameSections = (one: readonly WordSection[], other: readonly WordSection[]): boolean =>
  one.length === other.length &&
  one.every((section, index) => sameBesides(section, other[index]!, ['startBlock', 'endBlock']));
