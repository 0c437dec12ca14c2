// Points of a drawn object, in its own box and where they are seen.
import type { PlacedBox } from './group-transform.ts';
import { turned } from './object-frame.ts';

type Pair = readonly [x: number, y: number];

/** A point of a shape, counted from its corner before it is mirrored and turned, on the slide. */
export function pointOnSlide(box: PlacedBox, [x, y]: Pair): Pair {
  const [fromMiddleX, fromMiddleY] = [x - box.cx / 2, y - box.cy / 2];
  const { x: across, y: down } = turned(
    { x: box.flipH ? -fromMiddleX : fromMiddleX, y: box.flipV ? -fromMiddleY : fromMiddleY },
    box.rotation,
  );
  return [box.x + box.cx / 2 + across, box.y + box.cy / 2 + down];
}

/** The opposite of `pointOnSlide`. */
export function pointInShape(box: PlacedBox, [x, y]: Pair): Pair {
  const { x: across, y: down } = turned(
    { x: x - box.x - box.cx / 2, y: y - box.y - box.cy / 2 },
    -box.rotation,
  );
  return [(box.flipH ? -across : across) + box.cx / 2, (box.flipV ? -down : down) + box.cy / 2];
}
