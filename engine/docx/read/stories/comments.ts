// Comments and the answers to them.
import { attr, attrIfAny, children, descendants, type XmlNode } from '#core/xml/node.ts';
import { commentStory } from '#docx/model/addresses.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { KeptReadings } from '#docx/read/again/kept-readings.ts';
import { isOff } from '#docx/read/markup.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import type { DocumentScope } from '#docx/read/scope.ts';
import { keptStory } from './read-story.ts';

/**
 * Reads a document's comments with their text, and links answers to what they answer. The text
 * comes from the comments part, while links and the done state come from a second part that knows
 * comments only by paragraph ids. Both are brought together through the id of a comment's last
 * paragraph, in upper case on either side. Each comment's content is then read as a story of its
 * own.
 */
interface Discussion {
  readonly parent?: string;
  readonly done: boolean;
}

/** The comments of a document; yields after each. Fails when their part can't be read. `source` names the part in references. */
export function* readComments(
  state: ReaderState,
  document: DocumentScope,
  kept: KeptReadings,
  source: (part: string) => string = part => part,
  adopt: (node: XmlNode) => XmlNode = node => node,
): Generator<void, WordComment[]> {
  const { pkg } = document;
  const part = pkg.related(document.part, 'comments');
  if (part === undefined || !pkg.has(part)) return [];
  // Adoption comes first, so that the keys and the stories below are taken from the same nodes.
  const nodes = children(pkg.xml(part), 'comment').map(adopt);
  const discussions = readDiscussions(document);
  // An answer names its comment by the last paragraph of it.
  const keyOf = (node: XmlNode) => attrIfAny(descendants(node, 'p').at(-1), 'paraId')?.toUpperCase();
  // Leads from paragraph id to comment id: if comment 0 ends in paragraph 0A1B2C3D, an answer
  // whose parent is 0a1b2c3d gets parent 0.
  const ids = new Map(nodes.map(node => [keyOf(node), attr(node, 'id')]));
  const story = { ...document, storyPart: part, source: source(part) };
  const comments: WordComment[] = [];
  for (const node of nodes) {
    const id = attr(node, 'id');
    const discussion = discussions.get(keyOf(node) ?? '');
    // A parent that matches no comment gives undefined, and the answer then stands as a comment of
    // its own.
    const parentId = discussion?.parent === undefined ? undefined : ids.get(discussion.parent);
    const initials = attrIfAny(node, 'initials');
    const date = attrIfAny(node, 'date');
    comments.push({
      id,
      ...(parentId !== undefined && parentId !== id && { parentId }),
      author: attr(node, 'author'),
      ...(initials && { initials }),
      ...(date && { date }),
      ...(discussion?.done && { resolved: true }),
      paragraphs: (yield* keptStory(state, kept, story, node, commentStory(id))).paragraphs,
    });
  }
  return comments;
}

/** Who answers whom, and what is done, by the id of a comment's last paragraph. */
function readDiscussions({ pkg, part }: DocumentScope): ReadonlyMap<string, Discussion> {
  const found = new Map<string, Discussion>();
  const extended = pkg.related(part, 'commentsExtended');
  // Without this part, comments are still read, but none is an answer or resolved.
  if (extended === undefined || !pkg.has(extended)) return found;
  for (const node of children(pkg.xml(extended), 'commentEx')) {
    const parent = attrIfAny(node, 'paraIdParent')?.toUpperCase();
    // An absent `done` means open; a present one counts unless its value is off.
    const done = attrIfAny(node, 'done');
    found.set(attr(node, 'paraId').toUpperCase(), {
      ...(parent && { parent }),
      done: done !== undefined && !isOff(done),
    });
  }
  return found;
}
