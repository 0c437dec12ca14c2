// A picture of the window that is kept from frame to frame. What scrolls is moved within it, and only what comes into view
// is painted.
import type { GridWindow, Pane } from '#pages/sheet/worker/window/grid-window.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box } from '#types/scene.ts';

/** A canvas of that size in pixels; its context is asked for once. */
export type NewCanvas = (width: number, height: number) => OffscreenCanvas;

export interface LayerPainting {
  /** All that it shows stands in these records: they are the same as long as that is. */
  readonly shown: readonly unknown[];
  paintArea(context: PaintContext, pane: Pane, area: Box): void;
}

interface Painted {
  readonly shown: readonly unknown[];
  readonly panes: readonly Pane[];
}

export class ScrolledLayer {
  readonly #newCanvas: NewCanvas;
  readonly #isClear: boolean;
  /** The picture as it is, and the one on which the next scrolled picture is made. */
  #canvas: OffscreenCanvas | undefined;
  #spare: OffscreenCanvas | undefined;
  #last: Painted | undefined;

  /** What lies below a clear one is seen through it. */
  constructor(newCanvas: NewCanvas, isClear: boolean) {
    this.#newCanvas = newCanvas;
    this.#isClear = isClear;
  }

  /** The window's picture as it is now. */
  paint({ place }: GridWindow, panes: readonly Pane[], { shown, paintArea }: LayerPainting): OffscreenCanvas {
    if (this.#canvas?.width !== place.width || this.#canvas.height !== place.height) {
      this.#canvas = this.#newCanvas(place.width, place.height);
      this.#spare = undefined;
      this.#last = undefined;
    }
    const last = this.#last;
    this.#last = { shown, panes };
    const holds =
      last?.panes.length === panes.length && shown.every((record, at) => record === last.shown[at]);
    if (holds && panes.every((pane, at) => isSamePane(pane, last.panes[at]!))) return this.#canvas;
    if (!holds) {
      const context = this.#contextOf(this.#canvas);
      if (this.#isClear) context.clearRect(0, 0, place.width, place.height);
      for (const pane of panes) paintArea(context, pane, pane.box);
      return this.#canvas;
    }
    // A canvas that is drawn onto itself has to be copied first, which takes longer than painting it anew.
    const before = this.#canvas;
    const canvas = this.#spare ?? this.#newCanvas(place.width, place.height);
    const context = this.#contextOf(canvas);
    if (this.#isClear) context.clearRect(0, 0, place.width, place.height);
    for (const [at, pane] of panes.entries()) {
      for (const area of moved(context, before, last.panes[at]!, pane)) paintArea(context, pane, area);
    }
    this.#canvas = canvas;
    this.#spare = before;
    return canvas;
  }

  #contextOf(canvas: OffscreenCanvas): PaintContext {
    return canvas.getContext('2d', { alpha: this.#isClear }) as unknown as PaintContext;
  }
}

const isSamePane = (one: Pane, other: Pane): boolean =>
  sameBox(one.box, other.box) &&
  one.columns.offset === other.columns.offset &&
  one.rows.offset === other.rows.offset;

/** Takes over what stays in view, and gives the areas that are new. */
function moved(
  context: PaintContext,
  picture: OffscreenCanvas,
  before: Pane,
  { box, columns, rows, mirrored }: Pane,
): readonly Box[] {
  const x = (before.columns.offset - columns.offset) * (mirrored ? -1 : 1);
  const y = before.rows.offset - rows.offset;
  if (!sameBox(before.box, box) || Math.abs(x) >= box.width || Math.abs(y) >= box.height) return [box];
  const [width, height] = [box.width - Math.abs(x), box.height - Math.abs(y)];
  const [fromX, fromY] = [box.x + Math.max(-x, 0), box.y + Math.max(-y, 0)];
  const [toX, toY] = [box.x + Math.max(x, 0), box.y + Math.max(y, 0)];
  context.drawImage(picture, fromX, fromY, width, height, toX, toY, width, height);
  const areas: Box[] = [];
  if (y !== 0) areas.push({ ...box, y: y > 0 ? box.y : toY + height, height: Math.abs(y) });
  if (x !== 0) areas.push({ x: x > 0 ? box.x : toX + width, width: Math.abs(x), y: toY, height });
  return areas;
}

const sameBox = (one: Box, other: Box) =>
  one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height;
