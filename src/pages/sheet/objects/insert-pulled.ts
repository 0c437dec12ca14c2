// Puts a new shape where the pointer pulled it up over the cells.
import { catchesEnds } from '#pages/shared/objects/place/line-ends.ts';
import type { PulledPlace } from '#pages/shared/objects/place/shape-pulling.ts';
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { placeOnSheet } from '#pages/sheet/worker/window/positions.ts';
import { pixelsPerPoint } from '#types/units.ts';
import {
  type AttachableObject,
  type AttachedEnd,
  sheetConnections,
} from '#xlsx/edit/objects/connectors/connections.ts';
import { attachConnector } from '#xlsx/edit/objects/connectors/follow-objects.ts';
import { insertObject, type NewObject } from '#xlsx/edit/objects/new-object.ts';
import { moveObjects } from '#xlsx/edit/objects/object-commands.ts';
import type { LineOffsets } from '#xlsx/grid/geometry/line-offsets.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';
import { type DistributedOmit, selectNew } from './object-actions.ts';

/** The place counts in device pixels of the grid; its corners may be asked onto the lines between cells. */
export function insertPulled(
  session: SheetSession,
  name: string,
  object: DistributedOmit<NewObject, 'box'>,
  { from, to, toGrid }: PulledPlace,
): void {
  const { editor, sheet, size } = session;
  const window = session.window();
  // Pixels of the window for one point of the sheet. Boxes of objects count in points, so whatever
  // is measured in the window is divided by this.
  const unit = window.look.scale * pixelsPerPoint;
  const cornerAt = (point: Point): Point => {
    const { x, y } = placeOnSheet(window, { ...point, width: 0, height: 0 });
    if (!toGrid) return { x: x / unit, y: y / unit };
    // The lines of the window count in the same pixels as `x` and `y`, so the edge is found first
    // and only then turned into points.
    return { x: nearestEdge(window.columns.lines, x) / unit, y: nearestEdge(window.rows.lines, y) / unit };
  };
  const [one, other] = [cornerAt(from), cornerAt(to)];
  // The pull may go in any direction, so the smaller coordinates give the corner and the
  // differences give the size. Corners at 200 and 50 make a box from 50 that is 150 wide.
  const box = {
    x: Math.max(Math.min(one.x, other.x), 0),
    y: Math.max(Math.min(one.y, other.y), 0),
    width: Math.abs(one.x - other.x),
    height: Math.abs(one.y - other.y),
  };
  const geometry = printedGeometry(session.geometry(sheet));
  const id = editor.transact(name, () => {
    const made = insertObject(editor, sheet, name, { ...object, box } as NewObject, geometry);
    // A line begins where it was begun.
    const flips = { flipsH: to.x < from.x, flipsV: to.y < from.y };
    if (object.kind === 'line') {
      // A box has no direction. Place and size are the same before and after, so this move only
      // stores the flips: a line pulled from x 200 to x 50 is flipped across.
      moveObjects(editor, sheet, [{ id: made, before: box, box, ...flips }], geometry);
      const { objects } = sheetConnections(editor.book, editor.sheet(sheet), geometry);
      // The reach is divided by `unit` as the corners were, so that both count in points. The
      // corners are those already put on the grid, where that was asked.
      const [start, end] = [one, other].map(at => siteNear(objects, at, (catchesEnds * size.scale) / unit));
      const ends = { ...(start && { start }), ...(end && { end }) };
      if (start || end) attachConnector(editor, sheet, made, ends, geometry);
    }
    return made;
  });
  selectNew(session, [id]);
}

/** The connection site that catches the end of a line there. */
function siteNear(
  objects: readonly AttachableObject[],
  { x, y }: Point,
  reach: number,
): AttachedEnd | undefined {
  // Missing sites count as infinitely far instead of being filtered out first, because `site` must
  // stay the index in the object's whole list.
  const found = objects.flatMap(({ id, sites }) =>
    sites.flatMap((at, site) => {
      const away = at ? Math.hypot(at.x - x, at.y - y) : Number.POSITIVE_INFINITY;
      return away <= reach ? [{ id, site, away }] : [];
    }),
  );
  // Sorting is stable, so of two sites equally far the one listed first wins. With nothing in
  // reach, `nearest` is undefined and that end stays loose.
  const [nearest] = found.toSorted((one, other) => one.away - other.away);
  return nearest && { id: nearest.id, site: nearest.site };
}

/**
 * The start or the end of the column or row at that position, whichever is nearer; the exact
 * middle goes to the end. In a line from 100 with size 20, 109 gives 100 and 110 gives 120.
 */
function nearestEdge(lines: LineOffsets, position: number): number {
  const line = lines.at(position);
  const [start, size] = [lines.start(line), lines.size(line)];
  return position - start < size / 2 ? start : start + size;
}
