// Waits for the pointer to pull up a new shape over a document, and shows how large it becomes.

import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { say } from '#pages/shared/surface/say.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { catchesEnds } from './line-ends.ts';

/** What comes; its size is for a mere click, in points. */
export interface PulledShape {
  readonly isLine: boolean;
  readonly width: number;
  readonly height: number;
  /** Where the ends of a line can be attached, object by object, in pixels of the page that the window shows. */
  readonly sites?: Promise<readonly AttachingObject[]>;
}

export interface AttachingObject {
  readonly box: Box;
  readonly sites: readonly Point[];
}

/** In pixels of the page that the window shows. */
export interface PulledPlace {
  readonly from: Point;
  readonly to: Point;
  /** Alt was held: the corners lie on the lines of the document, if it has any. */
  readonly toGrid: boolean;
}

/** So near to its start, the pointer was only clicked. */
const leastPull = 4;

export class ShapePulling {
  /** Lies over the document while it waits. */
  readonly element = document.createElement('div');
  readonly #scale: () => number;
  readonly #sketch = document.createElement('div');
  readonly #marks = document.createElement('div');
  #objects: readonly AttachingObject[] = [];
  #shape: PulledShape | undefined;
  #from: Point | undefined;
  #settle: (place: PulledPlace | undefined) => void = () => {};
  #waiting = new AbortController();

  /** `scale` tells how many pixels of the screen a point takes. */
  constructor(scale: () => number) {
    this.#scale = scale;
    const { element } = this;
    element.className = 'shape-pulling';
    element.hidden = true;
    this.#marks.className = 'attaching-sites';
    element.append(this.#sketch, this.#marks);
    element.addEventListener('pointerdown', event => this.#press(event));
    element.addEventListener('pointermove', event => this.#show(event));
    element.addEventListener('pointerup', event => this.#release(event));
    element.addEventListener('pointercancel', () => this.#end(undefined));
  }

  /** Nothing when Escape or another shape came before. */
  pull(shape: PulledShape): Promise<PulledPlace | undefined> {
    this.#end(undefined);
    this.#shape = shape;
    this.element.hidden = false;
    void shape.sites?.then(objects => {
      if (this.#shape === shape) this.#objects = objects;
    });
    this.#waiting = new AbortController();
    const options = { capture: true, signal: this.#waiting.signal };
    addEventListener('keydown', event => this.#key(event), options);
    say(tr('Drag to draw. Press Enter to put it into the middle.'));
    return new Promise(resolve => {
      this.#settle = resolve;
    });
  }

  /** Who has no pointer puts the shape near the middle of what shows, and moves it by keys. */
  #key(event: KeyboardEvent): void {
    if (event.repeat || (event.key !== 'Escape' && event.key !== 'Enter')) return;
    event.preventDefault();
    event.stopPropagation();
    const { left, top, width, height } = this.element.getBoundingClientRect();
    const from = { x: left + width / 3, y: top + height / 3 };
    this.#end(event.key === 'Enter' ? this.#usualAt(from) : undefined);
  }

  #press(event: PointerEvent): void {
    event.stopPropagation();
    event.preventDefault();
    if (event.button !== 0) {
      this.#end(undefined);
      return;
    }
    this.element.setPointerCapture(event.pointerId);
    this.#from = this.#caught({ x: event.clientX, y: event.clientY });
    this.#show(event);
  }

  #show(event: PointerEvent): void {
    event.stopPropagation();
    this.#showSites(event);
    const from = this.#from;
    if (!from || !this.#shape) return;
    const to = this.#endOf(from, event);
    const { left, top } = this.element.getBoundingClientRect();
    const [x, y] = [to.x - from.x, to.y - from.y];
    const { style } = this.#sketch;
    style.display = 'block';
    if (this.#shape.isLine) {
      style.width = `${Math.hypot(x, y)}px`;
      style.transform = `translate(${from.x - left}px, ${from.y - top}px) rotate(${Math.atan2(y, x)}rad)`;
      return;
    }
    style.width = `${Math.abs(x)}px`;
    style.height = `${Math.abs(y)}px`;
    style.transform = `translate(${Math.min(from.x, to.x) - left}px, ${Math.min(from.y, to.y) - top}px)`;
  }

  #release(event: PointerEvent): void {
    event.stopPropagation();
    const from = this.#from;
    if (!from || !this.#shape) return;
    const isClick = Math.hypot(event.clientX - from.x, event.clientY - from.y) < leastPull;
    const to = this.#endOf(from, event);
    this.#end(isClick ? this.#usualAt(from) : { from, to, toGrid: event.altKey });
  }

  #usualAt(from: Point): PulledPlace {
    const { width, height } = this.#shape!;
    const scale = this.#scale();
    return { from, to: { x: from.x + width * scale, y: from.y + height * scale }, toGrid: false };
  }

  /** With Shift, a shape is as wide as high, and a line level, upright or halfway between. */
  #endOf(from: Point, { clientX, clientY, shiftKey }: PointerEvent): Point {
    const [x, y] = [clientX - from.x, clientY - from.y];
    if (!shiftKey) return this.#caught({ x: clientX, y: clientY });
    const size = Math.max(Math.abs(x), Math.abs(y));
    const isStraight =
      this.#shape?.isLine && Math.min(Math.abs(x), Math.abs(y)) < size * Math.tan(Math.PI / 8);
    const along = (distance: number) =>
      isStraight && Math.abs(distance) < size ? 0 : Math.sign(distance || 1) * size;
    return { x: from.x + along(x), y: from.y + along(y) };
  }

  /** The ends of a line take a site near the pointer. */
  #caught(at: Point): Point {
    const away = (site: Point) => Math.hypot(site.x - at.x, site.y - at.y);
    const near = this.#objects.flatMap(({ sites }) => sites).filter(site => away(site) <= catchesEnds);
    return near.toSorted((one, other) => away(one) - away(other))[0] ?? at;
  }

  /** Those of the foremost object under the pointer. */
  #showSites({ clientX, clientY }: PointerEvent): void {
    const { left, top } = this.element.getBoundingClientRect();
    const isIn = (at: number, from: number, size: number) =>
      at > from - catchesEnds && at < from + size + catchesEnds;
    const object = this.#objects.findLast(
      ({ box }) => isIn(clientX, box.x, box.width) && isIn(clientY, box.y, box.height),
    );
    this.#marks.replaceChildren(
      ...(object?.sites ?? []).map(site => {
        const mark = document.createElement('span');
        mark.className = 'point-handle';
        mark.dataset.kind = 'site';
        mark.style.translate = `${site.x - left}px ${site.y - top}px`;
        return mark;
      }),
    );
  }

  #end(place: PulledPlace | undefined): void {
    this.#waiting.abort();
    this.element.hidden = true;
    this.#sketch.removeAttribute('style');
    this.#from = this.#shape = undefined;
    this.#objects = [];
    this.#marks.replaceChildren();
    this.#settle(place);
  }
}
