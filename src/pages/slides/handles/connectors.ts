// Connectors on the slide in front: they reach for the shapes that they are attached to, as the deck's thread has them do.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { membersOf, shapeById } from '#pages/slides/shapes/shape-tree.ts';
import type { ConnectorEnd, SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { connectionSites, lineEnds } from '#shapes/place/connection-sites.ts';
import { type ConnectorPlace, routeConnector } from '#shapes/place/connector-route.ts';
import type { PlacedBox } from '#shapes/place/group-transform.ts';

export const isConnector = ({ elementTag }: SlideShape): boolean => elementTag === 'p:cxnSp';

export const placedBox = ({
  left,
  top,
  width,
  height,
  rotation = 0,
  flipH,
  flipV,
}: SlideShape): PlacedBox => ({
  x: left,
  y: top,
  cx: width,
  cy: height,
  rotation,
  flipH: flipH === true,
  flipV: flipV === true,
});

/** An end of a connector: on a site of a shape, or anywhere. */
export interface EndPlace extends ConnectorPlace {
  readonly attached?: ConnectorEnd | undefined;
}

function placeOf(slide: Slide, attached: ConnectorEnd | undefined, free: ConnectorPlace): EndPlace {
  const shape = attached && shapeById(slide, attached.shapeId);
  const site = shape && connectionSites(shape, placedBox(shape))[attached.site];
  return site ? { ...site, attached } : free;
}

/** Where a line begins and ends. */
export function endsOf(slide: Slide, line: SlideShape): readonly [start: EndPlace, end: EndPlace] {
  const [start, end] = lineEnds(placedBox(line));
  return [placeOf(slide, line.connectorStart, start), placeOf(slide, line.connectorEnd, end)];
}

/** A line between two places. */
export function ledBetween(line: SlideShape, start: EndPlace, end: EndPlace): SlideShape {
  const preset = line.autoShapeType ?? 'line';
  const form = { preset, adjustments: line.shapeAdjustments };
  const { box, preset: next, adjustments } = routeConnector(form, start, end, 1);
  const { connectorStart, connectorEnd, shapeAdjustments, rotation, flipH, flipV, ...rest } = line;
  const bends = adjustments ?? (next === preset ? shapeAdjustments : undefined);
  return {
    ...rest,
    autoShapeType: next,
    connectionGeometry: { kind: 'preset', preset: next },
    left: box.x,
    top: box.y,
    width: box.cx,
    height: box.cy,
    ...(box.rotation && { rotation: box.rotation }),
    ...(box.flipH && { flipH: true }),
    ...(box.flipV && { flipV: true }),
    ...(bends && Object.keys(bends).length > 0 && { shapeAdjustments: bends }),
    ...(start.attached && { connectorStart: start.attached }),
    ...(end.attached && { connectorEnd: end.attached }),
  };
}

/**
 * The slide with all connectors led to where their shapes stand now; `before` tells what moved. One that was moved away
 * from its shapes lets go of them.
 */
export function withConnectors(before: Slide, after: Slide): Slide {
  const isMoved = (end: ConnectorEnd | undefined) =>
    end !== undefined && shapeById(before, end.shapeId) !== shapeById(after, end.shapeId);
  const shapes = after.shapes.map(shape => {
    const { connectorStart, connectorEnd, ...free } = shape;
    if (!connectorStart && !connectorEnd) return shape;
    if (isMoved(connectorStart) || isMoved(connectorEnd)) return ledBetween(shape, ...endsOf(after, shape));
    return shapeById(before, shape.id) === shape ? shape : free;
  });
  return { ...after, shapes };
}

/** The connectors that go along when shapes move, by id. */
export function attachedTo(slide: Slide, ids: ReadonlySet<number>): readonly number[] {
  const isOne = (end: ConnectorEnd | undefined) => end !== undefined && ids.has(end.shapeId);
  return slide.shapes
    .filter(each => isOne(each.connectorStart) || isOne(each.connectorEnd))
    .map(({ id }) => id);
}

export interface FoundSites {
  /** All sites of the shape under the pointer. */
  readonly sites: readonly Point[];
  /** The one that is near enough to attach to. */
  readonly nearest?: EndPlace | undefined;
}

/** The connection sites that a line's end could take at a point; `reach` is how near one has to be. */
export function sitesNear(slide: Slide, point: Point, reach: number, line?: SlideShape): FoundSites {
  const inGroups = new Set(
    slide.shapes.filter(each => each.shapeType === 'DIAGRAM').flatMap(each => membersOf(slide, each)),
  );
  const shapes = slide.shapes.filter(
    each =>
      each !== line &&
      !isConnector(each) &&
      each.shapeType !== 'GROUP' &&
      !each.hidden &&
      !inGroups.has(each),
  );
  for (const shape of shapes.toReversed()) {
    const { left, top, width, height } = shape;
    const isNear =
      point.x > left - reach &&
      point.x < left + width + reach &&
      point.y > top - reach &&
      point.y < top + height + reach;
    if (!isNear && !shape.rotation) continue;
    const sites = connectionSites(shape, placedBox(shape)).map(
      (site, index) => site && { ...site, attached: { shapeId: shape.id, site: index } },
    );
    const known = sites.filter(site => site !== undefined);
    const distance = (site: Point) => Math.hypot(site.x - point.x, site.y - point.y);
    const nearest = known.toSorted((one, other) => distance(one) - distance(other))[0];
    const isClose = nearest !== undefined && distance(nearest) <= reach;
    if (isClose || isNear) return { sites: known, nearest: isClose ? nearest : undefined };
  }
  return { sites: [] };
}
