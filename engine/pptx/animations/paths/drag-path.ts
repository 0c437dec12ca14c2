// What becomes of a motion path that is pulled, turned or sized on the slide. Angles are turned in points, so that the
// slide's proportions don't shear the path.
import {
  type MotionPath,
  mapPath,
  type PathPoint,
  pointsOf,
  readMotionPath,
  writeMotionPath,
} from './motion-path.ts';

export interface SlidePoints {
  readonly widthPt: number;
  readonly heightPt: number;
}

/** How far a path is turned in 60000ths of a degree, and about which point: in 100000ths of the slide from its start. */
export interface PathTurn {
  readonly rotation?: number | undefined;
  readonly rotationCenter?: PathPoint | undefined;
}

/** A changed path as effects store it. */
export interface MotionPathEdit {
  readonly path: string;
  /** A letter for the start and one for each segment. */
  readonly pointTypes: string;
  readonly rotationCenter: PathPoint;
  readonly rotation: number;
}

export type FrameHandle = 'nw' | 'n' | 'ne' | 'e' | 'se' | 's' | 'sw' | 'w';

export interface MotionPathDrag {
  readonly part: 'path' | 'start' | 'end' | 'frame';
  readonly dx: number;
  readonly dy: number;
  /** Where the shape stands, in shares of the slide. */
  readonly origin?: PathPoint;
  readonly handle?: FrameHandle;
}

const fullTurn = 21_600_000;
/** The unit in which presentations were stored once; paths still end on it. */
const unitsPerPoint = 8;
const halfEmuPerPoint = 25_400;
/** A path that is no wider than this has no width to change. */
const leastWidth = 0.000001;

/** Without what is left over from reckoning with angles. */
const steady = (value: number) => Math.round(value * 1e12) / 1e12;
const plus = (a: PathPoint, b: PathPoint): PathPoint => ({ x: a.x + b.x, y: a.y + b.y });
const minus = (a: PathPoint, b: PathPoint): PathPoint => ({ x: a.x - b.x, y: a.y - b.y });
const whole = (value: number) => Math.round(value) || 0;
const inStored = ({ x, y }: PathPoint): PathPoint => ({ x: whole(x * 100000), y: whole(y * 100000) });

export const isTurned = ({ rotation = 0 }: PathTurn): boolean => rotation % fullTurn !== 0;

interface Bounds {
  readonly low: PathPoint;
  readonly high: PathPoint;
}

function boundsOf(points: readonly PathPoint[]): Bounds {
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  return {
    low: { x: Math.min(...xs), y: Math.min(...ys) },
    high: { x: Math.max(...xs), y: Math.max(...ys) },
  };
}

const middle = ({ low, high }: Bounds): PathPoint => ({ x: (low.x + high.x) / 2, y: (low.y + high.y) / 2 });

/** On whole steps of a slide that is so many of them wide and high. */
function snapped({ x, y }: PathPoint, { widthPt, heightPt }: SlidePoints, stepsPerPoint: number): PathPoint {
  const [across, down] = [widthPt * stepsPerPoint, heightPt * stepsPerPoint];
  return { x: Math.round(x * across) / across, y: Math.round(y * down) / down };
}

/** Clockwise for a positive angle. */
function turnAbout(
  point: PathPoint,
  center: PathPoint,
  degrees: number,
  { widthPt, heightPt }: SlidePoints,
): PathPoint {
  const angle = (degrees * Math.PI) / 180;
  const [x, y] = [(point.x - center.x) * widthPt, (point.y - center.y) * heightPt];
  return {
    x: center.x + (x * Math.cos(angle) - y * Math.sin(angle)) / widthPt,
    y: center.y + (x * Math.sin(angle) + y * Math.cos(angle)) / heightPt,
  };
}

/** Moves the whole path or one of its ends; control points beside an end go with it. */
function dragged(path: MotionPath, part: 'path' | 'start' | 'end', by: PathPoint): MotionPath {
  if (part === 'path') return mapPath(path, point => plus(point, by));
  const at = part === 'start' ? 0 : path.segments.length - 1;
  const segments = path.segments.map((each, index) => {
    if (index !== at) return each;
    if (part === 'start') return each.kind === 'C' ? { ...each, c1: plus(each.c1, by) } : each;
    const to = plus(each.to, by);
    return each.kind === 'C' ? { ...each, c2: plus(each.c2, by), to } : { ...each, to };
  });
  return { ...path, start: part === 'start' ? plus(path.start, by) : path.start, segments };
}

/** The middle of the path's box, whose edges are taken on whole points from the start. */
function roundedCenter(path: MotionPath, { widthPt, heightPt }: SlidePoints): PathPoint {
  const { low, high } = boundsOf(pointsOf(path));
  const along = (axis: 'x' | 'y', length: number) => {
    const from = path.start[axis];
    const edge = (value: number) => Math.round((value - from) * length);
    return from + (edge(low[axis]) + edge(high[axis])) / 2 / length;
  };
  return { x: along('x', widthPt), y: along('y', heightPt) };
}

export interface PathFrame {
  readonly center: PathPoint;
  readonly widthPt: number;
  readonly heightPt: number;
  /** In degrees. */
  readonly angle: number;
}

/** The frame around a path, which is turned with it. */
export function pathFrame(path: MotionPath, turn: PathTurn, slide: SlidePoints): PathFrame {
  const angle = ((turn.rotation ?? 0) % fullTurn) / 60000;
  const { rotationCenter } = turn;
  const center =
    angle !== 0 && rotationCenter
      ? plus(path.start, { x: rotationCenter.x / 100000, y: rotationCenter.y / 100000 })
      : roundedCenter(path, slide);
  const { low, high } = boundsOf(
    pointsOf(path).map(point => (angle === 0 ? point : turnAbout(point, center, -angle, slide))),
  );
  return {
    center,
    widthPt: (high.x - low.x) * slide.widthPt,
    heightPt: (high.y - low.y) * slide.heightPt,
    angle,
  };
}

/** The path turned by so many degrees; nothing for a text that holds none. */
export function rotatePath(
  text: string,
  degrees: number,
  turn: PathTurn,
  slide: SlidePoints,
): MotionPathEdit | undefined {
  const path = readMotionPath(text);
  if (!path) return undefined;
  const snap = (point: PathPoint) => snapped(point, slide, unitsPerPoint);
  const center = snap(pathFrame(path, turn, slide).center);
  const turned = mapPath(path, point => snap(turnAbout(snap(point), center, degrees, slide)));
  const rotation = Math.round((turn.rotation ?? 0) + degrees * 60000) % fullTurn;
  return {
    ...written(turned),
    rotation: rotation < 0 ? rotation + fullTurn : rotation,
    rotationCenter: inStored(minus(center, turned.start)),
  };
}

const written = (path: MotionPath) => ({
  path: writeMotionPath(path),
  pointTypes: 'A'.repeat(path.segments.length + 1),
});

/** Between shares of the slide and points along the sides of a turned frame. */
function frameAxes({ rotation = 0 }: PathTurn, { widthPt, heightPt }: SlidePoints) {
  const angle = (rotation / 60000) * (Math.PI / 180);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return {
    into({ x, y }: PathPoint): PathPoint {
      const [across, down] = [x * widthPt, y * heightPt];
      return { x: across * cos + down * sin, y: down * cos - across * sin };
    },
    out: ({ x, y }: PathPoint): PathPoint => ({
      x: steady((x * cos - y * sin) / widthPt),
      y: steady((x * sin + y * cos) / heightPt),
    }),
  };
}

/** Where the handles of a path's frame stand. */
export function frameHandles(
  path: MotionPath,
  turn: PathTurn,
  slide: SlidePoints,
): Readonly<Record<FrameHandle, PathPoint>> {
  const { into, out } = frameAxes(turn, slide);
  const bounds = boundsOf(pointsOf(path).map(into));
  const { low, high } = bounds;
  const { x, y } = middle(bounds);
  return {
    nw: out(low),
    n: out({ x, y: low.y }),
    ne: out({ x: high.x, y: low.y }),
    e: out({ x: high.x, y }),
    se: out(high),
    s: out({ x, y: high.y }),
    sw: out({ x: low.x, y: high.y }),
    w: out({ x: low.x, y }),
  };
}

/** Sizes a path by a handle of its frame; the opposite side stays, and a side pulled past it mirrors the path. */
function resized(
  path: MotionPath,
  handle: FrameHandle,
  by: PathPoint,
  turn: PathTurn,
  slide: SlidePoints,
): MotionPath {
  const { into, out } = frameAxes(turn, slide);
  const framed = mapPath(path, into);
  const { low, high } = boundsOf(pointsOf(framed));
  const pull = into(by);
  const along = (axis: 'x' | 'y', lowSide: string, highSide: string) => {
    const length = high[axis] - low[axis];
    const [isLow, isHigh] = [handle.includes(lowSide), handle.includes(highSide)];
    if ((!isLow && !isHigh) || length < leastWidth) return (value: number) => value;
    const anchor = isLow ? high[axis] : low[axis];
    const scale = (length + (isLow ? -pull[axis] : pull[axis])) / length;
    return (value: number) => anchor + (value - anchor) * scale;
  };
  const [across, down] = [along('x', 'w', 'e'), along('y', 'n', 's')];
  return mapPath(framed, ({ x, y }) => out({ x: across(x), y: down(y) }));
}

function turnedCenter(path: MotionPath, turn: PathTurn, slide: SlidePoints): PathPoint {
  const { into, out } = frameAxes(turn, slide);
  return inStored(minus(out(middle(boundsOf(pointsOf(path).map(into)))), path.start));
}

/**
 * A stored path after a person pulled at it. Nothing where that can't be: the ends of a turned path stand fast, and only a
 * turned one has a frame of its own.
 */
export function dragPath(
  text: string,
  drag: MotionPathDrag,
  slide: SlidePoints,
  turn: PathTurn = {},
): MotionPathEdit | undefined {
  const path = readMotionPath(text);
  const { part, dx, dy, origin, handle } = drag;
  const by = { x: dx, y: dy };
  if (!path) return undefined;
  if (part === 'frame') {
    if (!isTurned(turn) || !handle) return undefined;
    const sized = resized(path, handle, by, turn, slide);
    const next = mapPath(sized, point => minus(point, sized.start));
    return {
      ...written(next),
      rotation: turn.rotation ?? 0,
      rotationCenter: turnedCenter(next, turn, slide),
    };
  }
  if (isTurned(turn) && part !== 'path') return undefined;
  if (!isTurned(turn) && origin) return dragOnSlide(path, part, by, origin, slide);
  const next = dragged(path, part, by);
  const center = inStored(minus(middle(boundsOf(pointsOf(next))), next.start));
  return {
    ...written(next),
    rotation: isTurned(turn) ? (turn.rotation ?? 0) : 0,
    rotationCenter: (isTurned(turn) && turn.rotationCenter) || center,
  };
}

/** An end that is pulled comes to stand on a whole unit of the slide. */
function dragOnSlide(
  path: MotionPath,
  part: 'path' | 'start' | 'end',
  by: PathPoint,
  origin: PathPoint,
  slide: SlidePoints,
): MotionPathEdit {
  const from = snapped(origin, slide, halfEmuPerPoint);
  const end = part === 'start' ? path.start : path.segments.at(-1)!.to;
  const place = plus(from, end);
  const pull = part === 'path' ? by : minus(snapped(plus(place, by), slide, unitsPerPoint), place);
  const placed = mapPath(dragged(path, part, pull), point => plus(point, from));
  const rounded = ({ x, y }: PathPoint) => ({
    x: Math.round(x * 100000) / 100000,
    y: Math.round(y * 100000) / 100000,
  });
  const center = minus(middle(boundsOf(pointsOf(placed))), placed.start);
  const onUnit = (value: number, length: number) =>
    Math.floor(value * length * unitsPerPoint + 0.000001) / (length * unitsPerPoint);
  return {
    ...written(mapPath(placed, point => minus(rounded(point), from))),
    rotation: 0,
    rotationCenter: inStored({ x: onUnit(center.x, slide.widthPt), y: onUnit(center.y, slide.heightPt) }),
  };
}
