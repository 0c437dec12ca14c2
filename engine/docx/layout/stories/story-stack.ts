// A story in a column without end: headers, footers, notes, cells and text boxes are laid out whole, then placed, or
// cut where a page ends.
import { movesWithText, objectPlace } from '#docx/layout/floats/anchor-origin.ts';
import { type Exclusion, exclusionOf } from '#docx/layout/floats/exclusions.ts';
import { inlineItems } from '#docx/layout/floats/inline-items.ts';
import type { ObjectIndex, ObjectTools } from '#docx/layout/floats/object-index.ts';
import { shownHeight } from '#docx/layout/floats/object-items.ts';
import { anchoredAt, moved, type PlacedItem, type PlacedLine } from '#docx/layout/page.ts';
import { placedRows } from '#docx/layout/tables/placed-rows.ts';
import { tableBands } from '#docx/layout/tables/table-bands.ts';
import type { TableBox } from '#docx/layout/tables/table-box.ts';
import { flowRows } from '#docx/layout/text/flow-rows.ts';
import { lineFrame, paragraphFrame } from '#docx/layout/text/paragraph-frame.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import { spaceAbove, spaceBelow } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { FloatingObject } from '#docx/model/floating-objects.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { TextPlace } from '#lines/fill-line.ts';
import type { Stack, StackPiece, StoryStack } from './story-pieces.ts';

/** What a story is laid out with. */
export interface StoryTools {
  readonly lines: ParagraphLines;
  readonly objects: ObjectIndex | undefined;
  readonly stack: Stack;
  readonly addsSpaces: boolean;
  table(table: WordBlock & { kind: 'table' }, width: number): TableBox;
}

/** A block as it stands in its story. */
export interface StoodBlock {
  readonly pieces: readonly StackPiece[];
  readonly items: readonly PlacedItem[];
  /** Its objects that text keeps clear of. */
  readonly exclusions: readonly Exclusion[];
  /** Where the next block begins. */
  readonly bottom: number;
}

export interface BlockPlace {
  readonly y: number;
  readonly width: number;
  /** Objects that text keeps clear of, to which the block adds its own. */
  readonly exclusions: Exclusion[];
  /** Where the text of a paragraph goes on that another column has begun. */
  readonly from?: TextPlace | undefined;
}

/** `from` is where the text of the first paragraph goes on that another column has begun. */
export function stackStory(
  blocks: readonly WordBlock[],
  width: number,
  tools: StoryTools,
  from?: TextPlace,
): StoryStack {
  const pieces: StackPiece[] = [];
  const items: PlacedItem[] = [];
  const exclusions: Exclusion[] = [];
  let y = 0;
  for (const index of blocks.keys()) {
    const stood = standBlock(
      blocks,
      index,
      { y, width, exclusions, from: index === 0 ? from : undefined },
      tools,
    );
    for (const piece of stood.pieces) pieces.push(piece);
    for (const item of stood.items) items.push(item);
    y = stood.bottom;
  }
  return { pieces, items, ...storyEnd(blocks, y, exclusions) };
}

/** How high a story is whose last block ends at `bottom`, and how far its objects reach. */
export function storyEnd(
  blocks: readonly WordBlock[],
  bottom: number,
  exclusions: readonly Exclusion[],
): Pick<StoryStack, 'height' | 'reach'> {
  const last = blocks.at(-1);
  return {
    height: bottom + (last?.kind === 'paragraph' ? spaceBelow(last) : 0),
    reach: Math.max(0, ...exclusions.map(box => box.y + box.height)),
  };
}

/** What a block holds depends on its place, and on the blocks beside it. */
export function standBlock(
  blocks: readonly WordBlock[],
  index: number,
  place: BlockPlace,
  tools: StoryTools,
): StoodBlock {
  const block = blocks[index]!;
  const previous = blocks[index - 1];
  if (block.kind === 'paragraph') {
    const pieces: StackPiece[] = [];
    const around = { previous, next: blocks[index + 1], block: index };
    const before = place.exclusions.length;
    const bottom = stackParagraph(block, { ...place, ...around }, tools, pieces);
    const exclusions = place.exclusions.length > before ? place.exclusions.slice(before) : none;
    const items = pieces.length === 1 ? pieces[0]!.items : pieces.flatMap(piece => piece.items);
    return { pieces, items, exclusions, bottom };
  }
  const box = tools.table(block, place.width);
  const y = place.y + (previous?.kind === 'paragraph' ? previous.style.after : 0);
  const pieces = tableBands(box).map(({ items, top, bottom, cutsBefore }) => {
    return { items: moved(items, box.x, y), top: y + top, bottom: y + bottom, cutsBefore, block: index };
  });
  const items = moved(placedRows(box), box.x, y);
  return { pieces, items, exclusions: none, bottom: y + box.height };
}

const none: readonly never[] = [];

interface ParagraphPlace extends BlockPlace {
  readonly previous: WordBlock | undefined;
  readonly next: WordBlock | undefined;
  /** Its index in the story. */
  readonly block: number;
}

function stackParagraph(
  paragraph: WordParagraph,
  { y: above, width, exclusions, block, from, previous, next }: ParagraphPlace,
  tools: StoryTools,
  pieces: StackPiece[],
): number {
  const { lines, objects, stack } = tools;
  const gap = from ? 0 : spaceAbove(previous, paragraph, tools, block === 0);
  const around = paragraphFrame(previous, paragraph, next);
  let y = above + gap + (from ? 0 : (around?.above ?? 0));
  const anchor = y - Math.min(gap, paragraph.style.before);
  const hasObjects = paragraph.hasAnchoredDrawing && objects && !from;
  if (hasObjects)
    exclusions.push(
      ...anchoredExclusions(objects.anchoredIn(paragraph.source), anchor, width, { objects, stack }),
    );
  const rows = [...flowRows(paragraph, from, y, { lines, column: { left: 0, width }, exclusions })];
  for (const [index, row] of rows.entries()) {
    y += row.gap;
    const items: PlacedItem[] = [];
    for (const line of row.lines) {
      const first = index === 0 && items.length === 0 && !from;
      // Long cells and boxes have thousands of lines put together for a new paragraph, most of them without a frame.
      let placed: PlacedLine = { kind: 'line', x: 0, y, width, line, paragraph, first };
      if (first) placed = anchoredAt(placed, anchor);
      const frame = around && lineFrame(around, paragraph, first, line.last, gap);
      if (frame) placed = { ...placed, frame };
      items.push(placed);
      if (paragraph.hasInlineDrawing && objects) items.push(...inlineItems(placed, { objects, stack }));
    }
    const cutsBefore = mayCutBefore(paragraph, index, rows.length);
    pieces.push({ items, top: y, bottom: y + row.height, cutsBefore, block });
    y += row.height;
  }
  return y + (around?.below ?? 0);
}

/** The boxes of a paragraph's objects in its story, as far as they stand where the text does. */
const anchoredExclusions = (
  objects: readonly FloatingObject[],
  y: number,
  width: number,
  tools: ObjectTools,
): Exclusion[] => {
  const page = { width, height: 0, left: 0, right: 0, top: 0, bottom: 0, header: 0, footer: 0 };
  const anchor = { x: 0, y, width, page, columns: 1, evenPage: false };
  return objects.filter(movesWithText).flatMap(object => {
    const place = objectPlace(object, anchor);
    return exclusionOf(object, place.x, place.y, shownHeight(object, tools)) ?? [];
  });
};

/** Whether a page may end before the line: single lines don't stand alone, and kept ones stay together. */
function mayCutBefore({ style }: WordParagraph, line: number, count: number): boolean {
  if (line === 0) return true;
  if (style.keepLines) return false;
  return style.widowControl === false || (line > 1 && line < count - 1);
}
