// A story in a column without end: headers, footers, notes, cells and text boxes are laid out whole, and placed or cut
// afterwards.

import type { PlacedItem } from '#docx/layout/page.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import { spaceAbove } from '#docx/layout/text/paragraph-spacing.ts';
import type { WordBlock } from '#docx/model/document.ts';

export interface StoryStack {
  readonly items: readonly PlacedItem[];
  readonly height: number;
}

export function stackStory(blocks: readonly WordBlock[], width: number, lines: ParagraphLines): StoryStack {
  const items: PlacedItem[] = [];
  let y = 0;
  let previous: WordBlock | undefined;
  for (const block of blocks) {
    if (block.kind === 'paragraph') {
      y += spaceAbove(previous, block);
      for (const [index, line] of lines.at(block, width).entries()) {
        items.push({ kind: 'line', x: 0, y, width, line, paragraph: block, first: index === 0 });
        y += line.height;
      }
    }
    previous = block;
  }
  if (previous?.kind === 'paragraph') y += previous.style.after;
  return { items, height: y };
}
