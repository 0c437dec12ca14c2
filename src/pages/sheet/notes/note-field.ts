// A note that is being written, in its own box beside its cell. Whatever ends the writing keeps the text.
import { userName } from '#pages/shared/user-name.ts';
import { fieldOverCells } from '#pages/sheet/typing/field-over-cells.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { tr } from '#types/tr.ts';
import { cellAddress } from '#xlsx/model/address.ts';

export class NoteField {
  readonly element: HTMLTextAreaElement;
  readonly #view: SheetView;
  /** Nothing while no note is written. */
  #open:
    | { readonly sheet: string; readonly at: string; readonly before: string; readonly isNew: boolean }
    | undefined;

  constructor(view: SheetView) {
    this.#view = view;
    this.element = fieldOverCells(view, 'note-field', tr('Note'));
    this.element.addEventListener('blur', () => this.#close());
  }

  /** Opens the active cell's note, also one that is still to be made. */
  open(): void {
    const { sheet } = this.#view;
    if (!sheet || this.#view.refusesEdits()) return;
    const { here } = sheet.notes;
    if (here?.threaded) {
      this.#view.host.notify(tr('This cell already has a comment. Reply to it instead.'));
      return;
    }
    const name = sheet.tabs.find(({ id }) => id === sheet.front)?.name ?? '';
    const author = userName();
    const before = here?.entries[0].text ?? (author ? `${author}:\n` : '');
    this.#open = { sheet: name, at: cellAddress(sheet.row, sheet.column), before, isNew: !here };
    const { element } = this;
    element.value = before;
    element.hidden = false;
    this.#view.tellFrameSoon();
    element.focus({ preventScroll: true });
    element.setSelectionRange(before.length, before.length);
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
    const { sheet, at, isNew } = open;
    const edit = isNew
      ? ({ op: 'add_note', sheet, at, text, author: userName() } as const)
      : ({ op: 'change_note', sheet, at, text } as const);
    this.#view.do(this.#view.client.edit(edit));
  }
}
