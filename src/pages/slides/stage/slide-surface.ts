// The slide in front, in the middle of its area: it scrolls and zooms, and may follow the size of the window.
//
// Places on the slide count in points.

import type { PointSurface } from '#pages/shared/objects/place/point-handles.ts';
import { CanvasSurface, type Point } from '#pages/shared/surface/canvas-surface.ts';
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import { boundsOf } from '#shapes/place/frames.ts';
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint, pointsPerPixel } from '#types/units.ts';
import { LayeredSlide } from './layered-slide.ts';

/** Around the slide, in pixels of the screen. */
const margin = 24;
const [leastZoom, mostZoom] = [0.1, 5];

export interface SlideSurfaceEvents {
  /** Another zoom, or the slide stands elsewhere in its area. */
  placed(): void;
  /** Paints marks over the slide; the context counts in points from the slide's corner. */
  marks(context: CanvasRenderingContext2D, unit: number): void;
}

export class SlideSurface {
  readonly canvas: CanvasSurface;
  readonly #events: SlideSurfaceEvents;
  readonly #layers = new LayeredSlide();
  #shown: ReadySlide | undefined;
  #live: ReadonlySet<number> = new Set();
  #fits = true;
  /** How far shapes stand out over the slide's edges. */
  #reach: Point = { x: 0, y: 0 };

  constructor(events: SlideSurfaceEvents) {
    this.#events = events;
    this.canvas = new CanvasSurface({
      size: () => this.#size(),
      paint: (context, _, pixels) => this.#paint(context, pixels),
      zoomAsked: (scale, around) => this.setZoom(scale * pointsPerPixel, around),
      moved: () => {
        if (this.#fits) this.#fit();
        events.placed();
      },
    });
  }

  get element(): HTMLElement {
    return this.canvas.element;
  }

  /** At 1, an inch of the slide is 96 pixels of the screen. */
  get zoom(): number {
    return this.canvas.zoom * pointsPerPixel;
  }

  /** Pixels of the screen for each point. */
  get scale(): number {
    return this.canvas.zoom;
  }

  /** Whether the slide follows the size of its area. */
  get fits(): boolean {
    return this.#fits;
  }

  /** Paints with the next frame. `live` are the shapes that will change again soon. */
  show(slide: ReadySlide, live: ReadonlySet<number>): void {
    const before = this.#shown?.drawn;
    const reach = reachOf(slide);
    const isSame =
      before?.width === slide.drawn.width &&
      before.height === slide.drawn.height &&
      reach.x === this.#reach.x &&
      reach.y === this.#reach.y;
    const place = this.slideBox();
    this.#shown = slide;
    this.#live = live;
    if (isSame) {
      this.canvas.repaint();
      return;
    }
    this.#reach = reach;
    this.canvas.contentChanged();
    // The slide stays where it is while the area around it grows.
    const { x, y } = this.slideBox();
    this.canvas.scrollBy((x - place.x) * this.scale, (y - place.y) * this.scale);
    if (this.#fits) this.#fit();
    this.#events.placed();
  }

  /** As `show`, for a slide that is only how it would be: the area stays as it is. */
  preview(slide: ReadySlide, live: ReadonlySet<number>): void {
    this.#shown = slide;
    this.#live = live;
    this.canvas.repaint();
  }

  /** There is no slide: the area shows an empty one. */
  clear(): void {
    this.#shown = undefined;
    this.canvas.repaint();
  }

  setZoom(zoom: number, around?: Point): void {
    this.#fits = false;
    this.#zoomTo(zoom, around);
  }

  fit(): void {
    this.#fits = true;
    this.#fit();
    this.#center();
  }

  /** The place on the slide at which a pointer event lies. */
  pointAt(event: { readonly clientX: number; readonly clientY: number }): Point {
    return this.toSlide(this.canvas.pointAt(event));
  }

  /** From the area's own coordinates, in which handles and carets are placed, to the slide's. */
  toSlide({ x, y }: Point): Point {
    const slide = this.slideBox();
    return { x: x - slide.x, y: y - slide.y };
  }

  fromSlide<Place extends Point>(place: Place): Place {
    const slide = this.slideBox();
    return { ...place, x: place.x + slide.x, y: place.y + slide.y };
  }

  /** For handles at points of the slide. */
  get points(): PointSurface {
    return {
      surface: this.canvas,
      toSurface: point => this.fromSlide(point),
      fromSurface: point => this.toSlide(point),
    };
  }

  remove(): void {
    this.canvas.remove();
  }

  /** Where the slide lies in its area. */
  slideBox(): Box {
    const size = this.#size();
    const { width, height } = this.#slideSize();
    return { x: (size.width - width) / 2, y: (size.height - height) / 2, width, height };
  }

  #fit(): void {
    const { width, height } = this.canvas.visible();
    const slide = this.#slideSize();
    const { scale, zoom } = this;
    const room =
      Math.min((width * scale - 2 * margin) / slide.width, (height * scale - 2 * margin) / slide.height) *
      pointsPerPixel;
    if (room > 0 && Number.isFinite(room)) this.#zoomTo(Math.floor(room * 1000) / 1000);
    if (this.zoom !== zoom) this.#center();
  }

  /** Shapes that stand out may make the area larger than the view. */
  #center(): void {
    const [slide, view] = [this.slideBox(), this.canvas.visible()];
    const off = (from: number, length: number, start: number, room: number) =>
      (from + length / 2 - start - room / 2) * this.scale;
    this.canvas.scrollBy(
      off(slide.x, slide.width, view.x, view.width),
      off(slide.y, slide.height, view.y, view.height),
    );
  }

  #zoomTo(wanted: number, around?: Point): void {
    const scale = Math.min(Math.max(wanted, leastZoom), mostZoom) * pixelsPerPoint;
    if (scale === this.canvas.zoom) return;
    this.canvas.setZoom(scale, around);
    this.#events.placed();
  }

  #slideSize(): { readonly width: number; readonly height: number } {
    const { width = 960, height = 540 } = this.#shown?.drawn ?? {};
    return { width, height };
  }

  /** At least as large as the view, so that a small slide can stand in its middle. */
  #size(): { readonly width: number; readonly height: number } {
    const { width, height } = this.#slideSize();
    const view = this.canvas.visible();
    const around = margin / this.canvas.zoom;
    const whole = (length: number, reach: number, room: number) =>
      Math.max(length + 2 * Math.max(reach, around), Math.floor(room));
    return {
      width: whole(width, this.#reach.x, view.width),
      height: whole(height, this.#reach.y, view.height),
    };
  }

  #paint(context: CanvasRenderingContext2D, pixels: number): void {
    const { x, y, width, height } = this.slideBox();
    context.save();
    context.shadowColor = 'rgb(0 0 0 / 25%)';
    context.shadowBlur = 8 * devicePixelRatio;
    context.shadowOffsetY = devicePixelRatio;
    context.fillStyle = '#ffffff';
    context.fillRect(x, y, width, height);
    context.restore();
    const shown = this.#shown;
    if (!shown) return;
    context.save();
    context.translate(x, y);
    const area = {
      x: -this.#reach.x,
      y: -this.#reach.y,
      width: width + 2 * this.#reach.x,
      height: height + 2 * this.#reach.y,
    };
    this.#layers.paint(context, shown, area, pixels, this.#live);
    this.#events.marks(context, devicePixelRatio / pixels);
    context.restore();
  }
}

/** At most half a slide: what lies further away is found with Tab. */
function reachOf({ slide, drawn }: ReadySlide): Point {
  const { width, height } = drawn;
  let [x, y] = [0, 0];
  for (const shape of slide.shapes) {
    // What shows only while the pointer is held or a picture is cropped doesn't make the area larger.
    if (shape.id < 0) continue;
    const box = boundsOf(frameOf(shape));
    x = Math.max(x, -box.x, box.x + box.width - width);
    y = Math.max(y, -box.y, box.y + box.height - height);
  }
  return { x: Math.ceil(Math.min(x, width / 2)), y: Math.ceil(Math.min(y, height / 2)) };
}
