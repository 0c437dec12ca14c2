// Cells and text boxes that hold a whole text: after an edit only those of their blocks stand anew that it reaches.
import { replacedItems } from '#core/lists/changed-items.ts';
import { JoinedLists } from '#core/lists/joined-lists.ts';
import { type EarlierList, RecentLists } from '#core/lists/recent-lists.ts';
import { sameContent } from '#docx/equality/content-equality.ts';
import type { Exclusion } from '#docx/layout/floats/exclusions.ts';
import type { PlacedItem } from '#docx/layout/page.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { LineGrid } from '#docx/model/section.ts';
import type { StackPiece, StoryStack } from './story-pieces.ts';
import { type StoodBlock, type StoryTools, standBlock, storyEnd } from './story-stack.ts';

/** A story as it stood last, block by block. */
interface StoodStory {
  readonly width: number;
  readonly grid: LineGrid | undefined;
  /**
   * One list for each block, so that the lists of a few blocks can be exchanged while the others
   * stay.
   */
  readonly pieces: JoinedLists<StackPiece>;
  readonly items: JoinedLists<PlacedItem>;
  readonly exclusions: JoinedLists<Exclusion>;
  /** Where each block ends. */
  readonly bottoms: readonly number[];
}

export class LongStories {
  readonly #recent = new RecentLists<WordBlock, StoodStory>();

  /**
   * The blocks must not be empty, as the end of the last one gives the height.
   */
  stack(blocks: readonly WordBlock[], width: number, tools: StoryTools): StoryStack {
    const { grid } = tools.lines;
    const isAlike = (story: StoodStory) => story.width === width && story.grid === grid;
    const story = stoodStory(blocks, { width, grid }, tools, this.#recent.earlier(blocks, isAlike));
    this.#recent.keep(blocks, story, isAlike);
    const end = storyEnd(blocks, story.bottoms.at(-1)!, story.exclusions.joined);
    return { pieces: story.pieces.joined, items: story.items.joined, ...end };
  }
}

function stoodStory(
  blocks: readonly WordBlock[],
  column: Pick<StoodStory, 'width' | 'grid'>,
  tools: StoryTools,
  last: EarlierList<StoodStory> | undefined,
): StoodStory {
  const old = last?.value;
  // A paragraph minds its neighbors, whose borders it may share.
  const from = Math.max(0, (last?.from ?? 0) - 1);
  // A copy, because standBlock adds to it. It begins with the objects of all blocks in front,
  // which the text here may still have to flow around.
  const exclusions = old ? old.exclusions.joined.slice(0, old.exclusions.starts[from]) : [];
  const stood: StoodBlock[] = [];
  let y = old?.bottoms[from - 1] ?? 0;
  // If only block 500 has changed, 499, 500 and 501 stand anew, and the loop can stop at 502 when
  // 501 ends where it did. Without an earlier story it runs through all blocks.
  for (let at = from; at < blocks.length && !(last && standsAsBefore(last, from, stood, at)); at++) {
    const each = standBlock(blocks, at, { y, width: column.width, exclusions }, tools);
    stood.push(each);
    y = each.bottom;
  }
  const to = from + stood.length;
  // Stopping early requires equal indices before and after the edit, so `to` holds for the old
  // lists as well. Otherwise everything up to their old end is replaced.
  const oldTo = to < blocks.length ? to : (old?.bottoms.length ?? 0);
  const next = <T>(lists: JoinedLists<T> | undefined, listOf: (block: StoodBlock) => readonly T[]) =>
    lists ? lists.replaced(from, oldTo, stood.map(listOf)) : new JoinedLists(stood.map(listOf));
  const bottoms = stood.map(each => each.bottom);
  return {
    ...column,
    pieces: next(old?.pieces, each => each.pieces),
    items: next(old?.items, each => each.items),
    exclusions: next(old?.exclusions, each => each.exclusions),
    bottoms: old ? replacedItems(old.bottoms, from, oldTo, bottoms) : bottoms,
  };
}

/** Whether all blocks from one on are where they were, with those in front of it standing anew. */
function standsAsBefore(
  { value: old, oldTo, to }: EarlierList<StoodStory>,
  from: number,
  stood: readonly StoodBlock[],
  at: number,
): boolean {
  // Block `to` is unchanged but borders on the edit, so it has to stand anew first. If the number
  // of blocks has changed, nothing behind can stay, since pieces carry the index of their block.
  if (at <= to || oldTo !== to || stood.at(-1)?.bottom !== old.bottoms[at - 1]) return false;
  // Equal bottoms are not enough: an object that has moved or grown may reach down beside later
  // blocks and shift their lines.
  const before = old.exclusions.lists.slice(from, at).flat();
  return sameContent(
    stood.flatMap(each => each.exclusions),
    before,
  );
}
