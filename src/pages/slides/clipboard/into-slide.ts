// Shapes that come from a larger slide.
import type { StoodOn } from '#pages/shared/objects/copied-shapes.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** How far they have to move to be seen on a slide that ends before theirs did. */
export function intoSlide(
  stoodOn: StoodOn | undefined,
  size: Size,
): { readonly x: number; readonly y: number } {
  if (!stoodOn) return { x: 0, y: 0 };
  const { frame, slide } = stoodOn;
  const back = (start: number, length: number, before: number, now: number) => {
    const beyond = before > now ? start + length - now : 0;
    return beyond > 0 && start > 0 ? -Math.min(beyond, start) : 0;
  };
  return {
    x: back(frame.x, frame.width, slide.width, size.width),
    y: back(frame.y, frame.height, slide.height, size.height),
  };
}
