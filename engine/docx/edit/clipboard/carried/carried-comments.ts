// Comments of pasted text. Text that was cut keeps its own; a copy gets comments of its own, with the answers to them.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove, renamed } from '#core/lossless/edit.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import { writeCommentThreads } from '#docx/edit/comments/comment-threads.ts';
import { ensuredKey, writeThread } from '#docx/edit/comments/stored-comments.ts';
import { takesComments } from '#docx/edit/comments/write-comments.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { newDrawingIds } from '#docx/edit/objects/drawing-ids.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { listPerson } from '#docx/edit/parts/people.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { carryNamespaces } from './carried-namespaces.ts';
import { carryParts } from './carried-parts.ts';
import { marksIn as rangeMarksIn } from './carried-ranges.ts';

/**
 * Comment threads identify a comment by the id of its last paragraph, not by the comment's own id.
 * Undefined if the comment has no paragraph or that one has no id.
 */
const paragraphId = (comment: LosslessNode) => attribute(walk(comment, 'p').at(-1), 'paraId');

/**
 * `part` is the main part of the document that the text comes from, and `known` has the ids here of those of its comments
 * that are there already. Answers the new comments.
 */
export function carryComments(
  edit: WordEdit,
  blocks: readonly LosslessNode[],
  source: OfficePackage,
  part: string,
  known: ReadonlyMap<string, string> = new Map(),
): readonly LosslessNode[] {
  // This may already change the blocks, as missing range ends are inserted into them.
  const marks = withEnds(marksIn(blocks));
  if (marks.length === 0) return [];
  const name = source.related(part, 'comments');
  const root = name !== undefined && source.has(name) ? first(storedTree(source, name)) : undefined;
  const stored = new Map(root ? elements(root, 'comment').map(each => [attribute(each, 'id'), each]) : []);
  // Where the document takes no comments the set stays empty, so the loop below strips every mark
  // from the text.
  const whole = takesComments(edit.document) ? wholeComments(marks) : new Set<string>();
  // Runs before the early returns that follow, so that no mark is left pointing at a comment that
  // doesn't come along.
  for (const { id, node, parent } of marks)
    if (!whole.has(id) || !stored.has(id)) parent.children.splice(parent.children.indexOf(node), 1);
  const wanted = [...stored.values()].filter(each => whole.has(attribute(each, 'id') ?? ''));
  if (wanted.length === 0) return [];
  const free = freeComments(edit);
  // A comment that is stored here under the same id with the same markup, and that no text refers
  // to any more, belongs to text that was cut. It isn't copied, and its marks keep their id.
  const copied = wanted.filter(each => free.get(attribute(each, 'id')) !== serialize(each));
  if (copied.length === 0) return [];
  const ids = copyComments(edit, copied, source, name!, root!, freeDrawingIds(edit, blocks));
  // Has to follow the copying, which hands out the paragraph ids that the threads are rewritten
  // with.
  copyThreads(edit, copied, source, part, ids.paragraphs, keysOfKnown(edit, stored, known));
  for (const { id, node } of marks) {
    // Undefined for comments that weren't copied, whose marks are left untouched.
    const own = ids.comments.get(id);
    // The node of a reference may be an element around the `commentReference`, which is the one
    // that carries the id; range marks carry it themselves.
    const marked = own && (first(node, 'commentReference') ?? node);
    if (marked) setAttribute(marked, attributeName(marked, 'id')!, own);
  }
  return ids.copies;
}

/**
 * A place in the text that belongs to a comment. `parent` is kept because removing a mark or
 * inserting one beside it means changing the parent's children.
 */
interface Mark {
  readonly id: string;
  readonly kind: string;
  readonly node: LosslessNode;
  readonly parent: LosslessNode;
}

const marksIn = (parents: readonly LosslessNode[]): Mark[] =>
  parents.flatMap(parent =>
    elements(parent).flatMap(node => {
      const mark = commentMark(node);
      // Goes down one node at a time, so `parent` is the direct parent of the mark. What lies
      // inside a mark isn't searched.
      return mark ? [{ ...mark, node, parent }] : marksIn([node]);
    }),
  );

/** Those of which the text has the reference, and the beginning of the range unless it has none. */
function wholeComments(marks: readonly Mark[]): ReadonlySet<string> {
  const having = (kind: string) => new Set(marks.filter(mark => mark.kind === kind).map(({ id }) => id));
  const [starts, ends] = [having('commentRangeStart'), having('commentRangeEnd')];
  // A reference alone is enough for a comment without a range, and so is a reference with a start.
  // A reference with only an end means that the range began outside the text, and that comment is
  // left out.
  return new Set([...having('reference')].filter(id => starts.has(id) || !ends.has(id)));
}

/** A range that ended between paragraphs ends at its reference now. */
function withEnds(marks: readonly Mark[]): Mark[] {
  const ids = (kind: string) => new Set(marks.filter(mark => mark.kind === kind).map(({ id }) => id));
  const [starts, ends] = [ids('commentRangeStart'), ids('commentRangeEnd')];
  return marks.flatMap(mark => {
    const { id, kind, node, parent } = mark;
    if (kind !== 'reference' || !starts.has(id) || ends.has(id)) return [mark];
    const start = marks.find(each => each.id === id && each.kind === 'commentRangeStart')!.node;
    // Built from the start mark, so that it has the same attributes and with them the same comment
    // id.
    const end = renamed({ ...start, children: [] }, 'commentRangeEnd');
    parent.children.splice(parent.children.indexOf(node), 0, end);
    // The new end joins the list in front of its reference, so that it is renumbered or removed
    // together with the other marks.
    return [{ id, kind: 'commentRangeEnd', node: end, parent }, mark];
  });
}

/** Comments of this document whose text was cut out: as they are stored, by their ids. */
function freeComments(edit: WordEdit): ReadonlyMap<string | undefined, string> {
  const { model } = edit.document;
  const root = mainPartRoot(edit, 'comments');
  if (!root) return new Map();
  // A comment counts as used if the main part or any other story refers to it; the set keeps a
  // part from being read twice.
  const parts = new Set([model.part, ...storiesOf(model).map(story => story.part)]);
  const used = new Set(
    [...parts].flatMap(part =>
      walkShared(storedTree(model.package, part), 'commentReference').map(mark => attribute(mark, 'id')),
    ),
  );
  const free = elements(root, 'comment').filter(each => !used.has(attribute(each, 'id')));
  // Serialized so that the caller can compare a stored comment with one from the source by its
  // whole markup, not just by its id.
  return new Map(free.map(each => [attribute(each, 'id'), serialize(each)]));
}

interface NewComments {
  readonly copies: readonly LosslessNode[];
  /** The new ids of comments by their old ones. */
  readonly comments: ReadonlyMap<string, string>;
  /** Of their last paragraphs, in capitals. */
  readonly paragraphs: ReadonlyMap<string, string>;
}

/** Numbers that drawings in the pasted text don't have either. */
function freeDrawingIds(edit: WordEdit, blocks: readonly LosslessNode[]): () => string {
  const next = newDrawingIds(edit);
  const pasted = new Set(blocks.flatMap(block => walk(block, 'docPr').map(each => attribute(each, 'id'))));
  return () => {
    let id = next();
    // The pasted blocks may hold numbers that the document's own count doesn't know of yet, so
    // those are passed over: with 7 and 8 in the text, a count that arrives at 7 gives 9.
    while (pasted.has(id)) id = next();
    return id;
  };
}

function copyComments(
  edit: WordEdit,
  copied: readonly LosslessNode[],
  source: OfficePackage,
  name: string,
  from: LosslessNode,
  drawingId: () => string,
): NewComments {
  const root = opened(writeMainPart(edit, 'comments'));
  // Starting from -1 makes the first comment of an empty part 0; with ids 0 and 3 the next is 4.
  let next = Math.max(-1, ...elements(root, 'comment').map(each => Number(attribute(each, 'id')) || 0)) + 1;
  const comments = new Map<string, string>();
  const paragraphs = new Map<string, string>();
  carryNamespaces(copied, from, root, () => root);
  const copies = copied.map(comment => {
    const copy = withOwnPrefix(cloneTree(comment), from, prefixOfRoot(root));
    // Noted under the old id before the copy gets its new one, since the marks in the text are
    // still to be translated from old to new.
    comments.set(attribute(comment, 'id')!, String(next));
    setAttribute(copy, attributeName(copy, 'id')!, String(next++));
    for (const drawing of walk(copy, 'docPr')) setAttribute(drawing, 'id', drawingId());
    // Bookmarks stay where they are: there is one of a name.
    for (const { node, parent } of rangeMarksIn(copy)) remove(parent, node);
    for (const paragraph of walk(copy, 'p')) {
      // Paragraph ids have to be unique in the document, so each existing one is replaced; a
      // paragraph without one stays without.
      const own = attributeName(paragraph, 'paraId');
      if (own) setAttribute(paragraph, own, edit.newParaId());
    }
    const [old, own] = [paragraphId(comment), paragraphId(copy)];
    // The ids are hexadecimal and may differ in case between parts, so the key is in capitals and
    // every lookup has to use capitals too.
    if (old && own) paragraphs.set(old.toUpperCase(), own);
    listPerson(edit, attribute(copy, 'author') ?? '');
    return copy;
  });
  // Relationship ids inside the comments belong to the comments part of the source, hence `name`
  // and the comments part here rather than the main parts.
  carryParts(edit, copies, source, name, edit.parts.related(edit.document.model.part, 'comments')!);
  root.children.push(...copies);
  return { copies, comments, paragraphs };
}

/** By the keys of comments in the other document, the keys of the same ones here. */
function keysOfKnown(
  edit: WordEdit,
  stored: ReadonlyMap<string | undefined, LosslessNode>,
  known: ReadonlyMap<string, string>,
): ReadonlyMap<string, string> {
  // Leaves before `writeMainPart`, so the comments part isn't asked for without need.
  if (known.size === 0) return new Map();
  const own = elements(writeMainPart(edit, 'comments'), 'comment');
  return new Map(
    [...known].flatMap(([id, ownId]) => {
      const [theirs, comment] = [stored.get(id), own.find(each => attribute(each, 'id') === ownId)];
      const key = theirs && paragraphId(theirs);
      // Pairs whose comment is missing on either side, or has no key in the source, are dropped;
      // an answer to such a comment finds no parent through this map.
      return key && comment ? [[key.toUpperCase(), ensuredKey(edit, comment)] as const] : [];
    }),
  );
}

/** Answers stay answers where what they answer came along, and what is done stays done. */
function copyThreads(
  edit: WordEdit,
  copied: readonly LosslessNode[],
  source: OfficePackage,
  part: string,
  ids: ReadonlyMap<string, string>,
  known: ReadonlyMap<string, string>,
): void {
  const name = source.related(part, 'commentsExtended');
  if (name === undefined || !source.has(name)) return;
  const threads = new Map(
    elements(first(storedTree(source, name))!, 'commentEx').map(each => [
      attribute(each, 'paraId')?.toUpperCase(),
      each,
    ]),
  );
  // Comments without an entry in the source's threads get none here either.
  const found = copied.flatMap(comment => threads.get(paragraphId(comment)?.toUpperCase()) ?? []);
  if (found.length === 0) return;
  const root = opened(writeCommentThreads(edit));
  const named = (local: string) => `${prefixOfRoot(root)}:${local}`;
  for (const thread of found) {
    const answered = attribute(thread, 'paraIdParent')?.toUpperCase() ?? '';
    // A parent copied along with the answer wins over one that was here before. If there is
    // neither, the entry gets no `paraIdParent` and the answer stands as a comment of its own.
    const parent = ids.get(answered) ?? known.get(answered);
    // Only for a parent that was in the document before; copied comments get their entries from
    // this loop.
    if (parent !== undefined && !ids.has(answered)) writeThread(edit, parent, {});
    const entry = create(named('commentEx'), {
      [named('paraId')]: ids.get(attribute(thread, 'paraId')!.toUpperCase())!,
      ...(parent !== undefined && { [named('paraIdParent')]: parent }),
      [named('done')]: attribute(thread, 'done') ?? '0',
    });
    root.children.push(entry);
  }
}
