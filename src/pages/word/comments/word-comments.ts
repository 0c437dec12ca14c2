// Comments of a Word document as cards, pane and commands ask for them, in whatever story they stand.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { changeComment, commentText } from '#docx/edit/comments/change-comment.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import { commentsInText } from '#docx/edit/comments/comments-in-text.ts';
import { discussionsIn, type WordDiscussion } from '#docx/edit/comments/discussions.ts';
import { addComment, answerComment, takesComments } from '#docx/edit/comments/write-comments.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import {
  caretAt,
  isBefore,
  ordered,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordComment } from '#docx/model/notes.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import {
  type CommentEditor,
  type Discussion,
  idOf,
  type NewComment,
  type Remark,
  stepAround,
  type Taken,
} from '#pages/shared/comments/comment-editor.ts';
import { followed } from '#pages/word/view/kept-place.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * Paragraph numbers start anew in each story, so a position means nothing without its story.
 */
interface CommentPlace {
  readonly story: StoryName;
  readonly at: WordPosition;
}

/** In the order of the text: the body, then headers and notes. The same list for the same document. */
const discussionsOf = remembered(read);

/**
 * Collects the comment references of all stories in order, then sorts the discussions by where
 * their first comment is referenced. Answers stay with their discussion wherever their own
 * references are.
 */
function read(model: WordDocumentModel): readonly Discussion[] {
  const { package: source, part } = model;
  const comments = commentsInText(model);
  if (comments.length === 0) return [];
  // Stories can share a part; the set has each part searched once, the main one first.
  const parts = new Set([part, ...storiesOf(model).map(story => story.part)]);
  const marked = [...parts].flatMap(name =>
    walkShared(storedTree(source, name), 'commentReference').map(mark => attribute(mark, 'id')),
  );
  const order = new Map(marked.map((id, at) => [id, at]));
  // With the references 7 and 2, comment 7 gets 0 and comment 2 gets 1. One without a reference
  // gets 2, behind them all, and such comments keep their order among themselves because the sort
  // is stable.
  const placeOf = ([{ id }]: WordDiscussion) => order.get(id) ?? marked.length;
  return discussionsIn(comments)
    .toSorted((one, other) => placeOf(one) - placeOf(other))
    .map(([first, ...answers]) => ({
      remarks: [remarkOf(first), ...answers.map(remarkOf)],
      done: first.resolved === true,
      ...(first.embedded && { closed: tr('This comment belongs to a document within this one.') }),
    }));
}

const remarkOf = (comment: WordComment): Remark => ({
  id: comment.id,
  author: comment.author,
  ...(comment.date && { date: comment.date }),
  text: commentText(comment),
});

/** What is still being written, as an edit of a copy; `on` where it matters. */
export interface DraftEdit {
  readonly command: WordCommand;
  /**
   * Left out for answers and changed comments, whose commands name the comment by its id.
   */
  readonly on?: WordSelection;
}

/**
 * Reads session, document and selection from the view at each call, since the session can be
 * replaced when a file is read anew. Its own state is small: which comment was gone to last, and
 * where a new one is to be written. `begin` sets that place, `follow` carries it over to a new
 * document, and `post` uses it.
 */
export class WordComments implements CommentEditor<DraftEdit> {
  readonly #view: WordRooms;
  /** What was gone to last: two comments may be about the same text. */
  #shown: { readonly id: string; readonly selection: WordSelection } | undefined;
  /** Where a comment is to be written. */
  pendingPlace: TextPosition | undefined;
  /** From where to where its text goes, by paragraph: somebody may go on writing above meanwhile. */
  #pendingEnds: readonly { readonly id: string; readonly offset: number }[] = [];

  constructor(view: WordRooms) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return !this.#view.mayComment;
  }

  get takesNew(): boolean {
    return takesComments(this.#view.session.document);
  }

  get showsCards(): boolean {
    // Cards give way to the pane while it is open.
    return this.#view.options.markup?.view === 'all' && !this.#view.panes.isOpen('comments');
  }

  discussions(): readonly Discussion[] {
    return discussionsOf(this.#view.session.document.model);
  }

  /**
   * The comment that was gone to last wins as long as its selection still stands. Otherwise it is
   * the first discussion, in the order of the text, that touches the first commented paragraph of
   * the selection.
   */
  selected(): string | undefined {
    const { session, selection } = this.#view;
    const { document } = session;
    if (document.model.comments.length === 0) return undefined;
    // Compared by identity: once the session has another selection object, what was gone to no
    // longer counts.
    if (this.#shown?.selection === session.drawnSelection) return this.#shown.id;
    const ids = this.discussions().map(idOf);
    const { start, end } = ordered(selection);
    for (let paragraph = start.paragraph; paragraph <= end.paragraph; paragraph++) {
      // A selection from paragraph 2, offset 5, to paragraph 4, offset 3, is searched from 5 to
      // the end, then through all of paragraph 3, then from 0 to 3.
      const from = paragraph === start.paragraph ? start.offset : 0;
      const to = paragraph === end.paragraph ? end.offset : Number.POSITIVE_INFINITY;
      const touched = commentsAt(paragraphModel(document, paragraph)?.runs ?? [], from, to);
      const found = ids.find(id => touched.has(id));
      if (found !== undefined) return found;
    }
    return undefined;
  }

  /**
   * Steps from the selected comment if there is one, else from the caret. Comments of other
   * stories have no place here, so the search from the caret passes over them.
   */
  next(by: 1 | -1): string | undefined {
    const ids = this.discussions().map(idOf);
    const selected = this.selected();
    if (selected !== undefined) return ids[stepAround(ids.length, ids.indexOf(selected), by)];
    const { document } = this.#view.session;
    const { focus } = this.#view.selection;
    const places = ids.map(id => placeIn(document, id));
    const isBehind = (place: WordPosition | undefined) => place !== undefined && isBefore(focus, place);
    // If nothing lies behind the caret, -1 becomes 0 and the search starts over at the first
    // comment.
    if (by > 0) return ids[Math.max(0, places.findIndex(isBehind))];
    const last = places.findLastIndex(place => place !== undefined && !isBehind(place));
    // If nothing lies before the caret, `at(-1)` gives the last comment. An empty list gives
    // `undefined`.
    return ids.at(last);
  }

  show(id: string): void {
    const view = this.#view;
    if (!this.reveal(id)) {
      view.host.notify(tr('The text of this comment is no longer in the document.'));
      return;
    }
    view.tellFrame();
    view.focus();
  }

  /** Goes to the comment, and leaves the keys where they are. Answers whether its text is there. */
  reveal(id: string): boolean {
    const view = this.#view;
    const place = this.#placeOf(id);
    if (!place) return false;
    // The story has to be open before selecting, because the position counts its paragraphs.
    if (!sameStory(place.story, view.session.document.story)) view.session.openStory(place.story);
    view.select(caretAt(place.at.paragraph, place.at.offset));
    // Must follow `select`: `selected` compares with the selection that the session holds from
    // then on.
    this.#shown = { id, selection: view.session.drawnSelection };
    return true;
  }

  /**
   * Looks in the open story first, then through the others without opening them: each gets an
   * editing document just for the search.
   */
  #placeOf(id: string): CommentPlace | undefined {
    const { document } = this.#view.session;
    const here = placeIn(document, id);
    if (here) return { story: document.story, at: here };
    for (const story of storiesOf(document.model)) {
      if (sameStory(story, document.story)) continue;
      const at = placeIn(new WordEditingDocument(document.model, story), id);
      if (at) return { story, at };
    }
    return undefined;
  }

  /**
   * Remembers the selection as it is now, so the writer may click elsewhere while writing. The
   * place is looked up again at each `edit` and at `post`, and both do without it if a paragraph
   * is gone.
   */
  begin(): NewComment<DraftEdit> {
    const view = this.#view;
    this.#keepPlace(view.selection);
    const edit = (text: string): DraftEdit | undefined => {
      const on = this.#pendingIn(view.session.document);
      return on && { command: addComment(text), on };
    };
    return {
      edit,
      post: text => {
        const { command, on } = edit(text) ?? {};
        // `on` has the comment written at the remembered place, whatever is selected by now.
        if (command && on) return view.editOnce(tr('New Comment'), command, { on });
        view.host.notify(tr('The text that you selected for this comment is gone. Select other text.'));
        return false;
      },
    };
  }

  /** The document was read anew from `old`: its paragraphs have other ids. */
  follow(old: WordEditingDocument): void {
    // The view must already have the new session. The remembered ids are known to the old document
    // only, so they are turned into positions there, carried over, and stored again under the new
    // ids. If another story is open now, the place is given up, and posting tells the writer so.
    const { document } = this.#view.session;
    const on = sameStory(old.story, document.story) ? this.#pendingIn(old) : undefined;
    if (on) this.#keepPlace(followed(on, old, document));
    else this.#pendingEnds = [];
  }

  /**
   * Both ends must lie in the open document, as their paragraphs are taken for granted here. The
   * ends keep their direction, while `pendingPlace` is the earlier one even if the selection was
   * made backwards.
   */
  #keepPlace({ anchor, focus }: WordSelection): void {
    const view = this.#view;
    const { paragraphs } = view.session.document;
    this.#pendingEnds = [anchor, focus].map(({ paragraph, offset }) => ({
      id: paragraphs[paragraph]!.id,
      offset,
    }));
    this.pendingPlace = view.textPosition(isBefore(focus, anchor) ? focus : anchor);
  }

  /**
   * Answers `undefined` if nothing is pending or either paragraph is gone. Offsets are cut to the
   * text that is left: 10 in a paragraph of 6 letters becomes 6.
   */
  #pendingIn(document: WordEditingDocument): WordSelection | undefined {
    const [anchor, focus] = this.#pendingEnds.map(({ id, offset }) => {
      const paragraph = document.indexOf(id);
      return paragraph === undefined
        ? undefined
        : { paragraph, offset: Math.min(offset, document.paragraph(paragraph)!.text.length) };
    });
    return anchor && focus && { anchor, focus };
  }

  answer(comment: string, text: string): Taken {
    return this.#write({ op: 'answer_comment', comment, text });
  }

  change(comment: string, text: string): Taken {
    return this.#write({ op: 'change_comment', comment, text });
  }

  /**
   * Builds the command without running it; `answer` and `change` are what write to the document.
   */
  edit(what: 'answer' | 'change', comment: string, text: string): DraftEdit {
    return { command: what === 'answer' ? answerComment(comment, text) : changeComment(comment, text) };
  }

  /**
   * Whether the edit was taken shows in the model: if it is still the same object afterwards,
   * nothing was written.
   */
  #write(record: WordEditRecord): Taken {
    const { session } = this.#view;
    const { model } = session.document;
    this.#view.apply(record);
    return session.document.model !== model;
  }

  resolve(comment: string, done: boolean): void {
    this.#view.apply({ op: 'resolve_comment', comment, done });
  }

  remove(comments: readonly string[]): void {
    this.#view.apply({ op: 'delete_comments', comments });
  }
}

/** The comments on a stretch of text; at a caret those on the text behind it, else before it. */
function commentsAt(runs: readonly WordTextRun[], from: number, to: number): ReadonlySet<string> {
  // Goes through the runs that have an offset and aren't numbering, and gathers the comments of
  // those that the given test accepts.
  const within = (isTouched: (start: number, end: number) => boolean) =>
    new Set(
      runs.flatMap(({ comments = [], source: { offset }, text, numberingMarker }) =>
        offset !== undefined && !numberingMarker && isTouched(offset, offset + text.length) ? comments : [],
      ),
    );
  // Touching ends don't count: a selection from 2 to 5 leaves out a run that starts at 5.
  if (from < to) return within((start, end) => start < to && from < end);
  // Between runs at 2 to 5 and 5 to 9, a caret at 5 takes the comments of the second. If that has
  // none, those of the first count, so a caret right behind commented text still finds them.
  const behind = within((start, end) => start <= from && from < end);
  return behind.size > 0 ? behind : within((start, end) => start < from && from === end);
}

/** Where a comment's text begins in the open story; a comment may have only its reference. */
function placeIn({ paragraphs }: WordEditingDocument, id: string): WordPosition | undefined {
  // The first paragraph with a marker of this id decides, and its index in the list is the
  // paragraph number of the position.
  for (const [paragraph, { node }] of paragraphs.entries()) {
    const mark = commentMarkers(node).find(each => each.id === id);
    if (mark) return { paragraph, offset: mark.offset };
  }
  return undefined;
}
