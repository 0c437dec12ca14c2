// Where an object stands, and how that changes when a person pulls at its handles.

interface Point {
  readonly x: number;
  readonly y: number;
}

/** The box of the object before it is turned around its middle, clockwise by `rotation` degrees. */
export interface ObjectFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly rotation: number;
  /** Pulled over its opposite side. */
  readonly flippedX?: boolean;
  readonly flippedY?: boolean;
}

/** Compass names of the eight handles of an object that isn't turned. */
export type ResizeHandle = 'n' | 'ne' | 'e' | 'se' | 's' | 'sw' | 'w' | 'nw';
export const resizeHandles: readonly ResizeHandle[] = ['n', 'ne', 'e', 'se', 's', 'sw', 'w', 'nw'];

/** Which side a handle moves: -1 the left or upper one, 1 the other, 0 neither. */
export function sideOf(handle: ResizeHandle): Point {
  const along = (before: string, after: string) =>
    handle.includes(before) ? -1 : handle.includes(after) ? 1 : 0;
  return { x: along('w', 'e'), y: along('n', 's') };
}

const inRadians = (degrees: number) => (degrees * Math.PI) / 180;

export function turned({ x, y }: Point, degrees: number): Point {
  const [sin, cos] = [Math.sin(inRadians(degrees)), Math.cos(inRadians(degrees))];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

export interface ResizeRules {
  /** Width and height keep their proportion. */
  readonly keepsRatio: boolean;
  /** The middle stays where it is, in place of the opposite side. */
  readonly fromMiddle: boolean;
}

/** The frame after its handle was pulled by this distance; the opposite side, or the middle, stays in place. */
export function resized(
  frame: ObjectFrame,
  handle: ResizeHandle,
  by: Point,
  { keepsRatio, fromMiddle }: ResizeRules,
): ObjectFrame {
  const side = sideOf(handle);
  const pulled = turned(by, -frame.rotation);
  const reach = fromMiddle ? 2 : 1;
  const free = {
    width: frame.width + side.x * pulled.x * reach,
    height: frame.height + side.y * pulled.y * reach,
  };
  const size = keepsRatio ? inProportion(frame, free, side) : free;
  // The side that stays: what the frame grew by, seen from its middle, turned back into the document.
  const grown = { x: side.x * (size.width - frame.width), y: side.y * (size.height - frame.height) };
  const shift = fromMiddle ? { x: 0, y: 0 } : turned({ x: grown.x / 2, y: grown.y / 2 }, frame.rotation);
  const middle = { x: frame.x + frame.width / 2 + shift.x, y: frame.y + frame.height / 2 + shift.y };
  const [width, height] = [Math.abs(size.width), Math.abs(size.height)];
  return {
    x: middle.x - width / 2,
    y: middle.y - height / 2,
    width,
    height,
    rotation: frame.rotation,
    flippedX: size.width < 0,
    flippedY: size.height < 0,
  };
}

/** The larger of both changes leads; a handle in the middle of a side leads by that side. */
function inProportion(
  { width, height }: ObjectFrame,
  free: { readonly width: number; readonly height: number },
  side: Point,
): { readonly width: number; readonly height: number } {
  const scaleX = width ? free.width / width : 1;
  const scaleY = height ? free.height / height : 1;
  const leadsByWidth = side.y === 0 || (side.x !== 0 && Math.abs(scaleX - 1) >= Math.abs(scaleY - 1));
  const scale = leadsByWidth ? scaleX : scaleY;
  return { width: width * scale, height: height * scale };
}

/** Turned so that its top points to the pointer; in steps of 15 degrees when asked. */
export function rotatedTo(frame: ObjectFrame, pointer: Point, inSteps: boolean): ObjectFrame {
  const x = pointer.x - (frame.x + frame.width / 2);
  const y = pointer.y - (frame.y + frame.height / 2);
  const degrees = (Math.atan2(x, -y) * 180) / Math.PI;
  const step = inSteps ? 15 : 1;
  return { ...frame, rotation: (Math.round(degrees / step) * step + 360) % 360 };
}
