// A story in a column without end: headers, footers, notes, cells and text boxes are laid out whole, then placed, or
// cut where a page ends.

import { inlineItems } from '#docx/layout/floats/inline-items.ts';
import type { ObjectIndex } from '#docx/layout/floats/object-index.ts';
import { moved, type PlacedItem, type PlacedLine } from '#docx/layout/page.ts';
import { placedRows } from '#docx/layout/tables/placed-rows.ts';
import type { TableBox } from '#docx/layout/tables/table-box.ts';
import { lineFrame, paragraphFrame } from '#docx/layout/text/paragraph-frame.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import { spaceAbove } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';

/** What stays together when the story is cut: a line, or a row of a table inside it. */
export interface StackPiece {
  readonly top: number;
  readonly bottom: number;
  readonly items: readonly PlacedItem[];
  /** A page may end above it. */
  readonly cutsBefore: boolean;
}

export interface StoryStack {
  readonly pieces: readonly StackPiece[];
  readonly items: readonly PlacedItem[];
  readonly height: number;
}

/** What a story is laid out with. */
export interface StoryTools {
  readonly lines: ParagraphLines;
  readonly objects: ObjectIndex | undefined;
  readonly stack: (blocks: readonly WordBlock[], width: number) => StoryStack;
  table(table: WordBlock & { kind: 'table' }, width: number): TableBox;
}

export function stackStory(blocks: readonly WordBlock[], width: number, tools: StoryTools): StoryStack {
  const pieces: StackPiece[] = [];
  let y = 0;
  for (const [index, block] of blocks.entries()) {
    const previous = blocks[index - 1];
    if (block.kind === 'table') {
      const box = tools.table(block, width);
      for (const { items, top, bottom } of placedRows(box)) {
        pieces.push({ items: moved(items, box.x, y), top: y + top, bottom: y + bottom, cutsBefore: true });
      }
      y += box.height;
      continue;
    }
    y = stackParagraph(block, y, width, tools, previous, blocks[index + 1], pieces);
  }
  const last = blocks.at(-1);
  if (last?.kind === 'paragraph') y += last.style.after;
  return { pieces, items: pieces.flatMap(piece => piece.items), height: y };
}

function stackParagraph(
  paragraph: WordParagraph,
  from: number,
  width: number,
  { lines, objects, stack }: StoryTools,
  previous: WordBlock | undefined,
  next: WordBlock | undefined,
  pieces: StackPiece[],
): number {
  const gap = spaceAbove(previous, paragraph);
  const around = paragraphFrame(previous, paragraph, next);
  let y = from + gap + (around?.above ?? 0);
  const all = lines.at(paragraph, width);
  for (const [index, line] of all.entries()) {
    const isLast = index === all.length - 1;
    const frame = around && lineFrame(around, paragraph, index === 0, isLast, gap);
    const first = index === 0;
    const placed: PlacedLine = {
      kind: 'line',
      x: 0,
      y,
      width,
      line,
      paragraph,
      first,
      ...(frame && { frame }),
    };
    const inLine = paragraph.hasInlineDrawing && objects ? inlineItems(placed, { objects, stack }) : [];
    pieces.push({
      items: [placed, ...inLine],
      top: y,
      bottom: y + line.height,
      cutsBefore: mayCutBefore(paragraph, index, all.length),
    });
    y += line.height;
  }
  return y + (around?.below ?? 0);
}

/** Whether a page may end before the line: single lines don't stand alone, and kept ones stay together. */
export function mayCutBefore({ style }: WordParagraph, line: number, count: number): boolean {
  if (line === 0) return true;
  if (style.keepLines) return false;
  return style.widowControl === false || (line > 1 && line < count - 1);
}
