// Equations in the text of slides: a run holds the markup of its equation, so a key in one writes that run anew.
import type { CharacterLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import type { MathInput } from '#math/edit/apply-edit.ts';
import { changedLook, type DrawnLook, lookInEquation } from '#math/edit/drawn-letters.ts';
import { MathPlaces, type MathSelection } from '#math/edit/places.ts';
import { newDrawnEquation, writtenEquation, zoneOf } from '#pages/shared/equations/drawn-equation.ts';
import type { EquationSource } from '#pages/shared/equations/equation-commands.ts';
import {
  EquationEditor,
  type EquationHost,
  type OpenEquation,
  type ShownCaret,
} from '#pages/shared/equations/equation-editor.ts';
import { EquationMarks } from '#pages/shared/equations/equation-marks.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { insertShape } from '#pages/slides/shapes/insert-shape.ts';
import { diagramOf } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { lookInPlaceOf, replaceLines, replaceText } from '#pages/slides/typing/edit-lines.ts';
import { caretAt, isCaret, ordered, type TextPlace } from '#pages/slides/typing/text-range.ts';
import type { OpenText } from '#pages/slides/typing/text-typing.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import { boxAround } from '#pptx/edit/text/equations/box-around.ts';
import { lineOf } from '#pptx/edit/text/runs/line-runs.ts';
import { equationBox } from '#text/paragraphs/equation-box.ts';
import { equationCarets } from '#text/places/equation-places.ts';
import type { Caret } from '#text/places/text-places.ts';
import { textOfEquation } from '#text/reading/equation-markup.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';

type EquationRun = SlideTextRun & { readonly equation: string };

const isEquation = (run: SlideTextRun): run is EquationRun => run.equation !== undefined;

/** An equation among the runs of an open text. */
interface FoundRun {
  readonly open: OpenText;
  readonly line: SlideTextLine;
  /**
   * Position of the run in its line, by which an edit replaces it.
   */
  readonly index: number;
  readonly run: EquationRun;
  /** Of the equation in the paragraph's text, without the line breaks beside it. */
  readonly start: number;
  readonly end: number;
}

const isWithin = ({ x, y }: Point, box: Box | undefined): boolean =>
  box !== undefined && x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height;

/**
 * Both belong together: a selection names places within just this markup, so new markup needs the
 * selection that was worked out with it.
 */
interface MathState {
  /** Its markup. */
  readonly equation: string;
  readonly selection: MathSelection;
}

/**
 * Lets the shared equation editor work on the open text of a slide. Apart from a running
 * composition, it keeps no equation itself: each call finds the run anew from the view's
 * selection, works out new markup, and hands whole lines to the view's typing together with the
 * next selection.
 */
export class SlideEquations implements EquationHost, EquationSource {
  readonly editor = new EquationEditor(this);
  readonly marks: EquationMarks;
  readonly #view: SlideRooms;
  /** The equation without what an input method holds at the moment. */
  #uncomposed: MathState | undefined;

  constructor(view: SlideRooms) {
    this.#view = view;
    // The canvas is looked up when the marks ask for it, not while the view is being set up.
    this.marks = new EquationMarks(this.editor, () => view.surface.canvas);
  }

  get readOnly(): boolean {
    return this.#view.readOnly || !this.#view.slide;
  }

  /** Formulas in diagrams are text on one line. */
  get isPlainText(): boolean {
    const { slide, typing } = this.#view;
    return (
      slide !== undefined && typing.open !== undefined && diagramOf(slide, typing.open.shape) !== undefined
    );
  }

  /** The run whose equation begins at a place, or ends there. */
  #runAt(open: OpenText, { paragraph, offset }: TextPlace, from: 'start' | 'end'): FoundRun | undefined {
    const line = open.lines[paragraph]!;
    let at = 0;
    for (const [index, run] of line.runs.entries()) {
      // Vertical tabs at either end are line breaks: they count in the paragraph's offsets but lie
      // outside the equation. For a run `\vx\v` that begins at 4, the equation starts at 5 and
      // ends at 6, and the next run begins at 7.
      const lead = /^\v*/.exec(run.text)![0].length;
      const [start, end] = [at + lead, at + run.text.replace(/\v+$/, '').length];
      at += run.text.length;
      if (isEquation(run) && (from === 'start' ? start : end) === offset)
        return { open, line, index, run, start, end };
    }
    return undefined;
  }

  /**
   * The open equation, found through two parts of the selection that must agree: an equation
   * selection, and a text caret exactly where the equation starts. A spread text selection, or a
   * caret anywhere else, means that none is open.
   */
  get #found(): FoundRun | undefined {
    const { selection, typing } = this.#view;
    const open = selection.equation && typing.open;
    return open && isCaret(open.range) ? this.#runAt(open, open.range.focus, 'start') : undefined;
  }

  get equation(): OpenEquation | undefined {
    const found = this.#found;
    const { equation: selection } = this.#view.selection;
    if (!found || !selection) return undefined;
    const carets = this.#carets(found).map(({ top, foot, ...stop }): ShownCaret => {
      const [from, to] = [this.#onSurface(found.open, top), this.#onSurface(found.open, foot)];
      // The distance between both ends, not just the difference in height, so the caret keeps its
      // length in turned text.
      return { ...stop, ...from, width: 0, height: Math.hypot(to.x - from.x, to.y - from.y) };
    });
    return { zone: zoneOf(found.run.equation), selection, carets };
  }

  get isInTable(): boolean {
    return this.#view.typing.open?.cell !== undefined;
  }

  #carets({ open, start }: FoundRun) {
    return equationCarets(open.placed.layout, { paragraph: open.range.focus.paragraph, offset: start });
  }

  /**
   * Takes two steps: the matrix of the placed text leads from its layout to the slide, and the
   * surface leads from there to the screen.
   */
  #onSurface(open: OpenText, [x, y]: Caret['top']): Point {
    const [across, down] = mapPoint(open.placed.place, x, y);
    return this.#view.surface.fromSlide({ x: across, y: down });
  }

  /** The caret, as the shape's own text has carets. */
  caret(): Caret | undefined {
    const found = this.#found;
    const focus = this.#view.selection.equation?.focus;
    return (
      found &&
      focus &&
      this.#carets(found).find(({ argument, index }) => argument === focus.argument && index === focus.index)
    );
  }

  /** Goes into an equation that begins or ends at a place of the open text; `false` where none does. */
  enter(place: TextPlace, from: 'start' | 'end'): boolean {
    const { open } = this.#view.typing;
    const found = open && this.#runAt(open, place, from);
    if (!found) return false;
    // From the start it takes the first place of the equation, from the end the last one, so the
    // caret goes on in the direction it came from.
    const { argument, index } = new MathPlaces(zoneOf(found.run.equation)).all.at(from === 'start' ? 0 : -1)!;
    this.#select(found, { focus: { argument, index } });
    return true;
  }

  /**
   * Puts the text caret at the start of the equation even when it was entered from its end, since
   * `#found` looks nowhere else. Shapes and table cell are carried over, so the same text stays
   * selected.
   */
  #select({ open, start }: FoundRun, equation: MathSelection): void {
    const { paragraph } = open.range.focus;
    const { shapes, cell } = this.#view.selection;
    this.#view.select({
      shapes,
      ...(cell && { cell }),
      text: caretAt({ paragraph, offset: start }),
      equation,
    });
  }

  /** Goes to the place of an equation under the pointer, where the caret has just come beside it. */
  press(point: Point): boolean {
    const { open } = this.#view.typing;
    if (!open || !isCaret(open.range)) return false;
    const { focus } = open.range;
    // Where two equations touch, the one that starts at the caret comes before the one that ends
    // there.
    const from = this.#runAt(open, focus, 'start') ? 'start' : 'end';
    // The equation is entered on trial, because the editor's frame is that of the open equation.
    // If the pointer turns out to be beside it, this selection is put back and the caret stays in
    // the surrounding text.
    const before = this.#view.selection;
    if (!this.enter(focus, from)) return false;
    const isInside = isWithin(point, this.editor.frame());
    if (isInside) this.editor.press(point);
    else this.#view.select(before);
    return isInside;
  }

  /** Whether the pointer is on what is selected in the open equation. */
  isSelectedAt(point: Point): boolean {
    return isWithin(point, this.editor.selected());
  }

  select(equation: MathSelection): void {
    const found = this.#found;
    if (found) this.#select(found, equation);
  }

  /**
   * What an edit begins from. Its being defined also tells that `#found` is, on which `#after` and
   * `#put` rely.
   */
  get #state(): MathState | undefined {
    const found = this.#found;
    const { equation: selection } = this.#view.selection;
    return found && selection && { equation: found.run.equation, selection };
  }

  write(input: MathInput): void {
    const state = this.#state;
    // Input that yields no equation leaves the text alone.
    const next = state && this.#after(state, input);
    if (next) this.#put(next, 'delete' in input ? tr('Deleting') : tr('Typing'), 'type' in input);
  }

  /** How the letters look at the caret; nothing where no equation is open. */
  get letters(): DrawnLook | undefined {
    const state = this.#state;
    return state && lookInEquation(zoneOf(state.equation), state.selection);
  }

  /** Gives another look to what is selected of the open equation, else to all of it; `false` where none is open. */
  format(name: string, change: (look: CharacterLook) => Partial<CharacterLook>): boolean {
    const state = this.#state;
    const { fontSize } = this.#found?.run ?? {};
    // The size of the run lies beneath the letters' own look: letters with a size keep theirs, and
    // for the others the change still has a number to start from.
    const look = changedLook(own => change({ ...(fontSize && { fontSize }), ...own }));
    const next = state && this.#after(state, { look });
    if (next) this.#put(next, name, false);
    return state !== undefined;
  }

  /** Shows what an input method holds, in the place of what it held before; `false` where no equation is open. */
  compose(text: string): boolean {
    const state = this.#state;
    if (!state) return false;
    // Each call starts again from the state before the composition. With `k` and then `ka`, the
    // second call writes `ka` into the first state, not behind the `k`. An empty text restores
    // that state and forgets it, so a composition has to end with one, or the next would start
    // from the old state.
    const before = this.#uncomposed ?? state;
    this.#uncomposed = text === '' ? undefined : before;
    const next = text === '' ? before : this.#after(before, { type: text });
    if (next) this.#put(next, tr('Typing'), true);
    return true;
  }

  #after({ equation, selection }: MathState, input: MathInput): MathState | undefined {
    // Callers have checked `#state`, so there is a run. Its language and size go along for what is
    // newly written.
    const { lang, fontSize } = this.#found!.run;
    const written = writtenEquation(equation, selection, input, {
      ...(lang && { language: lang }),
      ...(fontSize && { size: fontSize }),
    });
    return written && { equation: written.markup, selection: written.selection };
  }

  #put({ equation, selection }: MathState, name: string, isTyped: boolean): void {
    const { run, line, index, open } = this.#found!;
    // Same markup means that only the caret or selection moved, so no edit is written.
    if (equation === run.equation) {
      this.select(selection);
      return;
    }
    // Replaces the stretch between the line breaks and leaves those where they are. The new text
    // comes from a function because `$&` or `$1` in a replacement string would be read as a
    // pattern.
    const text = run.text.replace(/[^\v]+/, () => textOfEquation(equation));
    const { paragraph } = open.range.focus;
    const next = lineOf(line, line.runs.with(index, { ...run, equation, text }));
    const lines = open.lines.with(paragraph, next);
    // The old range still fits: it is a caret at the start of the equation, and that offset
    // doesn't move when the equation grows or shrinks.
    this.#view.typing.writeLines(name, open, lines, open.range, isTyped ? 'typing' : undefined, selection);
  }

  leave(by: 1 | -1): void {
    const found = this.#found;
    if (!found) return;
    const { shapes, cell } = this.#view.selection;
    // Forwards goes behind the equation, backwards before it. The selection made from this names
    // no equation, which is what closes it.
    const place = { ...found.open.range.focus, offset: by > 0 ? found.end : found.start };
    this.#view.select({ shapes, ...(cell && { cell }), text: caretAt(place) });
  }

  remove(): void {
    const found = this.#found;
    if (!found) return;
    const { open, start, end } = found;
    const { paragraph } = open.range.focus;
    // Covers the equation alone, so line breaks beside it remain in the paragraph.
    const range = { anchor: { paragraph, offset: start }, focus: { paragraph, offset: end } };
    this.#view.typing.write(tr('Deleting'), open, replaceText(open.lines, range, ''));
  }

  /** Puts an equation into the open text, or into a box of its own that fits it. */
  insert(formula?: string): void {
    // The editor comes first; only when it answers that it didn't take the formula is a new run
    // made.
    if (this.editor.insert(formula)) return;
    const { open } = this.#view.typing;
    if (open) this.#insertIn(open, formula);
    else void this.#insertBox(formula);
  }

  #insertIn(open: OpenText, formula: string | undefined): void {
    // Ordered, as a selection may have been drawn backwards, and the new equation begins at its
    // earlier end.
    const { start } = ordered(open.range);
    const line = open.lines[start.paragraph]!;
    // The look of the replaced text comes first, so the equation and text of the new run win over
    // it. An empty paragraph makes the equation stand alone.
    const run = { ...lookInPlaceOf(open.lines, open.range), ...newRun(formula, line.text === '') };
    const inserted = lineOf({ ...line, text: '', runs: [] }, [run]);
    const { lines } = replaceLines(open.lines, open.range, [inserted]);
    const zone = zoneOf(run.equation);
    const { argument, index } = new MathPlaces(zone).all.at(-1)!;
    // The text caret goes to where the new run begins, as `#found` needs it, while the caret
    // within the equation goes to its last place.
    this.#view.typing.writeLines(tr('Insert Equation'), open, lines, caretAt(start), undefined, {
      focus: { argument, index },
    });
  }

  async #insertBox(formula: string | undefined): Promise<void> {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const run = newRun(formula, true);
    const { dimensions } = view.deck;
    // Measured before the shape exists, so it can be centered at its final size. Without a measure
    // it is taken as 100 by 20: on a slide of 960 by 540 that gives left 430 and top 260.
    const box = equationBox(run.equation, { size: 18, scale: 1 }, pageMeasurer());
    const [width, height] = [box?.width ?? 100, box ? box.ascent + box.descent : 20];
    await insertShape(
      view,
      tr('Insert Equation'),
      {
        ...boxAround(run),
        left: (dimensions.width - width) / 2,
        top: (dimensions.height - height) / 2,
        width,
        height,
      },
      { opensText: true },
    );
    // Has to wait for the insertion, which opens the text of the new shape; `enter` does nothing
    // while no text is open.
    this.enter({ paragraph: 0, offset: 0 }, 'start');
  }

  changed(): void {
    this.#view.tellFrame();
  }
}

/** The run of a new equation; alone in its paragraph, it stands on a line of its own. */
function newRun(formula: string | undefined, isAlone: boolean): EquationRun {
  const equation = newDrawnEquation(formula, isAlone);
  // Text and markup are made together, since offsets in the paragraph count the text while the
  // editor works on the markup.
  return { equation, text: textOfEquation(equation) };
}
