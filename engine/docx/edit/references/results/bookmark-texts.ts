// What bookmarks hold, for the fields that refer to them.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { boxedParagraphs } from '#docx/edit/references/listed/paragraph-fields.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { keptText } from '#docx/edit/text/kept-text.ts';

/**
 * Builds a map from lower-cased bookmark name to the place and text that the bookmark covers. One
 * pass over the paragraphs pairs a start mark with the end mark of the same id, also across
 * paragraphs, and reads the text between them. Bookmarks in text boxes are gathered apart and
 * stand at the paragraph that holds the box. A start without an end gives no entry, and of two
 * bookmarks with one name the one stored last wins.
 */
export interface BookmarkText {
  /** Where it begins. */
  readonly paragraph: number;
  readonly start: number;
  /** Where it ends. */
  readonly last: number;
  readonly end: number;
  /** Without deleted words. */
  readonly text: string;
}

const bookmarksIn = remembered(bookmarksOf);

/** Names are the same in either case. */
export function bookmarkNamed(
  document: WordEditingDocument,
  name: string | undefined,
): BookmarkText | undefined {
  if (name === undefined) return undefined;
  return bookmarksIn(document).get(name.toLowerCase());
}

/** Marked texts of captions and the like in text boxes: pages know them by the paragraph at which the box stands. */
function* boxedMarks(paragraph: LosslessNode): Generator<readonly [name: string, text: string]> {
  for (const box of boxedParagraphs(paragraph)) {
    const open = new Map<string | undefined, { readonly name: string; readonly start: number }>();
    for (const { node, start } of positioned(flattenInline(box))) {
      const id = attribute(node, 'id');
      const name = attribute(node, 'name')?.toLowerCase();
      if (hasLocalName(node, 'bookmarkStart') && name) open.set(id, { name, start });
      const begun = hasLocalName(node, 'bookmarkEnd') && open.get(id);
      if (begun) yield [begun.name, keptText(box, begun.start, start)];
    }
  }
}

/** A bookmark over several paragraphs has a line for each. */
function bookmarksOf({ paragraphs }: WordEditingDocument): ReadonlyMap<string, BookmarkText> {
  const found = new Map<string, BookmarkText>();
  const open = new Map<
    string,
    { readonly name: string; readonly paragraph: number; readonly offset: number }
  >();
  for (const [paragraph, { node }] of paragraphs.entries()) {
    // Offsets in a box mean nothing in the paragraph around it, so these get the empty range 0 to
    // 0 and only their text counts.
    for (const [name, marked] of boxedMarks(node))
      found.set(name, { paragraph, start: 0, last: paragraph, end: 0, text: marked });
    const isMarked = ['bookmarkStart', 'bookmarkEnd'].some(name => walkShared(node, name).length > 0);
    if (!isMarked) continue;
    for (const { node: own, parts, start: offset } of positioned(flattenInline(node))) {
      // One item may hold several nodes, so marks among its parts are found too and share the
      // offset of the item.
      for (const mark of (parts ?? [{ node: own }]).map(part => part.node)) {
        const id = attribute(mark, 'id') ?? '';
        if (hasLocalName(mark, 'bookmarkStart')) {
          const name = attribute(mark, 'name')?.toLowerCase();
          if (name) open.set(id, { name, paragraph, offset });
        } else if (hasLocalName(mark, 'bookmarkEnd')) {
          const begun = open.get(id);
          // Forgetting the id lets a later bookmark use it again and makes a second end mark do
          // nothing.
          open.delete(id);
          if (!begun) continue;
          // From paragraph 2, offset 3, to paragraph 4, offset 5, this gives three lines: the
          // first from 3 on, the middle one whole, the last up to 5. Within one paragraph both
          // limits apply to the same line.
          const lines = paragraphs
            .slice(begun.paragraph, paragraph + 1)
            .map((each, at, { length }) =>
              keptText(each.node, at === 0 ? begun.offset : 0, at === length - 1 ? offset : undefined),
            );
          found.set(begun.name, {
            paragraph: begun.paragraph,
            start: begun.offset,
            last: paragraph,
            end: offset,
            text: lines.join('\n').replaceAll('\uFFFC', ''),
          });
        }
      }
    }
  }
  return found;
}
