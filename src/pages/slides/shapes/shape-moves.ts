// Moving, resizing and turning the selected shapes with the mouse: they follow the pointer, and letting go is the edit.
import { drag } from '#pages/shared/surface/drag.ts';
import type { ObjectFrame } from '#pages/shared/surface/object-frame.ts';
import { type FrameChange, ObjectHandles } from '#pages/shared/surface/object-handles.ts';
import { gridSettings } from '#pages/slides/grid/grid-settings.ts';
import { keptToGrid } from '#pages/slides/grid/keep-to-grid.ts';
import { unitsPerMm } from '#pages/slides/grid/paint-grid.ts';
import { attachedTo } from '#pages/slides/handles/connectors.ts';
import { isLine } from '#pages/slides/handles/shape-handles.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';
import { asDrawn } from './drawn-height.ts';
import { boundsOf, commonFrame, type FrameMove, frameOf, placeOperations, withMoved } from './frames.ts';
import { selectedShapes, topLevelShapes, withMembers } from './selection.ts';
import { type Guide, snapMove, snapResize } from './snapping.ts';

/** How near a guide catches a shape, in pixels of the screen. */
const catches = 6;

const names: Readonly<Record<FrameChange, string>> = {
  move: tr('Move'),
  resize: tr('Resize'),
  rotate: tr('Rotate'),
};

export class ShapeMoves {
  /** The member of a group that a click selects, unless the pointer moves on. */
  memberAfterClick: number | undefined;
  readonly #view: SlidesView;
  readonly #handles: ObjectHandles;
  #guides: readonly Guide[] = [];
  #snaps = true;
  /** With Ctrl the shapes stay where they are, and copies go along. */
  #copies = false;

  constructor(view: SlidesView) {
    this.#view = view;
    this.#handles = new ObjectHandles(view.surface.canvas, {
      change: (frame, how) => this.#follow(frame, how),
      done: (frame, how) => this.#finish(frame, how),
      cancelled: () => this.#rest(),
    });
  }

  get guides(): readonly Guide[] {
    return this.#guides;
  }

  /** Puts the handles around the selected shapes. */
  show(): void {
    const { surface, slide, selection, readOnly } = this.#view;
    const shapes = selectedShapes(slide, selection);
    const frame = this.#frameOf(slide, shapes);
    this.#view.cropping.show();
    this.#view.shapeHandles.show();
    if (!frame || readOnly || this.#view.cropping.isOn) {
      this.#handles.hide();
      return;
    }
    const isSingleLine = shapes.length === 1 && isLine(shapes[0]!);
    const isFree = (lock: 'resize' | 'move') => shapes.every(shape => !shape.locks?.[lock]);
    this.#handles.show(surface.fromSlide(frame), {
      resizes: isFree('resize') && !isSingleLine,
      hasFrame: !isSingleLine,
      rotates: shapes.length === 1 && !isSingleLine && !shapes[0]!.tableData && !shapes[0]!.chartData,
      keepsRatio: shapes.every(shape => shape.locks?.aspect || shape.imageData !== undefined),
    });
  }

  /** A selected shape was pressed. */
  startMove(pointer: PointerEvent): void {
    const view = this.#view;
    if (view.readOnly || selectedShapes(view.slide, view.selection).some(shape => shape.locks?.move)) return;
    // The handles don't tell the keys that are held, so they are followed beside them.
    drag(view.surface.canvas, pointer, {
      move: (_, event) => {
        this.#snaps = !event.altKey;
      },
      end: (_, event) => {
        this.#copies = event?.ctrlKey === true || event?.metaKey === true;
        this.#released();
      },
    });
    this.#handles.startMove(pointer);
  }

  #released(): void {
    const view = this.#view;
    const member = this.memberAfterClick;
    this.memberAfterClick = undefined;
    if (member !== undefined) view.select({ shapes: [member] });
    if (view.painter.isOn) view.painter.finish();
  }

  #follow(frame: ObjectFrame, how: FrameChange): ObjectFrame {
    const view = this.#view;
    const { slide, surface } = view;
    if (!slide) return frame;
    this.memberAfterClick = undefined;
    const selected = selectedShapes(slide, view.selection);
    const own = { ...frame, ...surface.toSlide(frame) };
    const { width, height } = view.deck.dimensions;
    const others = topLevelShapes(slide)
      .filter(shape => !selected.includes(shape))
      .map(shape => boundsOf(frameOf(shape)));
    const reach = catches / surface.zoom;
    const edges = [{ x: 0, y: 0, width, height }, ...others];
    const free = { frame: own, guides: [] };
    const snapped =
      how === 'rotate' || !this.#snaps
        ? free
        : how === 'move'
          ? snapMove(own, edges, reach, others)
          : snapResize(this.#frameOf(slide, selected)!, own, edges, reach);
    this.#guides = snapped.guides;
    const { snapToGrid, spacing } = gridSettings.state();
    const keeps = snapToGrid && snapped.guides.length === 0 && how !== 'rotate' && this.#snaps;
    const to = keeps
      ? keptToGrid(this.#frameOf(slide, selected)!, snapped.frame, spacing * unitsPerMm)
      : snapped.frame;
    const moving = withMembers(slide, view.selection.shapes);
    const live = new Set([...moving, ...attachedTo(slide, moving)]);
    const after = this.#moved(slide, selected, to);
    view.front.preview(after, live);
    view.shapeHandles.show(after);
    return surface.fromSlide(to);
  }

  #frameOf(slide: Slide | undefined, shapes: readonly SlideShape[]): ObjectFrame | undefined {
    return slide && commonFrame(asDrawn(this.#view.session, slide, shapes));
  }

  #moved(slide: Slide, selected: readonly SlideShape[], to: ObjectFrame): Slide {
    const from = this.#frameOf(slide, selected);
    if (!from) return slide;
    return withMoved(slide, new Map(selected.map((shape): [number, FrameMove] => [shape.id, { from, to }])));
  }

  #finish(frame: ObjectFrame, how: FrameChange): void {
    const view = this.#view;
    const { slide, surface } = view;
    this.#rest();
    if (!slide) return;
    const selected = selectedShapes(slide, view.selection);
    const from = this.#frameOf(slide, selected);
    const to = { ...frame, ...surface.toSlide(frame) };
    if (how === 'move' && this.#copies && from) {
      void view.clips.duplicate({ x: to.x - from.x, y: to.y - from.y });
      return;
    }
    const after = this.#moved(slide, selected, to);
    view.edit(names[how], placeOperations(slide, after, view.selection.shapes), {
      foreseen: view.withSlide(after),
    });
  }

  #rest(): void {
    this.#guides = [];
    this.#snaps = true;
    this.#view.front.preview(undefined);
    this.#view.shapeHandles.show();
  }
}
