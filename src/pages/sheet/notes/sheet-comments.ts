// The comments of a workbook as cards, pane and commands ask for them.

import { remembered } from '#core/lists/remembered.ts';
import {
  type CommentEditor,
  type Discussion,
  idOf,
  type NewComment,
  stepAround,
  type Taken,
} from '#pages/shared/comments/comment-editor.ts';
import { userName } from '#pages/shared/settings/settings.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { PlacedComment } from './notes-state.ts';
import { refusesNotes } from './refuse-notes.ts';

/**
 * The discussion shows this text as its place, and show() hands the same text to the worker's
 * openPlace, so a change of its form reaches both.
 */
const placeOf = ({ sheet, row, column }: PlacedComment) =>
  `${sheetPrefixText(sheet)}!${cellAddress(row, column)}`;

/**
 * The first entry of a comment is the remark that opened it, the others are its answers in their
 * order. An entry without an id gets an empty one, and a comment must have at least one entry.
 */
const discussionOf = (comment: PlacedComment): Discussion => {
  const [first, ...answers] = comment.entries.map(({ id = '', ...entry }) => ({ id, ...entry }));
  return { remarks: [first!, ...answers], done: comment.done === true, place: placeOf(comment) };
};

/** The same list for the same comments. */
const discussionsOf = remembered((comments: readonly PlacedComment[]) => comments.map(discussionOf));

/** The place of a new comment may still be asked for. */
export type SheetCommentEdit = SheetEditRecord | Promise<SheetEditRecord>;

/**
 * Reads what the view last heard of the sheet, and sends changes to the worker as edit records. It
 * keeps no comments of its own, so a change shows here once the view has a new sheet state.
 */
export class SheetComments implements CommentEditor<SheetCommentEdit> {
  readonly #view: SheetEditor;

  constructor(view: SheetEditor) {
    this.#view = view;
  }

  get readOnly(): boolean {
    return this.#view.readOnly;
  }

  /** Cards lie over the cells, unless the pane shows all of them. */
  get showsCards(): boolean {
    return !this.#view.panes.isOpen('comments');
  }

  get #comments(): readonly PlacedComment[] {
    return this.#view.sheet?.notes.comments ?? [];
  }

  /**
   * In the order of #comments, entry for entry: next() finds an index in one list and uses it in
   * the other.
   */
  discussions(): readonly Discussion[] {
    return discussionsOf(this.#comments);
  }

  /**
   * A plain note in the active cell counts as nothing selected. A comment is known by the id of
   * its first entry.
   */
  selected(): string | undefined {
    const here = this.#view.sheet?.notes.here;
    return here?.threaded ? here.entries[0].id : undefined;
  }

  /**
   * From a cell with a comment it steps through the list; from any other cell it looks for the
   * nearest comment in the order of tabs, rows and columns.
   */
  next(by: 1 | -1): string | undefined {
    const { sheet } = this.#view;
    const ids = this.discussions().map(idOf);
    const selected = this.selected();
    if (!sheet) return undefined;
    if (selected !== undefined) return ids[stepAround(ids.length, ids.indexOf(selected), by)];
    const tabs = sheet.tabs.map(({ name }) => name);
    const front = sheet.tabs.findIndex(({ id }) => id === sheet.front);
    // Rows count only on the same tab, and columns only in the same row, because each difference
    // of zero passes on to the next.
    const isBehind = (comment: PlacedComment) =>
      (tabs.indexOf(comment.sheet) - front || comment.row - sheet.row || comment.column - sheet.column) > 0;
    const behind = this.#comments.findIndex(isBehind);
    // With comments in A2 and A5 and the active cell A3, behind is 1: forward gives A5, back gives
    // A2. With none behind, forward starts again at the first and back takes the last; with behind
    // at 0, back takes index -1, the last as well.
    return by > 0 ? ids[Math.max(behind, 0)] : ids.at(behind < 0 ? -1 : behind - 1);
  }

  /**
   * The card opens after the worker has gone to the place. An id that is no longer in the list
   * does nothing.
   */
  show(id: string): void {
    const comment = this.#comments.find(({ entries: [first] }) => first.id === id);
    if (!comment) return;
    const view = this.#view;
    const shown = view.client.run('openPlace', placeOf(comment)).then(() => view.cards.open(id));
    view.do(shown);
  }

  begin(): NewComment<Promise<SheetEditRecord>> | undefined {
    const view = this.#view;
    const { sheet } = view;
    const here = sheet?.notes.here;
    if (!sheet) return undefined;
    if (here?.threaded) {
      view.cards.open(here.entries[0].id!);
      return undefined;
    }
    if (here) {
      view.host.notify(tr('This cell has a note. Delete the note to add a comment.'));
      return undefined;
    }
    if (refusesNotes(view)) return undefined;
    // Keys that selected the cell may still be on their way: the worker knows which it is.
    const place = view.client.ask('place', []);
    // The place was asked for once, when the comment was begun, so selecting another cell while
    // typing doesn't move it.
    const edit = async (text: string): Promise<SheetEditRecord> => {
      const { sheet: name, activeCell: at } = await place;
      return { op: 'add_comment', sheet: name, at, text, author: userName() };
    };
    const post = async (text: string) => view.client.edit(await edit(text));
    return { edit, post: text => this.#take(post(text)) };
  }

  answer(comment: string, text: string): Taken {
    return this.#take(this.#view.client.edit(this.edit('answer', comment, text)));
  }

  change(comment: string, text: string): Taken {
    return this.#take(this.#view.client.edit(this.edit('change', comment, text)));
  }

  /**
   * An answer carries its author; changed text is sent without one.
   */
  edit(what: 'answer' | 'change', comment: string, text: string): SheetEditRecord {
    return what === 'answer'
      ? { op: 'answer_comment', comment, text, author: userName() }
      : { op: 'change_comment', comment, text };
  }

  /**
   * The view gets the promise itself, failure included, while the caller hears true or false and
   * never a rejection.
   */
  #take(written: Promise<void>): Taken {
    this.#view.do(written);
    return written.then(
      () => true,
      () => false,
    );
  }

  resolve(comment: string, done: boolean): void {
    this.#edit({ op: 'resolve_comment', comment, done });
  }

  remove(comments: readonly string[]): void {
    this.#edit({ op: 'delete_comments', comments });
  }

  /**
   * For changes whose outcome no caller waits for; the view alone follows the promise.
   */
  #edit(record: SheetEditRecord): void {
    this.#view.do(this.#view.client.edit(record));
  }
}
