// Where drawn objects lie: groups have units of their own, and turned objects are stored as the room that they take.
import { MAX_DEPTH, MAX_SHAPES } from '#legacy/shared/limits.ts';
import type { ShapeSize } from './adjustments.ts';
import { fraction } from './properties.ts';
import type { ArtRect, ArtShape } from './shape.ts';

/** A member of a group and where it lies, in the units around the group. */
export interface PlacedShape {
  readonly shape: ArtShape;
  readonly rect: ArtRect;
}

const unscaled: ShapeSize = { width: 1, height: 1 };
const whole: ArtRect = { left: 0, top: 0, right: 1, bottom: 1 };

/** How long the units within a group are, which takes up a rectangle: `scale` tells the same of those around it. */
export function scaleWithin(space: ArtRect, rect: ArtRect, scale = unscaled): ShapeSize {
  const share = (length: number, of: number) => length / (of || 1);
  return {
    width: scale.width * share(rect.right - rect.left, space.right - space.left),
    height: scale.height * share(rect.bottom - rect.top, space.bottom - space.top),
  };
}

/** How large something is on its page that lies in a group of such a scale. */
export const scaledSize = (rect: ArtRect, scale = unscaled): ShapeSize => ({
  width: (rect.right - rect.left) * scale.width,
  height: (rect.bottom - rect.top) * scale.height,
});

/** The members of a group that takes up a rectangle. */
export function placedMembers(
  { space = whole, members = [] }: ArtShape,
  rect: ArtRect,
): readonly PlacedShape[] {
  const { width: across, height: down } = scaleWithin(space, rect);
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

/** The object itself, or all members of a group, however deep they lie. */
export function flattened(
  placed: PlacedShape,
  depth = 0,
  leaves: PlacedShape[] = [],
): readonly PlacedShape[] {
  const { shape, rect } = placed;
  if (leaves.length > MAX_SHAPES) return leaves;
  if (!shape.members?.length || depth >= MAX_DEPTH) leaves.push(placed);
  else for (const member of placedMembers(shape, rect)) flattened(member, depth + 1, leaves);
  return leaves;
}

/** By how many degrees an object is turned. */
export const rotationOf = ({ properties }: ArtShape): number => fraction(properties, 0x04) ?? 0;

/** The object's own box before it is turned: one that lies on its side is stored with its sides exchanged. */
export function unturned(rect: ArtRect, rotation = 0): ArtRect {
  const angle = ((rotation % 180) + 180) % 180;
  if (angle < 45 || angle >= 135) return rect;
  const [x, y] = [(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2];
  const [halfWidth, halfHeight] = [(rect.bottom - rect.top) / 2, (rect.right - rect.left) / 2];
  return { left: x - halfWidth, right: x + halfWidth, top: y - halfHeight, bottom: y + halfHeight };
}
