// Boxes, in whatever unit the caller counts in.

export interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** The box round all of them; nothing round none. */
export function boundsAround(frames: readonly Bounds[]): Bounds | undefined {
  if (frames.length === 0) return undefined;
  const left = Math.min(...frames.map(frame => frame.left));
  const top = Math.min(...frames.map(frame => frame.top));
  const right = Math.max(...frames.map(frame => frame.left + frame.width));
  const bottom = Math.max(...frames.map(frame => frame.top + frame.height));
  return { left, top, width: right - left, height: bottom - top };
}

export const areaOf = ({ width, height }: Bounds): number => width * height;

/** What both share; nothing when they only touch. */
export function sharedBounds(one: Bounds, other: Bounds): Bounds | undefined {
  const left = Math.max(one.left, other.left);
  const top = Math.max(one.top, other.top);
  const width = Math.min(one.left + one.width, other.left + other.width) - left;
  const height = Math.min(one.top + one.height, other.top + other.height) - top;
  return width > 0 && height > 0 ? { left, top, width, height } : undefined;
}

/** The frame cut to an area; one that lies beside it stays as it is. */
export const clipLayoutBounds = (frame: Bounds, clip: Bounds): Bounds => sharedBounds(frame, clip) ?? frame;
