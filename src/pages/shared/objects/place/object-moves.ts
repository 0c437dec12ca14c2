// Moving, resizing and turning the selected objects with the mouse: guides catch them, and letting go is the edit.
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';
import type { ObjectSurface, Point } from '#pages/shared/surface/canvas-surface.ts';
import { isDoubleClick } from '#pages/shared/surface/last-input.ts';
import { type FrameChange, ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import type { Moves } from '#shapes/place/frames.ts';
import { boundsOf, carriedFrame, commonFrame } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { InnerHandles, type InnerObject, type InnerObjects, innerFrame } from './inner-handles.ts';
import { InnerTextField } from './inner-text.ts';
import { ObjectMarks } from './object-marks.ts';
import { hasEnds, ObjectPoints } from './object-points.ts';
import { type Guide, type Snapped, snapMove, snapResize } from './snapping.ts';

/** How near a guide catches an object, in pixels of the screen. */
const catches = 6;

const names: Readonly<Record<FrameChange, string>> = {
  move: tr('Move'),
  resize: tr('Resize'),
  rotate: tr('Rotate'),
};

/** Where the objects of an editor are pulled. */
export interface ObjectStage {
  readonly surface: ObjectSurface;
  readonly editor: ObjectEditor;
  /** Pixels of the screen for a point of the objects. */
  readonly zoom: number;
  /** Something else is done with the selected objects, such as cropping. */
  readonly isBusy?: boolean;
  /** The editor itself shows the ends of lines, and what changes the form of shapes. */
  readonly showsPoints?: boolean;
  /** From the objects' own places to those of the surface, and back. */
  toSurface<Place extends ObjectFrame>(frame: Place): Place;
  fromSurface<Place extends ObjectFrame>(frame: Place): Place;
  /** Shows the objects where they would be; nothing shows them as they are. Without it, frames show it. */
  preview?(moves: Moves | undefined): void;
  /** Lines beside the objects' own edges that catch a frame. */
  lines?(): readonly Box[];
  /** Where a frame goes that no guide caught: to a grid. */
  settle?(before: ObjectFrame, frame: ObjectFrame, event: PointerEvent): ObjectFrame;
  /** With Ctrl the objects stay where they are, and copies go along. */
  copy?(by: { readonly x: number; readonly y: number }, frame: ObjectFrame): void;
  /** A handle was pressed: keys are for the selected objects from now on. */
  focus(): void;
  /** What can be chosen within a single selected object, such as the elements of a chart. */
  readonly inner?: InnerObjects;
  /** The objects were let go there, in a frame of the surface; `true` when that is all there is to do. */
  drop?(frame: ObjectFrame): boolean;
}

export class ObjectMoves {
  /** The object that was pressed last: the next click means something in it. */
  #pressed: string | undefined;
  /** The single selected object, and since when it shows its handles. */
  #selected: { readonly id: string; readonly since: number } | undefined;
  readonly #stage: ObjectStage;
  readonly #handles: ObjectHandles;
  readonly #marks: ObjectMarks;
  readonly #inner: InnerHandles;
  readonly #textField: InnerTextField;
  /** What the open text is about. */
  #typed: Pick<InnerObject, 'box'> | undefined;
  readonly #points: ObjectPoints | undefined;
  #afterClick: (() => void) | undefined;
  #beside: HTMLElement | undefined;
  #lastPress: PointerEvent | undefined;

  constructor(stage: ObjectStage) {
    this.#stage = stage;
    this.#marks = new ObjectMarks(stage.surface);
    this.#handles = new ObjectHandles(stage.surface, {
      change: (frame, how, event) => this.#follow(frame, how, event),
      done: (frame, how, event) => this.#finish(frame, how, event),
      cancelled: () => this.#rest(),
      clicked: () => this.#afterClick?.(),
    });
    this.#inner = new InnerHandles(stage.surface, box => stage.inner?.place?.(box));
    this.#textField = new InnerTextField(stage.surface);
    const press = ({ target }: Event) => {
      if (target instanceof Element && target.closest('[data-handle]')) stage.focus();
    };
    // The handles themselves keep presses from all others.
    stage.surface.overlay.addEventListener('pointerdown', press, { capture: true });
    if (!stage.showsPoints) this.#points = new ObjectPoints(stage);
  }

  /** Puts the handles around the selected objects; call again whenever these or the zoom changed. */
  show(): void {
    const { editor, isBusy, inner } = this.#stage;
    if (inner) {
      inner.refresh = () => this.show();
      inner.type = typed => this.#typeInside(typed);
    }
    const selected = editor.selected();
    const frame = commonFrame(selected.map(each => each.frame));
    this.#noteSelected(selected);
    if (!frame || isBusy) {
      this.#handles.hide();
      this.#points?.show(undefined);
      this.#inner.show(undefined, undefined);
      this.#marks.show([]);
      this.#showBeside(undefined);
      return;
    }
    const [first] = selected;
    const isSingle = selected.length === 1;
    const isLine = isSingle && hasEnds(first!);
    const isFree = (lock: 'resize' | 'turn') =>
      !editor.readOnly && selected.every(({ locks }) => !locks?.[lock]);
    this.#handles.show(this.#stage.toSurface(frame), {
      resizes: isFree('resize') && !isLine,
      hasFrame: !isLine,
      rotates: isSingle && isFree('turn') && !isLine,
      keepsRatio: selected.every(keepsProportion),
    });
    this.#showFrames(selected);
    if (this.#textField.isOpen && isSingle)
      this.#textField.follow(...this.#textPlace(first!), inner?.chosen()?.text);
  }

  /** Who comes back to an object selects it again before a click goes inside. */
  #noteSelected([first, ...others]: readonly DrawnObject[]): void {
    if (!first) this.#pressed = undefined;
    const id = others.length === 0 ? first?.id : undefined;
    if (id !== this.#selected?.id)
      this.#selected = id === undefined ? undefined : { id, since: performance.now() };
  }

  /** Whether it was selected before this press, by an earlier one or without any, such as a new chart. */
  #wasSelected({ id }: DrawnObject, pointer: PointerEvent): boolean {
    if (this.#pressed === id) return true;
    return this.#selected?.id === id && this.#selected.since < pointer.timeStamp;
  }

  /**
   * A selected object was pressed, and follows the pointer, which may have moved on to `latest`; `afterClick` comes
   * when it is let go where it was.
   */
  startMove(pointer: PointerEvent, afterClick?: () => void, latest?: PointerEvent): void {
    const { editor, drop, isBusy } = this.#stage;
    if (!editor.readOnly && !isBusy && this.#inner.startMove(pointer, () => this.#pick(pointer), latest))
      return;
    const selected = editor.selected();
    const isHeld = selected.some(({ locks }) => locks?.move) && !(drop && selected.length === 1);
    this.#afterClick = this.#clicking(pointer, afterClick);
    if (editor.readOnly || isBusy || isHeld) this.#afterClick();
    else this.#handles.startMove(pointer, latest);
  }

  /** A selected object was pressed and let go at once. */
  click(pointer: PointerEvent, afterClick?: () => void): void {
    this.#clicking(pointer, afterClick)();
  }

  #clicking(pointer: PointerEvent, afterClick: (() => void) | undefined): () => void {
    const [only, ...others] = this.#stage.editor.selected();
    const single = others.length === 0 ? only : undefined;
    // What can't be moved is there to be looked into.
    const isInside =
      single !== undefined && (this.#wasSelected(single, pointer) || single.locks?.move === true);
    this.#pressed = single?.id;
    const isSecond = isInside && isDoubleClick(this.#lastPress, pointer);
    this.#lastPress = isSecond ? undefined : pointer;
    return () => {
      afterClick?.();
      if (isInside) this.#pick(pointer);
      if (isSecond) this.#stage.inner?.open?.();
    };
  }

  #pick(pointer: PointerEvent): void {
    const at = this.#within(pointer);
    if (at) this.#stage.inner?.pick(at);
  }

  /** Call it before a menu opens there. */
  async point(event: MouseEvent): Promise<void> {
    const at = this.#within(event);
    if (at && Math.min(at.x, at.y) >= 0 && Math.max(at.x, at.y) <= 1) await this.#stage.inner?.point?.(at);
  }

  /** In fractions of the selected object. */
  #within(event: MouseEvent): Point | undefined {
    const { surface, editor, toSurface } = this.#stage;
    const [object] = editor.selected();
    if (!object) return undefined;
    const { x, y, width, height } = toSurface(object.frame);
    const at = surface.pointAt(event);
    return { x: (at.x - x) / width, y: (at.y - y) / height };
  }

  #typeInside(typed?: string): boolean {
    // The second click of a double one found it open.
    if (this.#textField.isOpen) return true;
    const { editor, inner } = this.#stage;
    const [object] = editor.selected();
    const chosen = inner?.chosen();
    if (!object || !chosen?.text || editor.readOnly) return false;
    const { room, box = chosen.box } = chosen.text;
    this.#typed = room ?? { box };
    this.#textField.open(chosen.text, ...this.#textPlace(object), typed);
    return true;
  }

  /** Of the open text, and of its object. */
  #textPlace({ frame }: DrawnObject): [ObjectFrame, Box] {
    const around = this.#stage.toSurface(frame);
    return [innerFrame(around, this.#typed!), around];
  }

  #follow(frame: ObjectFrame, how: FrameChange, event: PointerEvent): ObjectFrame {
    const stage = this.#stage;
    const selected = stage.editor.selected();
    const from = commonFrame(selected.map(each => each.frame));
    if (!from) return frame;
    const own = stage.fromSurface(frame);
    const isFree = event.altKey || how === 'rotate';
    const copies = this.#copies(how, event);
    // Copies line up with what they come from.
    const moving = copies ? [] : selected;
    const snapped = isFree ? { frame: own, guides: [] } : this.#snapped(from, own, how, moving);
    const isCaught = snapped.guides.length > 0;
    const to = isCaught || how === 'rotate' ? snapped.frame : this.#settled(from, snapped.frame, event);
    const moves = movesOf(selected, from, to);
    stage.preview?.(copies ? undefined : moves);
    this.#showFrames(selected, moves, snapped.guides);
    return stage.toSurface(to);
  }

  /** The objects stay, and frames show where their copies will be. */
  #copies(how: FrameChange, event: PointerEvent | undefined): boolean {
    const asks = event?.ctrlKey || event?.metaKey;
    return how === 'move' && asks === true && this.#stage.copy !== undefined;
  }

  #settled(before: ObjectFrame, frame: ObjectFrame, event: PointerEvent): ObjectFrame {
    return this.#stage.settle?.(before, frame, event) ?? frame;
  }

  #snapped(from: ObjectFrame, own: ObjectFrame, how: FrameChange, selected: readonly DrawnObject[]): Snapped {
    const { editor, zoom, lines } = this.#stage;
    const chosen = new Set(selected.map(({ id }) => id));
    const others = editor
      .objects()
      .filter(({ id, group, format }) => group === undefined && !format.hidden && !chosen.has(id));
    const boxes = others.map(({ frame }) => boundsOf(frame));
    const edges = [editor.room, ...(lines?.() ?? []), ...boxes];
    if (how === 'resize') return snapResize(from, own, edges, catches / zoom);
    // Lines between objects are no neighbors of these.
    const neighbors = boxes.filter((_, index) => others[index]!.kind !== 'line');
    return snapMove(own, edges, catches / zoom, neighbors);
  }

  #finish(frame: ObjectFrame, how: FrameChange, event: PointerEvent | undefined): void {
    const stage = this.#stage;
    const selected = stage.editor.selected();
    const from = commonFrame(selected.map(each => each.frame));
    this.#rest();
    const isCopied = this.#copies(how, event);
    if (!from || (how === 'move' && !isCopied && stage.drop?.(frame))) return;
    const to = stage.fromSurface(frame);
    if (isCopied) stage.copy!({ x: to.x - from.x, y: to.y - from.y }, frame);
    else stage.editor.place(names[how], movesOf(selected, from, to));
  }

  /** What is chosen in a single object has handles, or at least a frame. While the object moves, it has none. */
  #innerFrames([around]: readonly ObjectFrame[], isMoving: boolean): readonly ObjectFrame[] {
    const inner = around && !isMoving ? this.#stage.inner?.chosen() : undefined;
    const isPulled = this.#inner.show(around, this.#stage.editor.readOnly ? undefined : inner);
    return around && inner && !isPulled ? [innerFrame(around, inner)] : [];
  }

  /** As large at every zoom. */
  #showBeside(frame: ObjectFrame | undefined): void {
    const { inner, surface, editor } = this.#stage;
    const element = frame && !editor.readOnly ? inner?.beside?.() : undefined;
    if (this.#beside !== element) this.#beside?.remove();
    this.#beside = element;
    if (!element || !frame) return;
    if (element.parentElement !== surface.overlay) surface.overlay.append(element);
    surface.place(element, { x: frame.x + frame.width, y: frame.y, width: 0, height: 0 });
  }

  #rest(): void {
    this.#stage.preview?.(undefined);
    this.#showFrames(this.#stage.editor.selected());
  }

  /** Of several objects each has its frame; a single one has that of the handles. */
  #showFrames(selected: readonly DrawnObject[], moves?: Moves, guides: readonly Guide[] = []): void {
    const stage = this.#stage;
    const pointed = selected.length === 1 && !moves && !stage.editor.readOnly ? selected[0] : undefined;
    this.#points?.show(pointed?.locks?.resize ? undefined : pointed);
    const frames = selected.map(({ id, frame }) => {
      const move = moves?.get(id);
      return stage.toSurface(move ? carriedFrame(frame, move) : frame);
    });
    const shown = guides.map(guide => shownGuide(stage, guide));
    const isSingle = selected.length === 1;
    const inner = this.#innerFrames(isSingle ? frames : [], moves !== undefined);
    const prompts = isSingle && !moves && !stage.editor.readOnly ? stage.inner?.prompts?.() : [];
    this.#marks.show(isSingle ? inner : frames, shown, frames[0], prompts);
    this.#showBeside(isSingle && moves === undefined ? frames[0] : undefined);
  }
}

/** All go with the frame around them. */
const movesOf = (selected: readonly DrawnObject[], from: ObjectFrame, to: ObjectFrame): Moves =>
  new Map(selected.map(({ id }) => [id, { from, to }]));

const keepsProportion = ({ kind, format }: DrawnObject): boolean =>
  kind === 'picture' || format.aspectRatioLocked === true;

function shownGuide({ toSurface }: ObjectStage, guide: Guide): Guide {
  const { along, at, from, to } = guide;
  const box = along === 'x' ? { x: at, y: from, width: 0 } : { x: from, y: at, width: to - from };
  const height = along === 'x' ? to - from : 0;
  const shown = toSurface({ ...box, height, rotation: 0 });
  return along === 'x'
    ? { ...guide, at: shown.x, from: shown.y, to: shown.y + shown.height }
    : { ...guide, at: shown.y, from: shown.x, to: shown.x + shown.width };
}
