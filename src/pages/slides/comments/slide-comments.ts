// The comments of a presentation as cards, pane and commands ask for them.

import { newGuid } from '#core/bytes/new-guid.ts';
import { remembered } from '#core/lists/remembered.ts';
import {
  type CommentEditor,
  type Discussion,
  idOf,
  type NewComment,
  type Remark,
  stepAround,
  type Taken,
} from '#pages/shared/comments/comment-editor.ts';
import { shownDate } from '#pages/shared/comments/shown-date.ts';
import { userName } from '#pages/shared/settings/settings.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideComment, SlideCommentReply, SlideCommentTaskEvent } from '#pptx/deck-model/comments.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';

/** Each new mark stands a little beside the one before it. */
const step = 18;

/** The same list for the same slides. */
const discussionsOf = remembered((slides: DeckModel['slides']): readonly Discussion[] =>
  slides.flatMap(({ comments = [], index }) =>
    comments.map(comment => discussionOf(comment, tr('Slide {number}', { number: index + 1 }))),
  ),
);

/**
 * Answers questions about comments from the deck as it stands and turns changes into deck
 * operations. Its only state of its own is the id of the open discussion; slides and positions are
 * looked up anew for each call, since edits may have moved or removed them.
 */
export class SlideComments implements CommentEditor<DeckOperation> {
  readonly #view: SlideEditor;
  /** The discussion whose card is open. */
  #open: string | undefined;

  constructor(view: SlideEditor) {
    this.#view = view;
  }

  get readOnly(): boolean {
    const { readOnly, showsMasters, slide } = this.#view;
    return readOnly || showsMasters || !slide;
  }

  /** Cards stand beside their marks, unless the pane shows all of them. */
  get showsCards(): boolean {
    return !this.#view.panes.isOpen('comments');
  }

  discussions(): readonly Discussion[] {
    return discussionsOf(this.#view.deck.slides);
  }

  /**
   * The open id counts only while its comment is on the slide in front. On another slide this
   * gives undefined, though the id is kept, so coming back selects the comment again.
   */
  selected(): string | undefined {
    return this.#view.slide?.comments?.find(({ id }) => id === this.#open)?.id;
  }

  /**
   * With nothing selected, the search starts from the slide in front. For slides with 2, 0 and 3
   * comments and the second in front, forward gives the third comment and back gives the second
   * one. Both directions wrap: past the end `ids[0]` follows, and with none before, `at(-1)` takes
   * the last. Without comments the result is undefined.
   */
  next(by: 1 | -1): string | undefined {
    const ids = this.discussions().map(idOf);
    const selected = this.selected();
    if (selected !== undefined) return ids[stepAround(ids.length, ids.indexOf(selected), by)];
    const { slides } = this.#view.deck;
    const front = this.#view.current + (by > 0 ? 0 : 1);
    const before = slides.slice(0, front).reduce((sum, { comments = [] }) => sum + comments.length, 0);
    return by > 0 ? (ids[before] ?? ids[0]) : ids.at(before - 1);
  }

  /**
   * An unknown id leaves the open discussion as it was. The frame is told even if the slide is
   * already in front, because the open id has changed.
   */
  show(id: string): void {
    const view = this.#view;
    const slide = view.deck.slides.find(({ comments = [] }) => comments.some(each => each.id === id));
    if (!slide) return;
    this.#open = id;
    if (slide.index !== view.current) view.showSlide(slide.index);
    view.tellFrame();
  }

  close(): void {
    this.#open = undefined;
    this.#view.tellFrame();
  }

  begin(): NewComment<DeckOperation> | undefined {
    const view = this.#view;
    const { slide, selected } = view;
    if (!slide || view.showsMasters) return undefined;
    this.#open = undefined;
    const [shape] = selected;
    // Counts only comments that belong to no shape. The offset grows by 18 up to 198 and starts
    // over at the twelfth: with 13 such comments it is 18 again.
    const offset = step * ((slide.comments ?? []).filter(each => each.shapeId === undefined).length % 12);
    const place = shape ? { shapeId: String(shape.id) } : { place: { left: 6 + offset, top: 6 } };
    // Made once per new comment, so each call of `edit` below describes the same comment.
    const id = newGuid();
    const edit = (text: string): DeckOperation | undefined => {
      // The slide is found again by its part, as its index may have changed while the text was
      // being written.
      const slideIndex = view.deck.slides.findIndex(each => each.partPath === slide.partPath);
      return slideIndex < 0
        ? undefined
        : { type: 'comment.add', slideIndex, id, text, ...signed(), ...place };
    };
    return {
      edit,
      post: text => {
        const operation = edit(text);
        if (!operation) {
          view.host.notify(tr('The slide of this comment is gone.'));
          return false;
        }
        // Set before the edit is done. Should the edit fail, no comment has this id and `selected`
        // gives undefined.
        this.#open = id;
        return this.#write(operation);
      },
    };
  }

  answer(id: string, text: string): Taken {
    const operation = this.edit('answer', id, text);
    return operation !== undefined && this.#write(operation);
  }

  change(remark: string, text: string): Taken {
    const operation = this.edit('change', remark, text);
    return operation !== undefined && this.#write(operation);
  }

  /**
   * `id` may name a comment or one of its answers. An answer goes to the thread either way, while
   * a change uses `reply` to tell which of the two gets the new text.
   */
  edit(what: 'answer' | 'change', id: string, text: string): DeckOperation | undefined {
    const at = this.#placeOf(id);
    if (!at) return undefined;
    return what === 'answer'
      ? { type: 'comment.answer', ...at.thread, id: newGuid(), text, ...signed() }
      : { type: 'comment.edit', ...at.thread, ...at.reply, text };
  }

  resolve(id: string, resolved: boolean): void {
    const at = this.#placeOf(id);
    const { author } = signed();
    if (at) this.#edit({ type: 'comment.resolve', ...at.thread, resolved, author });
  }

  /**
   * Ids that are no longer found are skipped, and the rest go into one edit. The operations name
   * comments by id, so one deletion doesn't shift the target of the next.
   */
  remove(remarks: readonly string[]): void {
    const operations = remarks.flatMap((id): readonly DeckOperation[] => {
      const at = this.#placeOf(id);
      return at ? [{ type: 'comment.delete', ...at.thread, ...at.reply }] : [];
    });
    this.#edit(...operations);
  }

  move(id: string, place: { readonly left: number; readonly top: number }): void {
    const at = this.#placeOf(id);
    if (at) this.#edit({ type: 'comment.move', ...at.thread, place });
  }

  #edit(...operations: readonly DeckOperation[]): void {
    void this.#view.edit(operations);
  }

  /**
   * Turns the outcome into true or false, so a rejected edit reaches the caller as false and not
   * as an error.
   */
  #write(operation: DeckOperation): Taken {
    return this.#view.edit([operation]).then(
      () => true,
      () => false,
    );
  }

  /** Where a comment or an answer stands. */
  #placeOf(id: string) {
    for (const { comments = [], index: slideIndex } of this.#view.deck.slides)
      for (const comment of comments) {
        const thread = { slideIndex, commentId: comment.id };
        // An empty `reply` adds nothing when spread into an operation, which then concerns the
        // comment itself.
        if (comment.id === id) return { thread, reply: {} };
        if (comment.replies.some(each => each.id === id)) return { thread, reply: { replyId: id } };
      }
    return undefined;
  }
}

/** The operation may run more than once, and was written only now. */
const signed = () => ({ author: { name: userName() }, created: new Date().toISOString().slice(0, 23) });

function discussionOf(comment: SlideComment, place: string): Discussion {
  const { replies, resolved, task, title } = comment;
  const history = (task?.history ?? []).map(told);
  return {
    remarks: [remarkOf(comment), ...replies.map(remarkOf)],
    done: resolved,
    place: title ? `${place}: ${title}` : place,
    ...(history.length > 0 && { history }),
  };
}

/**
 * Serves comments and answers alike. `signed` cuts the Z off the time it writes, so it is put back
 * here to have the date read as UTC.
 */
const remarkOf = ({ id, author, created, text }: SlideCommentReply): Remark => ({
  id,
  author: author?.name ?? '',
  ...(created && { date: `${created}Z` }),
  text,
});

function told({ kind, time, author, assignee }: SlideCommentTaskEvent): string {
  const names = { name: author?.name ?? tr('Unknown'), other: assignee?.name ?? tr('Unknown') };
  const said = {
    assigned: tr('{name} gave this task to {other}', names),
    completed: tr('{name} completed the task', names),
    reopened: tr('{name} opened the task again', names),
  }[kind];
  // Times may come with or without a Z; removing it first leaves exactly one. If there is no date
  // to show, the sentence stands without brackets.
  const when = shownDate(time && `${time.replace(/Z$/, '')}Z`);
  return when ? `${said} (${when})` : said;
}
