// Equations of sheets stand in boxes of their own. One is written in a field over its box, which draws itself; whatever ends
// the writing puts it into the drawing as one step.
import type { MathInput } from '#math/edit/apply-edit.ts';
import { changedLook, lookInEquation } from '#math/edit/drawn-letters.ts';
import { MathPlaces, type MathSelection } from '#math/edit/places.ts';
import { caretReach } from '#math/layout/math-box.ts';
import { mathPrimitives } from '#math/layout/paint-math.ts';
import type { FontLook, FontSource } from '#pages/shared/commands/font-commands.ts';
import { isForWindow } from '#pages/shared/commands/shortcuts.ts';
import { newDrawnEquation, writtenEquation, zoneOf } from '#pages/shared/equations/drawn-equation.ts';
import { takeEquationClipboard } from '#pages/shared/equations/equation-clipboard.ts';
import type { EquationSource } from '#pages/shared/equations/equation-commands.ts';
import {
  EquationEditor,
  type EquationHost,
  type OpenEquation,
} from '#pages/shared/equations/equation-editor.ts';
import { EquationMarks } from '#pages/shared/equations/equation-marks.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { objectColor } from '#pages/shared/objects/theme-colors.ts';
import { Caret } from '#pages/shared/surface/caret.ts';
import { TextInput } from '#pages/shared/surface/text-input.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { EquationBox } from '#text/model/text-layout.ts';
import { equationBox } from '#text/paragraphs/equation-box.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';

type Size = Pick<Box, 'width' | 'height'>;

/**
 * Markup and selection go back together, since the places of a selection only fit the markup they
 * were taken from.
 */
interface Moment {
  readonly markup: string;
  readonly selection: MathSelection;
}

/**
 * Not changed in place: an edit makes a new object, which is why `#composing` can keep an older
 * one and go back to it.
 */
interface Writing extends Moment {
  /** Of the box. */
  readonly id: string;
  readonly size: number;
  readonly before: string;
  /** For steps back within the field, and on again. */
  readonly undone: readonly Moment[];
  readonly done: readonly Moment[];
}

/** Points of letters in new boxes. */
const usualSize = 11;
/** Room around the formula, in pixels. */
const margin = 4;

/**
 * Typed text and changes of letters go through `write`, which makes a new `Writing`; `#set` stores
 * it, draws it and has the frame told. The workbook hears of it only through `keep`, which
 * `#close` calls before it drops the writing. At most one equation is open, and `#open` holds it.
 */
export class SheetEquations implements EquationHost, EquationSource {
  readonly element = document.createElement('div');
  /**
   * It gets `this` before the private fields below exist, so it can't ask its host for the
   * equation while it is being made.
   */
  readonly editor = new EquationEditor(this);
  readonly #view: SheetEditor;
  readonly #canvas = document.createElement('canvas');
  readonly #input: TextInput;
  readonly #caret: Caret;
  readonly #marks: EquationMarks;
  #open: Writing | undefined;
  /** Pixels of the page for a point of the formula. */
  #scale = pixelsPerPoint;
  /** What an input method holds stands in the place of this. */
  #composing: Writing | undefined;

  constructor(view: SheetEditor) {
    this.#view = view;
    const { element } = this;
    element.className = 'equation-field';
    element.hidden = true;
    element.dataset.beside = '';
    element.append(this.#canvas);
    this.#input = new TextInput(tr('Equation'), {
      insert: text => this.write({ type: text }),
      compose: text => this.#compose(text),
      key: event => this.#key(event),
      clipboard: event => takeEquationClipboard(this, event),
      focused: has => has && this.#draw(),
    });
    const surface = { overlay: element, zoom: 1, place: placeOver };
    this.#caret = new Caret(surface, this.#input.element);
    this.#marks = new EquationMarks(this.editor, () => surface);
    for (const type of ['mousedown', 'contextmenu', 'wheel', 'copy', 'cut', 'paste'])
      element.addEventListener(type, event => event.stopPropagation());
    element.addEventListener('keydown', event => {
      if (!isForWindow(event)) event.stopPropagation();
    });
    element.addEventListener('pointerdown', event => this.#press(event));
    element.addEventListener('dblclick', () => this.editor.selectWord());
    element.addEventListener('pointermove', event => {
      if (event.buttons === 1) this.editor.press(this.#pointAt(event), true);
    });
    this.#input.element.addEventListener('blur', event => this.#left(event.relatedTarget));
  }

  get readOnly(): boolean {
    return this.#view.readOnly;
  }

  /**
   * Measured anew for each call, so it fits the markup and the scale of the moment. It is
   * undefined, too, when the formula can't be laid out.
   */
  get equation(): OpenEquation | undefined {
    const open = this.#open;
    const box = open && this.#box(open);
    if (!open || !box) return undefined;
    const scale = this.#scale;
    // Stops count in points from the baseline, the field in pixels from its corner. At scale 2, a
    // stop at x 10 comes to 4 + 20 = 24 pixels.
    const carets = box.carets.map(({ x, y, size, ...stop }) => ({
      ...stop,
      x: margin + x * scale,
      y: margin + (box.ascent + y - caretReach.above * size) * scale,
      width: 0,
      height: (caretReach.above + caretReach.below) * size * scale,
    }));
    return { zone: zoneOf(open.markup), selection: open.selection, carets };
  }

  #box({ markup, size }: Pick<Writing, 'markup' | 'size'>): EquationBox | undefined {
    return equationBox(markup, { size, scale: 1 }, pageMeasurer());
  }

  /** Opens the equation of the selected box; `false` where there is none. */
  open(): boolean {
    const text = this.#view.sheet?.objects.text;
    if (!text?.equation || this.#view.refusesEdits()) return false;
    const { argument, index } = new MathPlaces(zoneOf(text.equation)).all.at(-1)!;
    this.#open = {
      id: text.id,
      size: text.size,
      before: text.equation,
      markup: text.equation,
      selection: { focus: { argument, index } },
      undone: [],
      done: [],
    };
    // Shown before the focus is asked for: what lies in a hidden element can't take it.
    this.element.hidden = false;
    this.#view.tellFrameSoon();
    this.#input.focus();
    return true;
  }

  /** `scale` is the number of device pixels for one of the page. */
  show({ objects: { text, unit } }: SheetState, scale: number): void {
    if (!this.#open) return;
    // Another object may be selected by now; the field then keeps its place and scale.
    if (text && text.id === this.#open.id) {
      const { x, y } = text.box;
      // The box comes in device pixels. At scale 2, an x of 300 is 150 on the page, and the field
      // starts at 146, so that the formula behind its margin meets the box.
      this.element.style.translate = `${x / scale - margin}px ${y / scale - margin}px`;
      this.#scale = unit / scale;
    }
    this.#draw();
  }

  #draw(): void {
    const open = this.#open;
    const box = open && this.#box(open);
    if (!box) return;
    const canvas = this.#canvas;
    // What the sheet shows of it stays out of sight.
    const before = this.#box({ ...open, markup: open.before }) ?? box;
    // Large enough for both, so that a shortened formula still covers the old one. At scale 2,
    // with 30 points now and 50 before, the width is 50 * 2 + 8 = 108 pixels.
    const [width, height] = [
      Math.max(box.width, before.width),
      Math.max(box.ascent + box.descent, before.ascent + before.descent),
    ].map(length => length * this.#scale + 2 * margin) as [number, number];
    const pixels = devicePixelRatio;
    // Setting the size also wipes the canvas, so nothing has to be cleared before painting.
    canvas.width = Math.ceil(width * pixels);
    canvas.height = Math.ceil(height * pixels);
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
    const context = canvas.getContext('2d')!;
    // Painting multiplies everything by the scale, so the margin is divided by it first: 4 pixels
    // at scale 2 are 2 points.
    const [left, baseline] = [margin / this.#scale, margin / this.#scale + box.ascent];
    const primitives = mathPrimitives(box, left, baseline, '#000000');
    paintScene(context, { primitives }, this.#scale * pixels);
    this.#marks.show();
    const caret = this.editor.caret();
    if (caret) this.#caret.show(caret);
    else this.#caret.hide();
    const formula = this.editor.text() ?? '';
    this.#input.describe(formula, formula.length);
  }

  #pointAt({ clientX, clientY }: PointerEvent) {
    const { left, top } = this.element.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  #press(event: PointerEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.element.setPointerCapture(event.pointerId);
    this.editor.press(this.#pointAt(event));
    this.#input.focus();
  }

  #key(event: KeyboardEvent): boolean {
    if (isForWindow(event)) {
      // What was written is handed over first, as a command of the window may need it in the
      // workbook.
      this.leave();
      return false;
    }
    const hasModifier = event.ctrlKey || event.metaKey;
    const look = hasModifier && ({ b: 'bold', i: 'italic' } as const)[event.key.toLowerCase()];
    const { letters } = this;
    if (look && letters) {
      void letters.change('', { [look]: !letters.font[look] });
      return true;
    }
    const isStep = hasModifier && /^[zy]$/i.test(event.key);
    if (isStep) this.#step(event.key.toLowerCase() === 'y' || event.shiftKey);
    else if (hasModifier && event.key.toLowerCase() === 'a') this.editor.selectAll();
    else if (event.key === 'Enter') this.leave();
    else return this.editor.key(event);
    return true;
  }

  #step(isForward: boolean): void {
    const open = this.#open;
    if (!open) return;
    const { markup, selection, done, undone } = open;
    const now = { markup, selection };
    const next = isForward ? undone.at(-1) : done.at(-1);
    if (!next) return;
    // The present moment changes lists with a step. With done [a, b] and c shown, a step back
    // shows b and leaves done [a] and undone [c]; a step forward shows c again.
    this.#set({
      ...open,
      ...next,
      done: isForward ? [...done, now] : done.slice(0, -1),
      undone: isForward ? undone.slice(0, -1) : [...undone, now],
    });
  }

  #set(open: Writing): void {
    // Stored first, since drawing and the caret read it from `#open`.
    this.#open = open;
    this.#draw();
    this.#view.tellFrameSoon();
  }

  select(selection: MathSelection): void {
    if (this.#open) this.#set({ ...this.#open, selection });
  }

  write(input: MathInput): void {
    const open = this.#open;
    const written = open && writtenEquation(open.markup, open.selection, input, { size: open.size });
    if (!open || !written) return;
    // Input that only moves the selection is no step, and what was undone can still be done again.
    if (written.markup === open.markup) this.select(written.selection);
    else {
      const { markup, selection } = open;
      this.#set({ ...open, ...written, done: [...open.done, { markup, selection }], undone: [] });
    }
    this.#input.focus();
  }

  /** Those of the open equation, or of the selected box with one, for the commands that change letters elsewhere. */
  get letters(): FontSource | undefined {
    const shown = this.#open ?? this.#selected;
    if (!shown) return undefined;
    const { markup, selection } = shown;
    const { fontSize: size = shown.size, ...look } = lookInEquation(zoneOf(markup), selection) ?? {};
    // Bold and italic stay out of the change when they aren't named, unlike `false`, which turns
    // them off. Sizes end at 400.
    const change = ({ size: fontSize, color: chosen = 'auto', bold, italic }: FontLook) => {
      const color = objectColor(chosen);
      const next = {
        ...(fontSize && { fontSize: Math.min(fontSize, 400) }),
        ...(color && { color }),
        ...(bold !== undefined && { bold }),
        ...(italic !== undefined && { italic }),
      };
      // Asked before `open` changes the answer: a box that was merely selected is opened for this
      // one change and closed after it, which sends the change to the workbook.
      const isOpen = this.#open !== undefined;
      if (!isOpen && !this.open()) return;
      this.write({ look: changedLook(() => next) });
      if (!isOpen) this.leave();
    };
    return {
      enabled: !this.readOnly,
      font: { size, bold: look.bold === true, italic: look.italic === true },
      change: (_step, font) => change(font),
      // From 11, a change by -2 gives 9; from 1 it stays at 1.
      resize: by => change({ size: Math.max(1, size + by) }),
    };
  }

  /** All of the equation that the selected box holds. */
  get #selected(): Pick<Writing, 'markup' | 'size' | 'selection'> | undefined {
    const { equation: markup, size = 0 } = this.#view.sheet?.objects.text ?? {};
    return markup === undefined
      ? undefined
      : { markup, size, selection: { focus: { argument: '', index: 0 } } };
  }

  #compose(text: string): void {
    // What the last call typed is taken back before the new text goes in. For "n" and then "ni",
    // the formula x becomes xn, then x again, then xni, and `done` gains one step instead of two.
    // An empty text only takes back.
    if (this.#composing) this.#set(this.#composing);
    this.#composing = text === '' ? undefined : this.#open;
    if (text) this.write({ type: text });
  }

  /** The cells have the keys again. */
  leave(): void {
    // Closed before the focus moves, so the blur that follows finds nothing open.
    this.#close();
    this.#view.focus();
  }

  /** Takes the keys, if an equation is open. */
  focus(): boolean {
    if (this.#open) this.#input.focus();
    return this.#open !== undefined;
  }

  remove(): void {
    // Dropped without `keep`, as the box goes away, and a late change would have nowhere to go.
    this.#open = undefined;
    this.element.hidden = true;
    this.#view.objects.remove();
    this.#view.focus();
  }

  /** The ribbon's tab is about the equation; whatever else takes the keyboard ends the writing. */
  #left(to: EventTarget | null): void {
    // Going to something outside the sheet's view, such as the ribbon, leaves the field open.
    if (to instanceof Element && !to.closest('.sheet-view')) return;
    // Here the whole window lost the focus rather than the field, so the writing stays open until
    // the person comes back.
    if (to === null && !document.hasFocus()) return;
    this.#close();
  }

  #close(): void {
    if (!this.#open) return;
    this.keep();
    this.#open = undefined;
    this.element.hidden = true;
    this.#view.tellFrameSoon();
  }

  /** What was written and isn't in the workbook yet. */
  get written(): { readonly id: string; readonly markup: string; readonly size: Size } | undefined {
    const open = this.#open;
    // An equation that was opened and left as it was makes no step in the workbook.
    if (!open || open.markup === open.before) return undefined;
    const box = this.#box(open);
    const { id, markup } = open;
    return box && { id, markup, size: { width: box.width, height: box.ascent + box.descent } };
  }

  /** The workbook gets what was written so far, and the field stays open. */
  keep(): void {
    const { written } = this;
    if (!this.#open || !written) return;
    const { id, markup, size } = written;
    // Moved on before the worker answers, so a second call in the meantime doesn't send the same
    // markup again.
    this.#open = { ...this.#open, before: markup };
    this.#view.do(this.#view.client.run('writeEquation', id, markup, size));
  }

  /** A new equation stands in the middle of the view, and opens. */
  insert(formula?: string): void {
    // The ribbon leaves the field open, and what was written there isn't in the workbook yet.
    this.#close();
    this.#view.do(this.#insert(formula));
  }

  async #insert(formula: string | undefined): Promise<void> {
    const { sheet, client, typing } = this.#view;
    // What is being typed into a cell is settled first; where that fails, no equation is inserted.
    if (!sheet || !(await typing.taken())) return;
    const markup = newDrawnEquation(formula, true, { size: usualSize });
    const box = this.#box({ markup, size: usualSize });
    const [width, height] = [box?.width ?? 60, box ? box.ascent + box.descent : 15];
    const { view } = sheet.objects;
    // Kept from going below 0: in a view of 40 points from 0, a length of 60 would start at (40 -
    // 60) / 2 = -10, which becomes 0.
    const middle = (from: number, room: number, length: number) => Math.max(0, from + (room - length) / 2);
    const place: Box = {
      x: middle(view.x, view.width, width),
      y: middle(view.y, view.height, height),
      width,
      height,
    };
    // The worker selects the new box, and `open` takes the selected one, so this has to be
    // awaited. The box may end up lower than `place` where other equations lie already.
    await client.run('insertEquation', markup, place);
    this.open();
  }

  changed(): void {
    this.#view.tellFrameSoon();
  }
}

function placeOver(element: HTMLElement | SVGElement, { x, y, width, height }: Box): void {
  const { style } = element;
  style.transform = `translate(${x}px, ${y}px)`;
  style.width = `${width}px`;
  style.height = `${height}px`;
}
