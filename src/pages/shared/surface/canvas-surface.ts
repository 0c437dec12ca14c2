// A document drawn on a canvas that scrolls and zooms, sharp on every screen. Editors say how large the document
// is and paint the part in view; marks such as the caret lie over it as elements.
import type { Box } from '#types/scene.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** All coordinates are the document's own; at zoom 1 a unit is a CSS pixel. */
export interface SurfaceContent {
  size(): { readonly width: number; readonly height: number };
  /**
   * Paints what lies in `visible`. The context is already moved and scaled; `pixels` is the number of device
   * pixels for one unit.
   */
  paint(context: CanvasRenderingContext2D, visible: Box, pixels: number): void;
  /** Ctrl and the wheel, or a pinch, ask for another zoom; the editor answers with `setZoom`. */
  zoomAsked?(zoom: number, around: Point): void;
  /** After scrolling, zooming or a change of the window, before the next painting. */
  moved?(visible: Box): void;
}

/** What is needed to pull at objects: the document below, in whatever way it is drawn and scrolled. */
export type ObjectSurface = Pick<CanvasSurface, 'element' | 'overlay' | 'pointAt' | 'place' | 'scrollBy'>;

/**
 * Browsers place what lies further down only roughly. In a longer document, a pixel of scrolling stands for more
 * than one of the document.
 */
const tallestElement = 4_000_000;

export class CanvasSurface {
  /** Put this into the element that the frame keeps for the document. */
  readonly element = document.createElement('div');
  /** Elements in here move with the document: place them with `place`. */
  readonly overlay = document.createElement('div');
  readonly #layer = document.createElement('div');
  readonly #canvas = document.createElement('canvas');
  readonly #sizer = document.createElement('div');
  readonly #content: SurfaceContent;
  readonly #events = new AbortController();
  readonly #resized: ResizeObserver;
  #zoom = 1;
  #view = { width: 0, height: 0, pixelWidth: 0, pixelHeight: 0 };
  /** The document's point in the view's top left corner, in zoomed pixels. */
  #offset: Point = { x: 0, y: 0 };
  #painting = 0;
  /** Reveals what was asked for while the view had no size. */
  #unseen: (() => void) | undefined;

  constructor(content: SurfaceContent) {
    this.#content = content;
    this.element.className = 'surface';
    this.#layer.className = 'surface-layer';
    this.overlay.className = 'surface-overlay';
    this.#layer.append(this.#canvas, this.overlay);
    this.#sizer.append(this.#layer);
    this.element.append(this.#sizer);
    const { signal } = this.#events;
    this.element.addEventListener('scroll', () => this.#scrolled(), { signal });
    this.element.addEventListener('wheel', event => this.#wheel(event), { signal, passive: false });
    this.#resized = new ResizeObserver(([entry]) => this.#resize(entry));
    this.#resized.observe(this.element, { box: 'device-pixel-content-box' });
  }

  get zoom(): number {
    return this.#zoom;
  }

  /** Keeps the document's point at `around` where it is on the screen; without it, the top of the view. */
  setZoom(zoom: number, around?: Point): void {
    const { x: left, y: top, width } = this.visible();
    const fixed = around ?? { x: left + width / 2, y: top };
    const grown = zoom - this.#zoom;
    const { x, y } = this.#offset;
    this.#zoom = zoom;
    this.contentChanged();
    this.#scrollTo({ x: x + fixed.x * grown, y: y + fixed.y * grown });
  }

  /** The document's size or look changed. */
  contentChanged(): void {
    const { width, height } = this.#content.size();
    this.#sizer.style.width = `${Math.min(width * this.#zoom, tallestElement)}px`;
    this.#sizer.style.height = `${Math.min(height * this.#zoom, tallestElement)}px`;
    this.repaint();
  }

  /** Paints before the next frame, however often it is called until then. */
  repaint(): void {
    this.#painting ||= requestAnimationFrame(() => this.#paint());
  }

  /** The part of the document in view. */
  visible(): Box {
    const { width, height } = this.#view;
    const { x, y } = this.#offset;
    const zoom = this.#zoom;
    return { x: x / zoom, y: y / zoom, width: width / zoom, height: height / zoom };
  }

  /** Where in the document a pointer event lies. */
  pointAt({ clientX, clientY }: { readonly clientX: number; readonly clientY: number }): Point {
    const { left, top } = this.#layer.getBoundingClientRect();
    return {
      x: (clientX - left + this.#offset.x) / this.#zoom,
      y: (clientY - top + this.#offset.y) / this.#zoom,
    };
  }

  /** Lays an element of the overlay over this part of the document. */
  place(element: HTMLElement | SVGElement, { x, y, width, height }: Box): void {
    const zoom = this.#zoom;
    const { style } = element;
    style.transform = `translate(${x * zoom}px, ${y * zoom}px)`;
    style.width = `${width * zoom}px`;
    style.height = `${height * zoom}px`;
  }

  /** Scrolls as little as it takes to show the box with some room around it. */
  reveal(box: Box, margin = 24): void {
    // Before a document is seen, nothing says what its view shows.
    this.#unseen = this.#view.height === 0 ? () => this.reveal(box, margin) : undefined;
    if (this.#unseen) return;
    const nearest = (offset: number, from: number, length: number, view: number) => {
      const [least, most] = [from + length + margin - view, from - margin];
      // What doesn't fit shows its beginning.
      return least > most ? most : Math.min(Math.max(offset, least), most);
    };
    const zoom = this.#zoom;
    this.#scrollTo({
      x: nearest(this.#offset.x, box.x * zoom, box.width * zoom, this.#view.width),
      y: nearest(this.#offset.y, box.y * zoom, box.height * zoom, this.#view.height),
    });
  }

  scrollBy(x: number, y: number): void {
    this.#scrollTo({ x: this.#offset.x + x, y: this.#offset.y + y });
  }

  remove(): void {
    this.#events.abort();
    this.#resized.disconnect();
    cancelAnimationFrame(this.#painting);
    this.element.remove();
  }

  /** Pixels of the document for one pixel of scrolling. */
  #ratio(): Point {
    const { width, height } = this.#content.size();
    const along = (length: number, view: number) => {
      const whole = length * this.#zoom;
      return whole <= tallestElement ? 1 : (whole - view) / (tallestElement - view);
    };
    return { x: along(width, this.#view.width), y: along(height, this.#view.height) };
  }

  #scrollTo({ x, y }: Point): void {
    const { width, height } = this.#content.size();
    const within = (offset: number, length: number, view: number) =>
      Math.round(Math.max(0, Math.min(offset, length * this.#zoom - view)));
    const offset = { x: within(x, width, this.#view.width), y: within(y, height, this.#view.height) };
    // Scrolling makes the browser lay out its elements, which typing in one place can do without.
    if (offset.x === this.#offset.x && offset.y === this.#offset.y) return;
    this.#offset = offset;
    const ratio = this.#ratio();
    this.element.scrollTo(this.#offset.x / ratio.x, this.#offset.y / ratio.y);
    this.#moved();
  }

  #scrolled(): void {
    const ratio = this.#ratio();
    const { scrollLeft, scrollTop } = this.element;
    // Own scrolling comes back here rounded; the exact place stays.
    const exact = (offset: number, scrolled: number, step: number) =>
      Math.abs(offset / step - scrolled) <= 1 ? offset : scrolled * step;
    this.#offset = {
      x: exact(this.#offset.x, scrollLeft, ratio.x),
      y: exact(this.#offset.y, scrollTop, ratio.y),
    };
    this.#moved();
  }

  #moved(): void {
    this.#content.moved?.(this.visible());
    this.repaint();
  }

  #wheel(event: WheelEvent): void {
    if (event.ctrlKey || event.metaKey) {
      event.preventDefault();
      const zoom = this.#zoom * Math.exp(-event.deltaY / 300);
      this.#content.zoomAsked?.(Math.min(Math.max(zoom, 0.1), 8), this.pointAt(event));
      return;
    }
    const ratio = this.#ratio();
    if (ratio.y === 1 && ratio.x === 1) return;
    event.preventDefault();
    this.scrollBy(event.shiftKey ? event.deltaY : event.deltaX, event.shiftKey ? 0 : event.deltaY);
  }

  #resize({
    contentRect: { width, height },
    devicePixelContentBoxSize: [pixels],
  }: ResizeObserverEntry): void {
    const pixelWidth = devicePixels(pixels.inlineSize, width);
    const pixelHeight = devicePixels(pixels.blockSize, height);
    this.#view = { width, height, pixelWidth, pixelHeight };
    Object.assign(this.#layer.style, { width: `${width}px`, height: `${height}px` });
    // Setting the size empties the canvas, so it is painted in the same turn.
    Object.assign(this.#canvas, { width: pixelWidth, height: pixelHeight });
    this.#content.moved?.(this.visible());
    // A document may fill the view, which a scroll bar makes narrower.
    this.contentChanged();
    if (height > 0) this.#unseen?.();
    this.#paint();
  }

  #paint(): void {
    cancelAnimationFrame(this.#painting);
    this.#painting = 0;
    const { width, pixelWidth, pixelHeight } = this.#view;
    const context = this.#canvas.getContext('2d');
    if (!context || width === 0) return;
    const device = pixelWidth / width;
    const scale = device * this.#zoom;
    const { x, y } = this.#offset;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, pixelWidth, pixelHeight);
    context.setTransform(scale, 0, 0, scale, Math.round(-x * device), Math.round(-y * device));
    this.#content.paint(context, this.visible(), scale);
    this.overlay.style.transform = `translate(${-x}px, ${-y}px)`;
  }
}

/** The exact number as reported, but for pictures taken at another scale, for which the report isn't made anew. */
function devicePixels(reported: number, length: number): number {
  const expected = length * devicePixelRatio;
  return Math.abs(reported - expected) < 2 ? reported : Math.round(expected);
}
