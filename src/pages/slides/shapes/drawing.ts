// Drawing a new shape: after its kind was chosen, the pointer pulls it up; a click gives it its usual size.

import { catchesEnds, straightened } from '#pages/shared/objects/place/line-ends.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { drag } from '#pages/shared/surface/drag.ts';
import { type EndPlace, ledBetween, sitesNear } from '#pages/slides/handles/connectors.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import type { Box } from '#types/scene.ts';
import { boxBetween } from './frames.ts';
import { insertShape } from './insert-shape.ts';
import { type DrawnOutline, OutlineDrawing } from './outline-drawing.ts';

/** A shape that waits for its place. */
export interface ArmedShape {
  readonly name: string;
  readonly shape: ShapeInsert;
  /** In points. */
  readonly usual: { readonly width: number; readonly height: number };
  /** Its text opens as soon as it is there. */
  readonly opensText?: true;
}

const isLine = ({ shape }: ArmedShape) => shape.shapeType === 'LINE';
const sketchId = -2;

/**
 * Holds what the next press will draw: either a shape in `#armed`, placed by one drag, or an
 * outline that takes several presses. A press hands the armed shape to a drag, the drag shows
 * sketches, and its end disarms before it inserts. The choice is therefore spent after one drag,
 * cancelled or not.
 */
export class ShapeDrawing {
  readonly #view: SlideRooms;
  #armed: ArmedShape | undefined;
  #outline: OutlineDrawing | undefined;

  constructor(view: SlideRooms) {
    this.#view = view;
  }

  get isArmed(): boolean {
    return this.#armed !== undefined || this.#outline !== undefined;
  }

  /** The next press on the slide begins this shape; nothing takes the choice back. */
  arm(shape: ArmedShape | undefined): void {
    // Dropped before the new state is set: the callback from `armOutline` turns the waiting look
    // off, and if it runs here, `#wait` below still has the last word.
    this.#outline?.drop();
    this.#armed = shape;
    this.#wait(shape !== undefined);
  }

  /** The next presses on the slide draw an outline. */
  armOutline(kind: DrawnOutline): void {
    // Must come before the new outline is stored, because `arm` drops whatever `#outline` holds.
    this.arm(undefined);
    this.#outline = new OutlineDrawing(this.#view, kind, () => {
      this.#outline = undefined;
      this.#wait(false);
    });
    this.#wait(true);
  }

  /** Escape: an outline ends here, and no other shape comes. */
  stop(): void {
    // The field is not cleared here; that is left to the callback given in `armOutline`.
    if (this.#outline) this.#outline.finish();
    else this.arm(undefined);
  }

  /**
   * Every change of state passes through here, so that cursor, class and connection sites stay in
   * step. Sites shown while hovering are wiped each time, also when another shape is armed.
   */
  #wait(isArmed: boolean): void {
    const { element } = this.#view.surface;
    element.style.cursor = isArmed ? 'crosshair' : '';
    element.classList.toggle('is-drawing', isArmed);
    this.#view.front.showSites([]);
    this.#view.focusSlide();
  }

  /** Shows where a line could begin. */
  hover(point: Point): void {
    this.#outline?.hover(point);
    if (this.#armed && isLine(this.#armed)) this.#endAt(point);
  }

  /** `true` when the press began a shape. */
  press(pointer: PointerEvent, from: Point): boolean {
    const armed = this.#armed;
    // An outline takes the press before an armed shape does. Buttons other than the main one begin
    // nothing and yield false.
    if (this.#outline && pointer.button === 0) {
      this.#outline.press(pointer, from);
      return true;
    }
    if (!armed || pointer.button !== 0) return false;
    // The start of a line is fixed at the press, on a nearby site if there is one; a box starts at
    // the bare point.
    if (isLine(armed)) this.#drawLine(armed, pointer, this.#endAt(from));
    else this.#drawBox(armed, pointer, from);
    return true;
  }

  #drawBox(armed: ArmedShape, pointer: PointerEvent, from: Point): void {
    const view = this.#view;
    // Stays without size until the pointer moves, which is how `#insertBox` recognises a plain
    // click.
    let box: Box = { ...from, width: 0, height: 0 };
    drag(view.surface.canvas, pointer, {
      move: (point, event) => {
        const to = view.surface.toSlide(point);
        box = boxBetween(from, event.shiftKey ? squared(from, to) : to);
        if (armed.opensText) view.front.showBox(box);
        else this.#sketch(sketchOf(armed.shape, box));
      },
      end: cancelled => {
        // Clears the preview and disarms even when the drag was cancelled. The insertion still
        // knows its shape, as `armed` came in as an argument.
        this.#end();
        if (!cancelled) view.inTurn(() => void this.#insertBox(armed, from, box));
      },
    });
  }

  /** A line takes hold of the shapes at its ends. */
  #drawLine(armed: ArmedShape, pointer: PointerEvent, start: EndPlace): void {
    const view = this.#view;
    const { usual, shape, name } = armed;
    // Undefined until the first move. A click thus yields a line of the usual size: from (100, 50)
    // with a usual 80 by 40 it ends at (180, 90).
    let end: EndPlace | undefined;
    // Serves both the sketch and the final insertion, so the line that is stored is the one that
    // was last shown. The empty box is only a start; `ledBetween` gets the two ends that place it.
    const line = () => {
      const last = end ?? { x: start.x + usual.width, y: start.y + usual.height };
      return ledBetween(sketchOf(shape, { x: 0, y: 0, width: 0, height: 0 }), start, last);
    };
    drag(view.surface.canvas, pointer, {
      move: (point, event) => {
        end = this.#endAt(view.surface.toSlide(point), { start, isHeld: event.shiftKey });
        this.#sketch(line());
      },
      end: cancelled => {
        this.#end();
        if (cancelled) return;
        const { left, top, width, height, rotation, flipH, flipV, autoShapeType, shapeAdjustments } = line();
        const place = {
          left,
          top,
          width,
          height,
          rotation: rotation ?? 0,
          flipH: flipH === true,
          flipV: flipV === true,
        };
        // Order matters in these spreads: the place and the form found by `ledBetween` override
        // what the armed shape brought along. An end is stored as connected only if it caught a
        // site.
        void insertShape(view, name, {
          ...shape,
          name: this.#nameOf(armed),
          ...place,
          ...(autoShapeType && { autoShapeType }),
          ...(shapeAdjustments && { shapeAdjustments }),
          ...(start.attached && { connectorStart: storedEnd(start.attached) }),
          ...(end?.attached && { connectorEnd: storedEnd(end.attached) }),
        });
      },
    });
  }

  /** By its form, so that lists of shapes tell which is which. */
  #nameOf({ name }: ArmedShape): string {
    // Takes the lowest free number, so gaps are filled: beside "Oval 1" and "Oval 3" the next one
    // is "Oval 2". Without a slide nothing is taken and it starts at 1.
    const taken = new Set(this.#view.slide?.shapes.map(shape => shape.name));
    let number = 1;
    while (taken.has(`${name} ${number}`)) number++;
    return `${name} ${number}`;
  }

  #endAt(point: Point, from?: { readonly start: Point; readonly isHeld: boolean }): EndPlace {
    const view = this.#view;
    // Divided by the scale so that the reach looks the same on screen at each zoom: at scale 2 it
    // covers half as much of the slide as at scale 1.
    const reach = catchesEnds / view.surface.scale;
    const near = view.slide ? sitesNear(view.slide, point, reach) : { sites: [] };
    view.front.showSites(near.sites, near.nearest);
    // A near site wins over straightening, even with Shift held. Without `from`, as for hovering
    // and the first press, the point stays as it is.
    return near.nearest ?? (from ? straightened(from.start, point, from.isHeld, view.surface.scale) : point);
  }

  #sketch(shape: SlideShape): void {
    const view = this.#view;
    const { slide } = view;
    // The sketch is added to a copy for the preview; the slide itself is not touched.
    if (slide) view.front.preview({ ...slide, shapes: [...slide.shapes, shape] }, new Set([shape.id]));
  }

  #end(): void {
    this.#view.front.showBox(undefined);
    this.#view.front.preview(undefined);
    this.arm(undefined);
  }

  async #insertBox(armed: ArmedShape, from: Point, drawn: Box): Promise<void> {
    const { usual, shape, name, opensText } = armed;
    // Both sides must be under 3: a box of 200 by 2 counts as drawn, one of 2 by 2 as a click that
    // gets the usual size.
    const isClick = drawn.width < 3 && drawn.height < 3;
    const { x: left, y: top, width, height }: Box = isClick ? { ...from, ...usual } : drawn;
    // A text box that was only clicked grows with its text to the side.
    const wraps = opensText && isClick ? { wordWrap: false } : {};
    // A shape that opens its text is never higher than usual at first: drawn 200 high with a usual
    // height of 30, it starts at 30. Its drawn width is kept.
    const place = { left, top, width, height: opensText ? Math.min(height, usual.height) : height };
    const named = { ...shape, name: this.#nameOf(armed) };
    await insertShape(this.#view, name, { ...named, ...wraps, ...place }, { opensText: opensText === true });
  }
}

const storedEnd = ({ shapeId, site }: NonNullable<EndPlace['attached']>) => ({
  shapeId: String(shapeId),
  site,
});

/** With Shift a box is a square. */
function squared(from: Point, to: Point): Point {
  // The longer side decides and the direction of the pull stays: from (10, 10) to (40, -10) gives
  // 30 and -20, so the corner lands at (40, -20). A difference of 0 counts as positive, since its
  // sign would otherwise flatten the box.
  const [x, y] = [to.x - from.x, to.y - from.y];
  const size = Math.max(Math.abs(x), Math.abs(y));
  return { x: from.x + Math.sign(x || 1) * size, y: from.y + Math.sign(y || 1) * size };
}

/** The outline of a shape that isn't there yet. */
function sketchOf({ autoShapeType = 'rect', outline }: ShapeInsert, box: Box): SlideShape {
  const { headEnd, tailEnd } = outline ?? {};
  return {
    id: sketchId,
    name: '',
    hidden: false,
    decorative: false,
    elementTag: 'p:sp',
    shapeType: 'AUTO_SHAPE',
    autoShapeType,
    connectionGeometry: { kind: 'preset', preset: autoShapeType },
    left: box.x,
    top: box.y,
    width: box.width,
    height: box.height,
    isPlaceholder: false,
    outline: {
      color: 'theme:accent1',
      widthPt: 1,
      ...(headEnd && { headEnd }),
      ...(tailEnd && { tailEnd }),
    } as NonNullable<SlideShape['outline']>,
    textContent: '',
    textEditable: false,
    marginLeftPt: 0,
    marginTopPt: 0,
    marginRightPt: 0,
    marginBottomPt: 0,
  };
}
