// The text of a selected shape while somebody types into it, in a field over the shape. Whatever ends the typing keeps it.
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import { setFieldFont } from '#pages/sheet/typing/field-font.ts';
import { fieldOverCells } from '#pages/sheet/typing/field-over-cells.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { tr } from '#types/tr.ts';

type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>;

/** Between the shape's edge and its text, in pixels. */
const inset = 6;

export class ShapeTextField {
  readonly element: HTMLTextAreaElement;
  readonly #view: SheetView;
  /** Nothing while nobody types. */
  #open: { readonly id: string; readonly before: string } | undefined;

  constructor(view: SheetView) {
    this.#view = view;
    this.element = fieldOverCells(view, 'shape-text', tr('Text of the shape'));
    this.element.addEventListener('blur', () => this.#close());
    this.element.addEventListener('input', () => this.#settle());
  }

  /** Opens the selected shape, if it can hold text; `typed` comes behind what it says. */
  open(typed = ''): boolean {
    const text = this.#view.sheet?.objects.text;
    if (text?.equation) return this.#view.equations.open();
    if (!text || text.onlyEquations || this.#view.refusesEdits()) return false;
    this.#open = { id: text.id, before: text.text };
    const { element } = this;
    element.value = text.text + typed;
    element.hidden = false;
    this.#view.tellFrameSoon();
    element.focus({ preventScroll: true });
    element.setSelectionRange(element.value.length, element.value.length);
    return true;
  }

  /** A letter, F2 or Enter begins to type into the selected shape. */
  key({ key, ctrlKey, metaKey, altKey }: Keys): boolean {
    if (ctrlKey || metaKey || altKey) return false;
    if (key === 'F2' || key === 'Enter') return this.open();
    return key.length === 1 && this.open(key);
  }

  /** A second click on a shape that can hold text goes into it; within others it means what it did. */
  inside(inner: InnerObjects): InnerObjects {
    const { pick } = inner;
    inner.pick = at => void (this.open() || pick(at));
    return inner;
  }

  /** `scale` is the number of device pixels for one of the page. */
  show({ objects: { text, unit } }: SheetState, scale: number): void {
    if (!this.#open || text?.id !== this.#open.id) return;
    const { style } = this.element;
    const { box, size, family, bold, italic, align } = text;
    style.translate = `${box.x / scale}px ${box.y / scale}px`;
    style.width = `${box.width / scale}px`;
    style.height = `${box.height / scale}px`;
    setFieldFont(this.element, { family: family ?? 'Calibri', size, bold, italic }, unit / scale);
    style.textAlign = align;
    this.#settle();
  }

  /** The text stands as high in the field as it does in the shape. */
  #settle(): void {
    const { element } = this;
    const vertical = this.#view.sheet?.objects.text?.vertical ?? 'top';
    const { height } = element.style;
    element.style.paddingTop = element.style.height = '0';
    const needed = element.scrollHeight;
    element.style.height = height;
    const room = element.clientHeight - needed;
    element.style.paddingTop = `${Math.max(vertical === 'top' ? inset : vertical === 'center' ? room / 2 : room, 0)}px`;
  }

  #close(): void {
    const open = this.#open;
    if (!open) return;
    this.#open = undefined;
    this.element.hidden = true;
    const { value } = this.element;
    if (value !== open.before) this.#view.do(this.#view.client.run('typeText', open.id, value));
  }
}
