// Cells that are pointed at for a field: of a dialog, of a pane, or of a formula that is typed in another workbook.
import { type PointedField, pointedField } from '#pages/shared/dialogs/pointed-field.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { outerReference } from '#pages/sheet/typing/outer-reference.ts';

export class PointedCells {
  readonly #view: SheetEditor;
  readonly #element: HTMLElement;
  readonly #unsubscribe: () => void;
  /** Takes cells of the workbook that is looked at while a formula is typed in this one, and what is typed there. */
  #outer: PointedField | undefined;
  /** The worker marks what is pointed at. */
  #isOn = false;

  constructor(view: SheetEditor, element: HTMLElement) {
    this.#view = view;
    this.#element = element;
    element.addEventListener('keydown', event => this.#key(event), { capture: true });
    element.addEventListener('beforeinput', event => this.#insert(event), { capture: true });
    this.#unsubscribe = pointedField.subscribe(() => {
      this.#begin();
      if (element.checkVisibility()) view.typing.showBar();
    });
  }

  /** The person looks at this workbook, or at another one. */
  shown(visible: boolean): void {
    if (visible) this.#stopOuter();
    else if (this.#view.typing.picks) this.#tell();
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

  /** A formula that waits in another workbook gets what is typed here. */
  #key(event: KeyboardEvent): void {
    const field = pointedField.state();
    if (event.isComposing || this.#view.typing.active || !field?.typing?.key(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  #insert(event: InputEvent): void {
    const { typing } = pointedField.state() ?? {};
    if (!typing || this.#view.typing.active || event.isComposing || !event.data) return;
    event.preventDefault();
    typing.insert(event.data);
  }

  /** Where somebody points, the formula bar shows what stands in the formula by now. */
  #tell(): void {
    const { typing } = this.#view;
    if (!typing.active) {
      this.#stopOuter();
      return;
    }
    const told = () => {
      if (pointedField.state() === this.#outer) this.#tell();
    };
    const later = (work: () => void) => {
      work();
      void typing.pending.after(told);
    };
    this.#outer = {
      typing: {
        text: typing.openField?.text ?? '',
        pick: (reference, from) => {
          const outer = reference.then(text => text && outerReference(from, text));
          if (typing.picks) later(() => typing.picked(outer));
        },
        key: event => {
          if (!typing.takesOutside(event)) return false;
          if (/^(?:Enter|Tab|Escape)$/.test(event.key)) this.#view.host.comeToFront();
          later(() => typing.pressOutside(event));
          return true;
        },
        insert: text => later(() => typing.insert(text)),
      },
    };
    pointedField.set(this.#outer);
  }

  #stopOuter(): void {
    if (this.#outer && pointedField.state() === this.#outer) pointedField.set(undefined);
    this.#outer = undefined;
  }
}
