// Equations of a Word document: one is a character of its text, and the place within it lives beside the selection.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, samePosition, type WordPosition } from '#docx/edit/document/positions.ts';
import { type LetterLook, lookOfLetters } from '#docx/edit/equations/format-letters.ts';
import { insertEquation, type NewEquation } from '#docx/edit/equations/insert-equation.ts';
import { placeEquation, placementOf } from '#docx/edit/equations/place-equation.ts';
import { equationAt } from '#docx/edit/equations/stored-equations.ts';
import { formatInEquation, writeInEquation } from '#docx/edit/equations/write-equation.ts';
import { type TextLook, textLook } from '#docx/edit/format/text-look.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { stepName } from '#docx/editor/run-record.ts';
import { equationAt as drawnAt, equationCarets } from '#docx/layout/places/equation-places.ts';
import type { CaretBox } from '#docx/layout/places/text-places.ts';
import type { MathInput } from '#math/edit/apply-edit.ts';
import { MathPlaces, type MathSelection } from '#math/edit/places.ts';
import type { EquationPlacement, EquationSource } from '#pages/shared/equations/equation-commands.ts';
import {
  EquationEditor,
  type EquationHost,
  type OpenEquation,
} from '#pages/shared/equations/equation-editor.ts';
import { EquationMarks } from '#pages/shared/equations/equation-marks.ts';
import { typedFormulas } from '#pages/shared/equations/equation-syntax.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

interface OpenPlace {
  /** Of the equation's character. */
  readonly at: WordPosition;
  readonly selection: MathSelection;
}

export class WordEquations implements EquationHost, EquationSource {
  readonly editor = new EquationEditor(this);
  readonly marks: EquationMarks;
  readonly #view: WordRooms;
  /** Each version of the document remembers it, so that a step back finds the caret where it was. */
  readonly #open = new WeakMap<WordEditingDocument, OpenPlace>();

  #isComposing = false;

  constructor(view: WordRooms) {
    this.#view = view;
    this.marks = new EquationMarks(this.editor, () => view.pages.surface);
  }

  get #place(): OpenPlace | undefined {
    const { document, drawnSelection } = this.#view.session;
    const open = this.#open.get(document);
    const isHere = open && isCaret(drawnSelection) && samePosition(drawnSelection.focus, open.at);
    return isHere ? open : undefined;
  }

  get equation(): OpenEquation | undefined {
    const open = this.#place;
    const paragraph = open && this.#view.session.document.paragraph(open.at.paragraph);
    const found = paragraph && equationAt(paragraph.node, open.at.offset);
    if (!open || !found) return undefined;
    const { pages } = this.#view;
    const drawn = equationCarets(pages.pages, this.#view.textPosition(open.at), this.#view.nearPage);
    const carets = drawn.map(caret => ({ ...caret, ...pages.placed(caret.page, caret) }));
    return { zone: found.node, selection: open.selection, carets };
  }

  get isInTable(): boolean {
    const { document, selection } = this.#view.session;
    return tableAt(document, selection.focus.paragraph) !== undefined;
  }

  /** Another place of the text is meant from now on. */
  close(): void {
    this.#open.delete(this.#view.session.document);
  }

  /** Goes into the equation at a place of the text, from its beginning or its end; `false` where none is. */
  enter(at: WordPosition, from: 'start' | 'end' = 'start'): boolean {
    const paragraph = this.#view.session.document.paragraph(at.paragraph);
    const found = paragraph && equationAt(paragraph.node, at.offset);
    if (!found) return false;
    const { argument, index } = new MathPlaces(found.node).all.at(from === 'start' ? 0 : -1)!;
    this.#view.select({ anchor: at, focus: at });
    this.#remember({ at, selection: { focus: { argument, index } } });
    return true;
  }

  /** An arrow key that passes an equation goes into it. */
  enterFrom({ paragraph, offset }: WordPosition, by: 1 | -1): boolean {
    return this.enter({ paragraph, offset: by > 0 ? offset : offset - 1 }, by > 0 ? 'start' : 'end');
  }

  /** Where the caret is drawn, on its page. */
  caret(): CaretBox | undefined {
    const box = this.editor.caret() ?? this.editor.selected();
    return box && { ...box, page: this.#view.pages.pagePoint(box).page };
  }

  /** Part of an equation is selected: its color stands for the caret. */
  get isSelecting(): boolean {
    return this.#place?.selection.anchor !== undefined;
  }

  /** `false` where the caret is in no equation. */
  type(text: string): boolean {
    if (!this.#place) return false;
    this.write({ type: text });
    return true;
  }

  /** Shows what an input method holds; it comes and goes without a step of its own. */
  compose(text: string): boolean {
    if (!this.#place) return false;
    if (this.#isComposing) this.#view.drop();
    this.#isComposing = text !== '';
    if (text) this.write({ type: text }, true);
    return true;
  }

  /** Goes to the place of an equation at a point of the document; `false` where none is drawn. */
  press(point: Point, pointer: PointerEvent): boolean {
    const place = this.#placeAt(point);
    if (!place || !this.enter(place)) return false;
    this.editor.press(point);
    drag(this.#view.pages.surface, pointer, { move: to => this.editor.press(to, true), end: () => {} });
    return true;
  }

  /** The same for the second of two clicks, which selects a word. */
  pressWord(point: Point): boolean {
    const place = this.#placeAt(point);
    if (!place || !this.enter(place)) return false;
    this.editor.press(point);
    this.editor.selectWord();
    return true;
  }

  /** The same for a menu, which is about what is selected there. */
  point(point: Point): boolean {
    const place = this.#placeAt(point);
    if (!place) return false;
    const open = this.#place;
    if (open?.selection.anchor && samePosition(open.at, place)) return true;
    if (!this.enter(place)) return false;
    this.editor.press(point);
    return true;
  }

  #placeAt(point: Point): WordPosition | undefined {
    const { pages, stories } = this.#view;
    const { page, x, y } = pages.pagePoint(point);
    const found = drawnAt(pages.pages, page, { x, y }, stories.place);
    return found && this.#view.wordPosition(found);
  }

  select(selection: MathSelection): void {
    const open = this.#place;
    if (!open) return;
    this.#view.session.closeStep();
    this.#remember({ ...open, selection });
  }

  #remember(place: OpenPlace): void {
    this.#open.set(this.#view.session.document, place);
    this.#view.followCaret();
  }

  write(input: MathInput, isPassing = false): void {
    const open = this.#place;
    if (!open) return;
    let selection: MathSelection | undefined;
    const command = writeInEquation(open.at, open.selection, input, {
      ...typedFormulas(),
      done: result => {
        selection = result?.selection;
      },
    });
    const joins = 'type' in input && !isPassing ? { joins: 'typing' } : {};
    if (!this.#view.editOnce('delete' in input ? tr('Deleting') : tr('Typing'), command, joins)) return;
    this.#remember({ ...open, selection: selection ?? open.selection });
  }

  /** How the letters look at the caret; nothing where the caret is in no equation. */
  get letters(): LetterLook | undefined {
    const { equation } = this;
    return equation && lookOfLetters(equation.zone, equation.selection);
  }

  /** Gives another look to what is selected of the open equation, else to all of it; `false` where none is open. */
  format(look: TextLook): boolean {
    const open = this.#place;
    if (!open) return false;
    let { selection } = open;
    const command = formatInEquation(open.at, selection, textLook(look), result => {
      selection = result?.selection ?? selection;
    });
    if (this.#view.editOnce(stepName({ op: 'format_text', ...look }), command))
      this.#remember({ ...open, selection });
    return true;
  }

  leave(by: 1 | -1): void {
    const open = this.#place;
    if (!open) return;
    const { paragraph, offset } = open.at;
    const at = { paragraph, offset: by > 0 ? offset + 1 : offset };
    this.#view.select({ anchor: at, focus: at });
  }

  remove(): void {
    const open = this.#place;
    if (!open) return;
    const { paragraph, offset } = open.at;
    const on = { anchor: open.at, focus: { paragraph, offset: offset + 1 } };
    this.#view.editOnce(tr('Deleting'), replaceSelection(''), { on });
  }

  get placement(): EquationPlacement | undefined {
    const open = this.#place;
    const paragraph = open && this.#view.session.document.paragraph(open.at.paragraph);
    const found = paragraph && equationAt(paragraph.node, open.at.offset);
    return found && placementOf(found, this.#view.session.document.model.equations?.align);
  }

  place(placement: EquationPlacement): void {
    const open = this.#place;
    if (!open) return;
    this.#view.editOnce(tr('Place Equation'), placeEquation(open.at, placement));
    this.#remember({ ...open, selection: { focus: { argument: '', index: 0 } } });
  }

  changed(): void {
    this.#view.tellFrame();
  }

  get readOnly(): boolean {
    return !this.#view.mayEdit;
  }

  /** Puts a new equation at the caret, and the caret into it. */
  insert(formula?: string): void {
    if (this.editor.insert(formula)) return;
    const view = this.#view;
    const equation: NewEquation = formula === undefined ? {} : { text: formula };
    if (!view.editOnce(tr('Insert Equation'), insertEquation(equation))) return;
    this.enter(view.selection.focus, formula ? 'end' : 'start');
    view.focus();
  }
}
