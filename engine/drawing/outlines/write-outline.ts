// Outlines as the geometry that shapes store. Their points are sites to which connectors can be attached.
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type EmuBox, pathsBounds } from './bounds.ts';
import {
  type FreeformPath,
  type FreeformSegment,
  isSamePoint,
  type OutlineLoop,
  type Point,
  rounded,
} from './outline.ts';

/** Every point passes through `round`. */
export const roundFreeformPaths = (
  paths: readonly FreeformPath[],
  round: (value: number) => number = Math.round,
): readonly FreeformPath[] => placedPaths(paths, ({ x, y }) => ({ x: round(x) || 0, y: round(y) || 0 }));

/** The same paths with their points in other places; `anchor` places the ends of segments. */
export function placedPaths(
  paths: readonly FreeformPath[],
  place: (point: Point) => Point,
  anchor: (point: Point) => Point = place,
): readonly FreeformPath[] {
  return paths.map(path => ({
    ...path,
    start: anchor(path.start),
    segments: path.segments.map(
      (segment): FreeformSegment =>
        segment.kind === 'line'
          ? { kind: 'line', to: anchor(segment.to) }
          : { kind: 'cubic', c1: place(segment.c1), c2: place(segment.c2), to: anchor(segment.to) },
    ),
  }));
}

/** Where each path begins and each of its segments ends: the order in which connection sites are numbered. */
export const anchorsOf = (paths: readonly FreeformPath[]): readonly Point[] =>
  paths.flatMap(({ start, segments }) => [start, ...segments.map(({ to }) => to)]);

export interface FreeformGeometry {
  readonly paths: readonly FreeformPath[];
  /** For the shape's `xfrm`. */
  readonly frame: EmuBox;
  /** A `custGeom`. */
  readonly geometry: LosslessNode;
}

/** What a shape stores to show these paths. */
export function freeformGeometry(paths: readonly FreeformPath[]): FreeformGeometry {
  const measured = pathsBounds(paths, true);
  const frame = {
    x: Math.round(measured.x),
    y: Math.round(measured.y),
    cx: Math.trunc(measured.cx),
    cy: Math.trunc(measured.cy),
  };
  const [right, bottom] = [frame.x + frame.cx, frame.y + frame.cy];
  const whole = placedPaths(paths, rounded, point => {
    const { x, y } = rounded(point);
    return { x: Math.min(x, right), y: Math.min(y, bottom) };
  });
  const exact = pathsBounds(paths);
  return {
    paths: whole,
    frame: {
      ...frame,
      x: Math.round(exact.x + (exact.cx - frame.cx) / 2),
      y: Math.round(exact.y + (exact.cy - frame.cy) / 2),
    },
    geometry: buildFreeformGeometry(whole, frame),
  };
}

/** Each path alone, in the coordinates of the frame. */
function buildFreeformGeometry(paths: readonly FreeformPath[], frame: EmuBox): LosslessNode {
  const local = localTo(frame);
  const placed = placedPaths(paths, local);
  return customGeometry(
    anchorsOf(placed),
    frame,
    placed.map(path => create('a:path', { w: frame.cx, h: frame.cy, ...paintOf(path) }, commandsOf(path))),
  );
}

/** All loops in one path, so that inner ones are holes. With `explicitClose` the last line of each is written, too. */
export function buildMergedCustomGeometry(
  loops: readonly OutlineLoop[],
  origin: EmuBox,
  explicitClose = false,
): LosslessNode {
  const paths = loops.map((loop): FreeformPath => {
    const [first, last] = [loop[0]!, loop.at(-1)!];
    const closesItself = last.kind === 'line' && isSamePoint(last.to, first.from) && loop.length > 1;
    const segments = closesItself && !explicitClose ? loop.slice(0, -1) : loop;
    return { start: first.from, closed: true, segments };
  });
  const placed = placedPaths(paths, localTo(origin));
  return customGeometry(anchorsOf(placed), origin, [
    create('a:path', { w: origin.cx, h: origin.cy }, placed.flatMap(commandsOf)),
  ]);
}

/** All paths in one, without connection sites: for shapes that were pictures. */
export function pictureGeometry(paths: readonly FreeformPath[], box: EmuBox): LosslessNode {
  const placed = roundFreeformPaths(placedPaths(paths, localTo(box)));
  return customGeometry([], box, [create('a:path', { w: box.cx, h: box.cy }, placed.flatMap(commandsOf))]);
}

const localTo =
  ({ x, y }: EmuBox) =>
  (point: Point): Point => ({ x: point.x - x, y: point.y - y });

/** `angle` is that at which connectors leave, in degrees. */
export interface ConnectionSite extends Point {
  readonly angle?: number;
}

/** The frame of every geometry that is drawn here; sites follow the size of the shape. */
export function customGeometry(
  sites: readonly ConnectionSite[],
  { cx, cy }: Pick<EmuBox, 'cx' | 'cy'>,
  paths: readonly LosslessNode[],
): LosslessNode {
  const guides = sites.flatMap(({ x, y }, at) => [
    create('a:gd', { name: `csX${at}`, fmla: `*/ ${x} w ${cx}` }),
    create('a:gd', { name: `csY${at}`, fmla: `*/ ${y} h ${cy}` }),
  ]);
  const connections = sites.map(({ angle = 0 }, at) =>
    create('a:cxn', { ang: Math.round(angle * 60_000) }, [create('a:pos', { x: `csX${at}`, y: `csY${at}` })]),
  );
  return create('a:custGeom', {}, [
    create('a:avLst'),
    create('a:gdLst', {}, guides),
    create('a:ahLst'),
    create('a:cxnLst', {}, connections),
    create('a:rect', { l: 'l', t: 't', r: 'r', b: 'b' }),
    create('a:pathLst', {}, paths),
  ]);
}

export const paintOf = ({ fill, unstroked }: FreeformPath) => ({
  ...(fill && fill !== 'norm' && { fill }),
  ...(unstroked && { stroke: 0 }),
});

const pointElement = ({ x, y }: Point) => create('a:pt', { x, y });

export function commandsOf({ start, segments, closed }: FreeformPath): readonly LosslessNode[] {
  return [
    create('a:moveTo', {}, [pointElement(start)]),
    ...segments.map(segment =>
      segment.kind === 'line'
        ? create('a:lnTo', {}, [pointElement(segment.to)])
        : create('a:cubicBezTo', {}, [segment.c1, segment.c2, segment.to].map(pointElement)),
    ),
    ...(closed ? [create('a:close')] : []),
  ];
}
