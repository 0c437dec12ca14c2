// Which shape lies under a point of the slide.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { type ObjectFrame, turned } from '#pages/shared/surface/object-frame.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { hasText, holdsContent, isEmptyPlaceholder } from '#viewer/shapes/visible-shape.ts';
import { frameOf } from './frames.ts';

/** A point as seen from the middle of a frame, in the frame's own upright plane. */
function seenFrom({ x, y, width, height, rotation }: ObjectFrame, point: Point): Point {
  return turned({ x: point.x - x - width / 2, y: point.y - y - height / 2 }, -rotation);
}

/** How far outside the frame a point lies; negative inside, by the distance to the nearest edge. */
export function distanceTo(frame: ObjectFrame, point: Point): number {
  const { x, y } = seenFrom(frame, point);
  return Math.max(Math.abs(x) - frame.width / 2, Math.abs(y) - frame.height / 2);
}

const isLine = ({ shapeType, elementTag }: SlideShape) =>
  shapeType === 'LINE' || elementTag.endsWith('cxnSp');

/** Straight connectors run from corner to corner of their frame. */
function distanceToLine(shape: SlideShape, point: Point): number {
  const { width, height } = shape;
  const { x, y } = seenFrom(frameOf(shape), point);
  const rises = Boolean(shape.flipH) !== Boolean(shape.flipV);
  const [endX, endY] = [width / 2, rises ? -height / 2 : height / 2];
  const length = endX * endX + endY * endY;
  const along = length ? Math.max(-1, Math.min(1, (x * endX + y * endY) / length)) : 0;
  return Math.hypot(x - along * endX, y - along * endY);
}

const isSolid = (shape: SlideShape): boolean =>
  (shape.fill !== undefined && shape.fill.type !== 'none') ||
  hasText(shape) ||
  holdsContent(shape) ||
  isEmptyPlaceholder(shape) ||
  [
    'PICTURE',
    'TABLE',
    'CHART',
    'DIAGRAM',
    'MEDIA',
    'EMBEDDED_OLE_OBJECT',
    'GRAPHIC_FRAME',
    'TEXT_BOX',
  ].includes(shape.shapeType);

/** `reach` is how near to a line a press counts, in the deck's unit. */
export function isHit(shape: SlideShape, point: Point, reach: number): boolean {
  if (shape.hidden || shape.shapeType === 'GROUP' || shape.locks?.select) return false;
  if (isLine(shape)) return distanceToLine(shape, point) <= reach;
  const distance = distanceTo(frameOf(shape), point);
  return isSolid(shape) ? distance <= reach / 2 : Math.abs(distance) <= reach;
}

/** The shape in front of all others at a point; a member of a group itself. */
export function shapeAt({ shapes }: Slide, point: Point, reach: number): SlideShape | undefined {
  return shapes.findLast(shape => isHit(shape, point, reach));
}
