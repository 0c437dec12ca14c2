// Connectors stay attached: when a shape moves, the ends that are glued to it go along.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, findShape, placeOf, shapeProperties } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { isElement } from '#pptx/stored/markup/vocabularies.ts';
import { nativeShapes, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { writeAdjustments, writePreset } from '#shapes/format/write-geometry.ts';
import { connectionSites, lineEnds } from '#shapes/place/connection-sites.ts';
import { type ConnectorForm, type ConnectorPlace, routeConnector } from '#shapes/place/connector-route.ts';
import { boxOf, intoGroups, orientationOf, outOfGroups } from '#shapes/place/group-transform.ts';
import { transformOf, writeBox } from '#shapes/place/write-box.ts';
import { emuPerPoint } from '#types/units.ts';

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
    const properties = shapeProperties(connector);
    const box = boxOf(transform);
    if (box === undefined || properties === undefined) return;
    const free = lineEnds(outOfGroups({ ...box, ...orientationOf(transform) }, groups));
    const [from, to] = gluedEnds(connector).map(
      (end, index) => (end && siteOf(scope, part, text, end)) ?? free[index]!,
    ) as [ConnectorPlace, ConnectorPlace];
    const form = formOf(properties);
    const route = routeConnector(form, from, to, emuPerPoint);
    writeBox(connector, intoGroups(route.box, groups));
    if (route.preset !== form.preset) writePreset(properties, route.preset);
    if (route.adjustments) writeAdjustments(properties, route.adjustments);
  });
}

function formOf(properties: LosslessNode): ConnectorForm {
  const geometry = first(properties, 'prstGeom');
  const guides = first(geometry, 'avLst')?.children.filter(each => typeof each !== 'string') ?? [];
  const adjustments = guides.map(guide => {
    const value = Number((attribute(guide, 'fmla') ?? '').replace(/^val /, ''));
    return [attribute(guide, 'name') ?? '', value] as const;
  });
  return { preset: attribute(geometry, 'prst') ?? 'line', adjustments: Object.fromEntries(adjustments) };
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
const siteOf = (
  scope: EditScope,
  part: string,
  text: string,
  { id, site }: GluedEnd,
): ConnectorPlace | undefined => sitesOf(scope, part, text, id)[site];

/** Where the connection sites of a shape lie on the slide, by their numbers; none when there is no such shape. */
export function sitesOf(
  scope: EditScope,
  part: string,
  text: string,
  id: string,
): readonly (ConnectorPlace | undefined)[] {
  const owner = findShape(text, id);
  if (owner === undefined) return [];
  const view = readShapeView(scope.parts, part, text, owner);
  const own = {
    x: view.left * emuPerPoint,
    y: view.top * emuPerPoint,
    cx: view.width * emuPerPoint,
    cy: view.height * emuPerPoint,
    rotation: view.rotation ?? 0,
    flipH: view.flipH === true,
    flipV: view.flipV === true,
  };
  return connectionSites(view, outOfGroups(own, placeOf(text, owner).groups));
}
