// Typing into a shape or a cell: what keys, input methods and the clipboard bring into its text.

import type { CharacterLook, SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import type { MathSelection } from '#math/edit/places.ts';
import { markBefore } from '#pages/shared/editor/words.ts';
import { behind, correctionOf, isCorrecting } from '#pages/shared/typing/corrections.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import { levelsOf } from '#pptx/edit/text/paragraphs/other-level.ts';
import { tr } from '#types/tr.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { correctedText, listFromMarker } from './corrected-text.ts';
import { type EditedText, lookInPlaceOf, replaceText } from './edit-lines.ts';
import { characterMove, wordMove } from './moves.ts';
import { caretAt, isCaret, selectedText, type TextRange, withinText } from './text-range.ts';
import { holdsText, linesOf, placedTextOf, type TextTarget, writtenText } from './text-target.ts';

/** The text that a person is typing into. */
export interface OpenText extends TextTarget {
  readonly lines: readonly SlideTextLine[];
  readonly range: TextRange;
  readonly placed: PlacedText;
}

/** While an equation is open, typed signs are its own. */
interface TypedSlide extends SlideEditor {
  readonly equations: {
    readonly editor: { readonly isOpen: boolean };
    write(input: { readonly type: string }): void;
    compose(text: string): boolean;
  };
}

type TypedLook = Partial<Omit<SlideTextRun, 'text'>>;

const linkOf = ({ hyperlink, hyperlinkColor, hoverHyperlink }: TypedLook): TypedLook => ({
  ...(hyperlink && { hyperlink }),
  ...(hyperlinkColor && { hyperlinkColor }),
  ...(hoverHyperlink && { hoverHyperlink }),
});

/** The open text with another one in the place of a stretch. */
export const textOver = (
  { shape, lines }: OpenText,
  range: TextRange,
  text: string,
  look: TypedLook = {},
): EditedText => replaceText(lines, range, text, look, levelsOf(shape, lines));

export class TextTyping {
  readonly #view: TypedSlide;
  /** Where the open text stands. It holds for one state of the deck, which is another once a font arrived. */
  #placed:
    | { readonly deck: DeckModel; readonly lines: readonly SlideTextLine[]; readonly text: PlacedText }
    | undefined;
  /** What an input method holds at the moment. */
  #composed = 0;
  /** The look that was chosen for text yet to be typed. */
  #chosen: TypedLook = {};
  /** Text in another look, or at another place, is taken back alone. */
  #part = 0;

  constructor(view: TypedSlide) {
    this.#view = view;
  }

  get open(): OpenText | undefined {
    const { deck, slide, selection } = this.#view;
    const { text, cell, shapes } = selection;
    const shape = text && slide?.shapes.find(each => each.id === shapes[0]);
    if (!slide || !shape) return undefined;
    const target = { shape, cell };
    if (!holdsText(target)) return undefined;
    const lines = linesOf(target);
    const known = this.#placed;
    const isKnown = known?.deck === deck && known.lines === lines;
    const placed = isKnown ? known.text : placedTextOf(this.#view, slide, target);
    if (!placed) return undefined;
    this.#placed = { deck, lines, text: placed };
    const range = { anchor: withinText(lines, text.anchor), focus: withinText(lines, text.focus) };
    return { ...target, lines, range, placed };
  }

  /** The look that typed text takes on beside that of the text around it. */
  get chosenLook(): Partial<CharacterLook> {
    return this.#chosen;
  }

  choose(look: Partial<CharacterLook>): void {
    this.#part += 1;
    this.#chosen = { ...this.#chosen, ...look };
    this.#view.tellFrameSoon();
  }

  /** The caret went elsewhere. */
  forgetLook(): void {
    this.#part += 1;
    this.#chosen = {};
  }

  insert(text: string, name = tr('Typing'), joins: string | undefined = 'typing'): void {
    const { equations } = this.#view;
    if (equations.editor.isOpen) {
      equations.write({ type: text });
      return;
    }
    const open = this.open;
    if (!open) return;
    const look = this.#chosen;
    this.write(name, open, textOver(open, open.range, text, look), joins);
    // Who writes over a link goes on writing in it, until the caret leaves.
    this.#chosen = text.includes('\n')
      ? {}
      : linkOf(isCaret(open.range) ? look : lookInPlaceOf(open.lines, open.range));
  }

  /** What a person types is put right in a step of its own: one undo leaves what was typed. */
  type(text: string): void {
    this.insert(text);
    if (text.length === 1) this.#correct(correctionOf, text === ' ');
  }

  newParagraph(): void {
    const { range } = this.open ?? {};
    if (range && isCaret(range)) this.#correct(behind);
    this.insert('\n');
  }

  #correct(find: typeof correctionOf, mayBegin = false): void {
    const { open } = this;
    if (!open || !isCorrecting() || this.#view.equations.editor.isOpen) return;
    const { lines, range, shape } = open;
    // Titles may begin with a number.
    const isTitle = /(?:^|_)TITLE$/.test(shape.placeholderType ?? '');
    const list = mayBegin && !isTitle ? listFromMarker(lines, range.focus) : undefined;
    const edit = list ?? correctedText(lines, range.focus, find);
    if (edit) this.write(edit.name, open, edit);
  }

  /** Shows at the caret what an input method holds, as text that is replaced until it is finished. */
  compose(text: string): void {
    if (this.#view.equations.compose(text)) return;
    const open = this.open;
    if (!open) return;
    const { focus } = open.range;
    const held = { anchor: { ...focus, offset: focus.offset - this.#composed }, focus };
    const range = this.#composed > 0 ? held : open.range;
    this.#composed = text.length;
    const link = isCaret(range) ? {} : linkOf(lookInPlaceOf(open.lines, range));
    this.write(tr('Typing'), open, textOver(open, range, text, this.#chosen), 'typing');
    this.#chosen = { ...this.#chosen, ...link };
  }

  /** Deletes what is selected, else the character or word before or behind the caret. */
  delete(by: 1 | -1, unit: 'character' | 'word'): void {
    const open = this.open;
    if (!open) return;
    const { lines, range } = open;
    const wasCaret = isCaret(range);
    if (wasCaret && by < 0 && this.#leavesList(open)) return;
    const { paragraph, offset } = range.focus;
    const mark = by < 0 && unit === 'character' && markBefore(lines[paragraph]!.text, offset);
    const to = mark
      ? { paragraph, offset: offset - mark }
      : (unit === 'word' ? wordMove : characterMove)(lines, range.focus, by);
    const gone = wasCaret ? { anchor: range.focus, focus: to } : range;
    if (isCaret(gone)) return;
    const joins = wasCaret ? `delete ${by}` : undefined;
    this.write(tr('Deleting'), open, textOver(open, gone, ''), joins);
  }

  /** Backspace in front of a list item takes its bullet before it joins the paragraph to the one before. */
  #leavesList(open: OpenText): boolean {
    const { lines, range } = open;
    const { paragraph, offset } = range.focus;
    const line = lines[paragraph]!;
    if (offset > 0 || !(line.bulletChar || line.bulletNumberingFormat)) return false;
    const { bulletChar: _, bulletNumberingFormat: __, bulletNumberText: ___, ...plain } = line;
    const next = lines.with(paragraph, { ...plain, indentPt: 0 });
    this.write(tr('Bullets'), open, { lines: next, caret: range.focus });
    return true;
  }

  selectedText(): string {
    const open = this.open;
    return open ? selectedText(open.lines, open.range) : '';
  }

  /** Gives the open text another state, with the caret where the edit left it. */
  write(name: string, open: OpenText, { lines, caret }: EditedText, joins?: string): void {
    this.writeLines(name, open, lines, caretAt(caret), joins);
  }

  writeLines(
    name: string,
    target: TextTarget,
    lines: readonly SlideTextLine[],
    text: TextRange,
    joins?: string,
    equation?: MathSelection,
  ): void {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const { shape, cell } = target;
    const written = writtenText(view, slide, target, lines);
    const shapes = slide.shapes.map(each => (each === shape ? written.shape : each));
    view.edit(written.operations, {
      name,
      foreseen: view.withSlide({ ...slide, shapes }),
      ...(joins && { joins: `${joins} ${shape.id} ${cell?.row} ${cell?.column} ${this.#part}` }),
      select: { shapes: [shape.id], ...(cell && { cell }), text, ...(equation && { equation }) },
    });
  }
}
