// Which strokes of pens an eraser touches.
import type { Point } from '#drawing/outlines/outline.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';

/** The ids of the ink that comes within `reach` of a way across the slide. */
export const strokesNear = ({ shapes }: Slide, from: Point, to: Point, reach: number): readonly number[] => {
  // In steps no longer than the eraser is wide.
  const steps = Math.max(1, Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / reach));
  const way = Array.from({ length: steps + 1 }, (_, step) => ({
    x: from.x + ((to.x - from.x) * step) / steps,
    y: from.y + ((to.y - from.y) * step) / steps,
  }));
  return shapes
    .filter(shape => shape.isInk && isTouched(shape, way, reach + (shape.outline?.widthPt ?? 0) / 2))
    .map(({ id }) => id);
};

function isTouched(shape: SlideShape, way: readonly Point[], reach: number): boolean {
  const { left, top, width, height, geometryPaths } = shape;
  const [right, bottom] = [left + width, top + height];
  const near = way.filter(
    ({ x, y }) => x > left - reach && x < right + reach && y > top - reach && y < bottom + reach,
  );
  // Of ink that is kept as a picture, nobody knows the lines.
  if (near.length === 0 || !geometryPaths) return near.length > 0;
  return geometryPaths.some(path => {
    let last: Point | undefined;
    return [...path.matchAll(/([ML]) (\S+) (\S+)/g)].some(([, command, x, y]) => {
      const point = { x: left + Number(x) * width, y: top + Number(y) * height };
      const start = command === 'L' && last ? last : point;
      last = point;
      return near.some(each => distanceToLine(each, start, point) < reach);
    });
  });
}

function distanceToLine(point: Point, from: Point, to: Point): number {
  const [x, y] = [to.x - from.x, to.y - from.y];
  const along = ((point.x - from.x) * x + (point.y - from.y) * y) / (x * x + y * y || 1);
  const at = Math.max(0, Math.min(1, along));
  return Math.hypot(point.x - from.x - at * x, point.y - from.y - at * y);
}
