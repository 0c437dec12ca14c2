// Comments that are being written. What somebody has begun to type is there again when its card comes back into sight.
import type { CommentEditor, Discussion, NewComment, Taken } from './comment-editor.ts';

export class CommentDesk<Edit = unknown> {
  readonly editor: CommentEditor<Edit>;
  /** Unfinished texts by what they answer or change. */
  readonly drafts = new Map<string, string>();
  /** Those whose field has had the keyboard. */
  readonly begun = new Set<string>();
  /** `isNew` asks that the pane shows where no cards do. */
  readonly #changed: (isNew: boolean) => void;
  readonly #typed: () => void;
  #pending: NewComment<Edit> | undefined;

  /** `typed` hears of each letter. */
  constructor(editor: CommentEditor<Edit>, changed: (isNew: boolean) => void, typed = () => {}) {
    this.editor = editor;
    this.#changed = changed;
    this.#typed = typed;
  }

  /** The comment whose text is being written. */
  get pending(): NewComment<Edit> | undefined {
    return this.#pending;
  }

  /** The text as it stands in its field; none where it says what the document has. */
  write(draft: string, text: string | undefined): void {
    if (text === undefined) this.drafts.delete(draft);
    else this.drafts.set(draft, text);
    this.#typed();
  }

  /** All that is only half written. */
  get typed(): string {
    return this.#written.map(({ text }) => text).join('\n');
  }

  /** The same as edits, for a copy of the document against a crash. */
  get edits(): readonly Edit[] {
    return this.#written.flatMap(({ what, id, text }) => {
      const edit = what === 'new' ? this.#pending?.edit(text) : this.editor.edit(what, id, text);
      return edit === undefined ? [] : [edit];
    });
  }

  get #written() {
    return [...this.drafts].flatMap(([draft, text]) => {
      const [what, id = ''] = /^(\w+) ?(.*)$/s.exec(draft)!.slice(1);
      const isWritten = text.trim() !== '';
      return isWritten ? [{ what: what as 'new' | 'answer' | 'change', id, text: text.trimEnd() }] : [];
    });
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

  /**
   * The document was read anew, and another program may have given its comments other ids: what is being written goes to
   * the same ones. `before` are those it had; an answer to one that is gone never lands at another.
   */
  follow(before: readonly Discussion[]): void {
    const [old, now] = [remarksOf(before), remarksOf(this.editor.discussions())];
    const followed = (draft: string): string[] => {
      const [what, id] = draft.split(/ (.*)/s);
      const asked = old.find(remark => remark.id === id);
      if (!asked) return [draft];
      const alike = now.filter(({ author, date }) => author === asked.author && date === asked.date);
      const found = alike.find(({ text }) => text === asked.text) ?? alike[0];
      if (found) return [`${what} ${found.id}`];
      return now.some(remark => remark.id === id) ? [] : [draft];
    };
    const drafts = [...this.drafts].flatMap(([draft, text]) =>
      followed(draft).map(each => [each, text] as const),
    );
    const begun = [...this.begun].flatMap(followed);
    this.drafts.clear();
    this.begun.clear();
    for (const [draft, text] of drafts) this.drafts.set(draft, text);
    for (const draft of begun) this.begun.add(draft);
  }

  /** Takes unfinished texts into the document, which is about to be saved or closed. */
  postDrafts(): void {
    const written = this.#written;
    if (written.length === 0 || this.editor.readOnly) return;
    this.drafts.clear();
    this.begun.clear();
    for (const { what, id, text } of written) {
      if (what === 'new') this.end(text);
      else this[what](id, text);
    }
    this.#changed(false);
  }
}

const remarksOf = (discussions: readonly Discussion[]) => discussions.flatMap(({ remarks }) => remarks);
