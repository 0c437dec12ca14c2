// A note that is being written, in its own box beside its cell. Whatever ends the writing keeps the text.
import { userName } from '#pages/shared/settings/settings.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { fieldOverCells } from '#pages/sheet/typing/field-over-cells.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { refusesNotes } from './refuse-notes.ts';

interface OpenNote {
  /** Keys that selected the cell may still be on their way: the worker knows which it is. */
  readonly place: Promise<{ readonly sheet: string; readonly activeCell: string }>;
  readonly before: string;
  readonly isNew: boolean;
}

export class NoteField {
  readonly element: HTMLTextAreaElement;
  readonly #view: SheetEditor;
  /** Nothing while no note is written. */
  #open: OpenNote | undefined;

  constructor(view: SheetEditor) {
    this.#view = view;
    const area = document.createElement('textarea');
    this.element = fieldOverCells(area, 'note-field', tr('Note'), () => view.focus());
    this.element.addEventListener('blur', () => this.#close());
    this.element.addEventListener('input', () => view.tellFrameSoon());
  }

  /** Opens the active cell's note, also one that is still to be made. */
  open(): void {
    const { sheet } = this.#view;
    if (!sheet || this.#view.refusesEdits()) return;
    if (this.#refusesThread() || refusesNotes(this.#view)) return;
    const place = this.#view.client.ask('place', []);
    const { element } = this;
    this.#open = this.#noteHere(place);
    const { before } = this.#open;
    void place.then(() => this.#fit(place)).catch(() => {});
    element.value = before;
    element.hidden = false;
    this.#view.tellFrameSoon();
    element.focus({ preventScroll: true });
    element.setSelectionRange(before.length, before.length);
  }

  #noteHere(place: OpenNote['place']): OpenNote {
    const here = this.#view.sheet?.notes.here;
    const author = userName();
    return { place, before: here?.entries[0].text ?? (author ? `${author}:\n` : ''), isNew: !here };
  }

  #refusesThread(): boolean {
    if (!this.#view.sheet?.notes.here?.threaded) return false;
    this.#view.host.notify(tr('This cell already has a comment. Reply to it instead.'));
    return true;
  }

  /** The cell turned out to be another one: what was typed meanwhile comes behind its own note. */
  #fit(place: OpenNote['place']): void {
    if (this.#open?.place !== place) return;
    const { before } = this.#open;
    const { element } = this;
    this.#open = this.#noteHere(place);
    if (this.#refusesThread()) {
      this.#open = undefined;
      element.hidden = true;
      this.#view.focus();
    } else if (this.#open.before !== before && element.value.startsWith(before)) {
      element.value = this.#open.before + element.value.slice(before.length);
    }
  }

  /** `scale` is the number of device pixels for one of the page. */
  show({ notes: { box } }: SheetState, scale: number): void {
    if (!this.#open) return;
    const { style } = this.element;
    style.translate = `${box.x / scale}px ${box.y / scale}px`;
    style.width = `${box.width / scale}px`;
    style.height = `${box.height / scale}px`;
  }

  /** What was written and isn't in the workbook yet. */
  get typed(): string | undefined {
    const { value } = this.element;
    return this.#open && value !== this.#open.before ? value : undefined;
  }

  /** The same as edits, for a copy of the workbook against a crash. */
  get edits(): readonly Promise<SheetEditRecord>[] {
    return this.#open && this.typed !== undefined ? [this.#edit(this.#open, this.typed)] : [];
  }

  async #edit({ place, isNew }: OpenNote, text: string): Promise<SheetEditRecord> {
    const { sheet, activeCell: at } = await place;
    return isNew
      ? { op: 'add_note', sheet, at, text, author: userName() }
      : { op: 'change_note', sheet, at, text };
  }

  #close(): void {
    const { edits } = this;
    if (!this.#open) return;
    this.#open = undefined;
    this.element.hidden = true;
    for (const edit of edits) this.#view.do(edit.then(record => this.#view.client.edit(record)));
  }
}
