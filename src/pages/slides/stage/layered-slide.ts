// Paints the slide in front. While a person types into a shape or moves it, everything below and above it is kept as
// two pictures: each key and each movement then costs that one shape, however much is on the slide.
import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, Primitive } from '#types/scene.ts';
import type { DrawnShape } from '#viewer/stage/slide-stage.ts';

interface Layer {
  readonly canvas: OffscreenCanvas;
  readonly shapes: readonly DrawnShape[];
  /** Everything else that it was painted from. */
  readonly behind: string;
}

/** Larger slides are painted piece by piece instead of being kept as pictures. */
const mostPixels = 24_000_000;

export class LayeredSlide {
  readonly #layers = new Map<'below' | 'above', Layer>();

  /**
   * `live` holds the ids of the shapes that change now; `pixels` stand for each point. `area`, in points from the slide's
   * corner, is what may be seen: shapes reach beyond the slide.
   */
  paint(
    context: CanvasRenderingContext2D,
    slide: ReadySlide,
    area: Box,
    pixels: number,
    live: ReadonlySet<number>,
  ): void {
    if (area.width * area.height * pixels * pixels > mostPixels) {
      slide.paint(context, 1, area);
      return;
    }
    const { background, shapes } = slide.drawn;
    const isLive = ({ shape }: DrawnShape) => shape.sourceLayer === undefined && live.has(shape.id);
    const first = shapes.findIndex(isLive);
    const last = shapes.findLastIndex(isLive);
    const layer = (name: 'below' | 'above', behind: readonly Primitive[], own: readonly DrawnShape[]) => {
      const canvas = this.#layer(name, slide, area, pixels, behind, own);
      context.drawImage(canvas, area.x, area.y, area.width, area.height);
    };
    layer('below', background, first < 0 ? shapes : shapes.slice(0, first));
    if (first < 0) {
      this.#layers.delete('above');
      return;
    }
    const primitives = shapes.slice(first, last + 1).flatMap(shape => shape.primitives);
    paintScene(context as PaintContext, { primitives }, 1, slide.images, area);
    if (last + 1 < shapes.length) layer('above', [], shapes.slice(last + 1));
  }

  /** The picture that was kept, unless something in it changed. */
  #layer(
    name: 'below' | 'above',
    slide: ReadySlide,
    area: Box,
    pixels: number,
    background: readonly Primitive[],
    shapes: readonly DrawnShape[],
  ): OffscreenCanvas {
    const known = this.#layers.get(name);
    const behind = JSON.stringify([area, pixels, background]);
    const isSame =
      known?.behind === behind &&
      known.shapes.length === shapes.length &&
      known.shapes.every((shape, index) => shape === shapes[index]);
    if (isSame) return known.canvas;
    const size = (length: number) => Math.max(1, Math.round(length * pixels));
    const [width, height] = [size(area.width), size(area.height)];
    const isReused = known?.canvas.width === width && known.canvas.height === height;
    const canvas = isReused ? known.canvas : new OffscreenCanvas(width, height);
    const context = canvas.getContext('2d')!;
    context.resetTransform();
    context.clearRect(0, 0, width, height);
    context.translate(-area.x * pixels, -area.y * pixels);
    const primitives = [...background, ...shapes.flatMap(shape => shape.primitives)];
    paintScene(context as unknown as PaintContext, { primitives }, pixels, slide.images, area);
    this.#layers.set(name, { canvas, shapes, behind });
    return canvas;
  }
}
