// Elliptical arcs as cubic curves.

export type Point = readonly [x: number, y: number];

export interface Arc {
  readonly start: Point;
  /** Two control points and an end point each. */
  readonly curves: readonly (readonly [Point, Point, Point])[];
}

const QUARTER = Math.PI / 2;
const FULL = 4 * QUARTER;

/** Angles are in radians along the ellipse, clockwise. A sweep beyond one turn draws nothing new and is cut. */
export function arcCurves([cx, cy]: Point, [rx, ry]: Point, start: number, sweep: number): Arc {
  const span = Math.max(-FULL, Math.min(FULL, sweep));
  const pieces = Math.max(1, Math.ceil(Math.abs(span) / QUARTER - 1e-9));
  const delta = span / pieces;
  const reach = (4 / 3) * Math.tan(delta / 4);
  const at = (angle: number): Point => [cx + rx * Math.cos(angle), cy + ry * Math.sin(angle)];
  const curves = Array.from({ length: pieces }, (_, index) => {
    const from = start + index * delta;
    const to = from + delta;
    const [x0, y0] = at(from);
    const [x1, y1] = at(to);
    return [
      [x0 - reach * rx * Math.sin(from), y0 + reach * ry * Math.cos(from)],
      [x1 + reach * rx * Math.sin(to), y1 - reach * ry * Math.cos(to)],
      [x1, y1],
    ] as const;
  });
  return { start: at(start), curves };
}
