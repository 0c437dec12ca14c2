// An object with another outline: how it is turned and mirrored stays, and its box fits the outline.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { FreeformPath, Point } from '#drawing/outlines/outline.ts';
import { freeformGeometry, placedPaths } from '#drawing/outlines/write-outline.ts';
import type { PlacedBox } from './group-transform.ts';
import { pointInShape, pointOnSlide } from './placed-points.ts';

export interface Reshaped {
  readonly box: PlacedBox;
  /** In the box, from its corner before it is mirrored and turned. */
  readonly paths: readonly FreeformPath[];
  readonly geometry: LosslessNode;
}

/** `paths` count where the object is seen, in EMU. */
export function reshaped(before: PlacedBox, paths: readonly FreeformPath[]): Reshaped {
  const inBox = placedPaths(paths, ({ x, y }: Point): Point => {
    const [across, down] = pointInShape(before, [x, y]);
    return { x: across, y: down };
  });
  const { frame, geometry, paths: written } = freeformGeometry(inBox);
  const { cx, cy } = frame;
  const [x, y] = pointOnSlide(before, [frame.x + cx / 2, frame.y + cy / 2]);
  return {
    box: { ...before, x: x - cx / 2, y: y - cy / 2, cx, cy },
    paths: placedPaths(written, point => ({ x: point.x - frame.x, y: point.y - frame.y })),
    geometry,
  };
}
