// Stories: the body, headers, footers, notes and text boxes, each edited by itself.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { SourceRef } from '#docx/model/source-ref.ts';
import { textBoxContents } from './text-boxes.ts';

/** Names a story by its part and the address of the element that holds its blocks. */
export interface StoryName {
  readonly part: string;
  /** `body`, `hdr`, `ftr`, `footnote/2` or `body/12/r/5/txbx/0`. */
  readonly address: string;
}

export const sameStory = (a: StoryName, b: StoryName): boolean =>
  a.part === b.part && a.address === b.address;

/** The story that a paragraph belongs to. */
export function storyOf({ part, address }: Pick<SourceRef, 'part' | 'address'>): StoryName {
  const story = /^(?:.*\/txbx\/\d+|(?:footnote|endnote|comment)\/[^/]*|[^/]*)/.exec(address)!;
  return { part, address: story[0] };
}

/** The elements from the part's root down to the one that holds the story's blocks; nothing when it is gone. */
export function storyPath(
  tree: LosslessNode,
  address: string,
  paragraphPath: (id: string) => TreePath | undefined,
): TreePath | undefined {
  const root = first(tree);
  if (root === undefined) return undefined;
  const box = /^(.*)\/r\/(\d+)\/txbx\/(\d+)$/.exec(address);
  if (box) {
    const outer = paragraphPath(box[1]!);
    const inside = outer && textBoxContents(outer.at(-1)!)[Number(box[3])];
    return inside && [...outer, ...inside];
  }
  if (address === BODY) {
    const body = first(root, 'body');
    return body && [root, body];
  }
  const [kind, id] = address.split('/');
  if (id === undefined) return [root];
  const note = elements(root, kind).find(each => attribute(each, 'id') === id);
  return note && [root, note];
}

/** The id of the comment whose text the story is. */
export const commentOf = ({ address }: StoryName): string | undefined => /^comment\/(.+)/.exec(address)?.[1];

export const isNote = ({ address }: StoryName): boolean => /^(?:footnote|endnote)\//.test(address);
export const isTextBox = ({ address }: StoryName): boolean => /\/txbx\/\d+$/.test(address);
