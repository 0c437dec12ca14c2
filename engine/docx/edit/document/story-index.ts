// All paragraphs of a story in order, found anew only in the blocks that an edit changed.
import { changedOrRenamed, changedSince } from '#core/lists/changed-items.ts';
import { JoinedLists } from '#core/lists/joined-lists.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { childAddress, losslessTree, numberedChildren } from '#docx/model/addresses.ts';
import type { BlockKeys } from '#docx/model/block-keys.ts';
import { paragraphsIn, type StoryParagraph } from './story-paragraphs.ts';

export interface StoryIndex {
  /** The element children of the story's container. */
  readonly items: readonly LosslessNode[];
  /** What each of them is named by: its key, or its number among the children. */
  readonly names: readonly number[];
  /** The paragraphs that each of them is or holds. */
  readonly paragraphs: JoinedLists<StoryParagraph>;
}

const noStory: StoryIndex = { items: [], names: [], paragraphs: new JoinedLists() };

export function storyIndex(
  container: LosslessNode,
  address: string,
  keys: BlockKeys | undefined,
  earlier = noStory,
): StoryIndex {
  const items = elementsOf(container, earlier);
  const names = keys?.lists.get(address) ?? numbersOf(container);
  const { from, oldTo, to } = changedOrRenamed(earlier, { items, names });
  const isAsLong = earlier.items.length === items.length;
  const found = items.slice(from, to).map((block, at) => {
    const before = isAsLong ? earlier.items[from + at] : undefined;
    return paragraphsIn(block, childAddress(address, names[from + at]!), keys, before);
  });
  return { items, names, paragraphs: earlier.paragraphs.replaced(from, oldTo, found) };
}

const isElement = (each: LosslessNode | string): each is LosslessNode => typeof each !== 'string';

/** Children that were blocks before needn't be looked at again to tell whether blanks stand between them. */
function elementsOf({ children }: LosslessNode, earlier: StoryIndex): readonly LosslessNode[] {
  const { from, to } = changedSince<LosslessNode | string>(earlier.items, children);
  const hasBlanks = !children.slice(from, to).every(isElement);
  return hasBlanks ? children.filter(isElement) : (children as readonly LosslessNode[]);
}

const numbersOf = (container: LosslessNode) =>
  numberedChildren(losslessTree, container).map(({ index }) => index);
