// Fills one page: blocks go into the columns of its sections until something doesn't fit or a break ends it.

import type { PlacedItem } from '#docx/layout/page.ts';
import { moved } from '#docx/layout/stories/story-stack.ts';
import { fitTable } from '#docx/layout/tables/fit-table.ts';
import { lineFrame, paragraphFrame } from '#docx/layout/text/paragraph-frame.ts';
import { endsPage, type WordLine } from '#docx/layout/text/paragraph-lines.ts';
import { spaceAbove } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';
import { type TextPlace, textStart } from '#lines/next-line.ts';
import { type ColumnBox, columnBoxes } from './column-boxes.ts';
import type { FlowPlace } from './flow-place.ts';
import { keepHeightOf } from './keep-rules.ts';
import type { LayoutJob } from './layout-job.ts';
import type { PageBox } from './page-box.ts';

/** Lines may reach this far below the column: sums of heights must not move one to the next page. */
const LINE_FIT_OVERHANG = 0.1;

/** Why a page or column is over, where it isn't simply full. */
type Break = 'page' | 'column';

/**
 * How far a block, a section or its columns got. `break` is there only where a paragraph's own
 * break ended it; without it, an unfinished place means that the room ran out.
 */
interface Filled {
  readonly place: FlowPlace;
  readonly break?: Break;
}

export interface PageEnd {
  /** Where the next page goes on; nothing when the document is over. */
  readonly place: FlowPlace;
  /**
   * True behind a page break or the end of a section, false where the page was simply full. The
   * next page decides by it whether its first paragraph keeps its space above.
   */
  readonly isSetBreak: boolean;
}

/**
 * Holds a cursor that moves down one page: the column, the height reached in it and the block
 * above. `fill` goes through sections, these through columns, and these through blocks, each of
 * which moves the cursor or returns its own place unchanged to ask for the next column. An
 * instance serves for a single page.
 */
export class PageFlow {
  readonly items: PlacedItem[] = [];
  readonly #job: LayoutJob;
  readonly #box: PageBox;
  #columns: readonly ColumnBox[] = [];
  #column = 0;
  /**
   * The top of the current section's columns, which is below the page's top where a section begins
   * under another one.
   */
  #top: number;
  #bottom: number;
  #y: number;
  /** The block above in this column; nothing at its top. */
  #above: WordBlock | undefined;
  #isSetBreak: boolean;

  constructor(job: LayoutJob, box: PageBox, isSetBreak: boolean) {
    this.#job = job;
    this.#box = box;
    this.#top = this.#y = box.top;
    // At least one point is left even where the box has its bottom above its top, so that there is
    // still a column to put lines in.
    this.#bottom = Math.max(box.bottom, box.top + 1);
    this.#isSetBreak = isSetBreak;
  }

  /** Places text from `place` on, section after section, until the page is over. */
  fill(place: FlowPlace, sectionIndex: number): PageEnd {
    const { sections } = this.#job;
    let at = sectionIndex;
    let from = place;
    for (;;) {
      const section = sections[at]!;
      const end = this.#fillSection(section, from);
      if (end.place.block < section.endBlock) return { place: end.place, isSetBreak: end.break === 'page' };
      const next = sections[at + 1];
      // Only a continuous section on paper of the same size may go on below the text, and not
      // where a page break has just ended the one before.
      const goesOn = next?.breakType === 'continuous' && end.break !== 'page' && samePaper(section, next);
      if (!goesOn) return { place: end.place, isSetBreak: true };
      from = end.place;
      at++;
    }
  }

  /** The section's part of the page. Columns before a section that goes on below them end at the same height. */
  #fillSection(section: WordSection, place: FlowPlace): Filled {
    this.#columns = columnBoxes(this.#box.page, section);
    // The space below the last paragraph has to be added here, since filling the columns forgets
    // the block above.
    const top = this.#y + (this.#above?.kind === 'paragraph' ? this.#above.style.after : 0);
    const count = this.items.length;
    // Takes away what an earlier try has placed for this section, so that it can be filled again
    // and again with another bottom.
    const fillTo = (bottom: number) => {
      this.items.length = count;
      return this.#fillColumns(section, place, top, bottom);
    };
    const end = fillTo(this.#bottom);
    const isOver = end.place.block >= section.endBlock && !end.break;
    const next = this.#job.sections[this.#job.sections.indexOf(section) + 1];
    // Columns are only evened out where the whole section has ended on this page, has more than
    // one column and is followed by a continuous one. Otherwise the first filling stands.
    if (!isOver || this.#columns.length === 1 || next?.breakType !== 'continuous') return end;
    let low = top;
    let high = this.#bottom;
    // Looks for the lowest height that still holds the section. `high` is a bottom at which it
    // came to its end, `low` one that was too short or not yet tried. Twelve halvings bring 100
    // points down to about 0.02. Seven lines of 10 points in two columns end some 40 points below
    // the top, four beside three.
    for (let halving = 0; halving < 12; halving++) {
      const middle = (low + high) / 2;
      const tried = fillTo(middle);
      // Reaching the end isn't enough: an empty column takes a line that is too high for it, so
      // the depth is checked as well.
      if (tried.place.block >= section.endBlock && this.#deepest <= middle + LINE_FIT_OVERHANG) high = middle;
      else low = middle;
    }
    // The last try may have been one that failed, so the section is filled once more with the
    // height that worked.
    const balanced = fillTo(high);
    // The next section must begin below the deepest column, not below the last one, which may be
    // shorter.
    this.#y = Math.max(top, this.#deepest);
    return balanced;
  }

  /**
   * The lowest point that any column of the current filling has reached.
   */
  #deepest = 0;

  #fillColumns(section: WordSection, from: FlowPlace, top: number, bottom: number): Filled {
    this.#top = this.#y = this.#deepest = top;
    this.#column = 0;
    this.#above = undefined;
    let place = from;
    while (place.block < section.endBlock) {
      const filled = this.#placeBlock(place, section, bottom);
      this.#deepest = Math.max(this.#deepest, this.#y);
      // A block that is finished but ended with a break still closes its column, and the next
      // block begins in the following one.
      const isWhole = filled.place.block > place.block && !filled.break;
      place = filled.place;
      if (isWhole) continue;
      this.#column++;
      if (filled.break === 'page' || this.#column >= this.#columns.length) return filled;
      this.#y = this.#top;
      this.#above = undefined;
      // A column begun by a break keeps the space above its first paragraph; one begun because the
      // last was full drops it.
      this.#isSetBreak = filled.break === 'column';
    }
    return { place };
  }

  /**
   * The height alone won't do: a block without any height leaves the cursor at the top, yet
   * something stands there.
   */
  get #isColumnEmpty(): boolean {
    return this.#y === this.#top && this.#above === undefined;
  }

  #placeBlock(place: FlowPlace, section: WordSection, bottom: number): Filled {
    const block = this.#job.doc.blocks[place.block]!;
    const next = { block: place.block + 1 };
    if (block.kind === 'table') return this.#placeTable(block, place, bottom);
    // Such a block is passed over without touching the cursor, so spacing is reckoned between its
    // neighbours.
    if (this.#job.takesNoLine(place.block, section)) return { place: next };
    // On the page that follows, `items` is empty and the same block passes. Without that condition
    // it would ask for a new page for ever.
    if (block.style.pageBreakBefore && !place.text && this.items.length > 0) return { place, break: 'page' };
    return this.#placeParagraph(block, place, bottom);
  }

  #placeTable(table: WordTable, { block, table: from = { row: 0 } }: FlowPlace, bottom: number): Filled {
    const { left, width } = this.#columns[this.#column]!;
    const box = this.#job.stories.table(table, width);
    const above = this.#above?.kind === 'paragraph' ? this.#above.style.after : 0;
    const top = this.#y + above;
    const fragment = fitTable(box, from, bottom - top, this.#bottom - this.#top, this.#isColumnEmpty);
    // Where no row fits and some are left, the cursor stays as it is and the same row is tried
    // again in the next column.
    if (fragment.items.length > 0 || !fragment.next) {
      this.items.push(...moved(fragment.items, left, top));
      this.#y = top + fragment.height;
      this.#above = table;
    }
    return { place: fragment.next ? { block, table: fragment.next } : { block: block + 1 } };
  }

  #placeParagraph(paragraph: WordParagraph, place: FlowPlace, bottom: number): Filled {
    const isAtTop = this.#isColumnEmpty;
    // The rest of a paragraph that began in another column has no space above, nor has a paragraph
    // that came to the top merely because the text overflowed.
    const keepsSpace = !place.text && (!isAtTop || this.#isSetBreak);
    const blocks = this.#job.doc.blocks;
    const around = paragraphFrame(this.#above, paragraph, blocks[place.block + 1]);
    const gap = keepsSpace ? spaceAbove(this.#above, paragraph) : 0;
    const top = this.#y + gap + (place.text ? 0 : (around?.above ?? 0));
    const lines = this.#fittingLines(paragraph, place, top, bottom, isAtTop);
    // The unchanged place tells the caller that the paragraph has to begin in the next column.
    if (lines.length === 0) return { place };
    const { left, width } = this.#columns[this.#column]!;
    let y = top;
    for (const [index, line] of lines.entries()) {
      const first = index === 0 && !place.text;
      const frame = around && lineFrame(around, paragraph, first, line.last, gap);
      this.items.push({ kind: 'line', x: left, y, width, line, paragraph, first, ...(frame && { frame }) });
      y += line.height;
    }
    // The frame's lower edge needs room only where the paragraph ends. The space after the
    // paragraph isn't added here; the next block reckons with it through `#above`.
    this.#y = y + (lines.at(-1)!.last ? (around?.below ?? 0) : 0);
    this.#above = paragraph;
    const last = lines.at(-1)!;
    const ended = endsPage(last);
    const next = last.last ? { block: place.block + 1 } : { block: place.block, text: last.next };
    return { place: next, ...(ended && { break: ended }) };
  }

  /** The lines that stand in the rest of the column, by the rules that keep lines and paragraphs together. */
  #fittingLines(
    paragraph: WordParagraph,
    place: FlowPlace,
    top: number,
    bottom: number,
    isAtTop: boolean,
  ): WordLine[] {
    const { style } = paragraph;
    const fitting: WordLine[] = [];
    let y = top;
    let left: WordLine | undefined;
    for (const line of this.#linesFrom(paragraph, place.text)) {
      // What is shown of the line has to fit, while its full height moves the next one down.
      if (y + line.shown > bottom + LINE_FIT_OVERHANG) {
        left = line;
        break;
      }
      fitting.push(line);
      y += line.height;
      if (endsPage(line)) break;
    }
    const begins = !place.text;
    if (left) {
      const isControlled = style.widowControl !== false;
      // Only a paragraph that begins here can be moved as a whole; the rest of one that is already
      // split may be split again.
      if (style.keepLines && begins) fitting.length = 0;
      // If three of four lines fit, one more goes along, so that two stand on each side. If two of
      // three fit, this leaves one, which the next rule sends after the others.
      if (isControlled && left.last && fitting.length > 0) fitting.pop();
      if (isControlled && begins && fitting.length === 1) fitting.pop();
    } else if (begins && !isAtTop) {
      const kept = keepHeightOf(this.#job, place.block, this.#columns[this.#column]!.width);
      // A paragraph that doesn't fit into a full column together with what it is kept with would
      // gain nothing by moving, so the rule is dropped.
      const isTooHigh = y - top + kept > this.#bottom - this.#top;
      if (kept > 0 && !isTooHigh && y + kept > bottom + LINE_FIT_OVERHANG) fitting.length = 0;
    }
    // An empty column takes what stands in it, or the text would look for room for ever.
    if (fitting.length > 0 || !isAtTop) return fitting;
    // At the top of a column the rules for keeping lines together give way, as the next column
    // would offer no more.
    return this.#forcedLines(paragraph, place.text, bottom - top);
  }

  /**
   * Takes at least one line, however high it is, and then as many as the room holds.
   */
  #forcedLines(paragraph: WordParagraph, from: TextPlace | undefined, room: number): WordLine[] {
    const forced: WordLine[] = [];
    let height = 0;
    for (const line of this.#linesFrom(paragraph, from)) {
      height += line.height;
      if (forced.length > 0 && height > room) break;
      forced.push(line);
      if (endsPage(line)) break;
    }
    return forced;
  }

  /**
   * Lines already broken for this width are used again if one of them begins exactly at `from`. A
   * place that comes from a column of another width may lie inside such a line; then the text is
   * broken anew from there, one line at a time, as far as the caller asks.
   */
  *#linesFrom(paragraph: WordParagraph, from: TextPlace = textStart): Generator<WordLine> {
    const { width } = this.#columns[this.#column]!;
    const all = this.#job.lines.at(paragraph, width);
    const known = all.findIndex(line => line.from.atom === from.atom && line.from.taken === from.taken);
    if (known >= 0) {
      yield* known === 0 ? all : all.slice(known);
      return;
    }
    let place = from;
    for (;;) {
      const line = this.#job.lines.next(paragraph, place, width);
      yield line;
      if (line.last) return;
      place = line.next;
    }
  }
}

/**
 * Margins may differ, but a page can't change its paper halfway down.
 */
const samePaper = (one: WordSection, other: WordSection): boolean =>
  one.page.width === other.page.width && one.page.height === other.page.height;
