// What was drawn flat, as its camera sees it.
import { commandBounds } from '#painting/painter/paths.ts';
import {
  affineTransform,
  boundsOf,
  invert,
  mapBox,
  mapPoint,
  multiply,
  transformAffine,
} from '#painting/scene/affine.ts';
import type {
  Box,
  ImagePrimitive,
  Matrix,
  PathCommand,
  PathPrimitive,
  Primitive,
  RasterGroup,
} from '#types/scene.ts';
import { type Camera, seenAt } from './camera.ts';

type Point = readonly [number, number];

/** Leads a point of the flat page to where it is seen on that page. */
export interface SpaceView {
  readonly camera: Camera;
  /** From the shape's frame, whose origin is its top left corner, onto the page. */
  readonly place: Matrix;
  /** Back from there. */
  readonly back: Matrix;
}

export function seenPoint({ camera, place, back }: SpaceView, x: number, y: number, z = 0): Point {
  const [across, down] = mapPoint(back, x, y);
  return mapPoint(place, ...seenAt(camera, across, down, z));
}

/** `depth` is how far behind the face the primitives lie. What is seen from its edge isn't there. */
export function seenPrimitives(
  primitives: readonly Primitive[],
  view: SpaceView,
  depth = 0,
): readonly Primitive[] {
  if (view.camera.isFaceOn && depth === 0) return primitives;
  const groups = new Map<RasterGroup, RasterGroup>();
  return primitives
    .flatMap(item =>
      view.camera.eye > 0 && item.kind === 'image'
        ? seenPicture(item, view, depth)
        : (seenPrimitive(item, view, depth) ?? []),
    )
    .map(item => {
      const { rasterGroup: group } = item;
      if (!group) return item;
      if (!groups.has(group)) groups.set(group, { ...group, ...seenBox(group, view, depth) });
      return { ...item, rasterGroup: groups.get(group)! };
    });
}

/** The upright box around where a box is seen. */
function seenBox({ x, y, width, height }: Box, view: SpaceView, depth: number): Box & RasterGroup {
  const corners = [
    [x, y],
    [x + width, y],
    [x, y + height],
    [x + width, y + height],
  ] as const;
  return { ...boundsOf(corners.map(([right, down]) => seenPoint(view, right, down, -depth))) };
}

function seenPrimitive(item: Primitive, view: SpaceView, depth: number): Primitive | undefined {
  const own = transformAffine(item.transform);
  const { x, y, width, height } = boxOf(item);
  const near = mapAround(view, mapPoint(own, x + width / 2, y + height / 2), depth);
  const transform = affineTransform(multiply(near, own));
  if (!transform) return undefined;
  const clip = item.clip && { clip: mapBox(near, item.clip) };
  const moved: Primitive = { ...item, ...clip, transform };
  if (moved.kind === 'path' && view.camera.eye > 0)
    return { ...moved, commands: seenCommands(moved, own, multiply(near, own), view, depth) };
  if (moved.kind !== 'text' || !moved.shapeReflection) return moved;
  // The mirror image of a text has a place of its own.
  const { shapeReflection: mirrored } = moved;
  return { ...moved, shapeReflection: { ...mirrored, matrix: multiply(near, mirrored.matrix) } };
}

/** The even map that does around a point what the camera does there. */
function mapAround(view: SpaceView, [x, y]: Point, depth: number): Matrix {
  const step = 0.01;
  const [left, top] = seenPoint(view, x, y, -depth);
  const right = seenPoint(view, x + step, y, -depth);
  const below = seenPoint(view, x, y + step, -depth);
  const [a, b] = [(right[0] - left) / step, (right[1] - top) / step];
  const [c, d] = [(below[0] - left) / step, (below[1] - top) / step];
  return [a, b, c, d, left - a * x - c * y, top - b * x - d * y];
}

/** A path's points where the camera sees them, told in the plane into which the path itself is put. */
function seenCommands(
  { x, y, commands }: Pick<PathPrimitive, 'x' | 'y' | 'commands'>,
  own: Matrix,
  shown: Matrix,
  view: SpaceView,
  depth: number,
): PathCommand[] {
  const back = invert(shown)!;
  return commands.map(([name, ...numbers]) => {
    const seen: number[] = [];
    for (let at = 0; at < numbers.length; at += 2) {
      const place = mapPoint(own, x + numbers[at]!, y + numbers[at + 1]!);
      const [across, down] = mapPoint(back, ...seenPoint(view, ...place, -depth));
      seen.push(across - x, down - y);
    }
    return [name, ...seen] as unknown as PathCommand;
  });
}

function boxOf(item: Primitive): Box {
  if (item.kind === 'line')
    return boundsOf([
      [item.x1, item.y1],
      [item.x2, item.y2],
    ]);
  if (item.kind !== 'text') return item;
  const { x, y, font, layoutWidth = 0 } = item;
  return { x, y: y - font.size, width: layoutWidth, height: font.size };
}

/** Into how many pieces a picture is cut each way, so that its far side can be smaller than the near one. */
const pieces = 12;
/** Pieces overlap, or the page would shine through between them. */
const overlap = 0.4;

/**
 * Near the middle of a piece, an even map does what the camera does. All pieces are cut to the form of the whole picture as
 * the camera sees it.
 */
function seenPicture(image: ImagePrimitive, view: SpaceView, depth: number): ImagePrimitive[] {
  const own = transformAffine(image.transform);
  const { x, y, width, height } = image;
  const form: NonNullable<ImagePrimitive['clipPath']> = image.clipPath ?? {
    x,
    y,
    commands: boxCommands(width, height),
  };
  const bounds = commandBounds(form.commands);
  if (!bounds) return [];
  const shown = { ...bounds, x: bounds.x + form.x, y: bounds.y + form.y };
  // Shadows and mirrored copies are made of all pixels at once.
  const isWhole = image.cast || image.reflection || image.innerShadow;
  const boxes = isWhole ? [shown] : piecesOf(shown);
  return boxes.flatMap(box => {
    const near = mapAround(view, mapPoint(own, box.x + box.width / 2, box.y + box.height / 2), depth);
    const plane = multiply(near, own);
    const transform = affineTransform(plane);
    if (!transform) return [];
    const commands = seenCommands(form, own, plane, view, depth);
    const piece = isWhole ? form.box : overlapOf(form.box, box);
    const clip = image.clip && { clip: mapBox(near, image.clip) };
    return {
      ...image,
      ...clip,
      transform,
      clipPath: { x: form.x, y: form.y, commands, ...(piece && { box: piece }) },
    };
  });
}

const piecesOf = (whole: Box): readonly Box[] => {
  const [width, height] = [whole.width / pieces, whole.height / pieces];
  return Array.from({ length: pieces * pieces }, (_, at) => ({
    x: whole.x + (at % pieces) * width - overlap,
    y: whole.y + Math.floor(at / pieces) * height - overlap,
    width: width + 2 * overlap,
    height: height + 2 * overlap,
  }));
};

function overlapOf(one: Box | undefined, other: Box): Box {
  if (!one) return other;
  const [x, y] = [Math.max(one.x, other.x), Math.max(one.y, other.y)];
  const right = Math.min(one.x + one.width, other.x + other.width);
  const bottom = Math.min(one.y + one.height, other.y + other.height);
  return { x, y, width: Math.max(0, right - x), height: Math.max(0, bottom - y) };
}

const boxCommands = (width: number, height: number): PathCommand[] => [
  ['M', 0, 0],
  ['L', width, 0],
  ['L', width, height],
  ['L', 0, height],
  ['Z'],
];
