// All paragraphs of a story in order, made anew only between the blocks that an edit left alone.
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedItems } from '#docx/equality/changed-items.ts';
import { childAddress, losslessTree, numberedChildren } from '#docx/model/addresses.ts';
import type { BlockKeys } from '#docx/model/block-keys.ts';
import { paragraphsIn, type StoryParagraph } from './story-paragraphs.ts';

export interface StoryIndex {
  /** The element children of the story's container. */
  readonly blocks: readonly LosslessNode[];
  /** What each block is named by: its key, or its number among the children. */
  readonly names: readonly number[];
  readonly paragraphs: readonly StoryParagraph[];
  /** The index of each block's first paragraph, and one more for the end. */
  readonly starts: Int32Array;
}

export function storyIndex(
  container: LosslessNode,
  address: string,
  keys: BlockKeys | undefined,
  earlier?: StoryIndex,
): StoryIndex {
  const blocks = elementsOf(container, earlier);
  const names = keys?.lists.get(address) ?? numbersOf(container);
  const { head, tail } = earlier ? sharedEnds(earlier, blocks, names) : { head: 0, tail: 0 };
  const starts = new Int32Array(blocks.length + 1);
  if (earlier) starts.set(earlier.starts.subarray(0, head + 1));
  const groups: (readonly StoryParagraph[])[] = [];
  const isAsLong = earlier?.blocks.length === blocks.length;
  for (let at = head; at < blocks.length - tail; at++) {
    const before = isAsLong ? earlier.blocks[at] : undefined;
    const found = paragraphsIn(blocks[at]!, childAddress(address, names[at]!), keys, before);
    groups.push(found);
    starts[at + 1] = starts[at]! + found.length;
  }
  const middle = groups.length === 1 ? groups[0]! : groups.flat();
  if (!earlier || head + tail === 0) return { blocks, names, paragraphs: middle, starts };
  const tailStart = earlier.blocks.length - tail;
  const moved = starts[blocks.length - tail]! - earlier.starts[tailStart]!;
  for (let at = 1; at <= tail; at++)
    starts[blocks.length - tail + at] = earlier.starts[tailStart + at]! + moved;
  const paragraphs = earlier.paragraphs
    .slice(0, earlier.starts[head])
    .concat(middle, earlier.paragraphs.slice(earlier.starts[tailStart]));
  return { blocks, names, paragraphs, starts };
}

const isElement = (each: LosslessNode | string): each is LosslessNode => typeof each !== 'string';

/** Children that were blocks before needn't be looked at again to tell whether blanks stand between them. */
function elementsOf({ children }: LosslessNode, earlier: StoryIndex | undefined): readonly LosslessNode[] {
  const { from, to } = changedItems<LosslessNode | string>(earlier?.blocks ?? [], children);
  const hasBlanks = !children.slice(from, to).every(isElement);
  return hasBlanks ? children.filter(isElement) : (children as readonly LosslessNode[]);
}

const numbersOf = (container: LosslessNode) =>
  numberedChildren(losslessTree, container).map(({ index }) => index);

/** How many blocks at both ends are the very same, under the same names. */
function sharedEnds(earlier: StoryIndex, blocks: readonly LosslessNode[], names: readonly number[]) {
  const { blocks: old, names: oldNames } = earlier;
  const most = Math.min(old.length, blocks.length);
  const isSame = (at: number, oldAt: number) => blocks[at] === old[oldAt] && names[at] === oldNames[oldAt];
  let head = 0;
  while (head < most && isSame(head, head)) head++;
  let tail = 0;
  while (tail < most - head && isSame(blocks.length - 1 - tail, old.length - 1 - tail)) tail++;
  return { head, tail };
}
