// Where the ends of connectors can be attached on a worksheet, and where they are. All lengths are points.
import { attr, child, type XmlNode } from '#core/xml/node.ts';
import { readAdjustments, readGeometry } from '#drawing/geometry/custom-geometry.ts';
import { objectIdentity } from '#objects/placed/placed-drawing.ts';
import { connectionSites } from '#shapes/place/connection-sites.ts';
import type { ConnectorPlace } from '#shapes/place/connector-route.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { emuPerPoint } from '#types/units.ts';
import { objectList, type SheetObject } from '#xlsx/drawings/object-list.ts';
import { objectNodes } from '#xlsx/drawings/object-nodes.ts';
import { isQuarterTurn } from '#xlsx/edit/objects/anchors/place-anchor.ts';
import { onItsSide } from '#xlsx/edit/objects/object-commands.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** A connection site of an object, by its number. */
export interface AttachedEnd {
  readonly id: string;
  readonly site: number;
}

/**
 * Connectors and hidden objects are left out, and a group with members is replaced by them, so an
 * end that names a hidden object finds no entry here.
 */
export interface AttachableObject {
  readonly id: string;
  /** The outermost group that it is a member of. */
  readonly group?: string;
  readonly frame: ObjectFrame;
  /** By their numbers; some are of no use. */
  readonly sites: readonly (ConnectorPlace | undefined)[];
}

/**
 * Lists each connector that has a node in the drawing, also one whose ends are both free, so
 * callers that need an attached one have to check `start` and `end`.
 */
export interface AttachedLine {
  readonly line: SheetObject;
  readonly start?: AttachedEnd;
  readonly end?: AttachedEnd;
}

export interface SheetConnections {
  /** Back to front. */
  readonly objects: readonly AttachableObject[];
  readonly lines: readonly AttachedLine[];
}

/** `geometry` is in points. */
export function sheetConnections(book: Workbook, sheet: Sheet, geometry: SheetGeometry): SheetConnections {
  const { nodes = [] } = objectNodes(book.package, sheet) ?? {};
  // Looked up by the same id that the object list carries; where two nodes share an id, the later
  // one wins.
  const byId = new Map(nodes.map(node => [attr(objectIdentity(node), 'id'), node]));
  // Members stand in for their group, so that connectors can lead to what is inside it.
  const all = objectList(book, sheet, { geometry, pointsPerUnit: 1 }).flatMap(object =>
    object.members ? object.members : [object],
  );
  return {
    objects: all.flatMap(object => {
      const node = object.kind === 'connector' || object.format.hidden ? undefined : byId.get(object.id);
      const { id, group } = object;
      return node
        ? [{ id, ...(group && { group }), frame: frameOf(object), sites: sitesOf(object, node) }]
        : [];
    }),
    lines: all.flatMap(line => {
      const node = line.kind === 'connector' ? byId.get(line.id) : undefined;
      return node ? [{ line, ...endsOf(node) }] : [];
    }),
  };
}

/** Most sheets have no line that would have to follow. */
export const hasAttachedLines = (book: Workbook, sheet: Sheet): boolean =>
  objectNodes(book.package, sheet)?.nodes.some(node => {
    // Ends are read straight from the nodes, without boxes or outlines, so this can be asked
    // before the costlier `sheetConnections`. A sheet without object nodes gives false.
    const { start, end } = node.name === 'cxnSp' ? endsOf(node) : {};
    return start !== undefined || end !== undefined;
  }) === true;

/** As it stands before it is turned. */
export const frameOf = ({ box, rotation }: SheetObject): ObjectFrame => ({
  ...(isQuarterTurn(rotation) ? onItsSide(box) : box),
  rotation,
});

function sitesOf(object: SheetObject, node: XmlNode): AttachableObject['sites'] {
  // Sites are worked out on the upright frame. Rotation and flips are handed on with it below, so
  // they must not be applied to the frame beforehand.
  const { x, y, width: cx, height: cy, rotation } = frameOf(object);
  const { flipH, flipV } = object;
  const properties = child(node, 'spPr');
  // The frame is in points but the outline is read at its size in EMU: a width of 72 points goes
  // in as 72 × 12700 = 914400.
  const geometry = readGeometry(properties, cx * emuPerPoint, cy * emuPerPoint, emuPerPoint);
  const adjustments = readAdjustments(child(properties, 'prstGeom'));
  const form = { connectionGeometry: geometry, ...(adjustments && { shapeAdjustments: adjustments }) };
  return connectionSites(form, { x, y, cx, cy, rotation, flipH, flipV });
}

function endsOf(connector: XmlNode): Pick<AttachedLine, 'start' | 'end'> {
  const properties = child(child(connector, 'nvCxnSpPr'), 'cNvCxnSpPr');
  const read = (name: string) => {
    const end = child(properties, name);
    // An `idx` that is missing or not a number ends up as 0, so the end takes the first site.
    return end && { id: attr(end, 'id'), site: Number(attr(end, 'idx')) || 0 };
  };
  const [start, end] = [read('stCxn'), read('endCxn')];
  // A free end gets no key at all, so spreading the result into a line adds nothing for it.
  return { ...(start && { start }), ...(end && { end }) };
}
