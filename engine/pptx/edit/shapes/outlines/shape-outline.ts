// The outline of a slide's shape, to be changed or merged with others.
import { type OutlinePath, SizedShape, svgPath } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { MergeInput } from '#drawing/outlines/merge-shapes.ts';
import { type FreeformPath, freeformPaths } from '#drawing/outlines/outline.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Box, PlacedBox } from '#shapes/place/group-transform.ts';

type Outlined = Pick<SlideShape, 'elementTag' | 'connectionGeometry' | 'shapeAdjustments' | 'shapeType'>;

/** Whether a shape has an outline that can be changed: lines and tables have none. */
export const hasOutline = ({ elementTag, connectionGeometry: geometry, shapeType }: Outlined): boolean =>
  (elementTag === 'p:sp' || elementTag === 'p:pic') &&
  shapeType !== 'LINE' &&
  geometry !== undefined &&
  geometry.kind !== 'none';

function drawnPaths(shape: Outlined, { cx, cy }: Pick<Box, 'cx' | 'cy'>): readonly OutlinePath[] {
  const { connectionGeometry: geometry, shapeAdjustments } = shape;
  const definition = geometry?.kind === 'preset' ? presetShape(geometry.preset) : geometry;
  return definition && 'paths' in definition
    ? new SizedShape(definition, cx, cy, shapeAdjustments).paths()
    : [];
}

/** The paths of a shape in its own box, from its corner before it is mirrored and turned. */
export const pathsOfShape = (shape: Outlined, size: Pick<Box, 'cx' | 'cy'>): readonly FreeformPath[] =>
  freeformPaths(drawnPaths(shape, size));

/** What merging needs to know of a shape in its box on the slide, in EMU. */
export function mergeInputOf(shape: Outlined, frame: PlacedBox): MergeInput {
  const paths = hasOutline(shape) ? drawnPaths(shape, frame) : [];
  const filled = paths.filter(({ fill }) => fill !== 'none');
  return { frame, paths: (filled.length > 0 ? filled : paths).map(({ commands }) => svgPath(commands)) };
}
