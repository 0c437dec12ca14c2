// Drawing an outline by hand: a curve or lines from click to click, or whatever the pointer draws while it is held.
import { nodesOf, pathOf, simplified, smoothPath } from '#drawing/outlines/nodes.ts';
import { distance, type FreeformPath, type Point } from '#drawing/outlines/outline.ts';
import { placedPaths } from '#drawing/outlines/write-outline.ts';
import { OutlineSketch } from '#pages/shared/objects/place/outline-sketch.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';

export type DrawnOutline = 'curve' | 'freeform' | 'scribble';

export const drawnOutlines: Readonly<Record<DrawnOutline, string>> = {
  curve: tr('Curve'),
  freeform: tr('Freeform'),
  scribble: tr('Scribble'),
};

/** How near to its beginning a click closes an outline, in pixels of the screen. */
const closes = 8;
/** A pointer that moves less than this while it is pressed only clicks. */
const clickReach = 3;
/** Two clicks within this time are a double one, in milliseconds. */
const doubleClick = 400;

export class OutlineDrawing {
  readonly #view: SlideRooms;
  readonly #kind: DrawnOutline;
  readonly #ended: () => void;
  readonly #sketch: OutlineSketch;
  #points: readonly Point[] = [];
  /** When the pointer was pressed last. */
  #pressed = 0;

  /** `ended` is called when the outline is done, before it becomes a shape. */
  constructor(view: SlideRooms, kind: DrawnOutline, ended: () => void) {
    this.#view = view;
    this.#kind = kind;
    this.#ended = ended;
    this.#sketch = new OutlineSketch(view.surface.canvas);
  }

  /** A click puts a point there, and a held pointer draws. A double click ends, as does one on the beginning. */
  press(pointer: PointerEvent, at: Point): void {
    const [first, last] = [this.#points[0], this.#points.at(-1)];
    const { surface } = this.#view;
    const isNear = (point: Point | undefined) => point && distance(point, at) * surface.scale < closes;
    const isDouble = isNear(last) && pointer.timeStamp - this.#pressed < doubleClick;
    this.#pressed = pointer.timeStamp;
    if (isDouble || (isNear(first) && this.#points.length > 2)) {
      this.finish(!isDouble);
      return;
    }
    const before = this.#points;
    let drawn: readonly Point[] = [at];
    drag(surface.canvas, pointer, {
      move: point => {
        const to = surface.toSlide(point);
        drawn = this.#kind === 'curve' ? [at, to] : [...drawn, to];
        this.#show([...before, ...drawn]);
      },
      end: cancelled => {
        if (cancelled) {
          this.drop();
          return;
        }
        const isLine = drawn.some(each => distance(each, at) * surface.scale >= clickReach);
        this.#points = [...before, ...(isLine ? simplified(drawn, 1 / surface.scale) : [at])];
        if (this.#kind !== 'scribble') return;
        const [start, end] = [this.#points[0]!, this.#points.at(-1)!];
        this.finish(this.#points.length > 3 && distance(start, end) * surface.scale < closes);
      },
    });
  }

  /** Shows where the next piece would lead. */
  hover(point: Point): void {
    if (this.#points.length > 0) this.#show([...this.#points, point]);
  }

  /** What was drawn so far becomes a shape; one point alone is none. */
  finish(isClosed = false): void {
    const points = isClosed && this.#kind === 'scribble' ? this.#points.slice(0, -1) : this.#points;
    this.drop();
    if (points.length > 1) void this.#insert(this.#pathThrough(points, isClosed), isClosed);
  }

  drop(): void {
    this.#points = [];
    this.#sketch.element.remove();
    this.#ended();
  }

  #pathThrough(points: readonly Point[], closed: boolean): FreeformPath {
    if (this.#kind !== 'freeform') return pathOf(smoothPath(points, closed));
    const [start, ...others] = points as [Point, ...Point[]];
    const segments = others.map(to => ({ kind: 'line', to }) as const);
    return pathOf(nodesOf({ start, closed, segments }));
  }

  #show(points: readonly Point[]): void {
    const { surface } = this.#view;
    this.#sketch.show(
      placedPaths([this.#pathThrough(points, false)], ({ x, y }) => {
        const place = surface.fromSlide({ x, y, width: 0, height: 0 });
        return { x: place.x, y: place.y };
      }),
    );
  }

  async #insert(path: FreeformPath, isClosed: boolean): Promise<void> {
    const view = this.#view;
    const { slide } = view;
    if (!slide) return;
    const known = new Set(slide.shapes.map(({ id }) => id));
    const name = `${drawnOutlines[this.#kind]} ${Math.max(0, ...known)}`;
    const look = isClosed ? {} : ({ fill: { type: 'none' } } as const);
    await view.edit(
      [
        {
          type: 'shape.freeform',
          slideIndex: slide.index,
          action: 'insert',
          paths: placedPaths([path], ({ x, y }) => ({ x: x * emuPerPoint, y: y * emuPerPoint })),
          shape: { name, ...look },
        },
      ],
      { name: drawnOutlines[this.#kind] },
    );
    const made = view.slide?.shapes.find(({ id }) => !known.has(id));
    if (made) view.select({ shapes: [made.id], isNew: true });
  }
}
