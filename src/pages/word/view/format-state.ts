// The look at the caret: what the text there has, and what was chosen for text yet to be typed.

import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { type FormatAt, formatAt, type TextFormat } from '#docx/edit/format/format-at.ts';
import { type CopiedLook, copiedLook, paintLook } from '#docx/edit/format/format-painter.ts';
import { wordAround } from '#docx/edit/format/format-text.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { type TextLook, textLook } from '#docx/edit/format/text-look.ts';
import { wholeStory } from '#docx/edit/records/record-place.ts';
import { paneHasKeyboard } from '#pages/shared/editor/pane-keyboard.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

interface Chosen {
  readonly change: RunChange;
  readonly look: Partial<TextFormat>;
}

const doubleClickMs = 500;

const formatOfStory = (text: WordEditingDocument): FormatAt => formatAt(text, wholeStory(text));

export class FormatState {
  readonly #view: WordEditor;
  #chosen: readonly Chosen[] = [];
  #told: { readonly from: readonly unknown[]; readonly format: FormatAt } | undefined;
  #copied: CopiedLook | undefined;
  #isPainting = false;
  #keepsPainting = false;
  #painterAt = Number.NEGATIVE_INFINITY;

  constructor(view: WordEditor) {
    this.#view = view;
  }

  /** As the ribbon shows it: the same record until something of it may have changed. */
  get now(): FormatAt {
    const { session, selection } = this.#view;
    const [box] = this.#view.objects.texts;
    const from = [session.document, selection, this.#chosen, box && `${box.part} ${box.address}`];
    if (from.some((each, at) => each !== this.#told?.from[at])) {
      const format = box
        ? formatOfStory(new WordEditingDocument(session.document.model, box))
        : formatAt(session.document, selection);
      const text: TextFormat = Object.assign({}, format.text, ...this.#chosen.map(({ look }) => look));
      this.#told = { from, format: { ...format, text } };
    }
    return this.#told!.format;
  }

  /** What typed text takes on. */
  get changes(): readonly RunChange[] {
    return this.#chosen.map(({ change }) => change);
  }

  /** Changes the selected text, or else what is typed next. `look` is what the ribbon shows until then. */
  choose(change: TextLook, look: Partial<TextFormat>): void {
    const view = this.#view;
    const { document } = view.session;
    const { paragraph } = view.selection.focus;
    const isBetween = isCaret(wordAround(document, view.selection)) && view.objects.texts.length === 0;
    if (isBetween && document.paragraph(paragraph)!.text !== '') {
      this.#chosen = [...this.#chosen, { change: textLook(change), look }];
      view.tellFrameSoon();
    } else view.apply({ op: 'format_text', ...change });
    if (!paneHasKeyboard()) view.focus();
  }

  get isPainting(): boolean {
    return this.#isPainting || this.#view.objects.painter.isPainting;
  }

  /** The next selection takes on the look of this one; after a double click, every further one until Escape. */
  togglePainter(): void {
    const { objects } = this.#view;
    if (objects.painter.isPainting || (!this.#isPainting && objects.shown)) {
      objects.painter.toggle();
      this.#view.focus();
      return;
    }
    const now = performance.now();
    const isDoubleClick = this.#isPainting && now - this.#painterAt < doubleClickMs;
    this.#painterAt = now;
    this.#keepsPainting = isDoubleClick;
    this.#isPainting = isDoubleClick || !this.#isPainting;
    if (this.#isPainting && !isDoubleClick) this.copyLook();
    this.#view.focus();
    this.#view.tellFrameSoon();
  }

  /** Answers whether there was anything to stop. */
  stopPainting(): boolean {
    const was = this.#view.objects.painter.stop() || this.#isPainting;
    this.#isPainting = this.#keepsPainting = false;
    if (was) this.#view.tellFrameSoon();
    return was;
  }

  copyLook(): void {
    this.#copied = copiedLook(this.#view.session.document, this.#view.selection);
  }

  /** Gives the selection the look that was copied last. */
  pasteLook(): void {
    if (this.#copied) this.#view.edit(tr('Format Painter'), paintLook(this.#copied));
  }

  /** The mouse has selected something. */
  paint(): void {
    if (!this.#isPainting) return;
    if (!this.#keepsPainting) this.#isPainting = false;
    this.pasteLook();
  }

  /** The caret went elsewhere. */
  forget(): void {
    this.#chosen = [];
  }
}
