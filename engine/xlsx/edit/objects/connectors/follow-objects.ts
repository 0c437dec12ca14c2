// Connectors stay attached: when an object of a worksheet moves or changes its form, their ends go along.
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { writeAdjustments, writePreset } from '#shapes/format/write-geometry.ts';
import { lineEnds } from '#shapes/place/connection-sites.ts';
import { type ConnectorPlace, type ConnectorRoute, routeConnector } from '#shapes/place/connector-route.ts';
import { transformOf, writeOrientation } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import type { SheetObject } from '#xlsx/drawings/object-list.ts';
import { isQuarterTurn, placeAnchor } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { editDrawing, type FoundObject, objectsWithin } from '#xlsx/edit/objects/drawing-edit.ts';
import { placeMember } from '#xlsx/edit/objects/group-members.ts';
import { boxesOf } from '#xlsx/edit/objects/group-objects.ts';
import { onItsSide } from '#xlsx/edit/objects/object-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  type AttachableObject,
  type AttachedEnd,
  type AttachedLine,
  frameOf,
  hasAttachedLines,
  sheetConnections,
} from './connections.ts';

/**
 * Call it once for all objects that were moved or reshaped together. A connector that was moved away from its objects lets
 * go of them. `geometry` is in points.
 */
export function followObjects(
  editor: WorkbookEditor,
  ref: SheetRef,
  ids: readonly string[],
  geometry: SheetGeometry,
): void {
  const sheet = editor.sheet(ref);
  // Leaves before boxes and outlines of the whole sheet are worked out.
  if (!hasAttachedLines(editor.book, sheet)) return;
  const { objects, lines } = sheetConnections(editor.book, sheet, geometry);
  const attached = lines.filter(({ start, end }) => start || end);
  const chosen = new Set(ids);
  // Moving a group moves its members, so they count as changed when their group is chosen. An
  // object outside a group falls back to its own id.
  const changed = new Set(
    [...objects, ...lines.map(({ line }) => line)].flatMap(({ id, group = id }) =>
      chosen.has(id) || chosen.has(group) ? [id] : [],
    ),
  );
  const isChanged = (at: AttachedEnd | undefined) => at !== undefined && changed.has(at.id);
  const isWhole = ({ line, start, end }: AttachedLine) =>
    changed.has(line.id) && [start, end].every(at => !at || isChanged(at));
  const led = attached.filter(each => (isChanged(each.start) || isChanged(each.end)) && !isWhole(each));
  const loose = attached.filter(
    ({ line, start, end }) => changed.has(line.id) && !isChanged(start) && !isChanged(end),
  );
  if (loose.length > 0)
    editDrawing(editor, ref, tr('Move Object'), root => {
      const ids = new Set(loose.map(({ line }) => line.id));
      // Empty ends remove both attachments; the line stays where it was moved to.
      for (const { object } of objectsWithin(root, ids)) attach(object, {});
    });
  lead(editor, ref, led, objects, geometry);
}

/** Has lines reach from where their one end is attached to where the other is. */
function lead(
  editor: WorkbookEditor,
  ref: SheetRef,
  lines: readonly AttachedLine[],
  objects: readonly AttachableObject[],
  geometry: SheetGeometry,
): void {
  if (lines.length === 0) return;
  const boxes = boxesOf(editor.book, editor.sheet(ref), geometry);
  // Gives undefined for a free end, for an object that is not attachable and for a number without
  // a usable site. `routeOf` then keeps that end where the line has it now.
  const siteOf = (at: AttachedEnd | undefined) =>
    at && objects.find(({ id }) => id === at.id)?.sites[at.site];
  editDrawing(editor, ref, tr('Move Object'), root => {
    for (const { line, start, end } of lines) {
      const route = routeOf(line, siteOf(start), siteOf(end));
      for (const found of objectsWithin(root, new Set([line.id])))
        writeRoute(found, line, route, boxes, geometry);
    }
  });
}

type Ends = Pick<AttachedLine, 'start' | 'end'>;

/** Attaches the ends of a connector to these sites, and leads it there; others are free. */
export function attachConnector(
  editor: WorkbookEditor,
  ref: SheetRef,
  id: string,
  ends: Ends,
  geometry: SheetGeometry,
): void {
  // The ends have to be written first: the connections below are read from the edited workbook,
  // and only then do they show the new attachments.
  editDrawing(editor, ref, tr('Move End'), root => {
    for (const { object } of objectsWithin(root, new Set([id]))) attach(object, ends);
  });
  const { objects, lines } = sheetConnections(editor.book, editor.sheet(ref), geometry);
  // With both ends free nothing is left to lead, and the line keeps its place.
  const attached = lines.filter(({ line, start, end }) => line.id === id && (start || end));
  lead(editor, ref, attached, objects, geometry);
}

/** Plain lines stay free. */
function attach(connector: LosslessNode, { start, end }: Ends): void {
  const identity = first(connector, 'nvCxnSpPr');
  const properties = identity && first(identity, 'cNvCxnSpPr');
  if (!properties) return;
  for (const [name, at] of [
    ['stCxn', start],
    ['endCxn', end],
  ] as const) {
    // An end that is not given is removed, not kept. Callers that change one end must pass the
    // other one too.
    if (at) setChild(properties, create(`a:${name}`, { id: at.id, idx: at.site }));
    else removeChildren(properties, name);
  }
}

/** Free ends stay where they are. */
function routeOf(line: SheetObject, start?: ConnectorPlace, end?: ConnectorPlace): ConnectorRoute {
  const { x, y, width: cx, height: cy, rotation } = frameOf(line);
  const { flipH, flipV, format } = line;
  const [from, to] = lineEnds({ x, y, cx, cy, rotation, flipH, flipV });
  const form = { preset: format.autoShapeType ?? 'line', adjustments: format.shapeAdjustments };
  // Each end is chosen on its own, so a line attached at one side stretches from its site to the
  // free end's present place.
  return routeConnector(form, start ?? from, end ?? to, 1);
}

function writeRoute(
  found: FoundObject,
  line: SheetObject,
  { box, preset, adjustments }: ConnectorRoute,
  boxes: Map<string, Box>,
  geometry: SheetGeometry,
): void {
  const { anchor, object, groups } = found;
  const { rotation, flipH, flipV } = box;
  const frame = { x: box.x, y: box.y, width: box.cx, height: box.cy };
  const transform = transformOf(object);
  const properties = first(object, 'spPr');
  // Without a transform or shape properties the route has nowhere to go, and the line is left
  // untouched.
  if (!transform || !properties) return;
  if (groups.length > 0) {
    // Members take flips as a change from the present state: a line already flipped whose route is
    // flipped too gets false, and is not flipped back.
    const flips = { flippedX: flipH !== line.flipH, flippedY: flipV !== line.flipV };
    placeMember(found, { ...frame, rotation, ...flips }, boxes, geometry);
  } else {
    // Must come before `placeAnchor`, which reads the rotation back from this transform to decide
    // whether width and height are exchanged. With the old rotation it could write a frame with
    // its sides swapped.
    writeOrientation(transform, { rotation, flipH, flipV });
    // The anchor wants the area covered on the sheet, not the upright frame. At 90 degrees a frame
    // of 100 by 20 at 100, 100 covers 20 by 100 at 140, 60, and `placeAnchor` turns that back into
    // the frame for the transform.
    placeAnchor(anchor, line.box, isQuarterTurn(rotation) ? onItsSide(frame) : frame, geometry);
  }
  if (preset !== line.format.autoShapeType) writePreset(properties, preset);
  if (adjustments) writeAdjustments(properties, adjustments);
}
