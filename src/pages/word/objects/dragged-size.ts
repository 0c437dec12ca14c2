// What a handle leaves of an object's size: sides that were pulled end on whole points.
import type { ObjectFrame } from '#pages/shared/surface/object-frame.ts';

type Size = Pick<ObjectFrame, 'width' | 'height'>;

const whole = (length: number) => Math.max(1, Math.floor(length + 0.5));
const onTwips = (length: number) => Math.max(1, Math.round(length * 20) / 20);
const isSame = (one: number, other: number) => Math.abs(one - other) < 0.01;

/** In points. Where both sides grew in proportion, the height follows the width, and the proportion stays exact. */
export function draggedSize(before: Size, pulled: Size): Size {
  const isWider = !isSame(before.width, pulled.width);
  const isHigher = !isSame(before.height, pulled.height);
  const width = isWider ? whole(pulled.width) : onTwips(before.width);
  const inProportion = (pulled.width * before.height) / before.width;
  if (isWider && isHigher && isSame(inProportion, pulled.height))
    return { width, height: Math.max(1, (width * before.height) / before.width) };
  return { width, height: isHigher ? whole(pulled.height) : onTwips(before.height) };
}

/** How far the upper or left edge moves: the edge across from the handle stays, however the length was rounded. */
export const draggedEdge = (moved: number, pulled: number, length: number): number =>
  isSame(moved, 0) ? 0 : moved + pulled - length;
