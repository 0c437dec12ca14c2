// Keys that move the caret, and those that delete or break the text.

import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isBefore,
  isCaret,
  ordered,
  samePosition,
  type WordPosition,
} from '#docx/edit/document/positions.ts';
import { controlWithCaret } from '#docx/edit/forms/controls.ts';
import { promptWith } from '#docx/edit/typing/placeholders.ts';
import type { TextPosition } from '#docx/layout/places/text-places.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import { isMac, modifiers } from '#pages/shared/commands/shortcuts.ts';
import { withinField } from '#pages/word/forms/form-stops.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { goesOnToTheLeft } from '#painting/text/bidi.ts';
import { caretX, lineEdge, lineMove, straightMove } from './line-moves.ts';
import { characterMove, wordMove } from './moves.ts';
import { unitAround } from './selection-units.ts';

/** Keys that commands may have are theirs at once. */
const isTyping = ({ key, altKey, ctrlKey, metaKey, shiftKey }: KeyboardEvent) =>
  !altKey &&
  (ctrlKey || metaKey || shiftKey
    ? /^(?:Arrow|Home|End)/
    : /^(?:Arrow|Home|End|Enter|Tab|Backspace|Delete)/
  ).test(key);

export class WordKeys {
  readonly #view: WordWriting;
  /** Where moves up and down aim at, as long as they follow each other. */
  #goal: number | undefined;
  /** Moves draw the selection further as long as this document is unchanged: F8 asked for it. */
  #extended: WordEditingDocument | undefined;

  constructor(view: WordWriting) {
    this.#view = view;
  }

  /** Whether moves draw the selection further, though no key is held. */
  get isExtending(): boolean {
    return this.#extended !== undefined && this.#extended === this.#view.session.document;
  }

  /** `true` when the key was meant for the text. */
  press(event: KeyboardEvent): boolean {
    if (isTyping(event) && this.#view.clipboard.pending.holds(() => this.press(event))) return true;
    if (modifiers.has(event.key)) return false;
    const goal = this.#goal;
    this.#goal = undefined;
    const modifier = event.ctrlKey || event.metaKey;
    const { typing, objects } = this.#view;
    if (objects.key(event) || this.#view.equations.editor.key(event)) return true;
    if (event.altKey && event.key === 'ArrowDown' && !event.shiftKey && this.#view.forms.act()) return true;
    // Arrows with Alt and Shift move whole paragraphs, which is a command.
    if (event.altKey && event.shiftKey) return false;
    // With Alt alone, these go to the ends of a table's row or column.
    if (event.altKey && /^(?:Home|End|Page)/.test(event.key)) return false;
    if (event.altKey && event.key === 'Backspace' && !isMac) return false;
    const isExtending = event.shiftKey || this.isExtending;
    switch (event.key) {
      case 'F8':
        this.#extend();
        return true;
      case 'Escape':
        if (isExtending) {
          this.#extended = undefined;
          this.#view.tellFrameSoon();
          return true;
        }
        if (this.#view.format.stopPainting()) return true;
        if (this.#view.stories.isBody) return false;
        if (!this.#view.objects.hold()) this.#view.stories.close();
        return true;
      case 'Enter':
        if (modifier) return false;
        if (event.shiftKey) typing.newLine();
        else typing.newParagraph();
        return true;
      case 'Backspace':
        this.#delete(-1, modifier);
        return true;
      case 'Delete':
        if (event.shiftKey) return false;
        this.#delete(1, modifier);
        return true;
      case 'Tab':
        if (modifier) return false;
        typing.tab(event.shiftKey);
        return true;
      case 'ArrowLeft':
      case 'ArrowRight':
        this.#sideways(this.#onward(event.key === 'ArrowRight'), modifier, isExtending);
        return true;
      case 'ArrowUp':
      case 'ArrowDown':
        this.#upOrDown(event.key === 'ArrowDown' ? 1 : -1, modifier, isExtending, goal);
        return true;
      case 'Home':
      case 'End':
        this.#toEdge(event.key === 'Home' ? 'start' : 'end', modifier, isExtending);
        return true;
      case 'PageUp':
      case 'PageDown':
        this.#byScreen(event.key === 'PageDown' ? 1 : -1, isExtending, goal);
        return true;
      default:
        return false;
    }
  }

  /** What reaches an equation goes into it first: one key too many doesn't cost the formula. */
  #delete(by: 1 | -1, byWord: boolean): void {
    const { selection, equations, typing } = this.#view;
    if (!byWord && isCaret(selection) && equations.enterFrom(selection.focus, by)) return;
    typing.delete(by, byWord ? 'word' : 'character');
  }

  /** The first time, moves begin to select; each further time, the next larger unit is selected. */
  #extend(): void {
    const view = this.#view;
    const { document, drawnSelection } = view.session;
    if (this.#extended !== document) {
      this.#extended = document;
      view.tellFrameSoon();
      return;
    }
    const { start, end } = ordered(drawnSelection);
    const found = { place: start, position: view.textPosition(start) };
    const larger = (['word', 'sentence', 'paragraph', 'story'] as const)
      .map(unit => unitAround(view, found, unit))
      .find(({ anchor, focus }) => isBefore(anchor, start) || isBefore(end, focus));
    if (larger) view.select(larger);
  }

  /** Arrows lead to the side that they show. */
  #onward(toRight: boolean): 1 | -1 {
    const { session, format } = this.#view;
    const { text } = session.document.paragraph(session.drawnSelection.focus.paragraph)!;
    return toRight === goesOnToTheLeft(text, format.now.paragraph?.bidi) ? -1 : 1;
  }

  #sideways(by: 1 | -1, byWord: boolean, isExtending: boolean): void {
    const view = this.#view;
    if (isExtending) this.#drawFromObject(by);
    const { selection, forms } = view;
    if (!isExtending && !byWord && (forms.move(by, false) || forms.stepOut(by))) return;
    if (!isExtending && !byWord && !isCaret(selection)) {
      const { start, end } = ordered(selection);
      this.#go(by > 0 ? end : start, false);
      return;
    }
    const isStep = !isExtending && !byWord;
    if (isStep && view.equations.enterFrom(selection.focus, by)) return;
    this.#go((byWord ? wordMove : characterMove)(view, this.#movesFrom(by, isExtending), by), isExtending);
  }

  /** A selection that goes on from a picture in the text keeps it, whichever way it is drawn. */
  #drawFromObject(by: 1 | -1): void {
    const { objects, session } = this.#view;
    if (!objects.isLetter) return;
    const { start, end } = ordered(session.drawnSelection);
    this.#view.select(by > 0 ? { anchor: start, focus: end } : { anchor: end, focus: start });
  }

  /** What is selected, such as a prompt of several lines, is left at the end to which the key leads. */
  #movesFrom(by: 1 | -1, isExtending: boolean): WordPosition {
    const { drawnSelection } = this.#view.session;
    if (isExtending) return drawnSelection.focus;
    const { start, end } = ordered(drawnSelection);
    return by > 0 ? end : start;
  }

  #upOrDown(by: 1 | -1, byParagraph: boolean, isExtending: boolean, goal: number | undefined): void {
    const view = this.#view;
    if (isExtending) this.#drawFromObject(by);
    const focus = this.#movesFrom(by, isExtending);
    if (byParagraph) {
      const { paragraphs } = view.session.document;
      const isInside = by < 0 && focus.offset > 0;
      const paragraph = Math.min(Math.max(focus.paragraph + (isInside ? 0 : by), 0), paragraphs.length - 1);
      this.#go({ paragraph, offset: 0 }, isExtending);
      return;
    }
    if (!isExtending && view.forms.move(by, true)) return;
    const pages = this.#pagesAhead();
    const from = view.textPosition(focus);
    this.#goal = goal ?? caretX(pages, from, view.nearPage);
    this.#follow(lineMove(pages, from, by, this.#goal, view.nearPage), isExtending, focus);
  }

  #toEdge(edge: 'start' | 'end', ofDocument: boolean, isExtending: boolean): void {
    const view = this.#view;
    if (!ofDocument) {
      const { document, drawnSelection } = view.session;
      const { focus } = drawnSelection;
      const end = lineEdge(view.pages.pages, view.textPosition(focus), edge, view.nearPage);
      const place = end && view.wordPosition(end);
      const held = place && withinField(document, focus, place);
      if (held && !samePosition(held, place)) this.#go(held, isExtending);
      else this.#follow(end, isExtending);
      // From within a control, the key leads to its end, not out of it.
      const control = view.forms.isOutside ? undefined : controlWithCaret(document, focus)?.control;
      const isWithin = control && place && controlWithCaret(document, place)?.control === control;
      if (edge === 'end' && !isWithin) view.forms.stepOut();
      return;
    }
    const { paragraphs } = view.session.document;
    const last = paragraphs.length - 1;
    if (edge === 'start') {
      this.#go({ paragraph: 0, offset: 0 }, isExtending);
      // The margin above the text comes into sight, too; a note, header or box stays where it is.
      if (view.stories.isBody)
        view.pages.surface.scrollBy(0, -view.pages.surface.visible().y * view.pages.surface.zoom);
    } else {
      view.pages.layOutUntil(() => false);
      this.#go({ paragraph: last, offset: paragraphs[last]!.text.length }, isExtending);
    }
  }

  #byScreen(by: 1 | -1, isExtending: boolean, goal: number | undefined): void {
    const view = this.#view;
    const pages = this.#pagesAhead();
    let position = view.textPosition(view.session.drawnSelection.focus);
    const aim = goal ?? caretX(pages, position, view.nearPage);
    const { surface } = view.pages;
    const screen = surface.visible().height;
    const start = view.pages.caret(position, view.nearPage)?.y ?? 0;
    let passed = 0;
    for (;;) {
      const next = straightMove(pages, position, by, aim, view.nearPage);
      const box = next && view.pages.caret(next, view.nearPage);
      if (!box) passed = by * screen;
      // The next line may be further away than a screen, on a page behind an empty one.
      if (!box || (passed !== 0 && Math.abs(box.y - start) > screen * 0.9)) break;
      position = next;
      passed = box.y - start;
    }
    // The text passes by, and the caret stays where it is on the screen.
    surface.scrollBy(0, passed * surface.zoom);
    this.#goal = aim;
    this.#follow(position, isExtending);
  }

  /** The next page may not be laid out yet. */
  #pagesAhead(): WordPages {
    const { pages, nearPage } = this.#view;
    pages.layOutUntil(() => pages.pages.count > nearPage + 2);
    return pages.pages;
  }

  #follow(
    position: TextPosition | undefined,
    isExtending: boolean,
    from = this.#view.session.drawnSelection.focus,
  ): void {
    const focus = position && this.#view.wordPosition(position);
    if (focus) this.#go(focus, isExtending, position.atLineEnd);
    // Beyond the last line there is no other place, but nothing is to stay selected: the next letter would replace it.
    else if (!isExtending) this.#go(from, false);
  }

  #go(focus: WordPosition, isExtending: boolean, atLineEnd = false): void {
    const { document, drawnSelection } = this.#view.session;
    const { anchor } = drawnSelection;
    // A prompt is one thing, which the next letter replaces.
    const prompt = isExtending ? undefined : promptWith(document, focus);
    if (prompt) {
      this.#view.select(prompt);
      return;
    }
    this.#view.select({ anchor: isExtending ? anchor : focus, focus }, atLineEnd);
  }
}
