// Small handles at single points of a shape: the ends of a line, what changes a shape's form, the edges of a crop.
import type { ObjectSurface, Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';

export interface PointHandle {
  /** A `site` only shows where an end can go. */
  readonly kind: 'end' | 'form' | 'crop' | 'site';
  /** As the objects count. */
  readonly at: Point;
  /** Of crop handles: which edges it moves, such as `n` or `se`, and how far the shape is turned. */
  readonly side?: string;
  readonly turn?: number;
}

/** From the objects' own places to those of the surface, and back. */
export interface PointSurface {
  readonly surface: ObjectSurface;
  toSurface(point: Point): Point;
  fromSurface(point: Point): Point;
}

export interface PointHandleEvents {
  /** The handle of that number was pulled there. */
  pulled(index: number, to: Point, event: PointerEvent): void;
  done(index: number): void;
  cancelled(): void;
}

export class PointHandles {
  readonly #stage: PointSurface;
  readonly #events: PointHandleEvents;
  readonly #elements: HTMLElement[] = [];

  constructor(stage: PointSurface, events: PointHandleEvents) {
    this.#stage = stage;
    this.#events = events;
  }

  /** Call again after zooming, and while a handle is pulled: they keep their numbers. */
  show(handles: readonly PointHandle[]): void {
    while (this.#elements.length < handles.length) this.#elements.push(this.#newElement());
    for (const [index, element] of this.#elements.entries()) {
      const handle = handles[index];
      element.hidden = !handle;
      if (!handle) continue;
      element.dataset.kind = handle.kind;
      if (handle.side) element.dataset.side = handle.side;
      const { surface } = this.#stage;
      surface.place(element, { ...this.#stage.toSurface(handle.at), width: 0, height: 0 });
      if (handle.turn) element.style.transform += ` rotate(${handle.turn}deg)`;
    }
  }

  #newElement(): HTMLElement {
    const element = document.createElement('span');
    element.className = 'point-handle';
    element.addEventListener('pointerdown', event => {
      if (event.button !== 0) return;
      event.preventDefault();
      event.stopPropagation();
      this.#pull(this.#elements.indexOf(element), event);
    });
    this.#stage.surface.overlay.append(element);
    return element;
  }

  #pull(index: number, start: PointerEvent): void {
    let isPulled = false;
    drag(this.#stage.surface, start, {
      move: (point, event) => {
        isPulled ||= Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) >= 3;
        if (isPulled) this.#events.pulled(index, this.#stage.fromSurface(point), event);
      },
      end: cancelled => {
        if (cancelled || !isPulled) this.#events.cancelled();
        else this.#events.done(index);
      },
    });
  }
}
