// The mouse in the text: a click sets the caret, two select a word, three a paragraph; dragging selects.
import { isBefore, ordered, type WordPosition, type WordSelection } from '#docx/edit/document/positions.ts';
import { placeholderAt } from '#docx/edit/typing/placeholders.ts';
import { positionAt, storyAt, type TextPosition } from '#docx/layout/places/text-places.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { followLink } from './follow-link.ts';
import { wordAt } from './moves.ts';

export class WordPointer {
  readonly #view: WordView;

  constructor(view: WordView) {
    this.#view = view;
    const { surface } = view.pages;
    let pointer: PointerEvent | undefined;
    surface.element.addEventListener('pointerdown', event => void (pointer = event));
    // Only this event counts clicks; only the other one can be followed out of the window.
    surface.element.addEventListener('mousedown', event => pointer && this.#press(event, pointer));
    surface.element.addEventListener('contextmenu', event => this.#menu(event));
  }

  /** The menu is for the selection under the mouse, else for the place there. */
  #menu(event: MouseEvent): void {
    event.preventDefault();
    const view = this.#view;
    const found = this.#at(view.pages.surface.pointAt(event));
    if (view.objects.isAt(event)) {
      view.openMenu({ x: event.clientX, y: event.clientY });
      return;
    }
    const { start, end } = ordered(view.selection);
    const isSelected = found && !isBefore(found.place, start) && !isBefore(end, found.place);
    if (found && !isSelected) view.select({ anchor: found.place, focus: found.place });
    view.openMenu({ x: event.clientX, y: event.clientY });
  }

  #press(event: MouseEvent, pointer: PointerEvent): void {
    const view = this.#view;
    const { surface } = view.pages;
    // The scroll bar isn't the document.
    if (event.button !== 0 || event.offsetX > surface.element.clientWidth + surface.element.scrollLeft)
      return;
    event.preventDefault();
    view.input.finish();
    view.focus();
    const point = surface.pointAt(event);
    if (view.objects.press(pointer) || view.tables.press(pointer)) return;
    if (this.#opensStory(event, point)) return;
    const found = this.#at(point);
    if (!found) return;
    if ((event.ctrlKey || event.metaKey) && followLink(view, { anchor: found.place, focus: found.place }))
      return;
    const unit = event.detail >= 3 ? 'paragraph' : event.detail === 2 ? 'word' : 'character';
    const { anchor } = view.selection;
    const first = event.shiftKey ? { anchor, focus: found.place } : this.#unitAt(found.place, unit);
    view.select(first, found.position.atLineEnd);
    drag(surface, pointer, {
      move: point => {
        const next = this.#at(point);
        if (next) view.select(joined(first, this.#unitAt(next.place, unit)), next.position.atLineEnd);
      },
      end: () => view.format.paint(),
    });
  }

  /** Two clicks lead into a header and back; one is enough for notes and text boxes. */
  #opensStory(event: MouseEvent, point: Point): boolean {
    const { stories, pages } = this.#view;
    const at = pages.pagePoint(point);
    const kind = storyAt(pages.pages, at.page, at)?.kind;
    const open = stories.place?.kind;
    const isEasy = (each: typeof kind) => each === 'note' || each === 'textBox';
    const opens = event.detail === 2 || isEasy(kind) || (isEasy(open) && kind === undefined);
    return opens && stories.openAt(at);
  }

  #at(point: Point): { readonly place: WordPosition; readonly position: TextPosition } | undefined {
    const { page, x, y } = this.#view.pages.pagePoint(point);
    const position = positionAt(this.#view.pages.pages, page, { x, y }, this.#view.stories.place);
    const place = position && this.#view.wordPosition(position);
    return place && { place, position };
  }

  #unitAt(place: WordPosition, unit: 'character' | 'word' | 'paragraph'): WordSelection {
    const { paragraph, offset } = place;
    const { paragraphs } = this.#view.session.document;
    const prompt = placeholderAt(this.#view.session.document, place);
    if (prompt) return prompt;
    if (unit === 'character') return { anchor: place, focus: place };
    const { text } = paragraphs[paragraph]!;
    if (unit === 'word') {
      const { start, end } = wordAt(text, offset);
      return { anchor: { paragraph, offset: start }, focus: { paragraph, offset: end } };
    }
    const next = paragraph + 1 < paragraphs.length;
    const focus = next ? { paragraph: paragraph + 1, offset: 0 } : { paragraph, offset: text.length };
    return { anchor: { paragraph, offset: 0 }, focus };
  }
}

/** From the unit where dragging began to the one under the pointer, whichever comes first. */
function joined(first: WordSelection, last: WordSelection): WordSelection {
  return isBefore(last.anchor, first.anchor)
    ? { anchor: first.focus, focus: last.anchor }
    : { anchor: first.anchor, focus: last.focus };
}
