// Follows the way of a motion path, such as `M 0 0 L 0.25 0 C … E`.

type Point = readonly [x: number, y: number];

const curveSteps = 16;

/** Where a path is when `at`, from 0 to 1, of its length is done. */
export function pathPoint(path: string, at: number): Point {
  const points = pointsOf(path);
  const lengths = points.slice(1).map((point, index) => distance(points[index]!, point));
  let rest = lengths.reduce((sum, each) => sum + each, 0) * at;
  for (const [index, length] of lengths.entries()) {
    const [from, to] = [points[index]!, points[index + 1]!];
    if (rest <= length && length > 0) return between(from, to, rest / length);
    rest -= length;
  }
  return points.at(-1) ?? [0, 0];
}

const distance = (a: Point, b: Point) => Math.hypot(b[0] - a[0], b[1] - a[1]);
const between = (a: Point, b: Point, at: number): Point => [
  a[0] + (b[0] - a[0]) * at,
  a[1] + (b[1] - a[1]) * at,
];

/** The corners of the path, with curves as short lines. Small letters count from the point before. */
function pointsOf(path: string): Point[] {
  const points: Point[] = [];
  for (const [, letter = '', numbers = ''] of path.matchAll(/([A-DF-Za-df-z])([^A-DF-Za-df-z]*)/g)) {
    const values = numbers.match(/[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/g)?.map(Number) ?? [];
    const from = points.at(-1) ?? [0, 0];
    if (letter.toUpperCase() === 'Z') points.push(points[0] ?? from);
    const size = letter.toUpperCase() === 'C' ? 6 : 2;
    for (let index = 0; index + size <= values.length; index += size) {
      const last = points.at(-1) ?? [0, 0];
      const [x, y] = letter === letter.toLowerCase() ? last : [0, 0];
      const given = Array.from({ length: size / 2 }, (_, place): Point => {
        const at = index + 2 * place;
        return [x + values[at]!, y + values[at + 1]!];
      });
      if (size === 2) points.push(given[0]!);
      else
        for (let step = 1; step <= curveSteps; step++)
          points.push(onCurve([last, ...given], step / curveSteps));
    }
  }
  return points;
}

function onCurve(points: readonly Point[], at: number): Point {
  if (points.length === 1) return points[0]!;
  return onCurve(
    points.slice(1).map((point, index) => between(points[index]!, point, at)),
    at,
  );
}
