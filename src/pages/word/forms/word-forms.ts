// Filling forms: a click ticks a box, opens a list or a calendar; Tab leads to the next field, and what was typed takes
// the field's own format.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  isCaret,
  type OrderedSelection,
  ordered,
  samePosition,
  type WordPosition,
} from '#docx/edit/document/positions.ts';
import { controlWithCaret, isControlEdge } from '#docx/edit/forms/controls.ts';
import { formattedFieldAt, formFieldAt, leaveField } from '#docx/edit/forms/fill-in.ts';
import { isInField } from '#docx/edit/forms/fill-text.ts';
import { isFreeText } from '#docx/edit/review/protection/open-places.ts';
import { protectionOf } from '#docx/edit/review/protection/protection.ts';
import { isBehindPrompt } from '#docx/edit/typing/placeholders.ts';
import { command } from '#pages/shared/commands/command.ts';
import { openCalendar } from '#pages/shared/popups/popup-calendar.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { FoundPlace } from '#pages/word/typing/selection-units.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { boxesOf } from './form-marks.ts';
import { type FormStop, firstStop, nextStop, selectionOf, stopsIn } from './form-stops.ts';

/** A date may be typed instead of chosen. */
interface FormEditor extends WordRooms {
  readonly typing: { insert(text: string): void };
}

interface TypedPlace {
  readonly document: WordEditingDocument;
  readonly focus: WordPosition;
}

export class WordForms {
  readonly #view: FormEditor;
  /** Where typing into a field left the caret: its end still belongs to the field. */
  #typed: TypedPlace | undefined;
  /** The edge of a control, where the caret stands outside it: it was led out, or wrote up to there. */
  #left: TypedPlace | undefined;

  constructor(view: FormEditor) {
    this.#view = view;
  }

  get isInside(): boolean {
    return this.#isCaret(this.#typed);
  }

  /** Whether the caret, at an edge of a control, stands outside it. */
  get isOutside(): boolean {
    const { session, selection } = this.#view;
    return this.#isCaret(this.#left) || isBehindPrompt(session.document, selection);
  }

  #isCaret(place: TypedPlace | undefined): boolean {
    const { session, selection } = this.#view;
    return place?.document === session.document && samePosition(place.focus, selection.focus);
  }

  /** Who opens a form begins to write in its first field. */
  begin(): void {
    const { session, readOnly } = this.#view;
    const { document } = session;
    if (readOnly || protectionOf(document.model) !== 'forms') return;
    const first = firstStop(document);
    if (first) session.select(selectionOf(first));
  }

  /**
   * Leads a caret at an edge of a control out of it, so that what is typed comes beside; `false` where there is none, or
   * nothing can be written there.
   */
  stepOut(by: 1 | -1 = 1): boolean {
    const view = this.#view;
    const { document } = view.session;
    const { focus } = view.selection;
    if (
      !isCaret(view.selection) ||
      this.isOutside ||
      !isControlEdge(document, focus, by > 0 ? 'end' : 'start')
    )
      return false;
    if (protectionOf(document.model) === 'forms') return false;
    this.#left = { document, focus };
    view.followCaret();
    return true;
  }

  /** An arrow key that leads out of a form's field leads to the next one. */
  move(by: 1 | -1, isLine: boolean): boolean {
    const view = this.#view;
    const { document } = view.session;
    if (protectionOf(document.model) !== 'forms') return false;
    const { start, end } = ordered(view.selection);
    const stop = this.#stopAround({ start, end });
    if (!stop) return false;
    const isEdge = by > 0 ? end.offset === stop.end : start.offset === stop.start;
    return (isLine || isEdge) && this.tab(by < 0);
  }

  /** Selects all of the field that is being filled in a protected form; `false` elsewhere, and where it is selected. */
  selectField(): boolean {
    const view = this.#view;
    if (protectionOf(view.session.document.model) !== 'forms') return false;
    const range = ordered(view.selection);
    const stop = this.#stopAround(range);
    if (!stop || (stop.start === range.start.offset && stop.end === range.end.offset)) return false;
    view.select(selectionOf(stop));
    return true;
  }

  #stopAround({ start, end }: OrderedSelection): FormStop | undefined {
    return stopsIn(this.#view.session.document, start.paragraph).find(
      each => each.start <= start.offset && end.paragraph === start.paragraph && end.offset <= each.end,
    );
  }

  /** Runs an edit that may type into a field or control, and remembers whether it did. */
  typing(edit: () => void): void {
    const { session } = this.#view;
    const { isInside, isOutside } = this;
    const isFilled = !isOutside && isInField(session.document, ordered(session.selection), { isInside });
    const wasIn = !isOutside && controlWithCaret(session.document, session.selection.focus) !== undefined;
    edit();
    const { document, selection } = session;
    const place = { document, focus: selection.focus };
    this.#typed = isFilled ? place : undefined;
    this.#left = !wasIn && isControlEdge(document, place.focus, 'start') ? place : undefined;
  }

  /** What was typed into a field takes its format, before the caret goes somewhere else; `false` where it can't. */
  leave(): boolean {
    if (!this.isInside) return true;
    const view = this.#view;
    const { document, selection } = view.session;
    this.#typed = undefined;
    if (!formattedFieldAt(document, ordered(selection))) return true;
    const isLeft = view.editOnce(tr('Form Field'), leaveField, { joins: 'typing' });
    if (!isLeft) this.#typed = { document, focus: selection.focus };
    return isLeft;
  }

  /** The place to which a click leads: out of a field only once what stands in it has its format. */
  follow(find: () => FoundPlace | undefined): FoundPlace | undefined {
    const found = find();
    if (!found || !this.isInside) return found;
    const { document, selection } = this.#view.session;
    const field = formattedFieldAt(document, ordered(selection));
    const { place } = found;
    const isSame = field && formattedFieldAt(document, { start: place, end: place })?.start === field.start;
    if (isSame && place.paragraph === field.paragraph) return found;
    return this.leave() ? find() : undefined;
  }

  /** Leads to the next field, from within one or where nothing else can be edited. */
  tab(back: boolean): boolean {
    const view = this.#view;
    const { document, selection } = view.session;
    const isForm = protectionOf(document.model) === 'forms';
    const range = ordered(selection);
    if (!isForm && !formFieldAt(document, range) && !this.#isInAnswer(range.start)) return false;
    if (!this.leave()) return true;
    const { start, end } = ordered(view.selection);
    const next = nextStop(view.session.document, back ? start : end, back ? -1 : 1);
    if (next) view.select(selectionOf(next));
    return true;
  }

  /** Whether a control holds a place in which a tab can't be meant. */
  #isInAnswer(place: WordPosition): boolean {
    const control = this.isOutside ? undefined : controlWithCaret(this.#view.session.document, place);
    return (
      control?.inline !== undefined && control.info.kind !== 'richText' && control.info.kind !== 'picture'
    );
  }

  /** The blank key, Enter or Alt+↓ on a field that Tab led to. */
  act(): boolean {
    const view = this.#view;
    const { start, end } = ordered(view.selection);
    const stop = stopsIn(view.session.document, start.paragraph).find(
      each => each.kind !== 'text' && each.start === start.offset && each.end === end.offset,
    );
    if (!stop || (isCaret(view.selection) && protectionOf(view.session.document.model) !== 'forms'))
      return false;
    const box = view.pages.caret(view.textPosition(start), view.nearPage);
    this.#ask(stop, box ? this.#inWindow(box) : { x: 0, y: 0 });
    return true;
  }

  /** A click in the text; `point` is that of the pages, `at` that of the window. */
  press(place: WordPosition, point: Point, at: Point): boolean {
    const view = this.#view;
    if (view.readOnly) return false;
    const stop = stopsIn(view.session.document, place.paragraph).find(
      each => each.kind !== 'text' && this.#isOn(each, point),
    );
    if (!stop) return false;
    const { anchor, focus } = selectionOf(stop);
    view.select(stop.kind === 'checkbox' ? { anchor: focus, focus } : { anchor, focus });
    this.#ask(stop, at);
    return true;
  }

  /** In a form, a click beside a field's words means the field: nothing else there can be filled. */
  pressBeside(place: WordPosition, isBehindText: boolean): boolean {
    const view = this.#view;
    const { document } = view.session;
    const range = { start: place, end: place };
    if (protectionOf(document.model) !== 'forms' || isFreeText(document, range)) return false;
    const distance = ({ start, end }: FormStop) => Math.max(start - place.offset, place.offset - end, 0);
    const [nearest] = stopsIn(document, place.paragraph).toSorted(
      (one, other) => distance(one) - distance(other),
    );
    if (!nearest || (distance(nearest) === 0 && !isBehindText)) return false;
    view.select(selectionOf(nearest));
    return true;
  }

  #isOn(stop: FormStop, point: Point): boolean {
    const { page, x, y } = this.#view.pages.pagePoint(point);
    return boxesOf(this.#view, page, stop).some(
      box => x >= box.x && x <= box.x + box.width && y >= box.y && y <= box.y + box.height,
    );
  }

  #inWindow({ x, y }: Point): Point {
    const { surface } = this.#view.pages;
    const { left, top } = surface.element.getBoundingClientRect();
    const visible = surface.visible();
    return { x: left + (x - visible.x) * surface.zoom, y: top + (y - visible.y) * surface.zoom };
  }

  #ask(stop: FormStop, at: Point): void {
    const { paragraph, start, end } = stop;
    const view = this.#view;
    const fill = (value: string | boolean) => {
      view.select(selectionOf(stop));
      view.apply({ op: 'fill_in', value });
      const { length } = view.session.document.paragraph(paragraph)!.text;
      const focus = { paragraph, offset: Math.min(stop.kind === 'checkbox' ? end : start, length) };
      view.select({ anchor: focus, focus });
    };
    if (stop.kind === 'checkbox') fill(!stop.checked);
    else if (stop.kind === 'date')
      openCalendar(view.pages.surface.element, at, stop.value, fill, typed => {
        view.focus();
        if (typed) view.typing.insert(typed);
      });
    else {
      const commands = stop.choices.map(({ label, value }) =>
        command(`choice.${value}`, label, () => fill(value), { checked: value === stop.value }),
      );
      if (commands.length === 0)
        commands.push(command('none', tr('This list has no entries'), () => {}, { enabled: false }));
      const byId = new Map(commands.map(each => [each.id, each]));
      openPopupMenu(view.pages.surface.element, at, [...byId.keys()], byId, id => void byId.get(id)!.run());
    }
  }
}
