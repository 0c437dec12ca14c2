// Paragraphs of headers and footers that stand in frames of their own, as page numbers of older documents do: beside the
// other text, where they take no room.
import { type FramePlace, textFrame } from '#docx/layout/floats/framed-blocks.ts';
import { moved, type PlacedItem } from '#docx/layout/page.ts';
import type { Stack, StoryStack } from '#docx/layout/stories/story-pieces.ts';
import type { WordBlock } from '#docx/model/document.ts';

const isInFrame = (block: WordBlock): boolean =>
  block.kind === 'paragraph' && block.style.frame !== undefined && !block.style.dropCap;

const flows = new WeakMap<readonly WordBlock[], readonly WordBlock[]>();

/** What stands in no frame; the same list for the same story. */
export function flowOf(story: readonly WordBlock[]): readonly WordBlock[] {
  let flow = flows.get(story);
  if (!flow) {
    flow = story.some(isInFrame) ? story.filter(block => !isInFrame(block)) : story;
    flows.set(story, flow);
  }
  return flow;
}

/** The framed paragraphs of a story, from the corner where its other text, `flow`, begins on the page. */
export function framedItems(
  story: readonly WordBlock[],
  flow: StoryStack,
  corner: FramePlace,
  stack: Stack,
): readonly PlacedItem[] {
  const items: PlacedItem[] = [];
  let passed = 0;
  for (let at = 0; at < story.length; ) {
    const block = story[at]!;
    if (block.kind === 'paragraph' && isInFrame(block)) {
      const beside = flow.pieces.find(piece => piece.block === passed)?.top ?? flow.height;
      const framed = textFrame(story, at, block, { ...corner, y: corner.y + beside }, stack);
      items.push(...moved(framed.items, -corner.column.left, -corner.y));
      at += framed.count;
    } else {
      passed++;
      at++;
    }
  }
  return items;
}
