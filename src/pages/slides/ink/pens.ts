// Drawing on slides with pens. A pen stays in hand until it is put away, and each of its strokes is one step.

import { simplified } from '#drawing/outlines/nodes.ts';
import type { Point } from '#drawing/outlines/outline.ts';
import { OutlineSketch } from '#pages/shared/objects/place/outline-sketch.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import type { ShapeDrawing } from '#pages/slides/shapes/drawing.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { InkPoint } from '#pptx/edit/ink/insert-ink.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { strokesNear } from './strokes-near.ts';

export type PenKind = 'pen' | 'highlighter' | 'eraser';

interface Ink {
  readonly color: string;
  readonly widthPt: number;
}

/** How far from a stroke the eraser reaches, in pixels of the screen. */
const reach = 6;

/** Mice and fingers know no pressure. */
const pressureOf = ({ pointerType, pressure }: PointerEvent) => (pointerType === 'pen' ? { pressure } : {});

/** The stroke in parts, each beginning where the one before ends, in which nobody sees the pressure change. */
function evenlyPressed(points: readonly InkPoint[]): readonly (readonly InkPoint[])[] {
  const parts: InkPoint[][] = [[]];
  for (const point of points) {
    const part = parts.at(-1)!;
    part.push(point);
    if (Math.abs((point.pressure ?? 0) - (part[0]!.pressure ?? 0)) > 0.08) parts.push([point]);
  }
  return parts.filter((part, index) => index === 0 || part.length > 1);
}

interface InkedSlide extends SlideRooms {
  readonly drawing: ShapeDrawing;
}

export class Pens {
  readonly #view: InkedSlide;
  #inHand: PenKind | undefined;
  readonly #inks = {
    pen: { color: '#000000', widthPt: 2 } as Ink,
    highlighter: { color: '#FFFF00', widthPt: 14 } as Ink,
  };

  constructor(view: InkedSlide) {
    this.#view = view;
  }

  get inHand(): PenKind | undefined {
    return this.#inHand;
  }

  /** What the pen in hand draws with, or else the usual one. */
  get ink(): Ink {
    return this.#inks[this.#drawing];
  }

  get #drawing(): 'pen' | 'highlighter' {
    return this.#inHand === 'highlighter' ? 'highlighter' : 'pen';
  }

  /** Whoever chooses a color or width wants to draw with it. */
  setInk(change: Partial<Ink>, kind = this.#drawing): void {
    this.#inks[kind] = { ...this.#inks[kind], ...change };
    this.take(kind);
  }

  /** Nothing puts away what is in hand. */
  take(kind: PenKind | undefined): void {
    const view = this.#view;
    view.drawing.arm(undefined);
    if (kind) view.select({ shapes: [] });
    this.#inHand = kind;
    const { element } = view.surface;
    element.style.cursor = kind ? 'crosshair' : '';
    element.classList.toggle('is-drawing', kind !== undefined);
    view.tellFrameSoon();
  }

  /** `true` when the press began a stroke. */
  press(pointer: PointerEvent, from: Point): boolean {
    if (!this.#inHand || pointer.button !== 0 || this.#view.readOnly) return false;
    if (this.#inHand === 'eraser') this.#erase(pointer, from);
    else this.#draw(pointer, from, this.#inHand === 'highlighter');
    return true;
  }

  #draw(pointer: PointerEvent, from: Point, highlights: boolean): void {
    const view = this.#view;
    const { surface, slide } = view;
    if (!slide) return;
    const { ink } = this;
    const sketch = new OutlineSketch(surface.canvas, {
      color: ink.color,
      width: ink.widthPt * surface.scale,
      opacity: highlights ? 0.5 : 1,
    });
    let points: readonly InkPoint[] = [{ ...from, ...pressureOf(pointer) }];
    drag(surface.canvas, pointer, {
      move: (point, event) => {
        points = [...points, { ...surface.toSlide(point), ...pressureOf(event) }];
        const [start, ...others] = points.map(({ x, y }) => {
          const place = surface.fromSlide({ x, y, width: 0, height: 0 });
          return { x: place.x, y: place.y };
        });
        sketch.show([
          { start: start!, closed: false, segments: others.map(to => ({ kind: 'line', to }) as const) },
        ]);
      },
      end: cancelled => {
        if (cancelled) {
          sketch.element.remove();
          return;
        }
        const stroke = evenlyPressed(points)
          .flatMap((part, index) => simplified(part, 0.25 / surface.scale).slice(index > 0 ? 1 : 0))
          .map(point => ({ ...point, x: point.x * emuPerPoint, y: point.y * emuPerPoint }));
        const pen = { ...ink, ...(highlights && { highlights }) };
        // The sketch stays until the slide shows the stroke.
        void view
          .edit([{ type: 'ink.insert', slideIndex: slide.index, strokes: [stroke], pen }], {
            name: tr('Ink'),
          })
          .finally(() => sketch.element.remove());
      },
    });
  }

  /** Whole strokes go as soon as they are touched, all of one pull in one step. */
  #erase(pointer: PointerEvent, from: Point): void {
    const view = this.#view;
    const { surface, slide } = view;
    if (!slide) return;
    const width = reach / surface.scale;
    const way = [from, from];
    const touchedOn = (on: Slide) =>
      new Set(way.slice(1).flatMap((to, index) => strokesNear(on, way[index]!, to, width)));
    const without = (on: Slide, gone: ReadonlySet<number>): Slide => ({
      ...on,
      shapes: on.shapes.filter(({ id }) => !gone.has(id)),
    });
    const show = () => {
      const gone = touchedOn(slide);
      if (gone.size > 0) view.front.preview(without(slide, gone), gone);
    };
    show();
    drag(surface.canvas, pointer, {
      move: point => {
        way.push(surface.toSlide(point));
        show();
      },
      end: cancelled => {
        view.front.preview(undefined);
        if (cancelled) return;
        // A stroke that was drawn just before may not be on the slide yet.
        view.inTurn(() => {
          const now = view.slide;
          const gone = now?.index === slide.index ? touchedOn(now) : new Set<number>();
          if (!now || gone.size === 0) return;
          void view.edit(
            [...gone].map(id => ({ type: 'shape.delete', slideIndex: now.index, shapeId: String(id) })),
            { name: tr('Erase'), foreseen: view.withSlide(without(now, gone)) },
          );
        });
      },
    });
  }
}
