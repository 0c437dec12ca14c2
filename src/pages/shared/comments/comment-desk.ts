// Comments that are being written. What somebody has begun to type is there again when its card comes back into sight.
import type { CommentEditor, NewComment } from './comment-editor.ts';

export class CommentDesk {
  readonly editor: CommentEditor;
  /** Unfinished texts by what they answer or change. */
  readonly drafts = new Map<string, string>();
  /** `isNew` asks that the pane shows where no cards do. */
  readonly #changed: (isNew: boolean) => void;
  #pending: NewComment | undefined;

  constructor(editor: CommentEditor, changed: (isNew: boolean) => void) {
    this.editor = editor;
    this.#changed = changed;
  }

  /** The comment whose text is being written. */
  get pending(): NewComment | undefined {
    return this.#pending;
  }

  begin(): void {
    this.#pending = this.editor.begin();
    this.#changed(this.#pending !== undefined);
  }

  /** With a text the comment is written; without one it is given up. */
  end(text?: string): void {
    const pending = this.#pending;
    this.#pending = undefined;
    if (text !== undefined) pending?.post(text);
    this.#changed(false);
  }
}
