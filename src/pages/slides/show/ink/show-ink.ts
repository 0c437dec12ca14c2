// What somebody draws on slides while they are shown. It stays until the show ends, which asks whether to keep it.
import { simplified } from '#drawing/outlines/nodes.ts';
import type { Point } from '#drawing/outlines/outline.ts';
import type { PenKind } from '#pages/slides/ink/pens.ts';
import type { Pen } from '#pptx/edit/ink/insert-ink.ts';
import type { ShownStroke } from './ink-layer.ts';

const pens: Readonly<Record<Exclude<PenKind, 'eraser'>, Pen>> = {
  pen: { color: '#FF0000', widthPt: 3 },
  highlighter: { color: '#FFFF00', widthPt: 14, highlights: true },
};

/** How near to a stroke the eraser must come, in points. */
const reach = 8;

/** Strokes by the part of their slide. */
export type DrawnInk = ReadonlyMap<string, readonly ShownStroke[]>;

export class ShowInk {
  readonly #strokes = new Map<string, readonly ShownStroke[]>();
  #inHand: PenKind | undefined;
  /** Whether the pen touches the slide. */
  #isDown = false;

  get inHand(): PenKind | undefined {
    return this.#inHand;
  }

  /** Nothing puts away what is in hand. */
  take(kind: PenKind | undefined): void {
    this.#inHand = kind;
    this.#isDown = false;
  }

  get all(): DrawnInk {
    return new Map([...this.#strokes].filter(([, strokes]) => strokes.length > 0));
  }

  on(slide: string): readonly ShownStroke[] {
    return this.#strokes.get(slide) ?? [];
  }

  clear(slide: string): void {
    this.#strokes.delete(slide);
  }

  /** `true` when a stroke began, or the eraser came down. */
  press(slide: string, point: Point): boolean {
    const kind = this.#inHand;
    if (!kind) return false;
    this.#isDown = true;
    if (kind === 'eraser') this.#erase(slide, point);
    else this.#strokes.set(slide, [...this.on(slide), { points: [point], pen: pens[kind] }]);
    return true;
  }

  /** `true` when that changed something. */
  move(slide: string, point: Point): boolean {
    if (!this.#isDown) return false;
    if (this.#inHand === 'eraser') return this.#erase(slide, point);
    const strokes = this.on(slide);
    const last = strokes.at(-1);
    if (last) this.#strokes.set(slide, strokes.with(-1, { ...last, points: [...last.points, point] }));
    return last !== undefined;
  }

  release(slide: string): void {
    const strokes = this.on(slide);
    const last = strokes.at(-1);
    if (this.#isDown && this.#inHand !== 'eraser' && last)
      this.#strokes.set(slide, strokes.with(-1, { ...last, points: simplified(last.points, 0.25) }));
    this.#isDown = false;
  }

  #erase(slide: string, point: Point): boolean {
    const strokes = this.on(slide);
    const left = strokes.filter(stroke => !isNear(stroke, point));
    this.#strokes.set(slide, left);
    return left.length < strokes.length;
  }
}

function isNear({ points, pen }: ShownStroke, { x, y }: Point): boolean {
  const most = reach + pen.widthPt / 2;
  return points.some((to, index) => {
    const from = points[index - 1] ?? to;
    const [across, down] = [to.x - from.x, to.y - from.y];
    const along = ((x - from.x) * across + (y - from.y) * down) / (across ** 2 + down ** 2 || 1);
    const at = Math.max(0, Math.min(1, along));
    return Math.hypot(x - from.x - at * across, y - from.y - at * down) < most;
  });
}
