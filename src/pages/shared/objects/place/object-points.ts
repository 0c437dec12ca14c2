// Handles at points of a selected object: the ends of a line, and what changes the form of a shape. All is measured on the
// surface, and only what comes of it goes back to the document.

import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { pullHandle } from '#drawing/geometry/pull-handle.ts';
import type {
  AttachedEnd,
  ConnectedObject,
  Connections,
  DrawnObject,
  ObjectEditor,
} from '#pages/shared/objects/object-editor.ts';
import type { ObjectSurface, Point } from '#pages/shared/surface/canvas-surface.ts';
import { lineEnds } from '#shapes/place/connection-sites.ts';
import { type ConnectorPlace, type ConnectorRoute, routeConnector } from '#shapes/place/connector-route.ts';
import type { PlacedBox } from '#shapes/place/group-transform.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { outlineIn } from '#shapes/place/placed-outline.ts';
import { pointInShape, pointOnSlide } from '#shapes/place/placed-points.ts';
import { tr } from '#types/tr.ts';
import { catchesEnds, straightened } from './line-ends.ts';
import { boxOf } from './object-outline.ts';
import { OutlineSketch } from './outline-sketch.ts';
import { type PointHandle, PointHandles } from './point-handles.ts';

interface PointedStage {
  readonly surface: ObjectSurface;
  readonly editor: ObjectEditor;
  /** Pixels of the surface for a point of the objects. */
  readonly zoom: number;
  toSurface<Place extends ObjectFrame>(frame: Place): Place;
  fromSurface<Place extends ObjectFrame>(frame: Place): Place;
}

/** An end of a line on the surface: at a site of an object, or anywhere. */
interface EndPlace extends ConnectorPlace {
  /**
   * Missing for a free end; #finish then sends no start or end for it.
   */
  readonly attached?: AttachedEnd;
}

/**
 * #finish tells the two apart by the key 'form': adjustments alone, or a new route with both its
 * ends.
 */
type Pulled =
  | { readonly form: Readonly<Record<string, number>> }
  | { readonly route: ConnectorRoute; readonly ends: readonly [EndPlace, EndPlace] };

/** Whether an object has two ends in place of a frame. */
export const hasEnds = ({ kind, format }: DrawnObject): boolean =>
  kind === 'line' && connectorTypeOf(format.autoShapeType) !== undefined;

/**
 * Shows the handles and turns a pull into one change of the document. Each move recomputes #pulled
 * from the unchanged #object and draws it as a sketch; the editor hears of it only in #finish.
 * Cancelling goes straight to #rest, which drops the pull and shows the object as it was.
 */
export class ObjectPoints {
  readonly #stage: PointedStage;
  readonly #handles: PointHandles;
  readonly #sketch: OutlineSketch;
  #object: DrawnObject | undefined;
  /**
   * The outcome of the latest move, set only while a handle is pulled.
   */
  #pulled: Pulled | undefined;
  /** Asked for when an end is pulled first. */
  #connections: { readonly of: DrawnObject; readonly known: Connections } | undefined;

  constructor(stage: PointedStage) {
    this.#stage = stage;
    this.#sketch = new OutlineSketch(stage.surface);
    // Handle positions are already in the surface's unit, so nothing is converted in either
    // direction.
    const asItIs = (point: Point) => point;
    this.#handles = new PointHandles(
      { surface: stage.surface, toSurface: asItIs, fromSurface: asItIs },
      {
        pulled: (index, to, event) => this.#follow(index, to, event),
        done: () => this.#finish(),
        cancelled: () => this.#rest(),
      },
    );
  }

  /** Of nothing, no handles show. */
  show(object: DrawnObject | undefined): void {
    this.#object = object;
    // During a pull the new object is only remembered, since fresh handles would replace those in
    // use; #rest shows them later.
    if (!this.#pulled) this.#handles.show(object ? this.#handlesOf(object) : []);
  }

  /** The object's box on the surface. */
  #boxOf(object: DrawnObject): PlacedBox {
    const { flipH, flipV } = boxOf(object);
    const { x, y, width: cx, height: cy, rotation } = this.#stage.toSurface(object.frame);
    return { x, y, cx, cy, rotation, flipH, flipV };
  }

  /** The ends of a line come first. */
  #handlesOf(object: DrawnObject): readonly PointHandle[] {
    // Handle indexes follow this order: for a line with ends, 0 and 1 are the ends and form
    // handles begin at 2. #follow relies on it.
    const box = this.#boxOf(object);
    const ends = hasEnds(object) ? lineEnds(box).map(at => ({ kind: 'end', at }) as const) : [];
    return [...ends, ...formHandles(object, box)];
  }

  #follow(index: number, to: Point, event: PointerEvent): void {
    const object = this.#object;
    if (!object) return;
    // On a line with ends, index 3 is thus form handle 1; on other objects the index is passed on
    // as it is.
    const isEnd = hasEnds(object) && index < 2;
    if (isEnd) this.#leadEnd(object, index, to, event);
    else this.#changeForm(object, hasEnds(object) ? index - 2 : index, to);
  }

  #changeForm(object: DrawnObject, index: number, to: Point): void {
    const box = this.#boxOf(object);
    const { autoShapeType: name = '', shapeAdjustments: adjustments } = object.format;
    // The pointer is brought into the shape's own coordinates, where the adjustments are reckoned.
    // The definition is certain to exist, because formHandles gives no handles without one.
    const [x, y] = pointInShape(box, [to.x, to.y]);
    const shape = { definition: presetShape(name)!, width: box.cx, height: box.cy, adjustments };
    const form = pullHandle(shape, index, { x, y });
    this.#pulled = { form };
    this.#sketch.show(outlineIn(box, { kind: 'preset', preset: name }, form));
    // A copy, used only to place the handles. #object keeps its old adjustments, so the next move
    // starts from them again and changes don't add up.
    const changed = { ...object, format: { ...object.format, shapeAdjustments: form } };
    this.#handles.show(this.#handlesOf(changed));
  }

  /** An end takes a site of an object near the pointer; else Shift leads it in steps of 45 degrees. */
  #leadEnd(line: DrawnObject, index: number, to: Point, event: PointerEvent): void {
    const { zoom } = this.#stage;
    const { objects = [], start, end } = this.#connectionsOf(line);
    const [from, until] = lineEnds(this.#boxOf(line));
    // Both ends are rebuilt on each move, so the one that isn't pulled keeps its attachment.
    const ends: [EndPlace, EndPlace] = [this.#endAt(objects, start, from), this.#endAt(objects, end, until)];
    // With Alt no sites are offered or caught, and the end follows the pointer exactly.
    const near = event.altKey ? [] : this.#sitesNear(objects, to);
    const caught = near
      .toSorted((one, other) => distance(one, to) - distance(other, to))
      .find(site => distance(site, to) <= catchesEnds);
    // The other end is the fixed point for straightening: pulling end 0 measures from end 1, and
    // the reverse.
    ends[index] = caught ?? (event.altKey ? to : straightened(ends[1 - index]!, to, event.shiftKey, 1));
    const { autoShapeType: preset = 'line', shapeAdjustments: adjustments } = line.format;
    const route = routeConnector({ preset, adjustments }, ...ends, zoom);
    this.#pulled = { route, ends };
    const next = { kind: 'preset', preset: route.preset } as const;
    this.#sketch.show(outlineIn(route.box, next, route.adjustments ?? adjustments));
    // Ends stay first, so indexes 0 and 1 still mean them. Form handles are left out while an end
    // is pulled, and the sites in reach are shown instead.
    const shown = [...ends.map(at => ({ kind: 'end', at }) as const), ...near.map(siteHandle)];
    this.#handles.show(shown);
  }

  #connectionsOf(line: DrawnObject): Partial<Connections> {
    // Compared by identity, so another object for the same line asks again.
    if (this.#connections?.of === line) return this.#connections.known;
    const asked = { of: line, known: { objects: [] } };
    // Stored before the answer comes, so further moves of the same pull find the empty list and
    // don't ask twice.
    this.#connections = asked;
    void this.#stage.editor.connections?.(line.id).then(known => {
      // An answer that comes after #rest, or after a newer question, is dropped.
      if (this.#connections === asked) this.#connections = { of: line, known };
    });
    return {};
  }

  #endAt(objects: readonly ConnectedObject[], attached: AttachedEnd | undefined, free: Point): EndPlace {
    const object = attached && objects.find(({ id }) => id === attached.id);
    // The free point serves when the object isn't in the list or has no place for that site.
    return (object && this.#sitesOf(object)[attached.site]) ?? free;
  }

  #sitesOf(object: ConnectedObject): readonly (EndPlace | undefined)[] {
    const { id, frame, sites } = object;
    const shown = this.#stage.toSurface(frame);
    const unit = this.#stage.zoom;
    return sites.map((place, site) => {
      // The gap is kept, so that a position in the result remains the site's number.
      if (!place) return undefined;
      // The distance from the frame's corner is scaled and added to the shown corner. With zoom 2,
      // a site at 150 in a frame at 100 that is shown at 220 lands at 220 + 50 * 2 = 320.
      const [x, y] = [shown.x + (place.x - frame.x) * unit, shown.y + (place.y - frame.y) * unit];
      return { ...place, x, y, attached: { id, site } };
    });
  }

  /** Those of the foremost object under the pointer. */
  #sitesNear(objects: readonly ConnectedObject[], { x, y }: Point): readonly EndPlace[] {
    // Later objects lie in front, so the search runs from the end. The frame is widened by
    // catchesEnds on each side, so a site on its edge can be caught from outside.
    const object = objects.findLast(({ frame }) => {
      const { x: left, y: top, width, height } = this.#stage.toSurface(frame);
      const isIn = (at: number, from: number, size: number) =>
        at > from - catchesEnds && at < from + size + catchesEnds;
      return isIn(x, left, width) && isIn(y, top, height);
    });
    // Gaps may go here, since each site carries its own number in attached.
    return object ? this.#sitesOf(object).filter(site => site !== undefined) : [];
  }

  #finish(): void {
    // Read before #rest, which clears #pulled. Without a pull nothing is sent to the editor.
    const [object, pulled] = [this.#object, this.#pulled];
    this.#rest();
    if (!object || !pulled) return;
    const { editor, fromSurface } = this.#stage;
    if ('form' in pulled) {
      editor.format(tr('Change Form'), [object.id], { shapeAdjustments: pulled.form });
      return;
    }
    const { box, preset, adjustments } = pulled.route;
    const { x, y, cx: width, cy: height, rotation, flipH, flipV } = box;
    const before = boxOf(object);
    // Flips are sent as changes, not as states: a line that was mirrored and still is gives false.
    const turned = { flippedX: flipH !== before.flipH, flippedY: flipV !== before.flipV };
    // When the preset changes and the route has no adjustments, an empty set is sent, so the old
    // preset's values don't stay behind. With neither changed, form is empty.
    const isReshaped = preset !== object.format.autoShapeType || adjustments !== undefined;
    const [start, end] = pulled.ends.map(each => each.attached);
    editor.lead?.(tr('Move End'), object, {
      frame: { ...fromSurface({ x, y, width, height, rotation }), ...turned },
      form: isReshaped ? { autoShapeType: preset, shapeAdjustments: adjustments ?? {} } : {},
      ...(start && { start }),
      ...(end && { end }),
    });
  }

  #rest(): void {
    // Must come before show, which leaves the handles alone while #pulled is set. Forgetting the
    // connections makes the next pull ask for them afresh.
    this.#pulled = this.#connections = undefined;
    this.#sketch.show([]);
    this.show(this.#object);
  }
}

const distance = (one: Point, other: Point) => Math.hypot(one.x - other.x, one.y - other.y);

const siteHandle = ({ x, y }: Point): PointHandle => ({ kind: 'site', at: { x, y } });

function formHandles({ kind, format }: DrawnObject, box: PlacedBox): readonly PointHandle[] {
  const definition = kind === 'frame' ? undefined : presetShape(format.autoShapeType ?? '');
  if (!definition) return [];
  // Reckoned in the upright box at its size on the surface; pointOnSlide then puts each point
  // where the turned and mirrored shape has it. Their order gives the index that pullHandle
  // receives.
  const points = new SizedShape(definition, box.cx, box.cy, format.shapeAdjustments).handles();
  return points.map(point => {
    const [x, y] = pointOnSlide(box, [point.x, point.y]);
    return { kind: 'form', at: { x, y } };
  });
}
