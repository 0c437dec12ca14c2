// Discussions on slides: begun, answered, changed, marked as done, moved and deleted. Those that an edit doesn't mean stay
// byte for byte.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { authorId, type CommentAuthor } from '#pptx/building/comment-authors.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { languageBeside } from '#pptx/edit/presentation/language.ts';
import { shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import {
  commentPartOf,
  dropCommentList,
  namespaces,
  shapeCreationId,
  slideMarks,
  writeCommentList,
} from './comment-parts.ts';
import { commentBody, languageIn } from './comment-text.ts';

/** In EMU. */
export interface CommentPlace {
  /**
   * Fractions are allowed here; `mark` rounds them to whole numbers when the place is written.
   */
  readonly x: number;
  readonly y: number;
}

export interface NewComment {
  readonly text: string;
  readonly author: CommentAuthor;
  /**
   * A caller that may apply the same edit again passes its own id, as the taking up of older
   * comments does; otherwise each call makes a new one.
   */
  readonly id?: string;
  /** UTC, such as 2008-08-04T21:27:14.875. */
  readonly created?: string;
  readonly pos?: CommentPlace;
  /** The shape that it is about. */
  readonly shapeId?: string;
}

/**
 * Appends to the end of the slide's list, whatever `created` says. Anchor and body are made from
 * the slide's text as it stands before staging, since the first comment of a slide also changes
 * the slide's own markup.
 */
export function addComment(
  scope: EditScope,
  slide: string,
  { text, author, id = newGuid(), created = now(), pos, shapeId }: NewComment,
): void {
  const slideText = scope.text(slide);
  const anchor = anchorOf(scope, slide, slideText, shapeId);
  const body = commentBody(text, languageBeside(scope.builder, slideText));
  changeDeckParts(scope.parts, staged => {
    const list = writeCommentList(scope, staged, slide);
    // The author is looked up or entered in the same staged change, so the comment and the list of
    // authors are written together.
    const attributes = { id, authorId: authorId(scope.builder, staged, author), created };
    const place = pos ? [mark(pos)] : [];
    // The order is anchor, place, text. `moveComment` puts a missing place right behind the
    // anchor, and `answerComment` puts the answers right before the text.
    list.children.push(create('p188:cm', attributes, [anchor, ...place, body]));
  });
}

/**
 * Cuts the closing `Z` off: `2026-01-02T03:04:05.000Z` becomes 23 characters. Since times have
 * this one form, `answerComment` can compare them as strings.
 */
const now = () => new Date().toISOString().slice(0, 23);
const mark = ({ x, y }: CommentPlace) => create('p188:pos', { x: Math.round(x), y: Math.round(y) });

/**
 * Keyed by the local name of the shape's element. One that is not listed, such as `sp`, gets
 * `spMk`.
 */
const shapeMarks: Readonly<Record<string, string>> = {
  pic: 'picMk',
  grpSp: 'grpSpMk',
  cxnSp: 'cxnSpMk',
  graphicFrame: 'graphicFrameMk',
};

/**
 * Without a shape the anchor is a `sldMkLst` of document and slide; with one it is a `deMkLst`
 * that ends in the shape's mark. `moveComment` tells the two apart by this name.
 */
function anchorOf(scope: EditScope, slide: string, text: string, shapeId: string | undefined): LosslessNode {
  const { sldId, cId } = slideMarks(scope, slide);
  const marks = [create('pc:docMk'), create('pc:sldMk', { ...(cId && { cId }), sldId })];
  if (shapeId === undefined) return create('pc:sldMkLst', { 'xmlns:pc': namespaces.pc }, marks);
  const id = scope.shapeId(slide, shapeId);
  const owner = shapeWithId(text, id);
  // Only the shape's own stretch of the slide is parsed, to learn its kind and its creation id.
  const { start, end } = spanOf(owner);
  const shape = parseElement(text.slice(start, end));
  const name = shapeMarks[localName(shape)] ?? 'spMk';
  const about = create(`ac:${name}`, { id, creationId: shapeCreationId(shape) });
  return create('ac:deMkLst', { 'xmlns:ac': namespaces.ac, 'xmlns:pc': namespaces.pc }, [...marks, about]);
}

export interface Answer {
  readonly text: string;
  readonly author: CommentAuthor;
  readonly id?: string;
  readonly created?: string;
  /**
   * If left out, the first language found in the discussion is used, and `en-US` if there is none.
   */
  readonly lang?: string;
}

export function answerComment(
  scope: EditScope,
  slide: string,
  commentId: string,
  { text, author, id = newGuid(), created = now(), lang }: Answer,
): void {
  changeComment(scope, slide, commentId, (comment, staged) => {
    const body = commentBody(text, lang ?? languageIn(comment) ?? 'en-US');
    const reply = create('p188:reply', { id, authorId: authorId(scope.builder, staged, author), created }, [
      body,
    ]);
    const known = first(comment, 'replyLst');
    // One that was written elsewhere stands where its time puts it.
    const later = known && elements(known).find(each => (attribute(each, 'created') ?? '') > created);
    if (known && later) known.children.splice(known.children.indexOf(later), 0, reply);
    else if (known) opened(known).children.push(reply);
    else
      comment.children.splice(
        comment.children.indexOf(bodyOf(comment)),
        0,
        create('p188:replyLst', {}, [reply]),
      );
  });
}

/** Gives a comment, or one answer to it, another text. */
export function editComment(
  scope: EditScope,
  slide: string,
  commentId: string,
  text: string,
  replyId?: string,
): void {
  changeComment(scope, slide, commentId, comment => {
    // Throws the error for a missing comment if `replyId` is given but not found.
    const entry = replyId === undefined ? comment : replyWithId(comment, replyId);
    const body = bodyOf(entry);
    // The new text keeps the language of the old one, but is built afresh from plain text, so
    // other formatting inside the body is not carried over.
    const written = commentBody(text, languageIn(body) ?? 'en-US');
    // If the markup would come out the same, the old node stays where it is.
    if (serialize(written) !== serialize(body)) entry.children[entry.children.indexOf(body)] = written;
  });
}

/** Where the discussion is somebody's task, its history tells who finished it or took it up again. */
export function resolveComment(
  scope: EditScope,
  slide: string,
  commentId: string,
  resolved: boolean,
  author?: CommentAuthor,
): void {
  changeComment(scope, slide, commentId, (comment, staged) => {
    // Asking for the state that the comment already has changes nothing, and adds no second event
    // to the history.
    if ((attribute(comment, 'status') === 'resolved') === resolved) return;
    // Both attributes go first in either case: an open comment has neither, and a finished one
    // gets them anew without doubles.
    for (const name of ['status', 'complete'])
      if (attributeName(comment, name)) removeAttribute(comment, name);
    if (resolved) {
      // Edits the opening tag as text to place the attributes: `status` right after `authorId`,
      // `complete` right before `title`. Where there is no title the second pattern finds nothing,
      // and `setAttribute` adds `complete` instead.
      comment.open = comment.open
        .replace(/(\sauthorId\s*=\s*(?:"[^"]*"|'[^']*'))/, '$1 status="resolved"')
        .replace(/(?=\stitle\s*=)/, ' complete="100000"');
      if (!attributeName(comment, 'complete')) setAttribute(comment, 'complete', '100000');
    }
    const history = walk(comment, 'history').at(-1);
    // An event is added only for a task that is assigned, has a history and whose change comes
    // with an author.
    if (author && history && attributeName(comment, 'assignedTo'))
      opened(history).children.push(taskEvent(history, authorId(scope.builder, staged, author), resolved));
  });
}

function taskEvent(history: LosslessNode, author: string, done: boolean): LosslessNode {
  // Takes over the prefix that the file uses: `x:history` gives `x:event`.
  const named = (name: string) => history.name.replace(/history$/, name);
  const nowhere = '{00000000-0000-0000-0000-000000000000}';
  return create(named('event'), { time: now(), id: newGuid() }, [
    create(named('atrbtn'), { authorId: author }),
    create(named('anchr'), {}, [create(named('comment'), { id: nowhere })]),
    create(named('pcntCmplt'), { val: done ? 100_000 : 0 }),
  ]);
}

/** A comment that is about a shape stays with it. */
export function moveComment(scope: EditScope, slide: string, commentId: string, pos: CommentPlace): void {
  changeComment(scope, slide, commentId, comment => {
    const anchor = first(comment, 'sldMkLst');
    // Comments anchored to a shape have no `sldMkLst`, so they are left as they are, without an
    // error.
    if (!anchor) return;
    const known = first(comment, 'pos');
    const { children } = comment;
    if (known) children[children.indexOf(known)] = mark(pos);
    else children.splice(children.indexOf(anchor) + 1, 0, mark(pos));
  });
}

/** Deletes an answer, a whole discussion, or all of the slide. */
export function deleteComment(scope: EditScope, slide: string, commentId?: string, replyId?: string): void {
  // A slide without a list is passed over silently, whereas an id that its list lacks throws
  // below.
  const part = commentPartOf(scope, slide);
  if (!part) return;
  changeDeckParts(scope.parts, staged => {
    const list = first(staged.write(part))!;
    const comments = elements(list, 'cm');
    const gone = comments.filter(each => commentId === undefined || attribute(each, 'id') === commentId);
    if (gone.length === 0) throw goneError();
    if (replyId === undefined) for (const each of gone) remove(list, each);
    else {
      const replies = first(gone[0], 'replyLst')!;
      remove(replies, replyWithId(gone[0]!, replyId));
      // An answer list that has become empty is removed, so that the next answer makes a new one
      // in front of the text.
      if (elements(replies).length === 0) remove(gone[0]!, replies);
    }
    // Runs within the same staged change, so the list, its link and its mention in the slide
    // disappear together with the last comment.
    if (elements(list, 'cm').length === 0) dropCommentList(scope, staged, slide);
  });
}

const goneError = () => new UserFacingError(tr('The comment no longer exists'));

/**
 * The common way to one comment: finds it by id, and lets `change` alter its node in place within
 * a staged change. Throws the same error whether the list or the comment is missing.
 */
function changeComment(
  scope: EditScope,
  slide: string,
  id: string,
  change: (comment: LosslessNode, staged: StagedParts) => void,
): void {
  const part = commentPartOf(scope, slide);
  if (!part) throw goneError();
  changeDeckParts(scope.parts, staged => {
    const comment = elements(first(staged.write(part))!, 'cm').find(each => attribute(each, 'id') === id);
    if (!comment) throw goneError();
    change(comment, staged);
  });
}

function replyWithId(comment: LosslessNode, id: string): LosslessNode {
  const replies = first(comment, 'replyLst');
  const reply = replies && elements(replies, 'reply').find(each => attribute(each, 'id') === id);
  if (!reply) throw goneError();
  return reply;
}

function bodyOf(entry: LosslessNode): LosslessNode {
  // Looks at direct children only, because the answers inside a comment have texts of their own.
  const body = elements(entry).find(each => hasLocalName(each, 'txBody'));
  if (!body) throw new Error(`Comment ${attribute(entry, 'id')} has no text`);
  return body;
}
