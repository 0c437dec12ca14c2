// The places of a shape at which connectors end.
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { ConnectorPlace } from './connector-route.ts';
import { normalAngle, type PlacedBox } from './group-transform.ts';
import { pointOnSlide } from './placed-points.ts';

interface ConnectedForm {
  readonly connectionGeometry?: ShapeGeometry;
  readonly shapeAdjustments?: Readonly<Record<string, number>>;
}

/** The connection sites of a shape that stands in this box, by their numbers; those of no use are nothing. */
export function connectionSites(
  { connectionGeometry: geometry, shapeAdjustments }: ConnectedForm,
  box: PlacedBox,
): readonly (ConnectorPlace | undefined)[] {
  const preset = geometry?.kind === 'preset' ? presetShape(geometry.preset) : undefined;
  // What has no outline of its own, such as a table, is a rectangle to connectors.
  const definition = geometry?.kind === 'custom' ? geometry : (preset ?? presetShape('rect')!);
  const sites = new SizedShape(definition, box.cx, box.cy, shapeAdjustments).sites();
  return sites.map(site => {
    if (site === undefined) return undefined;
    const radians = (site.angle * Math.PI) / 180;
    const [x, y] = pointOnSlide(box, [site.x, site.y]);
    const [outX, outY] = pointOnSlide(box, [site.x + Math.cos(radians), site.y + Math.sin(radians)]);
    return { x, y, angle: normalAngle((Math.atan2(outY - y, outX - x) * 180) / Math.PI) };
  });
}

/** The two ends of a line in a box: where it begins, and the corner across. */
export function lineEnds(box: PlacedBox): readonly [start: ConnectorPlace, end: ConnectorPlace] {
  const [start, end] = [pointOnSlide(box, [0, 0]), pointOnSlide(box, [box.cx, box.cy])];
  return [
    { x: start[0], y: start[1] },
    { x: end[0], y: end[1] },
  ];
}
