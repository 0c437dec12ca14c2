// The mouse in the text: a click sets the caret, two select a word, three a paragraph; in the margin whole lines.
// Dragging selects further, or takes along what is selected.
import {
  isBefore,
  isCaret,
  ordered,
  type WordPosition,
  type WordSelection,
} from '#docx/edit/document/positions.ts';
import { isControlEdge } from '#docx/edit/forms/controls.ts';
import { fieldCodeAt } from '#docx/edit/references/fields/field-commands.ts';
import { longFieldAt } from '#docx/edit/references/fields/field-ranges.ts';
import { positionAt, storyAt } from '#docx/layout/places/pointed-text.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { belowSelected, isByKey } from '#pages/shared/surface/menu-by-key.ts';
import { editFieldCode } from '#pages/word/commands/references/field-commands.ts';
import { selectedEmbedded } from '#pages/word/embedded/embedded-files.ts';
import { openContextMenu } from '#pages/word/view/context-menu.ts';
import { isSelectionAt } from '#pages/word/view/page-marks.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { dragText } from './dragged-text.ts';
import { followLink } from './follow-link.ts';
import { type FoundPlace, unitAround, unitOf } from './selection-units.ts';

/** So far behind a letter a click still means it, in pixels at 100 %. */
const beside = 6;

export class WordPointer {
  readonly #view: WordWriting;
  /** Where the first of several clicks was: it may have scrolled the text away from under the next. */
  #first: Point | undefined;

  constructor(view: WordWriting) {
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
    const point = view.pages.surface.pointAt(event);
    const at = { x: event.clientX, y: event.clientY };
    if (isByKey(event)) {
      const below = view.objects.shown && belowSelected(view.pages.surface.element);
      void openContextMenu(view, below ?? at);
      return;
    }
    const isObject = view.objects.isAt(event);
    if (!isObject) this.#opensStory(event, point);
    const found = this.#at(point);
    const isPlace = !isObject && found && !this.#isSelected(found.place);
    if (isPlace && !view.equations.point(point)) view.select({ anchor: found.place, focus: found.place });
    void view.objects.point(event).then(() => openContextMenu(view, at));
  }

  #isSelected(place: WordPosition): boolean {
    const { selection } = this.#view;
    const { start, end } = ordered(selection);
    return !isCaret(selection) && !isBefore(place, start) && !isBefore(end, place);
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
    const clicked = surface.pointAt(event);
    if (event.detail < 2 || !this.#first) this.#first = clicked;
    const point = this.#first;
    if (event.detail === 2 && this.#opensObject(event)) return;
    // The line of a table means the text beside it, unless it is pulled.
    const released = () => {
      const found = this.#at(point);
      if (found) this.#select(event, found, false);
      view.format.paint();
    };
    if (view.objects.press(pointer) || view.tables.press(pointer, released)) return;
    const wasInBox = view.stories.place?.kind === 'textBox';
    const hasOpened = this.#opensStory(event, point);
    if (hasOpened) {
      // Whoever leaves a text box by a press on its frame means the box.
      if (wasInBox && view.stories.isBody && view.objects.press(pointer)) return;
      // Two clicks only open or leave a header; a single one also means the place in the text.
      if (event.detail > 1) return;
    }
    const found = view.forms.follow(() => this.#at(point));
    if (!found) return;
    // A selection never reaches from a text box into the text around it, or back.
    if (hasOpened && event.shiftKey) view.select({ anchor: found.place, focus: found.place });
    // The open header is on many pages: the caret goes to the one that was clicked.
    if (!view.stories.isBody) view.lookAt(view.pages.pagePoint(point).page);
    if (event.detail === 1 && !event.shiftKey && view.options.fieldCodes && this.#opensCode(found, point))
      return;
    const at = { x: event.clientX, y: event.clientY };
    if (event.detail === 1 && !event.shiftKey && view.forms.press(found.place, point, at)) return;
    if (
      event.detail === 1 &&
      !event.shiftKey &&
      !view.readOnly &&
      view.forms.pressBeside(found.place, this.#isBehindText(event, found))
    )
      return;
    if ((event.ctrlKey || event.metaKey) && followLink(view, { anchor: found.place, focus: found.place }))
      return;
    const isBeside = this.#isInMargin(point);
    const isPlain = event.detail === 1 && !event.shiftKey && !isBeside;
    if (isPlain && !view.readOnly && !view.format.isPainting && this.#isOnSelection(found, point)) {
      const placeAt = (at: Point) => this.#at(at)?.place;
      dragText(view, pointer, placeAt, () => {
        if (!view.equations.point(point))
          view.select({ anchor: found.place, focus: found.place }, found.position.atLineEnd);
      });
      return;
    }
    if (isPlain && view.equations.press(point, pointer)) return;
    const isWord = event.detail === 2 && !event.shiftKey && !isBeside;
    if (isWord && view.equations.pressWord(point)) return;
    const drawFrom = this.#select(event, found, isBeside);
    drag(surface, pointer, {
      move: to => {
        const next = this.#at(to);
        if (next) drawFrom(next);
      },
      end: () => view.format.paint(),
    });
  }

  /** Two clicks on an embedded worksheet or file open it. */
  #opensObject(event: MouseEvent): boolean {
    const view = this.#view;
    if (!view.objects.shown || !view.objects.isAt(event) || !selectedEmbedded(view)) return false;
    view.host.run('object.open');
    return true;
  }

  /** With codes shown, a click into one means its text. */
  #opensCode({ place: clicked, position }: FoundPlace, point: Point): boolean {
    const view = this.#view;
    const line = view.pages.caret(position, view.pages.pagePoint(point).page);
    // A click below the text leads to its end, and means no field there.
    if (!line || point.y > line.y + line.height) return false;
    const place = longFieldAt(view.session.document, clicked)?.start ?? clicked;
    const caret = { anchor: place, focus: place };
    const code = fieldCodeAt(view.session, caret);
    if (!code || view.readOnly) return false;
    // Where two fields meet, the one on whose side the click was.
    const isNext = code.start === place.offset && code.end > code.start;
    const before = { anchor: { ...place, offset: place.offset - 1 }, focus: place };
    const isBefore = isNext && point.x < line.x && fieldCodeAt(view.session, before);
    view.select(isBefore ? before : caret);
    return editFieldCode(view);
  }

  /** Answers what selects further, up to another place. */
  #select(event: MouseEvent, found: FoundPlace, isBeside: boolean): (next: FoundPlace) => void {
    const view = this.#view;
    const isSentence = (event.ctrlKey || event.metaKey) && event.detail === 1;
    const unit = isSentence ? 'sentence' : unitOf(event.detail, isBeside);
    const { anchor } = view.session.drawnSelection;
    const isBehind = unit === 'character' && this.#isBehindControl(event, found);
    const caret = { anchor: found.place, focus: found.place };
    const first = event.shiftKey
      ? { anchor, focus: found.place }
      : isBehind
        ? caret
        : unitAround(view, found, unit);
    view.select(first, found.position.atLineEnd);
    if (isBehind) view.forms.stepOut();
    return next => view.select(joined(first, unitAround(view, next, unit)), next.position.atLineEnd);
  }

  /** A click in the empty room behind a control that ends the line means that room, not the control. */
  #isBehindControl(event: MouseEvent, found: FoundPlace): boolean {
    const isEdge = isControlEdge(this.#view.session.document, found.place, 'end');
    return !event.shiftKey && isEdge && this.#isBehindText(event, found);
  }

  /** Whether a click lies in the empty room to the right of the place that it leads to. */
  #isBehindText(event: MouseEvent, { position }: FoundPlace): boolean {
    const { pages } = this.#view;
    const point = pages.surface.pointAt(event);
    const caret = pages.caret(position, pages.pagePoint(point).page);
    return caret !== undefined && point.x > caret.x + beside;
  }

  /** Whether the selection's own color is under the pointer, not only the place next to it. */
  #isOnSelection({ place }: FoundPlace, point: Point): boolean {
    if (!this.#isSelected(place)) return false;
    return isSelectionAt(this.#view, this.#view.pages.pagePoint(point));
  }

  /** To the left of the text, where a click means whole lines; text boxes may stand there, too. */
  #isInMargin(point: Point): boolean {
    const { pages, stories } = this.#view;
    if (stories.place?.kind === 'textBox') return false;
    const { page, x } = pages.pagePoint(point);
    return x >= 0 && x < pages.pages.page(page).section.page.left - marginRoom;
  }

  /** Two clicks lead into a header and back; one is enough for notes and text boxes, and from one header to another. */
  #opensStory(event: MouseEvent, point: Point): boolean {
    const { stories, pages } = this.#view;
    const at = pages.pagePoint(point);
    const kind = storyAt(pages.pages, at.page, at)?.kind;
    const open = stories.place?.kind;
    const isEasy = (each: typeof kind) => each === 'note' || each === 'textBox';
    // One click in the margins only leaves: who writes in a box means no header with it.
    if (event.detail !== 2 && isEasy(open) && kind === undefined && stories.isBesideBody)
      return stories.leave();
    const isBesideText = open === 'header' || open === 'footer';
    const opens =
      event.detail === 2 ||
      isEasy(kind) ||
      (isEasy(open) && kind === undefined) ||
      (isBesideText && stories.sideAt(at) !== undefined);
    return opens && stories.openAt(at);
  }

  #at(point: Point): FoundPlace | undefined {
    const { page, x, y } = this.#view.pages.pagePoint(point);
    const position = positionAt(this.#view.pages.pages, page, { x, y }, this.#view.stories.place);
    const place = position && this.#view.wordPosition(position);
    return place && { place, position };
  }
}

/** So near to the text, in points, a click still means its first letter. */
const marginRoom = 8;

/** From the unit where dragging began to the one under the pointer, whichever comes first. */
function joined(first: WordSelection, last: WordSelection): WordSelection {
  return isBefore(last.anchor, first.anchor)
    ? { anchor: first.focus, focus: last.anchor }
    : { anchor: first.anchor, focus: last.focus };
}
