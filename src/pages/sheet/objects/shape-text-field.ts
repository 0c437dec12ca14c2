// The text of a selected shape while somebody types into it, in a field over the shape. Whatever ends the typing keeps it.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { contrastRatio } from '#drawing/colors/luminance.ts';
import { pressedKeys } from '#pages/shared/commands/shortcuts.ts';
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { setFieldFont } from '#pages/sheet/typing/field-font.ts';
import { fieldOverCells } from '#pages/sheet/typing/field-over-cells.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import { tr } from '#types/tr.ts';
import type { ObjectLetters } from '#xlsx/drawings/object-letters.ts';

type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>;

/** Letters look alike in the whole shape, whatever of them is selected here. */
const lookKeys: Readonly<Record<string, string>> = {
  'Mod+B': 'font.bold',
  'Mod+I': 'font.italic',
  'Mod+U': 'font.underline',
};

/** Between the shape's edge and its text, in pixels. */
const inset = 6;

/** A shape that holds an equation opens that. */
interface TextEditor extends SheetEditor {
  readonly equations: { open(): boolean };
}

export class ShapeTextField {
  readonly element: HTMLTextAreaElement;
  readonly #view: TextEditor;
  /** Nothing while nobody types. */
  #open: { readonly id: string; readonly before: string } | undefined;

  constructor(view: TextEditor) {
    this.#view = view;
    this.element = fieldOverCells(view, 'shape-text', tr('Text of the shape'));
    this.element.addEventListener('blur', () => this.#close());
    this.element.addEventListener('input', () => this.#settle());
    this.element.addEventListener('keydown', event => {
      const command = lookKeys[pressedKeys(event)];
      if (!command) return;
      event.preventDefault();
      view.do(Promise.resolve(view.host.run(command)));
    });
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

  /**
   * A second click on a shape that can hold text goes into it; within others it means what it did. In a group, it selects
   * what lies there.
   */
  inside(inner: InnerObjects): InnerObjects {
    const { pick, open } = inner;
    const { client } = this.#view;
    const isGroup = () => this.#view.sheet?.objects.selected[0]?.kind === 'group';
    inner.pick = at => {
      if (!isGroup() && !this.open()) pick(at);
    };
    inner.open = () => {
      if (isGroup()) this.#view.do(Promise.resolve(client.told).then(() => this.open()));
      else open?.();
    };
    return inner;
  }

  /** `scale` is the number of device pixels for one of the page. */
  show({ objects: { text, letters, unit } }: SheetState, scale: number): void {
    if (!this.#open || text?.id !== this.#open.id) return;
    const { style } = this.element;
    const { box } = text;
    const { fontName: family = 'Calibri', fontSize: size = usualSize, bold, italic } = letters?.look ?? {};
    style.translate = `${box.x / scale}px ${box.y / scale}px`;
    style.width = `${box.width / scale}px`;
    style.height = `${box.height / scale}px`;
    setFieldFont(this.element, { family, size, bold: bold === true, italic: italic === true }, unit / scale);
    Object.assign(style, this.#colorsOf(letters));
    style.textAlign = letters?.align ?? 'left';
    this.#settle();
  }

  /** As the shape shows them, as far as the letters can be read then. */
  #colorsOf(letters: ObjectLetters | undefined) {
    const { colors } = this.#view.objects;
    const color = resolveColorText(letters?.look.color, colors) ?? '#000000';
    const background = resolveColorText(letters?.ground, colors) ?? '#ffffff';
    return contrastRatio(color, background) > 1.3
      ? { color, background }
      : { color, background: contrastRatio(color, '#ffffff') > 1.3 ? '#ffffff' : '#595959' };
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
