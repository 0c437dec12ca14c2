// Where drawn objects lie: groups have units of their own, and turned objects are stored as the room that they take.
import type { ArtRect, ArtShape } from './shape.ts';

/** A member of a group and where it lies, in the units around the group. */
export interface PlacedShape {
  readonly shape: ArtShape;
  readonly rect: ArtRect;
}

const whole: ArtRect = { left: 0, top: 0, right: 1, bottom: 1 };

/** The members of a group that takes up a rectangle. */
export function placedMembers(
  { space = whole, members = [] }: ArtShape,
  rect: ArtRect,
): readonly PlacedShape[] {
  const scale = (length: number, of: number) => length / (of || 1);
  const across = scale(rect.right - rect.left, space.right - space.left);
  const down = scale(rect.bottom - rect.top, space.bottom - space.top);
  return members.map(shape => {
    const box = shape.box ?? space;
    return {
      shape,
      rect: {
        left: rect.left + (box.left - space.left) * across,
        top: rect.top + (box.top - space.top) * down,
        right: rect.left + (box.right - space.left) * across,
        bottom: rect.top + (box.bottom - space.top) * down,
      },
    };
  });
}

/** The object's own box before it is turned: one that lies on its side is stored with its sides exchanged. */
export function unturned(rect: ArtRect, rotation = 0): ArtRect {
  const angle = ((rotation % 180) + 180) % 180;
  if (angle < 45 || angle >= 135) return rect;
  const [x, y] = [(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2];
  const [halfWidth, halfHeight] = [(rect.bottom - rect.top) / 2, (rect.right - rect.left) / 2];
  return { left: x - halfWidth, right: x + halfWidth, top: y - halfHeight, bottom: y + halfHeight };
}
