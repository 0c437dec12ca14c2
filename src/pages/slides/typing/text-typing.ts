// Typing into a shape: what keys, input methods and the clipboard bring into its text.

import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { CharacterLook, SlideTextLine } from '#pptx/deck-model/text.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import type { PlacedText } from '#viewer/shapes/placed-text.ts';
import { type EditedText, replaceText } from './edit-lines.ts';
import { characterMove, wordMove } from './moves.ts';
import { numberedLines } from './numbers.ts';
import { caretAt, isCaret, selectedText, type TextRange, withinText } from './text-range.ts';

/** The text that a person is typing into. */
export interface OpenText {
  readonly shape: SlideShape;
  readonly lines: readonly SlideTextLine[];
  readonly range: TextRange;
  readonly placed: PlacedText;
}

const emptyLine: SlideTextLine = { text: '', level: 0, runs: [] };

/** A shape's paragraphs; one that never had any text begins with an empty one. */
export const linesOf = ({ textLines }: SlideShape): readonly SlideTextLine[] =>
  textLines?.length ? textLines : [emptyLine];

type FittedValues =
  | Pick<SlideShape, 'height' | 'top'>
  | { readonly autoFitFontScale: number; readonly autoFitLineSpacingReduction: number };

export class TextTyping {
  readonly #view: SlidesView;
  #placed: { readonly shape: SlideShape; readonly text: PlacedText } | undefined;
  /** What an input method holds at the moment. */
  #composed = 0;
  /** The look that was chosen for text yet to be typed. */
  #chosen: Partial<CharacterLook> = {};

  constructor(view: SlidesView) {
    this.#view = view;
  }

  get open(): OpenText | undefined {
    const { slide, selection } = this.#view;
    const { text, shapes } = selection;
    const shape = text && slide?.shapes.find(each => each.id === shapes[0]);
    if (!slide || !shape) return undefined;
    const lines = linesOf(shape);
    if (this.#placed?.shape !== shape) {
      const withLines = shape.textLines?.length ? shape : { ...shape, textLines: lines };
      this.#placed = { shape, text: this.#view.session.text(slide, withLines) };
    }
    const range = { anchor: withinText(lines, text.anchor), focus: withinText(lines, text.focus) };
    return { shape, lines, range, placed: this.#placed.text };
  }

  /** The look that typed text takes on beside that of the text around it. */
  get chosenLook(): Partial<CharacterLook> {
    return this.#chosen;
  }

  choose(look: Partial<CharacterLook>): void {
    this.#chosen = { ...this.#chosen, ...look };
    this.#view.changed();
  }

  /** The caret went elsewhere. */
  forgetLook(): void {
    this.#chosen = {};
  }

  insert(text: string, name = tr('Typing'), joins: string | undefined = 'typing'): void {
    const open = this.open;
    if (!open) return;
    const look = this.#chosen;
    this.write(name, open, replaceText(open.lines, open.range, text, look), joins);
    this.#chosen = {};
  }

  /** Shows at the caret what an input method holds, as text that is replaced until it is finished. */
  compose(text: string): void {
    const open = this.open;
    if (!open) return;
    const { focus } = open.range;
    const held = { anchor: { ...focus, offset: focus.offset - this.#composed }, focus };
    const range = this.#composed > 0 ? held : open.range;
    this.#composed = text.length;
    this.write(tr('Typing'), open, replaceText(open.lines, range, text, this.#chosen), 'typing');
  }

  /** Deletes what is selected, else the character or word before or behind the caret. */
  delete(by: 1 | -1, unit: 'character' | 'word'): void {
    const open = this.open;
    if (!open) return;
    const { lines, range } = open;
    const wasCaret = isCaret(range);
    if (wasCaret && by < 0 && this.#leavesList(open)) return;
    const to = (unit === 'word' ? wordMove : characterMove)(lines, range.focus, by);
    const gone = wasCaret ? { anchor: range.focus, focus: to } : range;
    if (isCaret(gone)) return;
    const joins = wasCaret ? `delete ${by}` : undefined;
    this.write(tr('Deleting'), open, replaceText(lines, gone, ''), joins);
  }

  /** Backspace in front of a list item takes its bullet before it joins the paragraph to the one before. */
  #leavesList(open: OpenText): boolean {
    const { lines, range } = open;
    const { paragraph, offset } = range.focus;
    const line = lines[paragraph]!;
    if (offset > 0 || !(line.bulletChar || line.bulletNumberingFormat)) return false;
    const { bulletChar: _, bulletNumberingFormat: __, bulletNumberText: ___, ...plain } = line;
    const next = lines.with(paragraph, { ...plain, indentPx: 0, marginLeftPx: plain.marginLeftPx ?? 0 });
    this.write(tr('Bullets'), open, { lines: next, caret: range.focus });
    return true;
  }

  selectedText(): string {
    const open = this.open;
    return open ? selectedText(open.lines, open.range) : '';
  }

  /** Gives the open text another state. The shape or the text is fitted to the other, as the shape asks. */
  write(name: string, open: OpenText, { lines, caret }: EditedText, joins?: string): void {
    this.writeLines(name, open, lines, caretAt(caret), joins);
  }

  writeLines(
    name: string,
    { shape }: OpenText,
    lines: readonly SlideTextLine[],
    range: TextRange,
    joins?: string,
  ): void {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const { shape: written, operations } = this.written(shape, lines);
    const shapes = slide.shapes.map(each => (each === shape ? written : each));
    view.edit(name, operations, {
      foreseen: view.withSlide({ ...slide, shapes }),
      ...(joins && { joins: `${joins} ${shape.id}` }),
      select: { shapes: [shape.id], text: range },
    });
  }

  /** A shape with other paragraphs, and the operations that make it so. */
  written(
    shape: SlideShape,
    paragraphs: readonly SlideTextLine[],
  ): { readonly shape: SlideShape; readonly operations: readonly DeckOperation[] } {
    const slide = this.#view.slide!;
    const lines = numberedLines(paragraphs);
    const textContent = lines.map(line => line.text).join('\n');
    const next: SlideShape = { ...shape, textLines: lines, textContent };
    const head = { slideIndex: slide.index, shapeId: String(shape.id) };
    const text: DeckOperation = { ...head, type: 'shape.textLines', lines };
    const updates = this.#fitted(next);
    if (!updates) return { shape: next, operations: [text] };
    return {
      shape: { ...next, ...updates },
      operations: [text, { ...head, type: 'shape.update', updates }],
    };
  }

  #fitted(shape: SlideShape): FittedValues | undefined {
    const { autoSize, height, top, verticalAlign } = shape;
    if (autoSize === 'SHAPE_TO_FIT_TEXT') {
      const wanted = this.#view.session.text(this.#view.slide!, shape).fittedHeight;
      const grown = wanted - height;
      if (Math.abs(grown) < 0.5 || shape.textDirection?.startsWith('vert')) return undefined;
      const up = verticalAlign === 'bottom' ? grown : verticalAlign === 'middle' ? grown / 2 : 0;
      return { height: wanted, top: top - up };
    }
    if (autoSize !== 'TEXT_TO_FIT_SHAPE') return undefined;
    const { fontScale, spacingReduction } = this.#view.session.text(this.#view.slide!, shape).fit();
    const { autoFitFontScale = 1, autoFitLineSpacingReduction = 0 } = shape;
    if (fontScale === autoFitFontScale && spacingReduction === autoFitLineSpacingReduction) return undefined;
    return { autoFitFontScale: fontScale, autoFitLineSpacingReduction: spacingReduction };
  }
}
