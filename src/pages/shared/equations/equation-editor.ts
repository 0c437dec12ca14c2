// The caret within an equation, wherever that stands: keys, the mouse, what is selected, and what lies over the document.
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import type { MathInput } from '#math/edit/apply-edit.ts';
import { isOn, itemsOf } from '#math/edit/items.ts';
import { type DrawnCaret, movedBy, nextArgument, stopAt, wordAt } from '#math/edit/moves.ts';
import { MathPlaces, type MathSelection, sameStop } from '#math/edit/places.ts';
import { linearText } from '#math/input/linear-text.ts';
import type { MathStop } from '#math/model/math-node.ts';
import type { Box } from '#types/scene.ts';

/** A place as the document shows it. */
export interface ShownCaret extends DrawnCaret {
  /** Nothing is drawn there although something may be written. */
  readonly isQuiet?: boolean;
}

/** The equation in which somebody writes. */
export interface OpenEquation {
  /** Its `oMath` element, to be read only. */
  readonly zone: LosslessNode;
  readonly selection: MathSelection;
  /** Where its places are drawn. */
  readonly carets: readonly ShownCaret[];
}

/** What an editor answers about its equations. */
export interface EquationHost {
  readonly equation: OpenEquation | undefined;
  /** Whether Tab leads on to another cell of a table. */
  readonly isInTable?: boolean;
  /** Puts the caret elsewhere in the open equation. */
  select(selection: MathSelection): void;
  /** Does something at the caret, as a step that can be undone. */
  write(input: MathInput): void;
  /** The caret goes on in the text before or behind the equation. */
  leave(by: 1 | -1): void;
  /** Takes the whole equation out of the text. */
  remove(): void;
}

type Keys = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'metaKey' | 'altKey'>;

const isEmpty = ({ zone }: OpenEquation): boolean => new MathPlaces(zone).all.length === 1;

export class EquationEditor {
  readonly #host: EquationHost;

  constructor(host: EquationHost) {
    this.#host = host;
  }

  get isOpen(): boolean {
    return this.#host.equation !== undefined;
  }

  /** Whether the equation waits for its first sign. */
  get isNew(): boolean {
    const { equation } = this.#host;
    return equation !== undefined && isEmpty(equation);
  }

  /** `true` when the key was meant for the equation. */
  key({ key, shiftKey, ctrlKey, metaKey, altKey }: Keys): boolean {
    const { equation } = this.#host;
    if (!equation || altKey || ((ctrlKey || metaKey) && !/^(?:Backspace|Delete)$/.test(key))) return false;
    const by = shiftKey ? -1 : 1;
    const isNextCell = key === 'Tab' && this.#host.isInTable && !this.#nextPart(equation, by);
    if (key === 'Enter' || isNextCell) {
      // A new line begins behind it, or the next cell.
      this.#host.write({ finish: true });
      this.#host.leave(isNextCell ? by : 1);
      return false;
    }
    if (key === 'Escape') this.#leave(equation, 1);
    else if (key === 'Backspace' || key === 'Delete') this.#delete(equation, key === 'Delete');
    else if (key === 'Tab') this.#toNextPart(equation, by);
    else if (/^(?:Arrow|Home|End)/.test(key)) this.#move(equation, key, shiftKey);
    else return false;
    return true;
  }

  /**
   * Answers whoever asks for an equation while the caret is in one: a formula becomes part of that, and without one the
   * text goes on behind it. `false` where no equation is open.
   */
  insert(formula?: string): boolean {
    if (!this.isOpen) return false;
    if (formula !== undefined) this.#host.write({ insert: formula });
    else if (!this.isNew) {
      this.#host.write({ finish: true });
      this.#host.leave(1);
    }
    return true;
  }

  #delete(equation: OpenEquation, isForward: boolean): void {
    // Of an empty equation there is nothing left to delete but itself.
    if (isEmpty(equation)) this.#host.remove();
    else this.#host.write({ delete: isForward ? 'forward' : 'back' });
  }

  #move({ zone, selection, carets }: OpenEquation, key: string, isSelecting: boolean): void {
    const next = movedBy(key, selection, new MathPlaces(zone), carets, isSelecting);
    const { anchor = selection.focus } = selection;
    if (next) this.#host.select(isSelecting ? selectionOf(next, anchor) : { focus: stopOf(next) });
    else if (!isSelecting) this.#leave({ zone, selection, carets }, /Right|Down|End/.test(key) ? 1 : -1);
  }

  #nextPart({ zone, selection }: OpenEquation, by: 1 | -1) {
    return nextArgument(new MathPlaces(zone), selection.focus, by);
  }

  #toNextPart(equation: OpenEquation, by: 1 | -1): void {
    const next = this.#nextPart(equation, by);
    if (next) this.#host.select({ focus: stopOf(next) });
    else this.#leave(equation, by);
  }

  /** The function at the end of `1/sin x` is complete then, and so is the fraction. */
  #leave({ zone }: OpenEquation, by: 1 | -1): void {
    const last = elements(zone).at(-1);
    if (by > 0 && last && /^(?:func|nary)$/.test(localName(last))) this.#host.write({ finish: true });
    this.#host.leave(by);
  }

  /** Puts the caret where a click means; with `isSelecting`, what lies between is selected. */
  press(point: { readonly x: number; readonly y: number }, isSelecting = false): void {
    const { equation } = this.#host;
    const stop = equation && stopAt(equation.carets, point);
    if (!equation || !stop) return;
    const { focus, anchor = focus } = equation.selection;
    this.#host.select(isSelecting ? selectionOf(stop, anchor) : { focus: stop });
  }

  /** Selects what two clicks mean, after the first has put the caret there. */
  selectWord(): void {
    const { equation } = this.#host;
    if (equation) this.#host.select(wordAt(new MathPlaces(equation.zone), equation.selection.focus));
  }

  selectAll(): void {
    const { equation } = this.#host;
    if (!equation) return;
    const { all } = new MathPlaces(equation.zone);
    this.#host.select(selectionOf(all.at(-1)!, all[0]!));
  }

  /** The box of the caret; nothing while something is selected, or where the equation isn't drawn. */
  caret(): Box | undefined {
    const { equation } = this.#host;
    if (!equation || equation.selection.anchor) return undefined;
    return equation.carets.find(caret => sameStop(caret, equation.selection.focus));
  }

  /** What is selected, as a box around it. */
  selected(): Box | undefined {
    const { equation } = this.#host;
    if (!equation?.selection.anchor) return undefined;
    const { zone, selection, carets } = equation;
    const places = new MathPlaces(zone);
    const { container, from, to } = places.between(selection.anchor!, selection.focus);
    const [first, last] = [from, to].map(index => {
      const place = places.in(container, index);
      return places.all.findIndex(each => sameStop(each, place));
    });
    const covered = places.all.slice(first, last! + 1);
    return boxAround(carets.filter(caret => covered.some(each => sameStop(each, caret))));
  }

  /** The boxes of places that would not be seen otherwise. */
  emptyBoxes(): readonly Box[] {
    const quiet = this.#host.equation?.carets.filter(({ isQuiet }) => isQuiet) ?? [];
    return quiet.map(({ x, y, height }) => ({
      x,
      y: y + height * 0.2,
      width: height * 0.4,
      height: height * 0.6,
    }));
  }

  /** Where the equation lies. */
  frame(): Box | undefined {
    const { equation } = this.#host;
    return equation && boxAround(equation.carets);
  }

  /** Whether the letters at the caret are words and no formula. */
  get isInWords(): boolean {
    const { equation } = this.#host;
    if (!equation) return false;
    const places = new MathPlaces(equation.zone);
    const { focus, anchor = focus } = equation.selection;
    const { container, from, to } = places.between(anchor, focus);
    const item = itemsOf(container)[from < to ? from : from - 1];
    return item?.at !== undefined && isOn(first(first(item.node, 'rPr'), 'nor'));
  }

  /** What a screen reader says of it. */
  text(): string | undefined {
    const { equation } = this.#host;
    return equation && linearText(parseXmlText(serialize(equation.zone)));
  }
}

const stopOf = ({ argument, index }: MathStop): MathStop => ({ argument, index });

const selectionOf = (focus: MathStop, anchor: MathStop): MathSelection =>
  sameStop(focus, anchor) ? { focus: stopOf(focus) } : { focus: stopOf(focus), anchor: stopOf(anchor) };

function boxAround(boxes: readonly Box[]): Box | undefined {
  if (boxes.length === 0) return undefined;
  const left = Math.min(...boxes.map(({ x }) => x));
  const top = Math.min(...boxes.map(({ y }) => y));
  return {
    x: left,
    y: top,
    width: Math.max(...boxes.map(({ x, width }) => x + width)) - left,
    height: Math.max(...boxes.map(({ y, height }) => y + height)) - top,
  };
}
