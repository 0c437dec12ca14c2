// The mouse on the slide in front: a press on text sets the caret, one on a shape selects and moves it, and one beside
// all shapes draws a box around those to be selected.

import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { wordAt } from '#pages/slides/typing/moves.ts';
import { caretAt, isBefore, type TextPlace, type TextRange } from '#pages/slides/typing/text-range.ts';
import { linesOf } from '#pages/slides/typing/text-typing.ts';
import { invert, mapPoint } from '#painting/scene/affine.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { Box } from '#types/scene.ts';
import { isEmptyPlaceholder } from '#viewer/shapes/visible-shape.ts';
import { type HitPlace, placeAt } from '#viewer/text/places/text-places.ts';
import { boundsOf, frameOf, outermost } from './frames.ts';
import { distanceTo, shapeAt } from './hit.ts';
import { nothing, toggled, topLevelShapes } from './selection.ts';

const pointsPerUnit = 0.75;
/** How near to a line or an edge a press counts, in pixels of the screen. */
const reach = 6;

export class SlidePointer {
  readonly #view: SlidesView;

  constructor(view: SlidesView) {
    this.#view = view;
    const { element } = view.surface;
    let pointer: PointerEvent | undefined;
    element.addEventListener('pointerdown', event => void (pointer = event));
    // Only this event counts clicks; only the other one can be followed out of the window.
    element.addEventListener('mousedown', event => pointer && this.#press(event, pointer));
    element.addEventListener('pointermove', event => this.#hover(event));
  }

  #press(event: MouseEvent, pointer: PointerEvent): void {
    const view = this.#view;
    const { surface, slide } = view;
    const { element } = surface;
    // The scroll bar isn't the slide.
    const area = element.getBoundingClientRect();
    if (event.clientX - area.left > element.clientWidth || event.clientY - area.top > element.clientHeight)
      return;
    if (!slide) return;
    event.preventDefault();
    view.input.finish();
    view.focus();
    const point = surface.pointAt(event);
    if (view.drawing.press(pointer, point)) return;
    const found = shapeAt(slide, point, reach / surface.zoom);
    const adds = event.shiftKey || event.ctrlKey || event.metaKey;
    if (event.button !== 0) this.#pressOther(slide, found);
    else if (!found) this.#selectWithin(pointer, point, adds);
    else if (event.shiftKey && view.typing.open?.shape === found) {
      this.#openText(event, pointer, point, found);
    } else if (adds) this.#addShape(event, pointer, outermost(slide, found).id);
    else this.#pressShape(event, pointer, point, found);
  }

  /** A context menu is about what lies under the pointer. */
  #pressOther(slide: Slide, found: SlideShape | undefined): void {
    if (!found) {
      this.#view.select(nothing);
      return;
    }
    const { id } = outermost(slide, found);
    const { shapes } = this.#view.selection;
    if (!shapes.includes(found.id) && !shapes.includes(id)) this.#view.select({ shapes: [id] });
  }

  /** With Ctrl the pointer may go on and drag copies of what is selected. */
  #addShape(event: MouseEvent, pointer: PointerEvent, id: number): void {
    const view = this.#view;
    if (event.shiftKey || !view.selection.shapes.includes(id)) view.select(toggled(view.selection, id));
    if (!event.shiftKey) view.moves.startMove(pointer);
  }

  #pressShape(event: MouseEvent, pointer: PointerEvent, point: Point, found: SlideShape): void {
    const view = this.#view;
    const slide = view.slide!;
    const isText = event.detail === 2 || this.#isOnText(slide, found, point);
    if (isText && this.#openText(event, pointer, point, found)) return;
    this.#selectShape(slide, found);
    view.moves.startMove(pointer);
  }

  /** A press on a member of the selected group selects the member itself. */
  #selectShape(slide: Slide, found: SlideShape): void {
    const view = this.#view;
    const { id } = outermost(slide, found);
    const { shapes, text } = view.selection;
    if (shapes.includes(found.id) && !text) return;
    if (!shapes.includes(id) || text) {
      view.select({ shapes: [id] });
      return;
    }
    if (shapes.length === 1 && id !== found.id) view.memberAfterClick = found.id;
  }

  #isOnText(slide: Slide, shape: SlideShape, point: Point): boolean {
    if (!shape.textEditable || shape.locks?.text) return false;
    const isOpen = this.#view.typing.open?.shape === shape;
    const distance = distanceTo(frameOf(shape), point);
    const edge = reach / this.#view.surface.zoom;
    if (isOpen) return distance < -edge / 2;
    if (isEmptyPlaceholder(shape)) return distance < -edge;
    // The text of a member of a group opens with the second press.
    if (outermost(slide, shape) !== shape && !this.#view.selection.shapes.includes(shape.id)) return false;
    return this.#placeIn(slide, shape, point)?.isInside === true;
  }

  #placeIn(slide: Slide, shape: SlideShape, point: Point): HitPlace | undefined {
    const textLines = linesOf(shape);
    const { layout, place } = this.#view.session.text(slide, { ...shape, textLines });
    const inverse = invert(place);
    if (!inverse) return undefined;
    const [x, y] = mapPoint(inverse, point.x * pointsPerUnit, point.y * pointsPerUnit);
    return placeAt(layout, [x, y], pageMeasurer());
  }

  /** Sets the caret, or selects a word or paragraph; dragging goes on selecting. */
  #openText(event: MouseEvent, pointer: PointerEvent, point: Point, shape: SlideShape): boolean {
    const view = this.#view;
    const { slide, surface } = view;
    const place = slide && shape.textEditable ? this.#placeIn(slide, shape, point) : undefined;
    if (!slide || !place) return false;
    const lines = linesOf(shape);
    const open = view.typing.open;
    const isSame = open?.shape === shape;
    const unitAt = ({ paragraph, offset }: TextPlace): TextRange => {
      if (event.detail === 2 && isSame) return wordAt(lines, { paragraph, offset });
      if (event.detail < 3) return caretAt({ paragraph, offset });
      const end = lines[paragraph]!.text.length;
      return { anchor: { paragraph, offset: 0 }, focus: { paragraph, offset: end } };
    };
    const first = event.shiftKey && isSame ? { anchor: open.range.anchor, focus: place } : unitAt(place);
    const shapes = [shape.id];
    view.select({ shapes, text: first });
    drag(surface.canvas, pointer, {
      move: moved => {
        const next = this.#placeIn(slide, shape, surface.toSlide(moved));
        if (next) view.select({ shapes, text: joined(first, unitAt(next)) });
      },
      end: () => {},
    });
    return true;
  }

  /** Selects all shapes that lie wholly in the box which the pointer draws. */
  #selectWithin(pointer: PointerEvent, from: Point, adds: boolean): void {
    const view = this.#view;
    const { slide, surface } = view;
    const before = adds ? view.selection.shapes : [];
    if (!adds) view.select(nothing);
    drag(surface.canvas, pointer, {
      move: moved => {
        const to = surface.toSlide(moved);
        const box = boxBetween(from, to);
        const inside = topLevelShapes(slide!).filter(shape => isWithin(boundsOf(frameOf(shape)), box));
        view.showBox(box);
        view.select({ shapes: [...new Set([...before, ...inside.map(shape => shape.id)])] });
      },
      end: () => view.showBox(undefined),
    });
  }

  #hover(event: PointerEvent): void {
    const view = this.#view;
    const { surface, slide } = view;
    if (!slide || event.buttons !== 0) return;
    const point = surface.pointAt(event);
    const found = shapeAt(slide, point, reach / surface.zoom);
    const cursor = view.drawing.isArmed
      ? 'crosshair'
      : !found
        ? ''
        : this.#isOnText(slide, found, point)
          ? 'text'
          : 'move';
    if (surface.element.style.cursor !== cursor) surface.element.style.cursor = cursor;
  }
}

export const boxBetween = (one: Point, other: Point): Box => ({
  x: Math.min(one.x, other.x),
  y: Math.min(one.y, other.y),
  width: Math.abs(one.x - other.x),
  height: Math.abs(one.y - other.y),
});

const isWithin = (inner: Box, outer: Box): boolean =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

/** From the unit where dragging began to the one under the pointer, whichever comes first. */
function joined(first: TextRange, last: TextRange): TextRange {
  return isBefore(last.anchor, first.anchor)
    ? { anchor: first.focus, focus: last.anchor }
    : { anchor: first.anchor, focus: last.focus };
}
