// Shapes that are moved or resized with the pointer keep to the lines of the grid.
import type { ObjectFrame } from '#shapes/place/object-frame.ts';

/** Of a resized frame only the sides that moved go to a line, and a turned one stays as it is. */
export function keptToGrid(before: ObjectFrame, frame: ObjectFrame, step: number): ObjectFrame {
  const near = (place: number) => Math.round(place / step) * step;
  const isMoved = frame.width === before.width && frame.height === before.height;
  if (isMoved) return { ...frame, x: near(frame.x), y: near(frame.y) };
  if (frame.rotation !== 0) return frame;
  const side = (start: number, size: number, startBefore: number, sizeBefore: number) => {
    const from = Math.abs(start - startBefore) > 0.01 ? near(start) : start;
    const isEndMoved = Math.abs(start + size - startBefore - sizeBefore) > 0.01;
    const to = isEndMoved ? near(start + size) : start + size;
    return to > from ? ([from, to - from] as const) : ([start, size] as const);
  };
  const [x, width] = side(frame.x, frame.width, before.x, before.width);
  const [y, height] = side(frame.y, frame.height, before.y, before.height);
  return { ...frame, x, y, width, height };
}
