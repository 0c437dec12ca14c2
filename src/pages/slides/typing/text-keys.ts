// Keys that move the caret in the text of a shape, and those that delete or break it.
import { isMac, modifiers } from '#pages/shared/commands/shortcuts.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import { goesOnToTheLeft } from '#painting/text/bidi.ts';
import { pressCellKey } from './cell-keys.ts';
import { caretAim, characterMove, lineEdge, lineMove, wordMove } from './moves.ts';
import { openNextPlaceholder } from './next-placeholder.ts';
import { caretAt, isCaret, ordered, settled, type TextPlace, wholeText } from './text-range.ts';
import type { OpenText } from './text-typing.ts';

/** Arrows lead to the side that they show. */
function onward({ lines, range }: OpenText, toRight: boolean): 1 | -1 {
  const { text, rtl } = lines[range.focus.paragraph]!;
  return toRight === goesOnToTheLeft(text, rtl) ? -1 : 1;
}

export class TextKeys {
  readonly #view: SlideTools;
  /** Where moves up and down aim at, as long as they follow each other. */
  #aim: number | undefined;

  constructor(view: SlideTools) {
    this.#view = view;
  }

  /** `true` when the key was meant for the text. */
  press(event: KeyboardEvent, open: OpenText): boolean {
    if (modifiers.has(event.key)) return false;
    const aim = this.#aim;
    this.#aim = undefined;
    if (this.#view.equations.editor.key(event)) return true;
    // An equation may have been built up before the key goes on.
    if (pressCellKey(this.#view, this.#view.typing.open ?? open, event)) return true;
    const modifier = event.ctrlKey || event.metaKey;
    const { typing } = this.#view;
    switch (event.key) {
      case 'Escape':
        this.#view.select({ shapes: [open.shape.id], isInner: true });
        return true;
      case 'Enter':
        if (modifier) openNextPlaceholder(this.#view, open.shape);
        else if (event.shiftKey) typing.insert('\v');
        else typing.newParagraph();
        return true;
      case 'Backspace':
        if (event.altKey && !isMac) return false;
        this.#delete(open, -1, modifier);
        return true;
      case 'Delete':
        if (event.shiftKey) return false;
        this.#delete(open, 1, modifier);
        return true;
      case 'Tab':
        if (modifier) return false;
        this.#tab(open, event.shiftKey);
        return true;
      case 'ArrowLeft':
      case 'ArrowRight':
        if (event.altKey) return false;
        this.#sideways(open, onward(open, event.key === 'ArrowRight'), modifier, event.shiftKey);
        return true;
      case 'ArrowUp':
      case 'ArrowDown':
        if (event.altKey) return false;
        this.#upOrDown(open, event.key === 'ArrowDown' ? 1 : -1, modifier, event.shiftKey, aim);
        return true;
      case 'Home':
      case 'End':
        this.#toEdge(open, event.key === 'Home' ? 'start' : 'end', modifier, event.shiftKey);
        return true;
      default:
        return false;
    }
  }

  /** What reaches an equation goes into it first: one key too many doesn't cost the formula. */
  #delete({ range }: OpenText, by: 1 | -1, byWord: boolean): void {
    const { equations, typing } = this.#view;
    if (!byWord && isCaret(range) && equations.enter(range.focus, by > 0 ? 'start' : 'end')) return;
    typing.delete(by, byWord ? 'word' : 'character');
  }

  /**
   * At the beginning of a paragraph that has a bullet, or a level, Tab moves it a level further in or out, and in
   * placeholders for text of any.
   */
  #tab({ lines, range, shape }: OpenText, back: boolean): void {
    const { start } = ordered(range);
    const line = lines[start.paragraph]!;
    const hasLevels = ['BODY', 'OBJECT'].includes(shape.placeholderType ?? '');
    const isItem = Boolean(line.bulletChar || line.bulletNumberingFormat || line.level > 0 || hasLevels);
    const isAtStart = start.offset === 0 || !isCaret(range);
    if (isItem && (isAtStart || back)) this.#view.run(back ? 'list.promote' : 'list.demote');
    else if (!back) this.#view.typing.insert('\t');
  }

  #sideways({ lines, range }: OpenText, by: 1 | -1, byWord: boolean, extends_: boolean): void {
    if (!extends_ && !byWord && !isCaret(range)) {
      const { start, end } = ordered(range);
      this.#go(by > 0 ? end : start, false);
      return;
    }
    const isStep = !byWord && !extends_;
    if (isStep && this.#view.equations.enter(range.focus, by > 0 ? 'start' : 'end')) return;
    this.#go((byWord ? wordMove : characterMove)(lines, range.focus, by), extends_);
  }

  #upOrDown(
    { lines, range, placed }: OpenText,
    by: 1 | -1,
    byParagraph: boolean,
    extends_: boolean,
    aim: number | undefined,
  ): void {
    const { focus } = range;
    if (byParagraph) {
      const isInside = by < 0 && focus.offset > 0;
      const paragraph = Math.min(Math.max(focus.paragraph + (isInside ? 0 : by), 0), lines.length - 1);
      this.#go({ paragraph, offset: 0 }, extends_);
      return;
    }
    const measure = pageMeasurer();
    this.#aim = aim ?? caretAim(placed.layout, focus, measure);
    this.#go(lineMove(placed.layout, focus, by, this.#aim, measure), extends_);
  }

  #toEdge(
    { lines, range, placed }: OpenText,
    edge: 'start' | 'end',
    ofText: boolean,
    extends_: boolean,
  ): void {
    const { anchor, focus } = wholeText(lines);
    const place = edge === 'start' ? anchor : focus;
    this.#go(ofText ? place : lineEdge(placed.layout, range.focus, edge), extends_);
  }

  #go(focus: TextPlace, extends_: boolean): void {
    const view = this.#view;
    const { text, shapes, cell } = view.selection;
    const range = extends_ && text ? { anchor: text.anchor, focus } : caretAt(focus);
    const { lines } = view.typing.open!;
    view.select({ shapes, ...(cell && { cell }), text: settled(lines, range) });
  }
}
