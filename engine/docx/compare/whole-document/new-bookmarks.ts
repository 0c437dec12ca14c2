// Names that the revised document gives to text of both: what came in may refer to them.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, remove } from '#core/lossless/edit.ts';
import { elements, walk, walkShared } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { isDeletion, lettersTo, remaining } from '#docx/compare/accepted-text.ts';
import type { ChangePlan } from '#docx/compare/plan-changes.ts';
import type { ComparedSide } from '#docx/compare/side.ts';
import type { OrderedSelection, WordPosition } from '#docx/edit/document/positions.ts';
import { markRange } from '#docx/edit/references/bookmark-ranges.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { removeAll } from './taken-names.ts';

/** To be run once the changes are written. A name that goes on into new text ends with its first paragraph. */
export const addBookmarks =
  ({ paragraphs }: ChangePlan, original: ComparedSide): WordCommand =>
  edit => {
    const hasMark = (node: LosslessNode) =>
      walkShared(node, 'bookmarkStart').length > 0 || walkShared(node, 'bookmarkEnd').length > 0;
    const named = paragraphs.filter(([, theirs]) => hasMark(theirs));
    // Offsets in the revised paragraph do not fit the own one, which may hold deleted text as well
    // by now. So each mark is kept with a count of letters, which offsetOf turns back into an
    // offset.
    const marks = named.flatMap(([own, theirs]) =>
      positioned(flattenInline(theirs))
        .filter(({ node }) => isBookmark(node))
        .map(({ node, start }) => ({ node, own, letters: lettersTo(theirs, start) })),
    );
    const isStart = ({ node }: { readonly node: LosslessNode }) => hasLocalName(node, 'bookmarkStart');
    const ends = new Map(
      marks.filter(each => !isStart(each)).map(each => [attribute(each.node, 'id'), each]),
    );
    // Read from the tree as the edit has it now, so names that came in with new text are known
    // already.
    const known = new Set(walk(edit.current(edit.document.tree), 'bookmarkStart').map(nameOf));
    const placeOf = (own: LosslessNode, letters: number, side: 'start' | 'end'): WordPosition => ({
      paragraph: original.indexOf(own),
      offset: offsetOf(edit.current(own), letters, side),
    });
    for (const mark of marks.filter(isStart)) {
      const name = nameOf(mark.node);
      // Word keeps the place of the last edit under this name, so it names no text. It is in lower
      // case because nameOf lowers it.
      if (name === '_goback') continue;
      // Where no paired paragraph has the end, the infinite count runs past every piece in
      // offsetOf, which then gives the end of the last one.
      const { own, letters } = ends.get(attribute(mark.node, 'id')) ?? {
        own: mark.own,
        letters: Number.POSITIVE_INFINITY,
      };
      const range = { start: placeOf(mark.own, mark.letters, 'start'), end: placeOf(own, letters, 'end') };
      // Text that stands in another paragraph now takes its name along.
      if (known.has(name) && !(isNewText(edit, range) && dropDeletedName(edit, name))) continue;
      known.add(name);
      markRange(edit, range, attribute(mark.node, 'name')!, original.document);
    }
    return undefined;
  };

/** Whether all text there came with the comparison: whoever rejects that can have the name back where it was. */
function isNewText(edit: WordEdit, { start, end }: OrderedSelection): boolean {
  if (start.paragraph !== end.paragraph) return false;
  const items = textBetween(currentParagraph(edit, start.paragraph), start.offset, end.offset);
  // `every` holds for an empty list, so without the check of the length a name around no letters
  // would count as new text.
  return items.length > 0 && items.every(({ wrappers }) => wrappers.some(each => hasLocalName(each, 'ins')));
}

/** Takes the name from deleted text; false where the text stays. */
function dropDeletedName(edit: WordEdit, name: string): boolean {
  // Runs only once isNewText holds, because it removes marks: in the other order a name could be
  // lost without getting a new place.
  const { paragraphs } = edit.document;
  const index = paragraphs.findIndex(({ node }) =>
    walkShared(node, 'bookmarkStart').some(each => nameOf(each) === name),
  );
  if (index < 0) return false;
  const items = positioned(flattenInline(currentParagraph(edit, index)));
  const start = items.find(({ node }) => hasLocalName(node, 'bookmarkStart') && nameOf(node) === name);
  const id = attribute(start?.node, 'id');
  // A name that ends in another paragraph has no end among these items, and so stays where it is.
  const end = items.find(({ node }) => hasLocalName(node, 'bookmarkEnd') && attribute(node, 'id') === id);
  if (!start || !end) return false;
  const named = textBetween(currentParagraph(edit, index), start.start, end.start);
  if (named.length === 0 || !named.every(({ wrappers }) => wrappers.some(isDeletion))) return false;
  // Tracked changes carry ids too, so the id alone could match one of them.
  removeAll(edit.paragraph(index), each => isBookmark(each) && attribute(each, 'id') === id);
  return true;
}

const currentParagraph = (edit: WordEdit, index: number) =>
  edit.current(edit.document.paragraph(index)!.node);

/**
 * Pieces that only touch the range are left out: one from 5 to 9 is not in 9 to 12. One that
 * reaches into it counts as a whole.
 */
const textBetween = (paragraph: LosslessNode, from: number, to: number) =>
  positioned(flattenInline(paragraph)).filter(
    ({ text, start, end }) => text !== '' && start < to && end > from,
  );

/** Takes marks that stand between paragraphs into them, so that they come along with the text. */
export const bookmarksInText: WordCommand = edit => {
  const { document } = edit;
  const indexes = new Map(document.paragraphs.map(({ node }, index) => [node, index]));
  const paragraphsOf = (block: LosslessNode) =>
    (hasLocalName(block, 'p') ? [block] : walkShared(block, 'p')).filter(each => indexes.has(each));
  const hasText = (block: LosslessNode) => paragraphsOf(block).length > 0;
  const blocks = elements(document.body);
  // Ids that began in this run of marks, with no other block between. Their ends have to go down
  // with them, or an end would stand before its beginning.
  const begun = new Set<string | undefined>();
  for (const [at, mark] of blocks.entries()) {
    if (!isBookmark(mark)) {
      begun.clear();
      continue;
    }
    const id = attribute(mark, 'id');
    if (hasLocalName(mark, 'bookmarkStart')) begun.add(id);
    const [before, after] = [blocks.slice(0, at).findLast(hasText), blocks.slice(at).find(hasText)];
    const above = before && paragraphsOf(before).at(-1);
    const below = after && paragraphsOf(after)[0];
    // A beginning goes to the paragraph below, a lone end to the one above, where its text is.
    // Where that side has no paragraph, the other one takes the mark.
    const isBelow = below !== undefined && (begun.has(id) || !above);
    const owner = isBelow ? below : above;
    if (!owner) continue;
    const { children } = edit.own(document.pathOf(indexes.get(owner)!));
    // Skips the properties and marks that are there already, so that marks of one run keep their
    // order. In a paragraph without other content nothing is found, and the mark goes to its end.
    const start = children.findIndex(
      each => typeof each !== 'string' && !/^(?:pPr|bookmark)/.test(localName(each)),
    );
    children.splice(isBelow && start >= 0 ? start : children.length, 0, cloneTree(mark));
    remove(edit.open(document.bodyPath), edit.current(mark));
  }
  return undefined;
};

const isBookmark = (node: LosslessNode) => anyLocalName(node, ['bookmarkStart', 'bookmarkEnd']);

const nameOf = (mark: LosslessNode) => (attribute(mark, 'name') ?? '').toLowerCase();

/** A beginning stands before the next letter, an end behind the last one. */
function offsetOf(paragraph: LosslessNode, letters: number, side: 'start' | 'end'): number {
  let rest = letters;
  const texts = remaining(paragraph);
  for (const { text, start } of texts) {
    // With pieces from 0 to 3 and from 7 to 10, three letters give 7 for a start (3 < 3 fails,
    // then 0 < 3) but 3 for an end (3 <= 3). So a name does not take in what lies between the
    // pieces.
    if (side === 'start' ? rest < text.length : rest <= text.length) return start + rest;
    rest -= text.length;
  }
  // A count that goes beyond the text ends behind the last piece; where no piece is left, the
  // offset is 0.
  return texts.at(-1)?.end ?? 0;
}
