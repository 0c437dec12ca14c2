// What stands in headers and footers in a place of its own, beside the other text: page numbers of older documents in
// their frames, and tables of letterheads.
import { remembered } from '#core/lists/remembered.ts';
import { type FramePlace, framedBlocks, isFramed } from '#docx/layout/floats/framed-blocks.ts';
import { moved, type PlacedItem } from '#docx/layout/page.ts';
import type { StoryLayout } from '#docx/layout/stories/story-layout.ts';
import type { StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordBlock } from '#docx/model/document.ts';

const isBeside = (block: WordBlock): boolean =>
  isFramed(block) && !(block.kind === 'paragraph' && block.style.dropCap);

/** The text that follows itself; the same list for the same story. */
export const flowOf = remembered((story: readonly WordBlock[]): readonly WordBlock[] =>
  story.some(isBeside) ? story.filter(block => !isBeside(block)) : story,
);

/** What stands beside the `flow` of a story, from the corner where that begins on the page. */
export function framedItems(
  story: readonly WordBlock[],
  flow: StoryStack,
  corner: FramePlace,
  stories: StoryLayout,
): readonly PlacedItem[] {
  const items: PlacedItem[] = [];
  let passed = 0;
  for (let at = 0; at < story.length; ) {
    if (!isBeside(story[at]!)) {
      passed++;
      at++;
      continue;
    }
    const below = flow.pieces.find(piece => piece.block === passed)?.top ?? flow.height;
    const framed = framedBlocks(story, at, { ...corner, y: corner.y + below }, stories);
    items.push(...moved(framed.items, -corner.column.left, -corner.y));
    at += framed.count;
  }
  return items;
}
