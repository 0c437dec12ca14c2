// Slides that are chosen with Shift and the keys: all from the one in front to an end that the keys move.

/** Where that end stands after `by` more slides, of `count`. */
export function movedEnd(front: number, chosen: readonly number[], by: number, count: number): number {
  const [first = front, last = front] = [chosen[0], chosen.at(-1)];
  const end = last > front ? last : first;
  return Math.max(0, Math.min(end + by, count - 1));
}
