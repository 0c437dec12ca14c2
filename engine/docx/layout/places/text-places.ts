// Where text stands on the pages: carets and selections.
//
//   caretBox(pages, position)                         → where its caret is drawn, and on which page
//   selectionBoxes(pages, 3, paragraph, from, to)     → what a selection of one paragraph covers there
//
// A position names its paragraph by part and address, and counts offsets as `WordTextRun.source.offset` does.
import { remembered } from '#core/lists/remembered.ts';
import type { PlacedLine } from '#docx/layout/page.ts';
import type { WordMeasurer } from '#docx/layout/text/word-measurer.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { mapBox, mapPoint } from '#painting/scene/affine.ts';
import type { Box } from '#types/scene.ts';
import { shownOffset, storedParagraphs } from './joined-text.ts';
import { lineOffsets, offsetX, pieceOffsets } from './line-offsets.ts';
import { type PageLine, pageLines } from './page-lines.ts';

export interface TextPosition {
  readonly paragraph: Pick<SourceRef, 'part' | 'address'>;
  readonly offset: number;
  /**
   * The caret stands behind the letter before the place instead of in front of the next one: where a line broke, at
   * its end, and where the text changes its direction, at that letter.
   */
  readonly atLineEnd?: boolean;
}

export interface CaretBox extends Box {
  /** Its line is below the text box that holds it, where nothing of it shows. */
  readonly isCut?: true;
  /** The page's index. */
  readonly page: number;
}

/** A line on its page, with the pages' index of it. */
export interface FoundLine {
  readonly page: number;
  /** Its index in `pageLines` of that page. */
  readonly index: number;
  readonly line: PageLine;
}

/** The line that shows a position; nothing while its page isn't laid out, or where the text is hidden. */
export function lineOf(
  pages: WordPages,
  { paragraph, offset, atLineEnd }: TextPosition,
  near = 0,
): FoundLine | undefined {
  let found: FoundLine | undefined;
  for (const page of pagesFrom(near, pages.count)) {
    const places = paragraphPlaces(pages, page, paragraph);
    for (const index of places ?? []) {
      const line = pageLines(pages.page(page))[index]!;
      const { from, to } = lineOffsets(line.placed);
      const at = offsetOn(line, { paragraph, offset });
      if (at < from || (found && at === from && atLineEnd)) continue;
      if (!found || from >= lineOffsets(found.line.placed).from) found = { page, index, line };
      if (at < to) break;
    }
    if (!found) continue;
    const { placed } = found.line;
    // A header may show the same lines on the next page.
    const left = lineOffsets(placed).to - offsetOn(found.line, { paragraph, offset });
    if (!places || left > 0 || (left === 0 && atLineEnd) || placed.line.last) break;
  }
  // The line that ends there may stand on a page before the near ones.
  const isNext =
    found !== undefined &&
    offset > 0 &&
    lineOffsets(found.line.placed).from === offsetOn(found.line, { paragraph, offset });
  return atLineEnd && isNext ? lineOf(pages, { paragraph, offset: offset - 1 }, found?.page) : found;
}

/** A place of the text as its line counts it. */
const offsetOn = ({ placed }: PageLine, { paragraph, offset }: TextPosition): number =>
  shownOffset(placed.paragraph, paragraph.address, offset);

/** Pages near the one that the caller looks at come first. */
function* pagesFrom(near: number, count: number): Generator<number> {
  const start = Math.min(Math.max(0, near - 1), Math.max(0, count - 1));
  for (let page = start; page < count; page++) yield page;
  for (let page = 0; page < start; page++) yield page;
}

/** The places of lines by the addresses of their paragraphs, which other parts may use too. */
const placesOn = remembered(placesByAddress);

/** The lines of a paragraph among those of a page; nothing where it has none. */
function paragraphPlaces(
  pages: WordPages,
  page: number,
  { part, address }: TextPosition['paragraph'],
): readonly number[] | undefined {
  const lines = pageLines(pages.page(page));
  const own = placesOn(lines)
    .get(address)
    ?.filter(index => lines[index]!.placed.paragraph.source.part === part);
  return own?.length ? own : undefined;
}

function placesByAddress(lines: readonly PageLine[]): ReadonlyMap<string, readonly number[]> {
  const found = new Map<string, number[]>();
  for (const [index, { placed }] of lines.entries()) {
    for (const { address } of storedParagraphs(placed.paragraph)) {
      const list = found.get(address);
      if (list) list.push(index);
      else found.set(address, [index]);
    }
  }
  return found;
}

/** Whether the letter before a place stands on its line: there the caret of who typed it stays, whatever follows. */
export function isBehindLetter(pages: WordPages, position: TextPosition, near = 0): boolean {
  const found = lineOf(pages, position, near);
  return found !== undefined && offsetOn(found.line, position) > lineOffsets(found.line.placed).from;
}

/** Where the caret of a position is drawn. `near` is a page at which to look first. */
export function caretBox(pages: WordPages, position: TextPosition, near = 0): CaretBox | undefined {
  const found = lineOf(pages, position, near);
  if (!found) return undefined;
  const { line, page } = found;
  const { placed, x, y, plane } = line;
  const box = {
    x: x + offsetX(placed, offsetOn(line, position), pages.measure, position.atLineEnd),
    y,
    width: 0,
    height: Math.min(placed.line.height, placed.line.shown),
  };
  const { story, within } = line;
  const isCut = story?.kind === 'textBox' && within !== undefined && y >= within.y + within.height;
  return { page, ...(plane ? mapBox(plane, box) : box), ...(isCut && { isCut }) };
}

/** A part of a line, from the left edge of its column. */
export interface LineStretch {
  readonly x: number;
  readonly width: number;
}

/** From where to where a stretch of its paragraph reaches on a line; nothing when all of it is on others. */
export function stretchOn(
  placed: PlacedLine,
  from: number,
  to: number,
  measure: WordMeasurer,
): LineStretch | undefined {
  const stretches = stretchesOn(placed, from, to, measure);
  return stretches.length > 0 ? around(stretches) : undefined;
}

function around(stretches: readonly LineStretch[]): LineStretch {
  const x = Math.min(...stretches.map(each => each.x));
  return { x, width: Math.max(...stretches.map(each => each.x + each.width)) - x };
}

/** What a stretch of its paragraph covers on a line: words of both directions may lie apart there. */
function stretchesOn(
  placed: PlacedLine,
  from: number,
  to: number,
  measure: WordMeasurer,
): readonly LineStretch[] {
  const own = lineOffsets(placed);
  if (to < own.from || from > own.to || (from === own.to && !placed.line.last)) return [];
  // The mark at a paragraph's end is seen as a small box behind the text.
  const mark = to > own.to && placed.line.last ? 4 : 0;
  const [first, last] = [Math.max(from, own.from), Math.min(to, own.to)];
  const parts = partsByDirection(placed.line.runs);
  return parts.flatMap((runs, index) => {
    const isOnly = parts.length === 1;
    const behind = index === parts.length - 1 ? mark : 0;
    const start = isOnly ? first : Math.max(first, pieceOffsets(runs[0]!)!.from);
    const end = isOnly ? last : Math.min(last, pieceOffsets(runs.at(-1)!)!.to);
    if (start > end || (start === end && !isOnly && behind === 0)) return [];
    const part = isOnly ? placed : { ...placed, line: { ...placed.line, runs } };
    const ends = [offsetX(part, start, measure), offsetX(part, end, measure, end > start)];
    const x = Math.min(...ends);
    return [{ x, width: Math.max(...ends) - x + behind }];
  });
}

/** The text of a line, cut where it changes its direction; at least one part. */
function partsByDirection(runs: PlacedLine['line']['runs']): readonly PlacedLine['line']['runs'][] {
  const parts: PlacedLine['line']['runs'][number][][] = [];
  for (const piece of runs) {
    if (!pieceOffsets(piece)) continue;
    const part = parts.at(-1);
    if (part && part[0]!.rtl === piece.rtl) part.push(piece);
    else parts.push([piece]);
  }
  return parts.length > 0 ? parts : [runs];
}

/** Stretches that touch each other as one. */
function joined(stretches: readonly LineStretch[]): readonly LineStretch[] {
  const found: LineStretch[] = [];
  for (const stretch of stretches.toSorted((one, other) => one.x - other.x)) {
    const before = found.at(-1);
    if (before && stretch.x <= before.x + before.width + 0.01)
      found[found.length - 1] = around([before, stretch]);
    else found.push(stretch);
  }
  return found;
}

/** What a part of a line covers on the page. */
function boxOf({ placed, x, y, plane }: PageLine, stretch: LineStretch): Box {
  const box = { x: x + stretch.x, y, width: stretch.width, height: placed.line.height };
  return plane ? mapBox(plane, box) : box;
}

/** What selected equations leave on a line behind the one on which they begin. */
const equationParts = ({ line }: PlacedLine, from: number, to: number): readonly LineStretch[] =>
  line.runs.filter(({ run: { equation, offset } }) => {
    return equation && offset === undefined && equation.offset >= from && equation.offset < to;
  });

/** A line from a point of the page on, in radians from the horizontal. */
export interface Underline {
  readonly x: number;
  readonly y: number;
  readonly length: number;
  readonly angle: number;
}

/** Right below the letters of a part of a line, however high the line is. */
export function footOf(
  { placed: { line }, x, y, plane }: PageLine,
  stretch: LineStretch,
  measure: WordMeasurer,
): Underline {
  const run = line.runs.find(piece => piece.x + piece.width > stretch.x + 0.01)?.run;
  const depth = run ? measure.fontMetrics(run.font).descent + (run.baselineShift ?? 0) : 0;
  const [left, foot] = [x + stretch.x, y + line.baseline + depth];
  if (!plane) return { x: left, y: foot, length: stretch.width, angle: 0 };
  const [x1, y1] = mapPoint(plane, left, foot);
  const [x2, y2] = mapPoint(plane, left + stretch.width, foot);
  return { x: x1, y: y1, length: stretch.width, angle: Math.atan2(y2 - y1, x2 - x1) };
}

/** What shows at a place without being text of its paragraph, such as the chosen entry of a form's list. */
export function boxesAt(pages: WordPages, page: number, { paragraph, offset }: TextPosition): readonly Box[] {
  const lines = pageLines(pages.page(page));
  return (paragraphPlaces(pages, page, paragraph) ?? []).flatMap(index =>
    lines[index]!.placed.line.runs.filter(piece => {
      const range = pieceOffsets(piece);
      const at = offsetOn(lines[index]!, { paragraph, offset });
      return range?.from === at && range.to === at && piece.width > 0;
    }).map(({ x, width }) => boxOf(lines[index]!, { x, width })),
  );
}

/** What a stretch of one paragraph covers on a page, a box for each line; `to` may lie behind the paragraph's end. */
export function selectionBoxes(
  pages: WordPages,
  page: number,
  paragraph: TextPosition['paragraph'],
  from: number,
  to: number,
): Box[] {
  const lines = pageLines(pages.page(page));
  const boxes: Box[] = [];
  for (const index of paragraphPlaces(pages, page, paragraph) ?? []) {
    const line = lines[index]!;
    const [start, end] = [from, to].map(offset => offsetOn(line, { paragraph, offset })) as [number, number];
    const stretches = [
      ...stretchesOn(line.placed, start, end, pages.measure),
      ...equationParts(line.placed, start, end),
    ];
    for (const stretch of joined(stretches)) if (stretch.width > 0) boxes.push(boxOf(line, stretch));
  }
  return boxes;
}
