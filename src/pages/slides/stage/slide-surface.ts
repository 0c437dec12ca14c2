// The slide in front, in the middle of its area: it scrolls and zooms, and may follow the size of the window.
import { CanvasSurface, type Point } from '#pages/shared/surface/canvas-surface.ts';
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import type { Box } from '#types/scene.ts';

/** CSS pixels for each point at a zoom of 1. */
const pixelsPerPoint = 96 / 72;
/** Around the slide, in pixels of the screen. */
const margin = 24;
const [leastZoom, mostZoom] = [0.1, 5];
/** Larger slides are painted piece by piece instead of being kept as a picture. */
const mostPixels = 24_000_000;

export interface SlideSurfaceEvents {
  zoomed(zoom: number): void;
}

export class SlideSurface {
  readonly #surface: CanvasSurface;
  readonly #events: SlideSurfaceEvents;
  #shown: ReadySlide | undefined;
  #picture:
    | { readonly canvas: OffscreenCanvas; readonly slide: ReadySlide; readonly pixels: number }
    | undefined;
  #fits = true;

  constructor(events: SlideSurfaceEvents) {
    this.#events = events;
    this.#surface = new CanvasSurface({
      size: () => this.#size(),
      paint: (context, _, pixels) => this.#paint(context, pixels),
      zoomAsked: (zoom, around) => this.setZoom(zoom, around),
      moved: () => {
        if (this.#fits) this.#fit();
      },
    });
  }

  get element(): HTMLElement {
    return this.#surface.element;
  }

  get zoom(): number {
    return this.#surface.zoom;
  }

  /** Whether the slide follows the size of its area. */
  get fits(): boolean {
    return this.#fits;
  }

  show(slide: ReadySlide): void {
    this.#shown = slide;
    this.#surface.contentChanged();
    if (this.#fits) this.#fit();
  }

  setZoom(zoom: number, around?: Point): void {
    this.#fits = false;
    this.#zoomTo(zoom, around);
  }

  fit(): void {
    this.#fits = true;
    this.#fit();
  }

  /** The place on the slide, in points, at which a pointer event lies. */
  pointAt(event: { readonly clientX: number; readonly clientY: number }): Point {
    const { x, y } = this.#surface.pointAt(event);
    const { x: left, y: top } = this.#slideBox();
    return { x: (x - left) / pixelsPerPoint, y: (y - top) / pixelsPerPoint };
  }

  remove(): void {
    this.#surface.remove();
  }

  #fit(): void {
    const { width, height } = this.#surface.visible();
    const slide = this.#slideSize();
    const zoom = this.#surface.zoom;
    const room = Math.min(
      (width * zoom - 2 * margin) / slide.width,
      (height * zoom - 2 * margin) / slide.height,
    );
    if (room > 0 && Number.isFinite(room)) this.#zoomTo(Math.floor(room * 1000) / 1000);
  }

  #zoomTo(wanted: number, around?: Point): void {
    const zoom = Math.min(Math.max(wanted, leastZoom), mostZoom);
    if (zoom === this.#surface.zoom) return;
    this.#surface.setZoom(zoom, around);
    this.#events.zoomed(zoom);
  }

  #slideSize(): { readonly width: number; readonly height: number } {
    const { width = 960, height = 540 } = this.#shown?.drawn ?? {};
    return { width: width * pixelsPerPoint, height: height * pixelsPerPoint };
  }

  /** At least as large as the view, so that a small slide can stand in its middle. */
  #size(): { readonly width: number; readonly height: number } {
    const { width, height } = this.#slideSize();
    const view = this.#surface.visible();
    const around = (2 * margin) / this.#surface.zoom;
    const whole = (length: number, room: number) => Math.max(length + around, Math.floor(room));
    return { width: whole(width, view.width), height: whole(height, view.height) };
  }

  #slideBox(): Box {
    const size = this.#size();
    const { width, height } = this.#slideSize();
    return { x: (size.width - width) / 2, y: (size.height - height) / 2, width, height };
  }

  #paint(context: CanvasRenderingContext2D, pixels: number): void {
    const { x, y, width, height } = this.#slideBox();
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
    context.beginPath();
    context.rect(x, y, width, height);
    context.clip();
    const picture = this.#pictureOf(shown, pixels);
    if (picture) context.drawImage(picture, x, y, width, height);
    else {
      context.translate(x, y);
      shown.paint(context, pixelsPerPoint);
    }
    context.restore();
  }

  /** The slide as a picture at this zoom: scrolling then costs nothing, however much is on it. */
  #pictureOf(slide: ReadySlide, pixels: number): OffscreenCanvas | undefined {
    const { width, height } = this.#slideSize();
    if (width * height * pixels * pixels > mostPixels) return undefined;
    if (this.#picture?.slide !== slide || this.#picture.pixels !== pixels) {
      const canvas = new OffscreenCanvas(
        Math.max(1, Math.round(width * pixels)),
        Math.max(1, Math.round(height * pixels)),
      );
      slide.paint(canvas.getContext('2d')!, pixels * pixelsPerPoint);
      this.#picture = { canvas, slide, pixels };
    }
    return this.#picture.canvas;
  }
}
