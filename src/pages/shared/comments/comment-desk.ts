// Comments that are being written. What somebody has begun to type is there again when its card comes back into sight.
import type { CommentEditor, NewComment, Taken } from './comment-editor.ts';

export class CommentDesk {
  readonly editor: CommentEditor;
  /** Unfinished texts by what they answer or change. */
  readonly drafts = new Map<string, string>();
  /** Those whose field has had the keyboard. */
  readonly begun = new Set<string>();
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
    this.begun.delete('new');
    this.#pending = this.editor.begin();
    this.#changed(this.#pending !== undefined);
  }

  /** With a text the comment is written; without one it is given up. */
  end(text?: string): void {
    const pending = this.#pending;
    this.#pending = undefined;
    if (text !== undefined && pending) {
      this.#write('new', text, pending.post(text), () => {
        this.#pending ??= pending;
      });
    }
    this.#changed(false);
  }

  answer(id: string, text: string): void {
    this.#write(`answer ${id}`, text, this.editor.answer(id, text));
  }

  change(id: string, text: string): void {
    this.#write(`change ${id}`, text, this.editor.change(id, text));
  }

  /** What the document didn't take can still be changed, or copied elsewhere. */
  #write(draft: string, text: string, taken: Taken, again = () => {}): void {
    const keep = (isTaken: boolean) => {
      if (isTaken) return;
      if (!this.drafts.has(draft)) this.drafts.set(draft, text);
      again();
      this.#changed(draft === 'new');
    };
    if (typeof taken === 'boolean') keep(taken);
    else void taken.then(keep);
  }

  /** Takes unfinished texts into the document, which is about to be closed: nobody could go on with them. */
  postDrafts(): void {
    const { editor, drafts } = this;
    const written = [...drafts].filter(([, text]) => text.trim() !== '');
    if (written.length === 0 || editor.readOnly) return;
    drafts.clear();
    this.begun.clear();
    for (const [draft, text] of written) {
      const [what, id = ''] = /^(\w+) ?(.*)$/s.exec(draft)!.slice(1);
      if (what === 'new') this.end(text.trimEnd());
      else if (what === 'answer') this.answer(id, text.trimEnd());
      else this.change(id, text.trimEnd());
    }
    this.#changed(false);
  }
}
