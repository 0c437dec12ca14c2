// Fills one page: blocks go into the columns of its sections until something doesn't fit or a break ends it.

import { alignmentFrom, type PageAlignment, pageAlignment } from '#docx/layout/borders/page-alignment.ts';
import { type Exclusion, startBelow, tableTopBelowFloats } from '#docx/layout/floats/exclusions.ts';
import { type FramePlace, framedBlocks, isFramed } from '#docx/layout/floats/framed-blocks.ts';
import { inlineItems } from '#docx/layout/floats/inline-items.ts';
import { footnoteKeysIn, footnoteKeysOf } from '#docx/layout/notes/note-stories.ts';
import type { PageNotes } from '#docx/layout/notes/page-notes.ts';
import type { Separator } from '#docx/layout/notes/separators.ts';
import { anchoredAt, moved, type PlacedItem, type PlacedLine } from '#docx/layout/page.ts';
import { fitTable, type TableRoom } from '#docx/layout/tables/fit-table.ts';
import { type FlowRow, flowRows, isBeside } from '#docx/layout/text/flow-rows.ts';
import { closedFrame, lineFrame, paragraphFrame } from '#docx/layout/text/paragraph-frame.ts';
import { endsHyphenated, endsPage } from '#docx/layout/text/paragraph-lines.ts';
import { spaceAbove } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordLine } from '#docx/layout/text/word-line.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';
import type { TextPlace } from '#lines/fill-line.ts';
import { type ColumnBox, columnBoxes } from './column-boxes.ts';
import { type FitQuestion, fittingRows, forcedRows, LINE_FIT_OVERHANG, lastLine } from './fit-paragraph.ts';
import type { FlowPlace } from './flow-place.ts';
import { keptBehindTable, keptBelow } from './keep-rules.ts';
import type { LayoutJob } from './layout-job.ts';
import type { PageBox } from './page-box.ts';
import type { ColumnRegion } from './page-decorations.ts';
import { PageObjects } from './page-objects.ts';
import type { BlockStart } from './vertical-alignment.ts';
import { isVertical } from './vertical-text.ts';

/** Why a page or column is over, where it isn't simply full. */
type Break = 'page' | 'column';

interface Filled {
  readonly place: FlowPlace;
  readonly break?: Break;
}

export interface PageEnd {
  /** Where the next page goes on; behind the last block when the document is over. */
  readonly place: FlowPlace;
  readonly isSetBreak: boolean;
}

export interface PageBegin {
  readonly box: PageBox;
  readonly notes: PageNotes;
  readonly isSetBreak: boolean;
  readonly evenPage: boolean;
  /** Objects whose anchor stands below text that flows around them: an earlier try at this page has found them. */
  readonly seeds: ReadonlyMap<object, Exclusion>;
  /** Objects that go to the next page with the text that holds them. */
  readonly late: ReadonlySet<object>;
  /** Parts the page's text from its top edge, where endnotes go on. */
  readonly heading?: Separator;
}

/** Objects that leave less than this of a column stand over its text. */
const LEAST_ROOM = 24;

export class PageFlow {
  readonly items: PlacedItem[] = [];
  readonly objects: PageObjects;
  readonly starts: BlockStart[] = [];
  /** The stretches of the page that sections fill with their columns. */
  readonly regions: ColumnRegion[] = [];
  readonly #job: LayoutJob;
  readonly #begin: PageBegin;
  #columns: readonly ColumnBox[] = [];
  #alignment: PageAlignment | undefined;
  #column = 0;
  /** Where the columns begin, and where this one does. */
  #top: number;
  #columnTop: number;
  /** The end of the page's text area, without its notes. */
  readonly #bottom: number;
  #y: number;
  /** The lowest place that a column of this section has reached. */
  #deepest: number;
  /** The same without what may hang over a column's end: the blank foot of a line, and a border below it. */
  #filled = 0;
  /** The block above in this column; nothing at its top. */
  #above: WordBlock | undefined;
  /** Everything in this column is kept with what follows: going on in the next one would keep nothing together. */
  #isOneChain = true;
  #isSetBreak: boolean;

  constructor(job: LayoutJob, begin: PageBegin) {
    const { heading, box } = begin;
    const { bottom, page } = box;
    const top = box.top + (heading?.height ?? 0);
    if (heading) this.items.push(...moved(heading.items, page.left, box.top));
    this.#job = job;
    this.#begin = begin;
    this.#top = this.#columnTop = this.#y = this.#deepest = top;
    this.#bottom = Math.max(bottom, top + 1);
    this.#isSetBreak = begin.isSetBreak;
    this.objects = new PageObjects(box, begin.seeds, { objects: job.objects, stack: job.stories.stack });
  }

  /** Where the text of the page ends. */
  get end(): number {
    return this.#deepest;
  }

  /** Places text from `place` on, section after section, until the page is over. */
  fill(place: FlowPlace, sectionIndex: number): PageEnd {
    const { sections } = this.#job;
    let from = place;
    let column = 0;
    for (let at = sectionIndex; ; at++) {
      const section = sections[at]!;
      const end = column > 0 ? this.#fillBeside(section, from, column) : this.#fillSection(section, from);
      const region = { section, columns: this.#columns, top: this.#top, bottom: this.#deepest };
      this.regions.push({ ...region, used: this.#column + 1 });
      if (end.place.block < section.endBlock) return { place: end.place, isSetBreak: end.break === 'page' };
      const next = sections[at + 1];
      const hasRoom = next && end.break !== 'page' && samePaper(section, next);
      column = hasRoom && next.breakType === 'nextColumn' ? this.#column + 1 : 0;
      const goesOn = hasRoom && (next.breakType === 'continuous' || column > 0);
      if (!goesOn || column > 0) this.#closeBox();
      if (!goesOn || column >= this.#columns.length) return { place: end.place, isSetBreak: true };
      from = end.place;
    }
  }

  #enter(section: WordSection): void {
    const { page } = this.#begin.box;
    this.#columns = columnBoxes(page, section);
    this.#alignment = pageAlignment(this.#job.doc, section, page);
    this.#job.lines.grid = section.grid;
  }

  /** The section begins in the next column of the one before it, and has what is left of the page. */
  #fillBeside(section: WordSection, place: FlowPlace, column: number): Filled {
    const deepest = this.#deepest;
    this.#enter(section);
    const first = Math.min(column, this.#columns.length - 1);
    const end = this.#fillColumns(section, place, this.#top, this.#bottom, first);
    this.#y = this.#deepest = Math.max(deepest, this.#deepest);
    return end;
  }

  /** The section's part of the page. Columns before a section that goes on below them end at the same height. */
  #fillSection(section: WordSection, place: FlowPlace): Filled {
    this.#enter(section);
    const top = this.#y + (this.#above?.kind === 'paragraph' ? this.#above.style.after : 0);
    const restore = this.#save();
    const fillTo = (bottom: number) => {
      restore();
      return this.#fillColumns(section, place, top, bottom);
    };
    const end = fillTo(this.#bottom);
    const isOver = end.place.block >= section.endBlock && !end.break;
    const next = this.#job.sections[this.#job.sections.indexOf(section) + 1];
    if (!isOver || this.#columns.length === 1 || next?.breakType !== 'continuous') return end;
    let low = top;
    let high = this.#bottom;
    for (let halving = 0; halving < 12; halving++) {
      const middle = (low + high) / 2;
      const tried = fillTo(middle);
      if (tried.place.block >= section.endBlock && this.#filled <= middle + LINE_FIT_OVERHANG) high = middle;
      else low = middle;
    }
    const balanced = fillTo(high);
    this.#y = Math.max(top, this.#deepest);
    return balanced;
  }

  /** What stands on the page so far; the answer brings it back. */
  #save(): () => void {
    const items = this.items.length;
    const starts = this.starts.length;
    const isSetBreak = this.#isSetBreak;
    const restoreObjects = this.objects.save();
    const restoreNotes = this.#begin.notes.save();
    return () => {
      this.items.length = items;
      this.starts.length = starts;
      this.#isSetBreak = isSetBreak;
      restoreObjects();
      restoreNotes();
    };
  }

  #fillColumns(section: WordSection, from: FlowPlace, top: number, bottom: number, first = 0): Filled {
    this.#top = this.#deepest = this.#filled = top;
    this.#beginColumn(first);
    let place = from;
    while (place.block < section.endBlock) {
      this.starts.push({ item: this.items.length, column: this.#column });
      const filled = this.#placeBlock(place, section, bottom);
      this.#deepest = Math.max(this.#deepest, this.#y);
      const isWhole = filled.place.block > place.block && !filled.break;
      place = filled.place;
      if (isWhole) continue;
      this.#closeBox();
      const next = this.#column + 1;
      if (filled.break === 'page' || next >= this.#columns.length) return filled;
      this.#beginColumn(next);
      this.#isSetBreak = filled.break === 'column';
    }
    return { place };
  }

  /** Borders around paragraphs end with the column, and begin anew in the next one. */
  #closeBox(): void {
    const last = this.items.findLastIndex(item => item.kind === 'line');
    const line = this.items[last];
    if (line?.kind !== 'line' || !line.frame || line.paragraph !== this.#above) return;
    this.items[last] = { ...line, frame: closedFrame(line.frame, line.paragraph) };
  }

  /** Text begins below what takes the column's whole width at its top. */
  #beginColumn(index: number): void {
    this.#column = index;
    this.#above = undefined;
    this.#isOneChain = true;
    this.#begin.notes.enter(this.#columns, index);
    const start = startBelow(this.objects.exclusions, this.#columns[index]!, this.#top);
    this.#y = this.#columnTop = start < this.#bottom - LEAST_ROOM ? start : this.#top;
  }

  /** How far text may reach in a column that is to end at `bottom`, above notes of some height at the page's foot. */
  #endOver(notes: number, bottom: number): number {
    return notes > 0 ? Math.min(bottom, this.#bottom - notes) : bottom + LINE_FIT_OVERHANG;
  }

  /** An empty column takes something whatever the rules say, unless the rest of a note fills it. */
  get #mustTake(): boolean {
    return this.#isColumnEmpty && !this.#begin.notes.isContinued;
  }

  get #isColumnEmpty(): boolean {
    return this.#y === this.#columnTop && this.#above === undefined;
  }

  #placeBlock(place: FlowPlace, section: WordSection, bottom: number): Filled {
    const block = this.#job.blockAt(place.block)!;
    if (!place.text && !place.table && this.items.length > 0 && this.#isLate(block)) return { place };
    if (block.kind === 'paragraph') {
      if (this.#job.takesNoLine(place.block, section)) {
        if (this.#job.endsBelowTable(place.block, section)) this.#placeWithoutRoom(block, place, bottom);
        return { place: { block: place.block + 1 } };
      }
      const begins = !place.text;
      if (block.style.pageBreakBefore && begins && this.items.length > 0) return { place, break: 'page' };
    }
    if (isFramed(block) && !place.table) {
      const placed = this.#placeFramed(place.block, bottom);
      if (placed) return placed;
    }
    return block.kind === 'table'
      ? this.#placeTable(block, place, bottom)
      : this.#placeParagraph(block, place, bottom);
  }

  /** The paragraph can be written in, where the page has a line left for it, and the page ends as if it weren't there. */
  #placeWithoutRoom(paragraph: WordParagraph, place: FlowPlace, bottom: number): void {
    const y = this.#y;
    this.#placeParagraph(paragraph, place, bottom);
    this.#y = y;
  }

  #isLate(block: WordBlock): boolean {
    const { late } = this.#begin;
    if (late.size === 0) return false;
    const anchored = block.kind === 'paragraph' ? this.#job.objects.anchoredIn(block.source) : [];
    return late.has(block) || anchored.some(each => late.has(each));
  }

  /** Blocks beside the text. Nothing for a table that is too high for the page: it goes on like any other. */
  #placeFramed(block: number, bottom: number): Filled | undefined {
    const { page } = this.#begin.box;
    const after = this.#above?.kind === 'paragraph' ? this.#above.style.after : 0;
    const place: FramePlace = {
      page,
      column: this.#columns[this.#column]!,
      y: this.#y + after,
      evenPage: this.#begin.evenPage,
    };
    const framed = framedBlocks(this.#job.blocks, block, place, this.#job.stories);
    this.#job.blockAt(block + framed.count);
    const isTable = this.#job.blocks[block]!.kind === 'table';
    // Tables beside the text may reach into the page's margin.
    const end = isTable ? page.height : this.#endOver(this.#begin.notes.height, bottom);
    if (framed.moves && framed.bottom > end) {
      if (!this.#isColumnEmpty && framed.bottom - framed.top <= this.#bottom - this.#top)
        return { place: { block } };
      if (isTable) return undefined;
    }
    this.items.push(...framed.items);
    if (framed.exclusion) this.objects.exclude(framed.exclusion, this.items);
    if (this.#job.footnotes.size > 0)
      this.#begin.notes.add(footnoteKeysIn(framed.items), this.#bottom - this.#y);
    return { place: { block: block + framed.count } };
  }

  #placeTable(table: WordTable, { block, table: place = { row: 0 } }: FlowPlace, bottom: number): Filled {
    const { left, width } = this.#columns[this.#column]!;
    const box = this.#job.stories.table(table, width);
    const above = this.#above?.kind === 'paragraph' ? this.#above.style.after : 0;
    const firstRow = box.rows[place.row]?.height ?? 0;
    const edge = left + box.x;
    const start = this.#y + above;
    const restore = this.#save();
    const fit = (from: number) =>
      fitTable(box, place, {
        column: this.#bottom - this.#top,
        isForced: this.#mustTake,
        ...this.#tableRoom(from, bottom),
        behind: () => keptBehindTable(this.#job, block, width),
      });
    let top = tableTopBelowFloats(start, firstRow, edge, edge + box.width, this.objects.exclusions);
    let fragment = fit(top);
    // Objects may leave no room for a row on any page: it stands over them then.
    if (this.#mustTake && top > start && top + fragment.height > this.#bottom) {
      restore();
      top = start;
      fragment = fit(top);
    }
    this.#job.lookAtTable(block, fragment.reach);
    if (fragment.items.length > 0 || !fragment.next) {
      this.items.push(...this.#aligned(moved(fragment.items, left, top)));
      this.#y = top + fragment.height;
      this.#filled = Math.max(this.#filled, this.#y);
      // Those of merged cells are left: their text doesn't stand with any one row.
      if (this.#job.footnotes.size > 0)
        this.#begin.notes.add(footnoteKeysIn(fragment.items), this.#bottom - this.#y);
      this.#above = table;
      this.#isOneChain = false;
    }
    return { place: fragment.next ? { block, table: fragment.next } : { block: block + 1 } };
  }

  /** The table's outer edges may meet the page's border. */
  #aligned(items: readonly PlacedItem[]): readonly PlacedItem[] {
    const alignment = this.#alignment;
    if (!alignment) return items;
    return items.map(item =>
      item.kind === 'row' ? { ...item, aligned: alignmentFrom(alignment, item.x) } : item,
    );
  }

  /** The height that a table has below its top beside the notes of its text. */
  #tableRoom(top: number, bottom: number): Pick<TableRoom, 'heightWith' | 'take'> {
    const { notes } = this.#begin;
    if (this.#job.footnotes.size === 0) return { heightWith: () => bottom - top, take: () => undefined };
    return {
      heightWith: items => Math.min(bottom, this.#bottom - notes.heightWith(footnoteKeysIn(items()))) - top,
      take: (items, height) => notes.add(footnoteKeysIn(items()), this.#bottom - top - height),
    };
  }

  #placeParagraph(paragraph: WordParagraph, place: FlowPlace, bottom: number): Filled {
    const begins = !place.text;
    const isAtTop = this.#isColumnEmpty;
    const around = paragraphFrame(this.#above, paragraph, this.#job.blockAt(place.block + 1));
    const hasGap = begins && (!isAtTop || this.#isSetBreak);
    const gap = hasGap ? spaceAbove(this.#above, paragraph, this.#job.stories, place.block === 0) : 0;
    const top = this.#y + gap + (begins ? (around?.above ?? 0) : 0);
    const anchor = top - Math.min(gap, paragraph.style.before);
    const restore = this.#save();
    // Objects stand upright where the text runs down the page; it isn't led around them.
    const isUpright = !isVertical(this.#job.sections[this.#job.sectionIndexOf(place.block)]!);
    if (begins && paragraph.hasAnchoredDrawing && isUpright) this.#placeObjects(paragraph, anchor);
    const rows = this.#fittingRows(paragraph, place, top, bottom);
    if (rows.length === 0) {
      restore();
      return { place };
    }
    const { left, width } = this.#columns[this.#column]!;
    let y = top;
    for (const [index, row] of rows.entries()) {
      y += row.gap;
      for (const own of row.lines) {
        const line = this.#endsOverleaf(place.block, own) ? { ...own, last: false } : own;
        const first = begins && index === 0 && own === row.lines[0];
        const opens = index === 0 && own === row.lines[0] && (begins || isAtTop);
        const box = around && lineFrame(around, paragraph, opens, line.last, gap);
        const aligned = box && this.#alignment && { aligned: alignmentFrom(this.#alignment, left) };
        let placed: PlacedLine = { kind: 'line', x: left, y, width, line, paragraph, first };
        if (first) placed = anchoredAt(placed, anchor);
        this.#placeLine(box ? { ...placed, frame: { ...box, ...aligned } } : placed);
      }
      y += row.height;
    }
    const { height, shown } = rows.at(-1)!;
    this.#filled = Math.max(this.#filled, y - height + shown);
    const last = lastLine(rows.at(-1)!);
    this.#y = y + (last.last ? (around?.below ?? 0) : 0);
    this.#above = paragraph;
    this.#isOneChain &&= Boolean(paragraph.style.keepNext);
    const ended = endsPage(last);
    const next = last.last ? this.#behind(place.block, last, ended) : { block: place.block, text: last.next };
    return { place: next, ...(ended && { break: ended }) };
  }

  /** Behind a page break at the very end of the document, the paragraph's own end takes a line. */
  #endsOverleaf(block: number, line: WordLine): boolean {
    return line.last && endsPage(line) === 'page' && block + 1 === this.#job.blocks.length;
  }

  /** Where the text goes on behind a paragraph. The empty paragraph of a section's end takes no page behind a break. */
  #behind(block: number, last: WordLine, ended: Break | undefined): FlowPlace {
    const next = block + 1;
    if (ended !== 'page') return { block: next };
    if (this.#endsOverleaf(block, last)) return { block, text: last.next };
    const section = this.#job.sections[this.#job.sectionIndexOf(block)]!;
    return { block: next < section.endBlock && this.#job.takesNoLine(next, section) ? next + 1 : next };
  }

  #placeLine(placed: PlacedLine): void {
    const { line, y, paragraph } = placed;
    this.items.push(placed);
    if (paragraph.hasInlineDrawing) {
      const { objects, stories } = this.#job;
      this.items.push(...inlineItems(placed, { objects, stack: stories.stack }));
    }
    const keys = footnoteKeysOf(line);
    if (keys.length > 0) this.#begin.notes.add(keys, this.#bottom - y - line.shown);
  }

  #placeObjects(paragraph: WordParagraph, y: number): void {
    const { box, evenPage } = this.#begin;
    const { left: x, width } = this.#columns[this.#column]!;
    const anchor = { x, y, width, page: box.page, columns: this.#columns.length, evenPage };
    this.objects.place(this.#job.objects.anchoredIn(paragraph.source), anchor, this.items);
  }

  #fittingRows(paragraph: WordParagraph, place: FlowPlace, top: number, bottom: number): FlowRow[] {
    const column = this.#columns[this.#column]!;
    const pageRoom = this.#bottom - this.#top;
    const kept = this.#isOneChain ? 0 : this.#keptHeight(place.block, column.width);
    const { doc, lines } = this.#job;
    const { allowHyphenationAtTrackBottom = false, useWord2013TrackBottomHyphenation = true } = doc;
    const whole: TextPlace[] = [];
    const source = { lines, column, exclusions: this.objects.exclusions, whole };
    const question = (): FitQuestion => ({
      rows: flowRows(paragraph, place.text, top, source),
      style: paragraph.style,
      top,
      bottom: this.#textEnd(bottom),
      begins: !place.text,
      kept: kept < pageRoom ? kept : 0,
      endsHyphenated: allowHyphenationAtTrackBottom || !useWord2013TrackBottomHyphenation,
    });
    const restoreNotes = this.#begin.notes.save();
    const fit = (rule: typeof fittingRows) => {
      const found = rule(question());
      restoreNotes();
      return found;
    };
    let fitting = fit(fittingRows);
    if (!allowHyphenationAtTrackBottom && !useWord2013TrackBottomHyphenation) {
      const ending = fitting.length > 0 ? lastLine(fitting.at(-1)!) : undefined;
      const objects = this.objects.exclusions.filter(each => !isDropCap(each.of));
      if (ending && endsHyphenated(ending) && !isBeside(objects, column, top)) {
        whole.push(ending.from);
        fitting = fit(fittingRows);
      }
    }
    if (fitting.length > 0 || !this.#mustTake) return fitting;
    const forced = fit(forcedRows);
    // Objects may leave no room for a line on any page: it stands over them then.
    const isOff = top + forced[0]!.gap + forced[0]!.shown > this.#bottom + LINE_FIT_OVERHANG;
    if (isOff) source.exclusions = [];
    return isOff ? fit(forcedRows) : forced;
  }

  /** The height that what is kept with a block takes below it, with the notes that come along. */
  #keptHeight(block: number, width: number): number {
    const { height, notes: keys } = keptBelow(this.#job, block, width);
    const { notes } = this.#begin;
    return keys.length > 0 ? height + notes.heightWith(keys) - notes.height : height;
  }

  /** Asks how far rows that are added one by one may reach above their notes, each of which takes what it can get. */
  #textEnd(bottom: number): FitQuestion['bottom'] {
    const { notes } = this.#begin;
    let last: { readonly keys: readonly string[]; readonly end: number } | undefined;
    return (row, top = 0) => {
      if (last) notes.add(last.keys, this.#bottom - last.end);
      const keys = row?.lines.flatMap(footnoteKeysOf) ?? [];
      last = row && keys.length > 0 ? { keys, end: top + row.shown } : undefined;
      return this.#endOver(notes.heightWith(keys), bottom);
    };
  }
}

const isDropCap = (object: object): boolean =>
  'style' in object && (object as WordParagraph).style.dropCap !== undefined;

const samePaper = (one: WordSection, other: WordSection): boolean =>
  one.page.width === other.page.width && one.page.height === other.page.height;
