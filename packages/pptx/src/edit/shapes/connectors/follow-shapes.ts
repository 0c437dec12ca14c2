// Connectors stay attached: when a shape moves, the ends that are glued to it go along.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, findShape, parseElement, placeOf } from '#pptx/edit/shapes/edit-shape.ts';
import {
  boxOf,
  intoGroups,
  orientationOf,
  outOfGroups,
  type PlacedBox,
} from '#pptx/edit/shapes/group-transform.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { transformOf, writeBox } from '#pptx/edit/shapes/transform.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes, spanOf } from '#pptx/stored/shape-index/shape-index.ts';

type Point = readonly [x: number, y: number];

/** Brings the connectors along that are attached to a shape or to one of its members. */
export function followShape(scope: EditScope, part: string, id: string): void {
  const text = scope.text(part);
  if (!/:(?:st|end)Cxn\b/.test(text)) return;
  const moved = findShape(text, scope.shapeId(part, id));
  if (moved === undefined) return;
  const { start, end } = spanOf(moved);
  const shapes = nativeShapes(text);
  const ids = new Set(
    shapes.filter(each => spanOf(each).start >= start && spanOf(each).end <= end).map(each => each.id),
  );
  for (const { frame, id: connector } of shapes) {
    if (!isElement(frame, 'p', 'cxnSp') || ids.has(connector)) continue;
    const glued = gluedEnds(parseElement(frame.xml));
    if (glued.some(each => each && ids.has(each.id))) alignConnector(scope, part, connector);
  }
}

/** Has a connector reach from where its one end is attached to where the other is; free ends stay. */
export function alignConnector(scope: EditScope, part: string, id: string): void {
  const text = scope.text(part);
  editShape(scope, part, id, (connector, { groups }) => {
    const transform = transformOf(connector);
    const box = boxOf(transform);
    if (box === undefined) return;
    const placed = outOfGroups({ ...box, ...orientationOf(transform) }, groups);
    const [start, end] = gluedEnds(connector);
    const from = (start && siteOf(scope, part, text, start)) ?? pointIn(placed, [0, 0]);
    const to = (end && siteOf(scope, part, text, end)) ?? pointIn(placed, [placed.cx, placed.cy]);
    writeBox(connector, intoGroups(between(from, to, placed.rotation), groups));
  });
}

interface GluedEnd {
  readonly id: string;
  readonly site: number;
}

function gluedEnds(
  connector: LosslessNode,
): readonly [start: GluedEnd | undefined, end: GluedEnd | undefined] {
  const properties = first(first(connector, 'nvCxnSpPr'), 'cNvCxnSpPr');
  const read = (name: string) => {
    const end = first(properties, name);
    return end && { id: attribute(end, 'id') ?? '', site: Number(attribute(end, 'idx') ?? 0) };
  };
  return [read('stCxn'), read('endCxn')];
}

/** Where a connection site of a shape lies on the slide; nothing when there is no such shape or site. */
function siteOf(scope: EditScope, part: string, text: string, { id, site }: GluedEnd): Point | undefined {
  const owner = findShape(text, id);
  if (owner === undefined) return undefined;
  const view = readShapeView(scope.parts, part, text, owner);
  const own = { x: view.left, y: view.top, cx: view.width, cy: view.height };
  const box = outOfGroups(
    {
      ...(Object.fromEntries(Object.entries(own).map(([key, value]) => [key, value * 9525])) as typeof own),
      rotation: view.rotation ?? 0,
      flipH: view.flipH === true,
      flipV: view.flipV === true,
    },
    placeOf(text, owner).groups,
  );
  const { connectionGeometry: geometry, shapeAdjustments } = view;
  const preset = geometry?.kind === 'preset' ? presetShape(geometry.preset) : undefined;
  const definition = geometry?.kind === 'custom' ? geometry : (preset ?? presetShape('rect')!);
  const found = new SizedShape(definition, box.cx, box.cy, shapeAdjustments).sites()[site];
  return found && pointIn(box, [found.x, found.y]);
}

/** A point of a shape, counted from its corner before it is mirrored and turned, on the slide. */
function pointIn(box: PlacedBox, [x, y]: Point): Point {
  const [across, down] = [x - box.cx / 2, y - box.cy / 2];
  const [turnedX, turnedY] = turned([box.flipH ? -across : across, box.flipV ? -down : down], box.rotation);
  return [box.x + box.cx / 2 + turnedX, box.y + box.cy / 2 + turnedY];
}

/** The box of a line that runs from its corner to the opposite one, turned by an angle. */
function between([fromX, fromY]: Point, [toX, toY]: Point, rotation: number): PlacedBox {
  const [across, down] = turned([toX - fromX, toY - fromY], -rotation);
  const [cx, cy] = [Math.abs(across), Math.abs(down)];
  return {
    x: (fromX + toX - cx) / 2,
    y: (fromY + toY - cy) / 2,
    cx,
    cy,
    rotation,
    flipH: across < -0.5,
    flipV: down < -0.5,
  };
}

function turned([x, y]: Point, degrees: number): Point {
  if (degrees === 0) return [x, y];
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [x * cos - y * sin, x * sin + y * cos];
}
