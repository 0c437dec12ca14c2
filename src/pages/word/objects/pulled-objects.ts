// Objects that the pointer lets go on another page, or in another text: the paragraph there holds them from then on.
import { hasLocalName } from '#core/lossless/node.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { relocateDrawing } from '#docx/edit/objects/place/relocate-drawing.ts';
import { positionAt } from '#docx/layout/places/pointed-text.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { PagePoint } from '#pages/word/pages/page-stack.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { commonFrame } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { tr } from '#types/tr.ts';
import type { ShownObject } from './object-places.ts';
import type { ObjectSelection } from './object-selection.ts';
import type { WordObjects } from './word-objects.ts';

interface Selected extends Pick<ObjectSelection, 'all' | 'page' | 'choose' | 'placeOf'> {
  readonly editor: WordObjects;
  chooseOnItsPage(id: string, near?: number): boolean;
  show(): void;
}

export class PulledObjects {
  readonly #view: WordRooms;
  readonly #selected: Selected;

  constructor(view: WordRooms, selected: Selected) {
    this.#view = view;
    this.#selected = selected;
  }

  /** In the line, or on another page: the objects go to the text where they were let go. Answers whether they did. */
  drop(frame: ObjectFrame): boolean {
    const objects = this.#selected.all;
    const goals = this.#goalsIn(frame);
    if (goals.length === 0) return false;
    const [object, ...others] = objects as [ShownObject, ...ShownObject[]];
    if (others.length === 0 && object.inline && object.member === undefined) {
      if (this.#reanchor(object, goals[0]!)) this.#selected.chooseOnItsPage(object.id);
      return true;
    }
    if (objects.every((each, at) => this.#staysNear(each, goals[at]!))) return false;
    // A group is on one page: what belongs to it can't go to another.
    const free = objects.flatMap((each, at) =>
      each.inline || each.member !== undefined ? [] : [[each.id, goals[at]!] as const],
    );
    if (free.length > 0) this.#takeTo(free);
    else this.#selected.show();
    return true;
  }

  /** Where the middle of each selected object comes when all are let go in that frame of the surface. */
  #goalsIn(frame: ObjectFrame): readonly PagePoint[] {
    const { pages } = this.#view;
    const shown = this.#selected.all.map(({ frame }) => ({
      ...frame,
      ...pages.placed(this.#selected.page, frame),
    }));
    const from = commonFrame(shown);
    if (!from) return [];
    const [dx, dy] = [frame.x - from.x, frame.y - from.y];
    return shown.map(({ x, y, width, height }) =>
      pages.pagePoint({ x: x + width / 2 + dx, y: y + height / 2 + dy }),
    );
  }

  /** The copies go where objects would that are let go there. */
  copy(by: Point, frame: ObjectFrame): void {
    const { session } = this.#view;
    const { all, editor } = this.#selected;
    const goals = this.#goalsIn(frame);
    if (all.every((object, at) => !object.inline && this.#staysNear(object, goals[at]!))) {
      editor.duplicate(by);
      return;
    }
    editor.duplicate();
    const { document } = session;
    this.drop(frame);
    if (session.document !== document) session.joinSteps();
  }

  /** Floating objects go to places on other pages, as one step. */
  #takeTo(goals: readonly (readonly [id: string, goal: PagePoint])[]): void {
    const { session } = this.#view;
    const selected = this.#selected;
    const first = selected.page;
    let isFurther = false;
    const asOne = (edit: () => void) => {
      const { document } = session;
      edit();
      if (session.document === document) return;
      if (isFurther) session.joinSteps();
      isFurther = true;
    };
    // Each comes to the beginning of its paragraph, in front of those before it.
    for (const [id, goal] of goals.toReversed()) {
      if (!selected.chooseOnItsPage(id, first)) continue;
      const [object] = selected.all;
      if (object && !this.#staysNear(object, goal)) asOne(() => this.#reanchor(object, goal));
      const [moved] = selected.chooseOnItsPage(id, Math.min(first, goal.page)) ? selected.all : [];
      if (!moved || selected.page !== goal.page) continue;
      // Its place counts from another paragraph now.
      const { frame } = moved;
      const there = { ...frame, x: goal.x - frame.width / 2, y: goal.y - frame.height / 2 };
      asOne(() => selected.editor.place(tr('Move Object'), new Map([[id, { from: frame, to: there }]])));
    }
    selected.choose(goals.map(([id]) => id));
  }

  /** Whether the paragraph that holds the object can go on doing so: a cell would grow to what is pulled out of it. */
  #staysNear(object: ShownObject, goal: PagePoint): boolean {
    if (goal.page !== this.#selected.page) return false;
    if (object.member !== undefined) return true;
    const { document } = this.#view.session;
    const place = this.#selected.placeOf(object);
    const holder = place && document.parentOf(place.paragraph);
    if (!holder || !hasLocalName(holder, 'tc')) return true;
    const to = this.#textAt(goal);
    return !to || document.parentOf(to.paragraph) === holder;
  }

  #textAt(goal: PagePoint): WordPosition | undefined {
    const { pages, stories } = this.#view;
    const position = positionAt(pages.pages, goal.page, goal, stories.place);
    return position && this.#view.wordPosition(position);
  }

  /** The paragraph at that place holds the object from now on. Answers whether there is one. */
  #reanchor(object: ShownObject, goal: PagePoint): boolean {
    const view = this.#view;
    const place = this.#selected.placeOf(object);
    const to = this.#textAt(goal);
    if (!place || !to) return false;
    const anchor = object.inline ? to : { paragraph: this.#beginningOn(goal.page, to.paragraph), offset: 0 };
    view.edit(tr('Move Object'), relocateDrawing(place, anchor));
    return true;
  }

  /** The paragraph itself, or the one behind it where it began on the page before: objects are where theirs begins. */
  #beginningOn(page: number, paragraph: number): number {
    const { pages, session } = this.#view;
    const { document } = session;
    const begins = (each: number) =>
      caretBox(pages.pages, this.#view.textPosition({ paragraph: each, offset: 0 }), page)?.page === page;
    const next = paragraph + 1;
    const hasNext = document.paragraph(next) && document.parentOf(next) === document.parentOf(paragraph);
    return !begins(paragraph) && hasNext && begins(next) ? next : paragraph;
  }
}
