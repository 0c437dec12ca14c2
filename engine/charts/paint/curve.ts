// Lines through points as path commands.
import type { PathCommand } from '#types/scene.ts';
import type { Point } from './brush.ts';

/** Through all points: straight, or as a curve that leaves each point in the direction of its neighbors. */
export function curve(points: readonly Point[], smooth: boolean): PathCommand[] {
  const start: PathCommand = ['M', points[0]!.x, points[0]!.y];
  if (!smooth || points.length < 3)
    return [start, ...points.slice(1).map(({ x, y }): PathCommand => ['L', x, y])];
  const mirrored = (end: Point, next: Point) => ({ x: 2 * end.x - next.x, y: 2 * end.y - next.y });
  const all = [mirrored(points[0]!, points[1]!), ...points, mirrored(points.at(-1)!, points.at(-2)!)];
  return [
    start,
    ...points.slice(1).map((end, index): PathCommand => {
      const [before, from, after] = [all[index]!, all[index + 1]!, all[index + 3]!];
      return [
        'C',
        from.x + (end.x - before.x) / 6,
        from.y + (end.y - before.y) / 6,
        end.x - (after.x - from.x) / 6,
        end.y - (after.y - from.y) / 6,
        end.x,
        end.y,
      ];
    }),
  ];
}
