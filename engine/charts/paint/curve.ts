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

/** Shorter lines keep all their points. */
const manyPoints = 3000;
/** What lies closer together, in points, can't be told apart. */
const finest = 0.25;

/** The same line by far fewer points, where many of them lie above each other. */
export function thinned(points: readonly Point[]): readonly Point[] {
  if (points.length <= manyPoints) return points;
  const kept: Point[] = [];
  let start = 0;
  for (let index = 1; index <= points.length; index++) {
    const [first, next] = [points[start]!, points[index]];
    if (next && Math.abs(next.x - first.x) < finest) continue;
    kept.push(...outermost(points, start, index));
    start = index;
  }
  return kept;
}

/** The first, the highest, the lowest and the last of a run of points, in their order. */
function outermost(points: readonly Point[], from: number, to: number): Point[] {
  let [low, high] = [from, from];
  for (let index = from; index < to; index++) {
    if (points[index]!.y < points[low]!.y) low = index;
    if (points[index]!.y > points[high]!.y) high = index;
  }
  const ends = [...new Set([from, Math.min(low, high), Math.max(low, high), to - 1])];
  return ends.map(index => points[index]!);
}
