// The look at the caret: what the text there has, and what was chosen for text yet to be typed.
import { isCaret } from '#docx/edit/document/positions.ts';
import { type FormatAt, formatAt, type TextFormat } from '#docx/edit/format/format-at.ts';
import { type CopiedLook, copiedLook, paintLook } from '#docx/edit/format/format-painter.ts';
import { formatText, wordAround } from '#docx/edit/format/format-text.ts';
import type { RunChange } from '#docx/edit/format/run-changes.ts';
import { tr } from '#types/tr.ts';
import type { WordView } from './word-view.ts';

interface Chosen {
  readonly change: RunChange;
  readonly look: Partial<TextFormat>;
}

export class FormatState {
  readonly #view: WordView;
  #chosen: readonly Chosen[] = [];
  #copied: CopiedLook | undefined;

  constructor(view: WordView) {
    this.#view = view;
  }

  /** As the ribbon shows it. */
  get now(): FormatAt {
    const format = formatAt(this.#view.session.document, this.#view.selection);
    const text: TextFormat = Object.assign({}, format.text, ...this.#chosen.map(({ look }) => look));
    return { ...format, text };
  }

  /** What typed text takes on. */
  get changes(): readonly RunChange[] {
    return this.#chosen.map(({ change }) => change);
  }

  /** Changes the selected text, or else what is typed next. `look` is what the ribbon shows until then. */
  choose(name: string, change: RunChange, look: Partial<TextFormat>): void {
    const view = this.#view;
    const { document } = view.session;
    const { paragraph } = view.selection.focus;
    const isBetween = isCaret(wordAround(document, view.selection));
    if (isBetween && document.paragraphs[paragraph]!.text !== '') {
      this.#chosen = [...this.#chosen, { change, look }];
      view.changed();
    } else view.edit(name, formatText(change));
    view.focus();
  }

  get isPainting(): boolean {
    return this.#copied !== undefined;
  }

  /** The next selection takes on the look of this one. */
  togglePainter(): void {
    const { session, selection } = this.#view;
    this.#copied = this.#copied ? undefined : copiedLook(session.document, selection);
    this.#view.focus();
    this.#view.changed();
  }

  /** The mouse has selected something. */
  paint(): void {
    const copied = this.#copied;
    this.#copied = undefined;
    if (copied) this.#view.edit(tr('Format Painter'), paintLook(copied));
  }

  /** The caret went elsewhere. */
  forget(): void {
    this.#chosen = [];
  }
}
