// The text of a selected shape while somebody types into it, in a field over the shape. Whatever ends the typing keeps it.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { CharacterLook } from '#drawing/model/text.ts';
import { pressedKeys } from '#pages/shared/commands/shortcuts.ts';
import { equationAlone } from '#pages/shared/equations/equation-clipboard.ts';
import type { InnerObjects } from '#pages/shared/objects/place/inner-handles.ts';
import { settleText, typedColors } from '#pages/shared/objects/place/typed-look.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { setFieldFont } from '#pages/sheet/typing/field-font.ts';
import { fieldOverCells } from '#pages/sheet/typing/field-over-cells.ts';
import { StyledField, type StyledRun } from '#pages/sheet/typing/styled-field.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { fontCss } from '#painting/scene/font-css.ts';
import { equationMark, type TextStretch } from '#shapes/text/type-text.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';
import type { LetterRun, ObjectLetters } from '#xlsx/drawings/object-letters.ts';
import { sceneFont } from '#xlsx/grid/text/scene-font.ts';

type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>;

const lookKeys: Readonly<Record<string, string>> = {
  'Mod+B': 'font.bold',
  'Mod+I': 'font.italic',
  'Mod+U': 'font.underline',
};

/** A shape that holds an equation opens that. */
interface TextEditor extends SheetEditor {
  readonly equations: { open(): boolean };
}

export class ShapeTextField {
  readonly element: HTMLElement;
  readonly #field = new StyledField();
  readonly #view: TextEditor;
  /** Nothing while nobody types. `before` is the text that the workbook has. */
  #open: { readonly id: string; before: string } | undefined;
  #selected: TextStretch = { from: 0, to: 0 };
  #runs: readonly LetterRun[] | undefined;
  /** Where the click was that opened it, in fractions of the shape, until the field stands there. */
  #clicked: Point | undefined;
  #writing = new AbortController();

  constructor(view: TextEditor) {
    this.#view = view;
    this.element = fieldOverCells(this.#field.element, 'shape-text', tr('Text of the shape'), () => {
      this.end();
      view.focus();
    });
    this.element.addEventListener('blur', ({ relatedTarget }) => {
      // What is chosen in the ribbon is for the selected letters, and gives the keyboard back.
      if ((relatedTarget as Element | null)?.closest('.ribbon')) this.keep();
      else this.end();
    });
    this.element.addEventListener('input', () => {
      this.#settle();
      view.tellFrameSoon();
    });
    this.element.addEventListener('paste', event => {
      const equation = equationAlone(event.clipboardData?.getData('text/html') ?? '');
      if (!equation) return;
      event.preventDefault();
      this.#putEquation(equation);
    });
    this.element.addEventListener('keydown', event => {
      const command = lookKeys[pressedKeys(event)];
      if (!command) return;
      event.preventDefault();
      this.keep();
      view.do(Promise.resolve(view.host.run(command)));
    });
  }

  /** Opens the selected shape, if it can hold text, with the caret at a click; `typed` comes behind what it says. */
  open(typed = '', clicked?: Point): boolean {
    const text = this.#view.sheet?.objects.text;
    if (text?.equation) return this.#view.equations.open();
    if (!text || text.onlyEquations || this.#view.refusesEdits()) return false;
    this.#open = { id: text.id, before: text.text };
    this.#runs = undefined;
    this.#clicked = clicked;
    this.#writing.abort();
    this.#writing = new AbortController();
    const { signal } = this.#writing;
    document.addEventListener('selectionchange', () => this.#follow(), { signal });
    const { element } = this;
    this.#field.show([{ text: text.text + typed, style: {} }]);
    element.hidden = false;
    this.#view.tellFrameSoon();
    element.focus({ preventScroll: true });
    const { length } = this.#field.value;
    this.#select({ from: length, to: length });
    this.#tellSelected();
    return true;
  }

  /** Whether somebody is typing, who has the keyboard again then. */
  focus(): boolean {
    if (!this.#open) return false;
    this.element.focus({ preventScroll: true });
    this.#select(this.#selected);
    return true;
  }

  #select(stretch: TextStretch): void {
    this.#selected = stretch;
    this.#field.select(stretch);
  }

  #follow(): void {
    const selection = this.#open && document.activeElement === this.element && this.#field.selection;
    if (!selection) return;
    const { from, to } = this.#selected;
    this.#selected = selection;
    if (selection.from !== from || selection.to !== to) this.#tellSelected();
  }

  #tellSelected(): void {
    this.#view.do(this.#view.client.run('selectText', this.#selected));
  }

  /** A letter, F2 or Enter begins to type into the selected shape. */
  key({ key, ctrlKey, metaKey, altKey }: Keys): boolean {
    if (ctrlKey || metaKey || altKey) return false;
    if (key === 'F2' || key === 'Enter') return this.open();
    // Typed before the field had the keyboard.
    if (key.length === 1 && this.focus()) {
      document.execCommand('insertText', false, key);
      // The next one may come before the browser tells of the caret.
      this.#follow();
      return true;
    }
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
    // Whoever double-clicks a text wants to type, not to see the format pane.
    let types = false;
    inner.pick = at => {
      types = !isGroup() && this.open('', at);
      if (!types && !isGroup()) pick(at);
    };
    inner.open = () => {
      if (isGroup()) this.#view.do(Promise.resolve(client.told).then(() => this.open()));
      else if (!types) open?.();
    };
    return inner;
  }

  /** `scale` is the number of device pixels for one of the page. */
  show({ objects: { text, letters, unit, selected } }: SheetState, scale: number): void {
    if (!this.#open) return;
    if (text?.id !== this.#open.id) {
      this.end();
      return;
    }
    const { style } = this.element;
    const { box } = text;
    // Where letters differ, the field's lines are as high as its first ones.
    const { fontName: family = 'Calibri', fontSize: size = usualSize } =
      letters?.runs?.[0]?.look ?? letters?.look ?? {};
    const zoom = unit / scale / pixelsPerPoint;
    style.translate = `${box.x / scale}px ${box.y / scale}px`;
    style.width = `${box.width / scale}px`;
    style.height = `${box.height / scale}px`;
    style.rotate = `${selected[0]?.frame.rotation ?? 0}deg`;
    setFieldFont(this.element, { family, size, bold: false, italic: false }, zoom);
    Object.assign(style, this.#colorsOf(letters));
    style.textAlign = letters?.firstAlign ?? letters?.align ?? 'left';
    this.#showRuns(letters?.runs, zoom);
    this.#settle();
    this.#goToClick();
  }

  #goToClick(): void {
    const clicked = this.#clicked;
    if (!clicked || document.activeElement !== this.element) return;
    this.#clicked = undefined;
    if (this.typed) return;
    const { offsetWidth, offsetHeight } = this.element;
    // Turned shapes turn about their center.
    const { left, top, width, height } = this.element.getBoundingClientRect();
    this.#field.selectAt(
      left + width / 2 + (clicked.x - 0.5) * offsetWidth,
      top + height / 2 + (clicked.y - 0.5) * offsetHeight,
    );
    this.#follow();
  }

  /** Until the workbook has what was typed, the letters stay as they are. */
  #showRuns(runs: readonly LetterRun[] | undefined, zoom: number): void {
    const { value } = this.#field;
    const isKnown = runs && JSON.stringify(runs) === JSON.stringify(this.#runs);
    if (!runs || isKnown || runs.map(({ text }) => text).join('') !== value) return;
    this.#runs = runs;
    this.#field.show(runs.map(run => ({ text: run.text, style: this.#styleOf(run.look, zoom) })));
    if (document.activeElement === this.element) this.#select(this.#selected);
  }

  #styleOf(look: CharacterLook, zoom: number): StyledRun['style'] {
    const { fontName: family = 'Calibri', fontSize: size = usualSize, bold = false, italic = false } = look;
    const lines = [look.underline && 'underline', look.strikethrough && 'line-through'].filter(Boolean);
    const raised = look.baseline ? (look.baseline > 0 ? 'super' : 'sub') : undefined;
    return {
      font: fontCss(sceneFont({ family, size, bold, italic }, zoom)),
      color: resolveColorText(look.color, this.#view.objects.colors) ?? '',
      textDecoration: lines.join(' '),
      ...(raised && { verticalAlign: raised }),
    };
  }

  #colorsOf(letters: ObjectLetters | undefined) {
    const { colors } = this.#view.objects;
    const color = resolveColorText(letters?.look.color, colors) ?? '#000000';
    return typedColors(color, resolveColorText(letters?.ground, colors));
  }

  #settle(): void {
    settleText(this.element, this.#view.sheet?.objects.text?.vertical ?? 'top');
  }

  /** What was typed and isn't in the workbook yet. */
  get typed(): { readonly id: string; readonly text: string } | undefined {
    const open = this.#open;
    const { value } = this.#field;
    return open && value !== open.before ? { id: open.id, text: value } : undefined;
  }

  /** The workbook gets what was typed so far, and the field stays open. */
  keep(): void {
    const { typed } = this;
    if (!this.#open || !typed) return;
    this.#open.before = typed.text;
    this.#view.do(this.#view.client.run('typeText', typed.id, typed.text));
  }

  /** The workbook has it at once; here its mark stands for it. */
  #putEquation(markup: string): void {
    this.keep();
    if (!this.#open) return;
    // The browser tells of the caret a moment after the last letter.
    this.#follow();
    const { id } = this.#open;
    const { from, to } = this.#selected;
    const { value } = this.#field;
    const text = value.slice(0, from) + equationMark + value.slice(to);
    this.#view.do(this.#view.client.run('pasteEquation', id, { from, to }, markup));
    this.#open.before = text;
    this.#field.show([{ text, style: {} }]);
    this.#select({ from: from + 1, to: from + 1 });
    this.#settle();
  }

  /** Ends the typing, if somebody types. */
  end(): void {
    if (!this.#open) return;
    this.keep();
    this.#open = undefined;
    this.#writing.abort();
    this.element.hidden = true;
    this.#view.do(this.#view.client.run('selectText'));
  }
}
