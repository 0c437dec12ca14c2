// The outline of a shape where it is seen.
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import { type FreeformPath, freeformPaths, type Point } from '#drawing/outlines/outline.ts';
import { placedPaths } from '#drawing/outlines/write-outline.ts';
import type { PlacedBox } from './group-transform.ts';
import { pointOnSlide } from './placed-points.ts';

/** The outline of a shape that stands in a box; none for a name that isn't known. */
export function outlineIn(
  box: PlacedBox,
  geometry: ShapeGeometry,
  adjustments?: Readonly<Record<string, number>>,
): readonly FreeformPath[] {
  const definition = geometry.kind === 'preset' ? presetShape(geometry.preset) : geometry;
  if (!definition || ('kind' in definition && definition.kind === 'none')) return [];
  return placedIn(box, freeformPaths(new SizedShape(definition, box.cx, box.cy, adjustments).paths()));
}

/** From a box's own coordinates to where it stands, turned and mirrored. */
export const placedIn = (box: PlacedBox, paths: readonly FreeformPath[]): readonly FreeformPath[] =>
  placedPaths(paths, ({ x, y }: Point): Point => {
    const [across, down] = pointOnSlide(box, [x, y]);
    return { x: across, y: down };
  });
