// Lines that run around corners, led to shapes that somebody moved by hand.
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import type { Box } from './constraints.ts';
import type { Pass } from './pass.ts';
import { shiftOf } from './sizes.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** Where a line begins or ends, and the room that the layout gave that place. */
export interface LineEnd {
  readonly place: PresentationNode;
  readonly room: Box;
}

/** `ends` are those from which the line leads, and to which. Its corners stay above or beside them. */
export function ledLine(
  points: readonly Point[],
  ends: readonly [LineEnd, LineEnd],
  pass: Pass,
): readonly Point[] {
  const [first, last] = [points[0]!, points.at(-1)!];
  const [from, to] = [along(ends[0], first, pass), along(ends[1], last, pass)];
  if (from === first && to === last) return points;
  const followed = [
    [first, from],
    [last, to],
  ] as const;
  return points.map((point, at) => {
    if (point === first) return from;
    if (point === last) return to;
    // The nearer end counts first: of a straight line both ends are above each other.
    const near = at < (points.length - 1) / 2 || points.length === 3 ? followed : followed.toReversed();
    const led = (axis: 'x' | 'y') =>
      near.find(([before]) => Math.abs(before[axis] - point[axis]) < 1e-9)?.[1][axis] ?? point[axis];
    return { x: led('x'), y: led('y') };
  });
}

/** Where an end lies once the shape in that place is as somebody left it. */
function along({ place, room }: LineEnd, end: Point, { placed }: Pass): Point {
  for (const node of withDescendants(place)) {
    const box = node.shape && placed.get(node);
    if (!box) continue;
    const shift = shiftOf(node, box);
    if (shift.w === 0 && shift.h === 0) continue;
    const middle = centerOf(box);
    // One that was pulled over the diagram's edge stays within it, and hasn't gone as far as is stored.
    const isWhole = Math.abs(box.w - room.w) + Math.abs(box.h - room.h) < 1e-6;
    const before = isWhole ? centerOf(room) : { x: middle.x - shift.w, y: middle.y - shift.h };
    return { x: middle.x + end.x - before.x, y: middle.y + end.y - before.y };
  }
  return end;
}

const centerOf = ({ x, y, w, h }: Box): Point => ({ x: x + w / 2, y: y + h / 2 });
