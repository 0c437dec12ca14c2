// A paragraph's lines as they follow one another down a column: one below the other, or side by side where an object
// stands between them.

import { type Exclusion, freeIntervals, type Interval, nextBottom } from '#docx/layout/floats/exclusions.ts';
import type { ColumnBox } from '#docx/layout/pages/column-boxes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { type TextPlace, textStart } from '#lines/fill-line.ts';
import { type ParagraphLines, samePlace } from './paragraph-lines.ts';
import type { WordLine } from './word-line.ts';

export interface FlowRow {
  /** More than one where text goes on at the other side of an object. */
  readonly lines: readonly WordLine[];
  /** Room above it that an object takes. */
  readonly gap: number;
  readonly height: number;
  /** What must fit into the column; the rest is room between lines, which may reach beyond it. */
  readonly shown: number;
}

export interface RowSource {
  readonly lines: ParagraphLines;
  readonly column: ColumnBox;
  /** What stands in the way on this page. */
  readonly exclusions: readonly Exclusion[];
  /** Lines that begin at these places of the text leave their last word whole. */
  readonly whole?: readonly TextPlace[];
}

/** The rows from a place of the paragraph's text on; the first one's top is `top`. */
export function* flowRows(
  paragraph: WordParagraph,
  from: TextPlace = textStart,
  top: number,
  source: RowSource,
): Generator<FlowRow> {
  if (isBeside(source.exclusions, source.column, top)) yield* wrappedRows(paragraph, from, top, source);
  else for (const line of plainLines(paragraph, from, source)) yield rowOf([line], 0);
}

/** Whether anything stands in a column below a place. */
export const isBeside = (boxes: readonly Exclusion[], { left, width }: ColumnBox, top: number): boolean =>
  boxes.some(box => box.y + box.height > top && box.x < left + width && box.x + box.width > left);

const rowOf = (lines: readonly WordLine[], gap: number): FlowRow => ({
  lines,
  gap,
  height: Math.max(...lines.map(line => line.height)),
  // Only an empty line may hang over the end of its page by the room below it.
  shown: Math.max(...lines.map(({ shown, lineGap, runs }) => (runs.length > 0 ? shown : shown - lineGap))),
});

function plainLines(
  paragraph: WordParagraph,
  from: TextPlace,
  { lines, column, whole = [] }: RowSource,
): Iterable<WordLine> {
  const all = lines.at(paragraph, column.width);
  const known = all.findIndex(line => samePlace(line.from, from));
  return known < 0 || whole.length > 0 ? lines.from(paragraph, from, column.width, whole) : all.slice(known);
}

function* wrappedRows(
  paragraph: WordParagraph,
  from: TextPlace,
  top: number,
  { lines, column, exclusions, whole = [] }: RowSource,
): Generator<FlowRow> {
  const isMirrored = Boolean(paragraph.style.bidi);
  const span = spanOf(paragraph, column);
  let place = from;
  let y = top;
  let isOver = false;
  const hyphens = lines.hyphensInRow();
  while (!isOver) {
    // Only the line itself could tell its height; the one that it would be without objects is near enough.
    const { shown } = lines.next(paragraph, place, column.width);
    const start = y;
    const fill = (free: readonly Interval[]): WordLine[] => {
      const row: WordLine[] = [];
      for (const interval of isMirrored ? free.toReversed() : free) {
        const [start, end] = [interval.start - column.left, interval.end - column.left];
        // The lines of a paragraph that runs from right to left count from there.
        const room = isMirrored ? { start: column.width - end, end: column.width - start } : { start, end };
        const isWhole = hyphens.isFull || whole.some(each => samePlace(each, place));
        const line = lines.next(paragraph, place, column.width, room, isWhole);
        if (interval !== span && isTooWide(line, room)) continue;
        row.push(line);
        place = line.next;
        isOver = line.last;
        if (isOver || line.manualBreak) break;
      }
      return row;
    };
    let row = fill(freeIntervals(exclusions, span, y, y + shown));
    while (row.length === 0) {
      const next = nextBottom(exclusions, span, y, y + shown);
      if (next === undefined || next <= y) row = fill([span]);
      else {
        y = next;
        row = fill(freeIntervals(exclusions, span, y, y + shown));
      }
    }
    hyphens.count(row.at(-1)!);
    const made = rowOf(row, y - start);
    yield made;
    y += made.height;
  }
}

/** Where the lines may stand: the column, and the margin beside it that indents below 0 take in. */
function spanOf({ style }: WordParagraph, { left, width }: ColumnBox): Interval {
  const before = Math.min(0, style.left, style.left + style.firstLine);
  const behind = Math.min(0, style.right);
  const [outer, inner] = style.bidi ? [behind, before] : [before, behind];
  return { start: left + outer, end: left + width - inner };
}

/** A picture in the text goes on below the object beside which it has no room. Long words are broken instead. */
const isTooWide = ({ runs, width }: WordLine, { start, end }: Interval): boolean =>
  width > end - start + 0.5 && runs[0]?.run.of.inlineImage !== undefined;
