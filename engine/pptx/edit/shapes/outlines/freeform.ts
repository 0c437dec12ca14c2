// Shapes whose outline somebody drew, and outlines whose points were moved.

import { setChild } from '#core/lossless/child-order.ts';
import type { FreeformPath } from '#drawing/outlines/outline.ts';
import { anchorsOf, freeformGeometry } from '#drawing/outlines/write-outline.ts';
import { dropLineSketch } from '#drawing/sketch/line-sketch.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { inkToShape } from '#pptx/edit/ink/ink-to-shape.ts';
import { fitGroupsAround } from '#pptx/edit/shapes/arrange/fit-groups.ts';
import { followShape } from '#pptx/edit/shapes/connectors/follow-shapes.ts';
import { editShape, placeOf, shapeProperties, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { insertShape, type ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { connectionSites } from '#shapes/place/connection-sites.ts';
import { intoGroups, outOfGroups } from '#shapes/place/group-transform.ts';
import { reshaped } from '#shapes/place/reshaped.ts';
import { writeBox } from '#shapes/place/write-box.ts';
import { renumberSites } from './renumber-sites.ts';

/** Adds a shape with these paths, which count in EMU of the slide, and gives its id. */
export function insertFreeform(
  scope: EditScope,
  part: string,
  asked: string | undefined,
  paths: readonly FreeformPath[],
  look: ShapeInsert,
): string {
  // One call yields the outline and the frame around it, so the box written with the shape and the
  // coordinates within the geometry belong together.
  const { geometry, frame } = freeformGeometry(paths);
  const { x: left, y: top, cx: width, cy: height } = frame;
  const place = { left, top, width, height };
  // The place is spread last, so a position or size given in the look gives way to the frame of
  // the drawn paths.
  const id = insertShape(scope, part, asked, { ...look, shapeType: 'FREEFORM', ...place }, 'emu');
  editShape(scope, part, id, shape => setChild(shapeProperties(shape)!, geometry));
  return id;
}

/** Gives a shape another outline; how it is turned and mirrored stays, and connectors keep their points. */
export function reshape(scope: EditScope, part: string, id: string, paths: readonly FreeformPath[]): void {
  // This has to run before the text is read: it may rewrite the shape, and the owner and view
  // below must describe what stands there afterwards.
  inkToShape(scope, part, id);
  const text = scope.text(part);
  const owner = shapeWithId(text, scope.shapeId(part, id));
  const view = readShapeView(scope.parts, part, text, owner);
  const { groups } = placeOf(text, owner);
  // The paths count on the slide, while a shape in groups stores its box in their coordinates. The
  // old box is therefore taken out of the groups for the calculation, and the new one is put back
  // into them when written.
  const before = outOfGroups(boxOfView(view), groups);
  const { box, geometry } = reshaped(before, paths);
  editShape(scope, part, id, shape => {
    const properties = shapeProperties(shape);
    if (properties === undefined) throw new Error(`Shape ${id} has no outline that could be changed`);
    writeBox(shape, intoGroups(box, groups));
    setChild(properties, geometry);
    dropLineSketch(properties);
  });
  fitGroupsAround(scope, part, id);
  // The view and box are those read before the edit, so these are still the old sites. A site that
  // is missing keeps its empty entry, because connectors refer to sites by index.
  const sites = connectionSites(view, before).map(site => site && { x: site.x, y: site.y });
  // The numbers have to be right before connectors follow the shape, or they would be led to
  // whichever point now has the old number.
  renumberSites(scope, part, owner.id, sites, anchorsOf(paths));
  followShape(scope, part, id);
}
