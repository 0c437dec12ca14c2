// The preset shapes that files refer to by name, as the standard defines them.
import { must } from '#core/checks/value-checks.ts';
import type { CompactPath } from '#drawing/model/geometry.ts';
import type { Guide } from './guides.ts';
import data from './preset-shapes.data.json' with { type: 'json' };

/** A point that a person drags to change an adjust value. */
export interface AdjustHandle {
  readonly kind: 'xy' | 'polar';
  readonly x: string;
  readonly y: string;
  /** The adjust values that the handle sets, and how far each may go. */
  readonly gdRefX?: string;
  readonly minX?: string;
  readonly maxX?: string;
  readonly gdRefY?: string;
  readonly minY?: string;
  readonly maxY?: string;
  readonly gdRefR?: string;
  readonly minR?: string;
  readonly maxR?: string;
  readonly gdRefAng?: string;
  readonly minAng?: string;
  readonly maxAng?: string;
}

/** A shape in guides: what `outline-paths.ts` evaluates for a size. */
export interface ShapeDefinition {
  readonly av: readonly Guide[];
  readonly gd: readonly Guide[];
  /** Angle, x and y of the places where connectors end. */
  readonly sites: readonly (readonly [string, string, string])[];
  readonly textRect?: readonly [string, string, string, string];
  readonly paths: readonly CompactPath[];
  readonly handles?: readonly AdjustHandle[];
}

const shapes = data as unknown as Readonly<Record<string, ShapeDefinition>>;

/** A check of fields that name one. */
export const requirePreset = must(
  name => typeof name === 'string' && presetShape(name) !== undefined,
  'must be a shape such as rect, ellipse or rightArrow',
);

/** The definition of a preset shape; nothing for a name that there isn't. */
export function presetShape(name: string): ShapeDefinition | undefined {
  return Object.hasOwn(shapes, name) ? shapes[name] : undefined;
}
