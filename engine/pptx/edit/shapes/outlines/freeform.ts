// Shapes whose outline somebody drew, and outlines whose points were moved.
import { setChild } from '#core/lossless/child-order.ts';
import type { FreeformPath, Point } from '#drawing/outlines/outline.ts';
import { anchorsOf, freeformGeometry, placedPaths } from '#drawing/outlines/write-outline.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { followShape } from '#pptx/edit/shapes/connectors/follow-shapes.ts';
import { connectionSites, pointInShape, pointOnSlide } from '#pptx/edit/shapes/connectors/sites.ts';
import { editShape, placeOf, shapeProperties, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { insertShape, type ShapeInsert } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { boxOfView, readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { intoGroups, outOfGroups, type PlacedBox } from '#shapes/place/group-transform.ts';
import { writeBox } from '#shapes/place/write-box.ts';
import { renumberSites } from './renumber-sites.ts';

/** Adds a shape with these paths, which count in EMU of the slide. */
export function insertFreeform(
  scope: EditScope,
  part: string,
  asked: string | undefined,
  paths: readonly FreeformPath[],
  look: ShapeInsert,
): void {
  const { geometry, frame } = freeformGeometry(paths);
  const { x: left, y: top, cx: width, cy: height } = frame;
  const place = { left, top, width, height };
  const id = insertShape(scope, part, asked, { ...look, shapeType: 'FREEFORM', ...place }, 'emu');
  editShape(scope, part, id, shape => setChild(shapeProperties(shape)!, geometry));
}

/** Gives a shape another outline; how it is turned and mirrored stays, and connectors keep their points. */
export function reshape(scope: EditScope, part: string, id: string, paths: readonly FreeformPath[]): void {
  const text = scope.text(part);
  const owner = shapeWithId(text, scope.shapeId(part, id));
  const view = readShapeView(scope.parts, part, text, owner);
  const { groups } = placeOf(text, owner);
  const before = outOfGroups(boxOfView(view), groups);
  const { box, geometry } = reshaped(before, paths);
  editShape(scope, part, id, shape => {
    writeBox(shape, intoGroups(box, groups));
    setChild(shapeProperties(shape)!, geometry);
  });
  const sites = connectionSites(view, before).map(site => site && { x: site.x, y: site.y });
  renumberSites(scope, part, owner.id, sites, anchorsOf(paths));
  followShape(scope, part, id);
}

/** The box and geometry of a shape that stands in `before`, for paths on the slide. */
export function reshaped(before: PlacedBox, paths: readonly FreeformPath[]) {
  const local = placedPaths(paths, ({ x, y }: Point): Point => {
    const [across, down] = pointInShape(before, [x, y]);
    return { x: across, y: down };
  });
  const { frame, geometry } = freeformGeometry(local);
  const [x, y] = pointOnSlide(before, [frame.x + frame.cx / 2, frame.y + frame.cy / 2]);
  const { cx, cy } = frame;
  return { box: { ...before, x: x - cx / 2, y: y - cy / 2, cx, cy }, geometry };
}
