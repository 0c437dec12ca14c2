// What a handle leaves of an object's size: sides that were pulled end on whole points.
import type { ObjectFrame } from '#shapes/place/object-frame.ts';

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

/** The frame that a pulled one means: the edge across from the handle stays, however its length was rounded. */
export function draggedFrame(before: ObjectFrame, pulled: ObjectFrame): ObjectFrame {
  if (isSame(before.width, pulled.width) && isSame(before.height, pulled.height)) return pulled;
  const { width, height } = draggedSize(before, pulled);
  const edge = (at: number, from: number, length: number, wanted: number) =>
    isSame(at, from) ? from : at + wanted - length;
  return {
    ...pulled,
    x: edge(pulled.x, before.x, width, pulled.width),
    y: edge(pulled.y, before.y, height, pulled.height),
    width,
    height,
  };
}
