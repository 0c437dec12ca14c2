// What an edit leaves of the pages: those before it, and those behind it as soon as the text flows as it did.
import { sameContent } from '#docx/equality/content-equality.ts';
import type { FlowPlace, PageStart } from '#docx/layout/pages/flow-place.ts';
import type { LayoutJob, Reach } from '#docx/layout/pages/layout-job.ts';
import type { LaidFrom } from '#docx/layout/pages/layout-page.ts';
import { beginsBehind, endsBefore, holdsEdit } from '#docx/layout/tables/table-reach.ts';
import { type ChangedRows, type ChangedText, changedText } from './changed-text.ts';

export class KeptPages {
  /** The pages in front of the edit, as they stay. */
  readonly before: readonly LaidFrom[];
  readonly #pages: readonly LaidFrom[];
  readonly #job: LayoutJob;
  readonly #old: LayoutJob;
  /** The first old block from which on all blocks are the same, and how far they have moved. */
  readonly #same: number;
  readonly #moved: number;
  /** Nothing when the edit concerns every page. */
  readonly #changed: ChangedText | undefined;
  /** The same of the rows of the one table that the edit has changed. */
  readonly #sameRows: SameRows | undefined;

  /**
   * `laid` are the pages of the old version from the first one on; `further` are pages behind them that an edit before
   * this one has left, and that may still be taken up.
   */
  constructor(laid: readonly LaidFrom[], further: readonly LaidFrom[], old: LayoutJob, job: LayoutJob) {
    const changed = changedText(old, job);
    this.#changed = changed;
    const isSame = changed?.head === old.blocks.length && changed.head === job.blocks.length;
    const reached = isSame ? -1 : laid.findIndex(page => this.#isReached(page));
    this.before = reached < 0 ? laid : laid.slice(0, reached);
    this.#pages = [...laid, ...further];
    this.#job = job;
    this.#old = old;
    this.#same = changed ? old.blocks.length - changed.tail : Number.POSITIVE_INFINITY;
    this.#moved = job.blocks.length - old.blocks.length;
    this.#sameRows = changed?.rows && rowsBehind(changed.head, changed.rows, old, job);
  }

  /** Whether text that ends at a place of the new version holds the beginning of the edit. */
  holdsEdit({ block, table }: FlowPlace): boolean {
    const { head = 0, rows } = this.#changed ?? {};
    if (block !== head || !table || !rows) return block > head;
    if (table.row !== rows.head) return table.row > rows.head;
    return rows.pieces !== undefined && holdsEdit(rows.pieces, table);
  }

  /** The pages that may still be taken up, as the new version counts its blocks. */
  get further(): readonly LaidFrom[] {
    return this.#pages
      .filter(({ start }) => this.#isSame(start.place) && !this.#goesOnInChangedNote(start))
      .map(page => this.#rebased(page, 0));
  }

  /** The old pages from the one that begins as the next one would; none where the text flows otherwise. */
  from(start: PageStart): readonly LaidFrom[] {
    const block = start.place.block - this.#moved;
    if (block < this.#same && block !== this.#sameRows?.block) return [];
    if (this.#goesOnInChangedNote(start)) return [];
    const at = this.#pages.findIndex(
      page =>
        page.start.place.block === block &&
        sameStart(this.#movedStart(page.start, 0), start) &&
        (this.#isSame(page.start.place) || !this.#isReached(page)),
    );
    if (at < 0) return [];
    const shift = start.number - this.#pages[at]!.start.number;
    if (shift !== 0 && (this.#countsAgain(block, shift) || this.#minds(shift))) return [];
    const isBehind = this.#isSame(this.#pages[at]!.start.place);
    const goesOn = (page: LaidFrom) => isBehind || !this.#isReached(page);
    let end = at + 1;
    while (
      end < this.#pages.length &&
      follows(this.#pages[end - 1]!, this.#pages[end]!) &&
      goesOn(this.#pages[end]!)
    )
      end++;
    return this.#pages.slice(at, end).map(page => this.#rebased(page, shift));
  }

  #goesOnInChangedNote({ notes }: PageStart): boolean {
    return notes.some(({ key }) => this.#changed?.notes?.has(key));
  }

  /** Whether an edit had a say in what a page holds that begins in front of it. */
  #isReached({ reach: { block, table }, next }: LaidFrom): boolean {
    if (!next || !this.#changed) return true;
    const { head, rows } = this.#changed;
    if (block !== head || !rows || !table) return block >= head;
    if (table.row !== rows.head || !rows.pieces) return table.row >= rows.head;
    return !endsBefore(rows.pieces, table);
  }

  /** Whether everything from a place of the old text on is as it was. */
  #isSame({ block, table }: FlowPlace): boolean {
    if (block >= this.#same) return true;
    const rows = this.#sameRows;
    if (rows === undefined || block !== rows.block || table === undefined) return false;
    const { head, pieces } = this.#changed!.rows!;
    if (table.row === head) return pieces !== undefined && beginsBehind(pieces, table);
    // Text of a merged cell may come from rows that aren't the same.
    return table.row >= rows.from && !table.merged;
  }

  #movedStart(start: PageStart, shift: number): PageStart {
    const { block, table, text } = start.place;
    const rows = block === this.#sameRows?.block ? this.#sameRows.moved : 0;
    if (shift === 0 && this.#moved === 0 && rows === 0) return start;
    return {
      ...start,
      number: start.number + shift,
      place: {
        block: block + this.#moved,
        ...(text && { text }),
        ...(table && { table: { ...table, row: table.row + rows } }),
      },
    };
  }

  /** Whether left and right pages differ, so that a page can't change its side. */
  #minds(shift: number): boolean {
    const { mirrorMargins, differentOddEvenPages } = this.#job.doc;
    return shift % 2 !== 0 && Boolean(mirrorMargins || differentOddEvenPages);
  }

  /** Whether a section further down begins with a number that doesn't follow from the page before it alone. */
  #countsAgain(block: number, shift: number): boolean {
    return this.#old.sections.some(
      ({ startBlock, pageNumberStart, breakType }) =>
        startBlock > block &&
        (pageNumberStart !== undefined || (shift % 2 !== 0 && /^(?:odd|even)Page$/.test(breakType))),
    );
  }

  #rebased(laid: LaidFrom, shift: number): LaidFrom {
    const { page } = laid;
    if (shift === 0 && this.#moved === 0 && !this.#sameRows?.moved) return laid;
    return {
      ...laid,
      start: this.#movedStart(laid.start, shift),
      page: shift === 0 ? page : { ...page, number: page.number + shift },
      reach: this.#movedReach(laid.reach),
      ...(laid.next && { next: this.#movedStart(laid.next, shift) }),
    };
  }

  #movedReach({ block, table }: Reach): Reach {
    const rows = block === this.#sameRows?.block ? this.#sameRows.moved : 0;
    return { block: block + this.#moved, ...(table && { table: { ...table, row: table.row + rows } }) };
  }
}

interface SameRows {
  readonly block: number;
  readonly from: number;
  readonly moved: number;
}

/** A row's upper edge is also that of the row above: the first row that is the same draws it anew. */
function rowsBehind(
  block: number,
  { tail }: ChangedRows,
  old: LayoutJob,
  job: LayoutJob,
): SameRows | undefined {
  const [before, after] = [old.blocks[block], job.blocks[block]];
  if (before?.kind !== 'table' || after?.kind !== 'table') return undefined;
  return { block, from: before.rows.length - tail + 1, moved: after.rows.length - before.rows.length };
}

const follows = ({ next }: LaidFrom, { start }: LaidFrom): boolean =>
  next === start ||
  (next?.place.block === start.place.block && next.number === start.number && sameStart(next, start));

const sameStart = (one: PageStart, other: PageStart): boolean => one === other || samePlace(one, other);

const samePlace = (one: PageStart, other: PageStart): boolean =>
  one.isSetBreak === other.isSetBreak &&
  one.isFirstOfSection === other.isFirstOfSection &&
  one.line === other.line &&
  sameContent(one.place.text, other.place.text) &&
  sameContent(one.place.table, other.place.table) &&
  sameContent(one.notes, other.notes);
