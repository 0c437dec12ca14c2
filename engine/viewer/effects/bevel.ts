// Shapes with beveled edges, as they look from the front with light from above: a lit edge and one in the shade.
import type { Bevel } from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import { outlineOf } from '#painting/shapes/outlines.ts';
import { planeOf, type ShapeFrame } from '#painting/shapes/shape-frame.ts';
import type { PathPrimitive } from '#types/scene.ts';

/** Wider bevels would meet in the middle of the shape. */
const widestShare = 0.2;

const light = [
  { position: 0, color: 'rgba(255, 255, 255, 0.4)' },
  { position: 0.45, color: 'rgba(255, 255, 255, 0.08)' },
  { position: 0.55, color: 'rgba(0, 0, 0, 0.06)' },
  { position: 1, color: 'rgba(0, 0, 0, 0.28)' },
];

/** Over the shape's fill; the light stays above, whichever way the shape is turned. */
export function bevelEdges(
  bevel: Bevel,
  geometry: ShapeGeometry,
  frame: ShapeFrame,
  adjustments?: Readonly<Record<string, number>>,
): PathPrimitive[] {
  const { width, height, rotation = 0 } = frame;
  const edge = Math.min(bevel.widthPt, widestShare * Math.min(width, height));
  if (!(edge > 0)) return [];
  const { box, transform } = planeOf(frame);
  const isUpsideDown = (transform?.scaleY ?? 1) < 0;
  return outlineOf(geometry, width, height, adjustments)
    .paths.filter(path => path.fill !== 'none')
    .map(({ commands }) => ({
      kind: 'path',
      ...box,
      ...(transform && { transform }),
      commands,
      stroke: 'rgba(255, 255, 255, 0.15)',
      strokeGradient: { kind: 'linear', stops: light, angle: (isUpsideDown ? -90 : 90) - rotation },
      strokeWidth: edge,
      strokeInside: true,
      lineJoin: 'round',
    }));
}
