// What leads to values beyond the ends of an axis: it is seen as far as the edge of the plot.
import type { Point } from '#charts/paint/brush.ts';
import { grow } from '#painting/scene/affine.ts';
import type { GroupFrame, PaintTools } from './group-painter.ts';

/** Positions are rounded on their way. */
const slack = 0.01;

export const isInPlot = ({ x, y }: Point, { box }: Pick<GroupFrame, 'box'>): boolean =>
  x >= box.x - slack &&
  x <= box.x + box.width + slack &&
  y >= box.y - slack &&
  y <= box.y + box.height + slack;

/** Paints marks that go through these points, and cuts them only where one lies outside: a line along the edge keeps its width. */
export function cutAtPlot(
  points: readonly (Point | undefined)[],
  frame: Pick<GroupFrame, 'box'>,
  { brush }: Pick<PaintTools, 'brush'>,
  paint: () => void,
  lineWidth = 1,
): void {
  if (points.every(point => !point || isInPlot(point, frame))) paint();
  else brush.clipped(grow(frame.box, lineWidth), paint);
}
