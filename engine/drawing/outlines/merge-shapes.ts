// Merges shapes that stand on a slide: each outline is placed there, then one after the other is merged.

import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { EmuBox } from './bounds.ts';
import { joined, type MergeMode, mergeOutlines, normalizeMergedLoops } from './merge-outlines.ts';
import { mapSegment, type Outline, type OutlineLoop, type Point, parseOutlinePath } from './outline.ts';

/** A shape's frame on the slide, before it is turned. */
export interface ShapeFrame extends EmuBox {
  /** Degrees, clockwise. */
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

export interface MergeInput {
  readonly frame: ShapeFrame;
  /** Path data in the frame, from its top left corner, before it is mirrored and turned; each is filled alone. */
  readonly paths: readonly string[];
}

export function slideOutline({ frame, paths }: MergeInput): Outline {
  const { x, y, cx, cy, flipH, flipV } = frame;
  const angle = (frame.rotation * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const place = (point: Point): Point => {
    const across = (flipH ? cx - point.x : point.x) - cx / 2;
    const down = (flipV ? cy - point.y : point.y) - cy / 2;
    return {
      x: x + cx / 2 + across * cos - down * sin,
      y: y + cy / 2 + across * sin + down * cos,
    };
  };
  const [first, ...others] = paths
    .map(path => parseOutlinePath(path).map(loop => loop.map(segment => mapSegment(segment, place))))
    .filter(loops => loops.length > 0)
    .map((loops): Outline => ({ loops }));
  // The lid of a can lies on the can: it is no hole in it.
  return others.reduce((one, other) => joined(one, other, 'union'), first ?? { loops: [] });
}

/** The new shapes, each as its loops on the slide; none where nothing is left. */
export function mergeShapeLoops(
  inputs: readonly MergeInput[],
  mode: MergeMode,
): readonly (readonly OutlineLoop[])[] {
  const placed = inputs.map(slideOutline);
  if (placed.some(({ loops }) => loops.length === 0))
    throw new UserFacingError(tr('Merge Shapes requires an outline for each shape'));
  const results = mergeOutlines(placed, mode)
    .map(normalizeMergedLoops)
    .filter(loops => loops.length > 0);
  if (results.length === 0 && (mode === 'union' || mode === 'fragment'))
    throw new UserFacingError(tr('Merge Shapes produced no shape'));
  return results;
}
