// Handles beside those that resize: the ends of a line, and the points that change a shape's form.

import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { pullHandle } from '#drawing/geometry/pull-handle.ts';
import { catchesEnds, straightened } from '#pages/shared/objects/place/line-ends.ts';
import { type PointHandle, PointHandles } from '#pages/shared/objects/place/point-handles.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { selectedShapes } from '#pages/slides/shapes/selection.ts';
import { shapeById, withShape } from '#pages/slides/shapes/shape-tree.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import { pointInShape, pointOnSlide } from '#shapes/place/placed-points.ts';
import { tr } from '#types/tr.ts';
import { type EndPlace, endsOf, isConnector, ledBetween, placedBox, sitesNear } from './connectors.ts';
import type { Cropping } from './cropping.ts';
import { isLine } from './lines.ts';

/**
 * What the handles ask of the view beyond its rooms: whether cropping or the editing of points is
 * on, as both take these handles away.
 */
interface HandledSlide extends SlideRooms {
  readonly cropping: Cropping;
  readonly moves: { readonly points: { readonly isOn: boolean } };
}

/**
 * Shows the handles of the one selected shape and turns pulls at them into edits. While a handle
 * is pulled, the changed shape is kept in `#pulled` and shown as a preview; the slide itself stays
 * as it is until the pull is done and a `shape.update` is sent. A cancelled pull drops the preview
 * and sends nothing.
 */
export class ShapeHandles {
  readonly #view: HandledSlide;
  readonly #handles: PointHandles;
  #pulled: SlideShape | undefined;

  constructor(view: HandledSlide) {
    this.#view = view;
    this.#handles = new PointHandles(view.surface.points, {
      pulled: (index, to, event) => this.#follow(index, to, event),
      done: index => this.#finish(index),
      cancelled: () => this.#rest(),
    });
  }

  /** Puts the handles at the selected shape, where the slide has it; several shapes have none. */
  show(slide = this.#view.slide): void {
    const { selection, readOnly, cropping, moves } = this.#view;
    const [shape, ...others] = selectedShapes(slide, selection);
    const isHidden =
      !shape ||
      !slide ||
      others.length > 0 ||
      readOnly ||
      selection.text ||
      cropping.isOn ||
      moves?.points.isOn;
    this.#handles.show(isHidden || shape.locks?.resize ? [] : handlesOf(slide, shape));
  }

  #follow(index: number, to: Point, event: PointerEvent): void {
    const view = this.#view;
    const { slide } = view;
    // Taken from the slide and not from the last preview, so every step of a pull starts from the
    // unchanged shape and nothing adds up.
    const shape = slide && shapeById(slide, view.selection.shapes[0]!);
    if (!shape) return;
    const isEnd = isLine(shape) && index < 2;
    this.#pulled = isEnd
      ? this.#withEnd(slide, shape, index, to, event)
      : withForm(shape, formIndex(shape, index), to);
    const next = withShape(slide, this.#pulled);
    // The handles are placed from the changed slide, so they follow the preview.
    this.#handles.show(handlesOf(next, this.#pulled));
    view.front.preview(next, new Set([shape.id]));
  }

  /** An end takes a site of a shape near the pointer; else Shift leads it in steps of 45 degrees. */
  #withEnd(slide: Slide, line: SlideShape, index: number, to: Point, event: PointerEvent): SlideShape {
    const view = this.#view;
    // The other end comes with its attachment, if it has one, and `ledBetween` passes it on.
    const ends = endsOf(slide, line);
    const other = ends[1 - index]!;
    // Divided by the scale, the reach stays the same on the screen at any zoom: at scale 2 it
    // covers half as many points of the slide.
    const reach = catchesEnds / view.surface.scale;
    // Lines that are not connectors find no sites, and Alt keeps a connector from them too.
    const near = isConnector(line) && !event.altKey ? sitesNear(slide, to, reach, line) : { sites: [] };
    // Also called with an empty list, which replaces the sites shown for an earlier place of the
    // pointer.
    view.front.showSites(near.sites, near.nearest);
    const free = event.altKey ? to : straightened(other, to, event.shiftKey, view.surface.scale);
    // A free place has no `attached`, so an end that is pulled off its shape loses the attachment
    // in `ledBetween`.
    const place: EndPlace = near.nearest ?? free;
    return index === 0 ? ledBetween(line, place, other) : ledBetween(line, other, place);
  }

  #finish(index: number): void {
    const view = this.#view;
    const { slide } = view;
    // Read before `#rest` clears it. Without a pull it is undefined, and nothing is edited.
    const pulled = this.#pulled;
    const shape = slide && pulled && shapeById(slide, pulled.id);
    this.#rest();
    if (!shape) return;
    const isEnd = isLine(shape) && index < 2;
    const updates = isEnd ? lineUpdate(shape, pulled) : { shapeAdjustments: pulled.shapeAdjustments ?? {} };
    const operation = { slideIndex: slide.index, shapeId: String(shape.id), updates };
    void view.edit([{ type: 'shape.update', ...operation }], {
      name: isEnd ? tr('Move End') : tr('Change Form'),
      foreseen: view.withSlide(withShape(slide, pulled)),
    });
  }

  #rest(): void {
    this.#pulled = undefined;
    this.#view.front.showSites([]);
    this.#view.front.preview(undefined);
    this.show();
  }
}

/** The ends of a line come first. */
function handlesOf(slide: Slide, shape: SlideShape): readonly PointHandle[] {
  const ends = isLine(shape) ? endsOf(slide, shape).map(at => ({ kind: 'end', at }) as const) : [];
  const box = placedBox(shape);
  // Form points come in the shape's own coordinates and still have to be placed on the slide with
  // its position and rotation.
  const forms = formPoints(shape).map(({ x, y }) => {
    const [atX, atY] = pointOnSlide(box, [x, y]);
    return { kind: 'form', at: { x: atX, y: atY } } as const;
  });
  return [...ends, ...forms];
}

/**
 * Of a line, handle 2 is form point 0; other shapes have no ends to skip.
 */
const formIndex = (shape: SlideShape, index: number) => (isLine(shape) ? index - 2 : index);

function formPoints(shape: SlideShape): readonly Point[] {
  const definition = presetShape(shape.autoShapeType ?? '');
  if (!definition || shape.elementTag === 'p:graphicFrame') return [];
  return new SizedShape(definition, shape.width, shape.height, shape.shapeAdjustments).handles();
}

/**
 * A form handle exists only where `formPoints` found a definition, and the assertions here rely on
 * that. The pointer is brought into the shape's own coordinates first, so pulling also works on a
 * turned shape.
 */
function withForm(shape: SlideShape, index: number, to: Point): SlideShape {
  const { width, height, shapeAdjustments: adjustments } = shape;
  const definition = presetShape(shape.autoShapeType!)!;
  const [x, y] = pointInShape(placedBox(shape), [to.x, to.y]);
  return {
    ...shape,
    shapeAdjustments: pullHandle({ definition, width, height, adjustments }, index, { x, y }),
  };
}

/** All that leading a line elsewhere may change. */
function lineUpdate(before: SlideShape, after: SlideShape): ShapeUpdate {
  // `ledBetween` leaves out a rotation of 0 and flips that are off. The defaults write them out,
  // so that a line that was turned or flipped before doesn't keep it.
  const { left, top, width, height, rotation = 0, flipH = false, flipV = false } = after;
  // Adjustments are compared as objects, not by value: `ledBetween` hands on the same object when
  // the route brings none of its own and the preset stays.
  const isReshaped =
    before.autoShapeType !== after.autoShapeType || before.shapeAdjustments !== after.shapeAdjustments;
  // An attached end is sent with its shape and site, one that was let go as null, and one that was
  // free before and after is left out.
  const end = (name: 'connectorStart' | 'connectorEnd') => {
    const next = after[name];
    if (next) return { [name]: { shapeId: String(next.shapeId), site: next.site } };
    return before[name] ? { [name]: null } : {};
  };
  return {
    left,
    top,
    width,
    height,
    rotation,
    flipH,
    flipV,
    ...(isReshaped && {
      autoShapeType: after.autoShapeType!,
      shapeAdjustments: after.shapeAdjustments ?? {},
    }),
    ...end('connectorStart'),
    ...end('connectorEnd'),
  };
}
