// The outline of a shape as its file states it: texts of numbers and guide names, evaluated only for the
// sizes at which the shape is drawn.

/**
 * One path, flat: its `w`, `h`, `fill` and `stroke`, then a letter and its values for each command
 * (`M` x y, `L` x y, `Q` x1 y1 x y, `C` x1 y1 x2 y2 x y, `A` wR hR stAng swAng, `Z`). `!` ends a path
 * whose next command can't be read.
 */
export type CompactPath = readonly (string | null)[];

export interface NoGeometry {
  readonly kind: 'none';
}

export interface PresetGeometry {
  readonly kind: 'preset';
  readonly preset: string;
}

export interface CustomGeometry {
  readonly kind: 'custom';
  /** Adjust values and guides: name and formula, in document order. */
  readonly av: readonly (readonly [string, string])[];
  readonly gd: readonly (readonly [string, string])[];
  /** Connection sites: angle, x and y. */
  readonly sites: readonly (readonly [string, string, string])[];
  /** Left, top, right and bottom of the box that holds the text. */
  readonly textRect?: readonly [string, string, string, string];
  readonly paths: readonly CompactPath[];
  /** Path units per unit of the shape's box. */
  readonly coordinateScaleX: number;
  readonly coordinateScaleY: number;
}

export type ShapeGeometry = NoGeometry | PresetGeometry | CustomGeometry;
