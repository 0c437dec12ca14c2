// Paints the slide in front. While a person types into a shape or moves it, everything below and above it is kept as
// two pictures: each key and each movement then costs that one shape, however much is on the slide.

import type { ReadySlide } from '#pages/slides/deck/deck-session.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Primitive } from '#types/scene.ts';
import type { DrawnShape } from '#viewer/stage/slide-stage.ts';

interface Layer {
  readonly canvas: OffscreenCanvas;
  readonly shapes: readonly DrawnShape[];
  readonly background: string;
  readonly pixels: number;
}

/** Larger slides are painted piece by piece instead of being kept as pictures. */
const mostPixels = 24_000_000;

export class LayeredSlide {
  readonly #layers = new Map<'below' | 'above', Layer>();

  /** `live` holds the ids of the shapes that change now; `pixels` stand for each point. */
  paint(
    context: CanvasRenderingContext2D,
    slide: ReadySlide,
    pixels: number,
    live: ReadonlySet<number>,
  ): void {
    const { width, height, background, shapes } = slide.drawn;
    if (width * height * pixels * pixels > mostPixels) {
      slide.paint(context, 1);
      return;
    }
    const isLive = ({ shape }: DrawnShape) => shape.sourceLayer === undefined && live.has(shape.id);
    const first = shapes.findIndex(isLive);
    const split = first < 0 ? shapes.length : first;
    const last = shapes.findLastIndex(isLive);
    this.#paintLayer('below', context, slide, pixels, background, shapes.slice(0, split));
    if (first < 0) return void this.#layers.delete('above');
    const primitives = shapes.slice(first, last + 1).flatMap(shape => shape.primitives);
    paintScene(context as PaintContext, { primitives }, 1, slide.images);
    if (last + 1 < shapes.length)
      this.#paintLayer('above', context, slide, pixels, [], shapes.slice(last + 1));
  }

  #paintLayer(
    name: 'below' | 'above',
    context: CanvasRenderingContext2D,
    slide: ReadySlide,
    pixels: number,
    background: readonly Primitive[],
    shapes: readonly DrawnShape[],
  ): void {
    const { width, height } = slide.drawn;
    const known = this.#layers.get(name);
    const behind = JSON.stringify([width, height, background]);
    const isSame =
      known?.pixels === pixels &&
      known.background === behind &&
      known.shapes.length === shapes.length &&
      known.shapes.every((shape, index) => shape === shapes[index]);
    let canvas = known?.canvas;
    if (!canvas || !isSame) {
      const [across, down] = [
        Math.max(1, Math.round(width * pixels)),
        Math.max(1, Math.round(height * pixels)),
      ];
      if (canvas?.width === across && canvas.height === down) {
        canvas.getContext('2d')!.clearRect(0, 0, across, down);
      } else canvas = new OffscreenCanvas(across, down);
      const primitives = [...background, ...shapes.flatMap(shape => shape.primitives)];
      paintScene(canvas.getContext('2d') as unknown as PaintContext, { primitives }, pixels, slide.images);
      this.#layers.set(name, { canvas, shapes, background: behind, pixels });
    }
    context.drawImage(canvas, 0, 0, width, height);
  }
}
