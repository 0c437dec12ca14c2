// Drawing a new shape: after its kind was chosen, the pointer pulls up its box; a click gives it its usual size.

import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import type { Box } from '#types/scene.ts';
import { boxBetween } from './pointer.ts';

/** A shape that waits for its place. */
export interface ArmedShape {
  readonly name: string;
  readonly shape: ShapeInsert;
  /** In the deck's unit. */
  readonly usual: { readonly width: number; readonly height: number };
  /** Its text opens as soon as it is there. */
  readonly opensText?: true;
}

const isLine = ({ shape }: ArmedShape) => shape.shapeType === 'LINE';

export class ShapeDrawing {
  readonly #view: SlidesView;
  #armed: ArmedShape | undefined;

  constructor(view: SlidesView) {
    this.#view = view;
  }

  get isArmed(): boolean {
    return this.#armed !== undefined;
  }

  /** The next press on the slide begins this shape; nothing takes the choice back. */
  arm(shape: ArmedShape | undefined): void {
    this.#armed = shape;
    this.#view.surface.element.style.cursor = shape ? 'crosshair' : '';
    this.#view.focusSlide();
  }

  /** `true` when the press began a shape. */
  press(pointer: PointerEvent, from: Point): boolean {
    const armed = this.#armed;
    if (!armed || pointer.button !== 0) return false;
    const view = this.#view;
    let to = from;
    drag(view.surface.canvas, pointer, {
      move: (point, event) => {
        to = constrained(from, view.surface.toSlide(point), event.shiftKey, isLine(armed));
        view.showBox(boxBetween(from, to));
      },
      end: cancelled => {
        view.showBox(undefined);
        this.arm(undefined);
        if (!cancelled) void this.#insert(armed, from, to);
      },
    });
    return true;
  }

  async #insert(armed: ArmedShape, from: Point, to: Point): Promise<void> {
    const { usual, shape, name, opensText } = armed;
    const drawn = boxBetween(from, to);
    const isClick = drawn.width < 4 && drawn.height < 4;
    const box: Box = isClick ? { ...from, ...usual } : drawn;
    const flips = {
      ...(isLine(armed) && !isClick && to.x < from.x && { flipH: true }),
      ...(isLine(armed) && !isClick && to.y < from.y && { flipV: true }),
    };
    const { x: left, y: top, width } = box;
    const height = opensText ? Math.min(box.height, usual.height) : box.height;
    // A text box that was only clicked grows with its text to the side.
    const wraps = opensText && isClick ? { wordWrap: false } : {};
    await this.#view.insertShape(
      name,
      { ...shape, ...wraps, ...flips, left, top, width, height },
      { opensText: opensText === true },
    );
  }
}

/** With Shift a box is a square, and a line runs in steps of 45 degrees. */
function constrained(from: Point, to: Point, isHeld: boolean, isLine: boolean): Point {
  if (!isHeld) return to;
  const [x, y] = [to.x - from.x, to.y - from.y];
  if (isLine && Math.abs(x) > 2.4 * Math.abs(y)) return { x: to.x, y: from.y };
  if (isLine && Math.abs(y) > 2.4 * Math.abs(x)) return { x: from.x, y: to.y };
  const size = Math.max(Math.abs(x), Math.abs(y));
  return { x: from.x + Math.sign(x || 1) * size, y: from.y + Math.sign(y || 1) * size };
}
