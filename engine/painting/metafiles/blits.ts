// Bitmaps that are copied through masks: older programs draw a picture with holes in two steps.
import type { GdiDrawing, Point } from './gdi-drawing.ts';
import type { Raster } from './png.ts';

export const copy = 0x00cc0020;
const and = 0x008800c6;
const paint = 0x00ee0086;
const invert = 0x00660046;
export const patternCopy = 0x00f00021;

/** Those that draw through a mask, or make one. */
export const throughMasks: ReadonlySet<number> = new Set([and, paint, invert]);

interface Placed {
  readonly raster: Raster;
  readonly from: Point;
  readonly to: Point;
}

/** Whether each pixel stays, by its place among the bytes. */
const kept = (raster: Raster, stays: (at: number) => boolean): Raster => {
  const rgba = raster.rgba.slice();
  for (let at = 0; at < rgba.length; at += 4) if (!stays(at)) rgba[at + 3] = 0;
  return { ...raster, rgba };
};

const isBlack = (rgba: Uint8Array, at: number) => !rgba[at] && !rgba[at + 1] && !rgba[at + 2];
const isWhite = (rgba: Uint8Array, at: number) => (rgba[at]! & rgba[at + 1]! & rgba[at + 2]!) === 255;
const isDark = (rgba: Uint8Array, at: number) => rgba[at]! + rgba[at + 1]! + rgba[at + 2]! < 384;

export class MaskedBlits {
  readonly #drawing: GdiDrawing;
  /** A mask that waits for its picture. */
  #mask: Placed | undefined;

  constructor(drawing: GdiDrawing) {
    this.#drawing = drawing;
  }

  blit(operation: number, raster: Raster, from: Point, to: Point): void {
    if (operation === and) {
      this.flush();
      this.#mask = { raster, from, to };
      return;
    }
    if (operation === copy) {
      this.flush();
      this.#drawing.image(raster, from, to);
      return;
    }
    if (operation !== paint && operation !== invert) return;
    const mask = this.#mask;
    this.#mask = undefined;
    const belongs =
      mask &&
      String([mask.from, mask.to]) === String([from, to]) &&
      mask.raster.width === raster.width &&
      mask.raster.height === raster.height;
    const shown = belongs
      ? kept(raster, at => isDark(mask.raster.rgba, at))
      : kept(raster, at => !isBlack(raster.rgba, at));
    this.#drawing.image(shown, from, to);
  }

  /** What no picture follows is one itself: it darkens what it covers, so that its white shows nothing. */
  flush(): void {
    const mask = this.#mask;
    this.#mask = undefined;
    if (mask)
      this.#drawing.image(
        kept(mask.raster, at => !isWhite(mask.raster.rgba, at)),
        mask.from,
        mask.to,
      );
  }
}

/** A part of a bitmap: at least one pixel, and never beyond its edges. */
export function cropped(raster: Raster, x: number, y: number, width: number, height: number): Raster {
  const left = Math.min(Math.max(0, x), raster.width - 1);
  const top = Math.min(Math.max(0, y), raster.height - 1);
  const columns = Math.max(1, Math.min(Math.abs(width) || raster.width, raster.width - left));
  const rows = Math.max(1, Math.min(Math.abs(height) || raster.height, raster.height - top));
  if (columns === raster.width && rows === raster.height) return raster;
  const rgba = new Uint8Array(4 * columns * rows);
  for (let row = 0; row < rows; row++) {
    const start = 4 * ((top + row) * raster.width + left);
    rgba.set(raster.rgba.subarray(start, start + 4 * columns), 4 * row * columns);
  }
  return { width: columns, height: rows, rgba };
}
