// Where pages lie in the window: one below the other, centered, with room between them.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { Box } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';

const gap = 18;
const margin = 26;

export interface PageSize {
  readonly width: number;
  readonly height: number;
}

/** A point of a page, in points from its top left corner. */
export interface PagePoint extends Point {
  readonly page: number;
}

export class PageStack {
  readonly width: number;
  readonly height: number;
  readonly #sizes: readonly PageSize[];
  /** The top edge of each page, and of the one behind the last. */
  readonly #tops: readonly number[];
  readonly #beside: number;

  /**
   * Sizes are in points; everything that this answers is in pixels at 100 %, and so is the room that stays free
   * `beside` pages.
   */
  constructor(sizes: readonly PageSize[], beside = 0) {
    this.#sizes = sizes;
    this.#beside = beside;
    const tops = [margin];
    let widest = 0;
    for (const { width, height } of sizes) {
      tops.push(tops.at(-1)! + height * pixelsPerPoint + gap);
      widest = Math.max(widest, width * pixelsPerPoint);
    }
    this.#tops = tops;
    this.width = widest + 2 * margin + beside;
    this.height = tops.at(-1)! - gap + margin;
  }

  /** `room` is the width in which the pages are centered, where it is more than theirs. */
  box(page: number, room = this.width): Box {
    const { width, height } = this.#sizes[page]!;
    const [x, y] = [(room - this.#beside - width * pixelsPerPoint) / 2, this.#tops[page]!];
    return { x, y, width: width * pixelsPerPoint, height: height * pixelsPerPoint };
  }

  /** The page at a height, or the nearest one above it. */
  pageAt(y: number): number {
    let [low, high] = [0, this.#sizes.length - 1];
    while (low < high) {
      const middle = (low + high + 1) >> 1;
      if (this.#tops[middle]! - gap / 2 <= y) low = middle;
      else high = middle - 1;
    }
    return Math.max(low, 0);
  }

  pagePoint(point: Point, room?: number): PagePoint {
    const page = this.pageAt(point.y);
    const { x, y } = this.box(page, room);
    return { page, x: (point.x - x) / pixelsPerPoint, y: (point.y - y) / pixelsPerPoint };
  }

  /** A box of a page, given in points, where it lies in the window. */
  placed(page: number, { x, y, width, height }: Box, room?: number): Box {
    const paper = this.box(page, room);
    return {
      x: paper.x + x * pixelsPerPoint,
      y: paper.y + y * pixelsPerPoint,
      width: width * pixelsPerPoint,
      height: height * pixelsPerPoint,
    };
  }
}
