// The rooms that bent text fills, as the standard defines them for each form.

import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import type { ShapeDefinition } from '#drawing/geometry/preset-shapes.ts';
import { type Curve, evenly, pointsOf } from './curves.ts';
import data from './text-warps.data.json' with { type: 'json' };

/** Text fills the room from the upper line to the lower one. */
export interface WarpEnvelope {
  readonly top: Curve;
  readonly bottom: Curve;
}

const warps = data as unknown as Readonly<Record<string, ShapeDefinition>>;

/** From top to bottom; most forms have one. Nothing for a form that isn't known, whose text then stays as it is. */
export function textWarpEnvelopes(
  preset: string,
  adjustments: Readonly<Record<string, number>>,
  width: number,
  height: number,
): readonly WarpEnvelope[] | undefined {
  if (!Object.hasOwn(warps, preset)) return undefined;
  const definition = warps[preset]!;
  const curves = new SizedShape(definition, width, height, adjustments).paths().map(({ commands }, index) => {
    const points = pointsOf(commands);
    // Along an arc letters are equally wide; over other curves they stand upright.
    return definition.paths[index]!.includes('A') ? evenly(points) : points;
  });
  if (curves.some(curve => curve.length < 2)) return undefined;
  return Array.from({ length: Math.floor(curves.length / 2) }, (_, index) => ({
    top: curves[2 * index]!,
    bottom: curves[2 * index + 1]!,
  }));
}
