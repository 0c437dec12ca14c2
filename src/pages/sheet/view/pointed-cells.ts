// Cells that are pointed at for a field: of a dialog, of a pane, or of a formula that is typed in another workbook.
import { type PointedField, pointedField } from '#pages/shared/dialogs/pointed-field.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { outerReference } from '#pages/sheet/typing/outer-reference.ts';

export class PointedCells {
  readonly #view: SheetEditor;
  readonly #element: HTMLElement;
  readonly #unsubscribe: () => void;
  /** Takes cells of the workbook that is looked at while a formula is typed in this one. */
  readonly #outer: PointedField = {
    take: (reference, _adds, from) =>
      this.#view.typing.picked(Promise.resolve(from && outerReference(from, reference))),
    finish: () => {
      this.#view.host.comeToFront();
      this.#view.do(this.#view.typing.commit('down'));
    },
  };
  /** The worker marks what is pointed at. */
  #isOn = false;

  constructor(view: SheetEditor, element: HTMLElement) {
    this.#view = view;
    this.#element = element;
    element.addEventListener('keydown', event => this.#finish(event), { capture: true });
    this.#unsubscribe = pointedField.subscribe(() => this.#begin());
  }

  /** The person looks at this workbook, or at another one. */
  shown(visible: boolean): void {
    if (visible) this.#stopOuter();
    else if (this.#view.typing.picks) pointedField.set(this.#outer);
    if (visible) this.#begin();
  }

  end(): void {
    if (this.#isOn) this.#view.do(this.#view.client.run('stopPointing'));
    this.#isOn = false;
  }

  close(): void {
    this.#stopOuter();
    this.#unsubscribe();
  }

  #begin(): void {
    const isAsked = pointedField.state() !== undefined;
    // A pane or a document around this workbook may ask for its cells, too.
    const isOutside = !this.#view.hasDialog;
    // A field of a pane keeps the keyboard.
    if (isOutside && !isAsked) this.end();
    if (this.#isOn || !isAsked || (isOutside && !this.#element.checkVisibility())) return;
    this.#isOn = true;
    this.#view.do(this.#view.client.run('startPointing', isOutside));
  }

  /** Enter ends a formula that waits in another workbook. */
  #finish(event: KeyboardEvent): void {
    const field = pointedField.state();
    if (event.key !== 'Enter' || this.#view.typing.active || !field?.finish) return;
    event.preventDefault();
    event.stopPropagation();
    field.finish();
  }

  #stopOuter(): void {
    if (pointedField.state() === this.#outer) pointedField.set(undefined);
  }
}
