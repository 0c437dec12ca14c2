// A note that is being written, in its own box beside its cell. Whatever ends the writing keeps the text.
import { userName } from '#pages/shared/settings/settings.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { fieldOverCells } from '#pages/sheet/typing/field-over-cells.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';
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

  #close(): void {
    const open = this.#open;
    if (!open) return;
    this.#open = undefined;
    this.element.hidden = true;
    const text = this.element.value;
    if (text === open.before) return;
    const { place, isNew } = open;
    const written = place.then(({ sheet, activeCell: at }) =>
      this.#view.client.edit(
        isNew
          ? { op: 'add_note', sheet, at, text, author: userName() }
          : { op: 'change_note', sheet, at, text },
      ),
    );
    this.#view.do(written);
  }
}
