// Comments as people write them: made, answered, changed, marked as done and deleted.
import { initialsOf } from '#core/document-properties/initials.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type OrderedSelection, samePosition } from '#docx/edit/document/positions.ts';
import { withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { listPerson } from '#docx/edit/parts/people.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { followMarks, markedIds, placeMarks, removeMarks } from './comment-marks.ts';
import { discussionsIn } from './discussions.ts';
import {
  dropComments,
  ensuredKey,
  newCommentKey,
  paragraphIdName,
  storedComments,
  writeComment,
  writeDurableId,
  writeThread,
} from './stored-comments.ts';

/** Only the text itself has comments: with one in a header or a note, other programs don't open the file. */
export const takesComments = ({ story, model }: WordEditingDocument): boolean => story.part === model.part;

/** Puts a comment on what is selected; at a caret, on the word there. */
export const addComment =
  (text: string): WordCommand =>
  edit => {
    // The check comes before anything is written, so a refused comment leaves no style or entry
    // behind.
    if (!takesComments(edit.document))
      throw new UserFacingError(tr('Comments belong to the text itself: put the caret there first.'));
    const style = ensureStyle(edit, 'CommentReference')!;
    // The comment is stored first because its new id is what the marks in the text refer to.
    const id = storeComment(edit, text, undefined);
    placeMarks(edit, commentedRange(edit), id, style);
    return undefined;
  };

/** Answers belong to the comment that began a discussion, whichever of its entries is answered. */
export const answerComment =
  (id: string, text: string): WordCommand =>
  edit => {
    const entries = discussionOf(edit, id);
    const [first = id] = entries;
    // Answers name their parent by key, not by id, so the first comment must have a key before the
    // answer is stored.
    const parent = ensuredKey(edit, writeComment(edit, first));
    writeThread(edit, parent, {});
    const marked = new Set(markedIds(edit));
    // An entry of a discussion may have no marks in the text, so the answer's marks follow the
    // last entry that has some. With entries 3, 5 and 6 and marks for 3 and 5, they follow those
    // of 5.
    const last = entries.findLast(each => marked.has(each)) ?? first;
    followMarks(edit, last, storeComment(edit, text, parent));
    return undefined;
  };

/**
 * Whichever entry of a discussion is named, the state is written to its first comment; `done` as
 * false takes it back.
 */
export const resolveComment =
  (id: string, done: boolean): WordCommand =>
  edit => {
    const [first = id] = discussionOf(edit, id);
    writeThread(edit, ensuredKey(edit, writeComment(edit, first)), { done });
    return undefined;
  };

/** Deletes comments with the answers to them; without ids, all. */
export const deleteComments =
  (ids?: readonly string[]): WordCommand =>
  edit => {
    const { comments, part } = edit.document.model;
    const gone = new Set(ids ?? storedComments(edit).map(each => attribute(each, 'id')!));
    // A set also visits what is added while it is gone through, so answers to answers are found
    // too: if 2 answers 1 and 3 answers 2, deleting 1 adds 2 and then 3. Embedded comments are not
    // drawn in this way.
    for (const id of gone)
      for (const each of comments) if (each.parentId === id && !each.embedded) gone.add(each.id);
    // Ids that match no stored comment change nothing, neither marks nor parts.
    if (!storedComments(edit).some(each => gone.has(attribute(each, 'id')!))) return undefined;
    removeMarks(edit, gone);
    dropComments(edit.parts, part, gone);
    return undefined;
  };

/** The ids of all that belongs to the same discussion, its first comment before the answers. */
function discussionOf(edit: WordEdit, id: string): readonly string[] {
  const all = discussionsIn(edit.document.model.comments);
  // An id that is in no discussion stands alone, so the list is never empty.
  return all.find(each => each.some(comment => comment.id === id))?.map(each => each.id) ?? [id];
}

/** Objects are taken whole, and the end of a paragraph has no text. */
function commentedRange(edit: WordEdit): OrderedSelection {
  const { start, end } = edit.range;
  const { paragraphs } = edit.document;
  if (samePosition(start, end)) {
    // Between two characters that belong to no word, both ends stay at the caret and the range is
    // empty.
    const word = wordAround(paragraphs[start.paragraph]!.text, start.offset);
    return { start: { ...start, offset: word.start }, end: { ...end, offset: word.end } };
  }
  // A selection that ends before the first letter of a later paragraph takes nothing from it. From
  // paragraph 2 to offset 0 of paragraph 4, the comment ends behind the text of paragraph 3.
  const isBehind = end.offset === 0 && end.paragraph > start.paragraph;
  const last = isBehind ? end.paragraph - 1 : end.paragraph;
  const until = isBehind ? paragraphs[last]!.text.length : end.offset;
  return {
    start: { ...start, offset: outside(paragraphs[start.paragraph]!.node, start.offset, 'start') },
    end: { paragraph: last, offset: outside(paragraphs[last]!.node, until, 'end') },
  };
}

/**
 * Moves an offset that lies inside an atomic item to the edge on the given side; at an edge it
 * stays. For an item from 4 to 9, offset 6 becomes 4 as a start and 9 as an end.
 */
function outside(paragraph: LosslessNode, offset: number, side: 'start' | 'end'): number {
  const around = positioned(flattenInline(paragraph)).find(
    ({ atomic, start, end }) => atomic && start < offset && offset < end,
  );
  return around ? around[side] : offset;
}

/**
 * Grows from the offset in both directions over letters, digits, apostrophes, hyphens and
 * underscores. In "the well-known man", offset 8 gives 4 to 14. Both patterns also match nothing
 * at all, so `exec` never gives null here.
 */
function wordAround(text: string, offset: number): { readonly start: number; readonly end: number } {
  const start = offset - /[\p{L}\p{M}\p{N}'’_-]*$/u.exec(text.slice(0, offset))![0].length;
  return { start, end: offset + /^[\p{L}\p{M}\p{N}'’_-]*/u.exec(text.slice(offset))![0].length };
}

/** `parent` is the key of the comment that this one answers. */
function storeComment(edit: WordEdit, text: string, parent: string | undefined): string {
  const root = opened(writeMainPart(edit, 'comments'));
  // Ids that only marks in the text use count as taken too, or a new comment would pick up marks
  // that aren't its own.
  const taken = [...markedIds(edit), ...elements(root, 'comment').map(each => attribute(each, 'id'))];
  // One above the highest id, and 0 where there are none. Ids that aren't numbers count as 0: "0",
  // "3" and "x" give 4.
  const id = String(Math.max(-1, ...taken.map(each => Number(each) || 0)) + 1);
  const key = newCommentKey(edit);
  // UTC to the second: the cut drops the milliseconds and the Z with them, so the Z is put back.
  const date = `${new Date().toISOString().slice(0, 19)}Z`;
  const attributes = {
    id,
    author: edit.author,
    date,
    ...(edit.author && { initials: initialsOf(edit.author) }),
  };
  const tag = Object.entries(attributes).map(([name, value]) => ` w:${name}="${escapeXml(value)}"`);
  const xml = `<w:comment${tag.join('')}>${paragraphsXml(edit, root, text, parent !== undefined, key)}</w:comment>`;
  root.children.push(parseElement(withPrefix(xml, prefixOfRoot(root))));
  // The thread entry and the durable id find the comment by the same key that its last paragraph
  // carries.
  writeThread(edit, key, parent === undefined ? {} : { parent });
  writeDurableId(edit, key, date);
  listPerson(edit, edit.author);
  return id;
}

/** The last paragraph has the key of the comment. */
function paragraphsXml(
  edit: WordEdit,
  root: LosslessNode,
  text: string,
  isAnswer: boolean,
  key: string,
): string {
  const idName = paragraphIdName(root);
  // Keeps whatever prefix the paragraph id has, so both attributes belong to the same namespace.
  const textIdName = idName.replace(/paraId$/, 'textId');
  const [textStyle, markStyle] = [ensureStyle(edit, 'CommentText'), ensureStyle(edit, 'CommentReference')];
  // An answer gets no paragraph style; its runs carry their size themselves, 20 half-points, which
  // is 10 points.
  const properties = isAnswer ? '' : `<w:pPr><w:pStyle w:val="${textStyle}"/></w:pPr>`;
  const mark = `<w:r><w:rPr><w:rStyle w:val="${markStyle}"/></w:rPr><w:annotationRef/></w:r>`;
  const look = isAnswer ? '<w:rPr><w:sz w:val="20"/><w:szCs w:val="20"/></w:rPr>' : '';
  // The pair comes first in the pattern, so "\r\n" breaks a line once and not twice.
  const lines = text.split(/\r\n|\r|\n/);
  return lines
    .map((line, at) => {
      // With three lines, the first two get fresh keys and the third the comment's own.
      const id = at === lines.length - 1 ? key : newCommentKey(edit);
      // The group in the pattern keeps the tabs as pieces: "a\tb" gives "a", "\t" and "b". Empty
      // pieces are dropped, so an empty line becomes a paragraph without text runs.
      const runs = line
        .split(/(\t)/)
        .filter(piece => piece !== '')
        .map(piece =>
          piece === '\t'
            ? `<w:r>${look}<w:tab/></w:r>`
            : `<w:r>${look}<w:t xml:space="preserve">${escapeText(piece)}</w:t></w:r>`,
        );
      return `<w:p ${idName}="${id}" ${textIdName}="77777777">${properties}${at === 0 ? mark : ''}${runs.join('')}</w:p>`;
    })
    .join('');
}
