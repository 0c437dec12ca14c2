// A picture of a Word document or a worksheet as scene primitives.
import type { Effects } from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Outline, RelativeRect } from '#drawing/model/paint.ts';
import { solidObject } from '#painting/space/solid.ts';
import type { ImagePrimitive, PathPrimitive, Primitive } from '#types/scene.ts';
import { beveledEdges } from './bevels.ts';
import { outlineOf } from './outlines.ts';
import { wholePicture } from './picture-fill.ts';
import { effectsBelow, innerShadows, shadedInside, softEdged } from './shape-effects.ts';
import { planeOf, type ShapeFrame } from './shape-frame.ts';
import type { ShapeContext } from './shape-primitives.ts';
import { strokedPaths } from './stroked-paths.ts';

export interface PlacedPicture {
  readonly dataUri: string;
  /** What is cut away at each side, as shares of the whole picture. */
  readonly crop?: RelativeRect;
  /** The outline to which the picture is cut; without one it fills its frame. */
  readonly geometry?: ShapeGeometry;
  readonly adjustments?: Readonly<Record<string, number>>;
  readonly line?: Outline;
  readonly effects?: Effects;
  readonly opacity?: number;
  readonly filters?: ImagePrimitive['filters'];
}

const isPlain = (geometry: ShapeGeometry | undefined): boolean =>
  !geometry || geometry.kind === 'none' || (geometry.kind === 'preset' && geometry.preset === 'rect');

/** The picture with its line and effects, back to front. Nothing when the crop leaves nothing of it. */
export function picturePrimitives(
  picture: PlacedPicture,
  frame: ShapeFrame,
  { source, colors = {} }: ShapeContext = {},
): readonly Primitive[] {
  const { dataUri, crop, geometry, adjustments, line, effects = {}, opacity, filters } = picture;
  if (!(frame.width > 0 && frame.height > 0) || !Number.isFinite(frame.x + frame.y)) return [];
  const plane = planeOf(frame);
  const { box, transform } = plane;
  const whole = wholePicture(box, crop);
  if (!whole) return [];
  const outline = outlineOf(geometry ?? { kind: 'none' }, frame.width, frame.height, adjustments);
  const filled = outline.paths.filter(path => path.fill !== 'none');
  const place = { ...(transform && { transform }), ...(source && { source }) };
  const isCut = !isPlain(geometry) || whole.width !== box.width || whole.height !== box.height;
  const commands = filled.flatMap(path => path.commands);
  const image: ImagePrimitive = {
    kind: 'image',
    ...whole,
    dataUri,
    ...(opacity !== undefined && opacity < 1 && { opacity: Math.max(0, opacity) }),
    ...(filters && { filters }),
    ...(isCut && commands.length && { clipPath: { x: box.x, y: box.y, commands } }),
    ...place,
  };
  const edges = outline.paths.filter(path => path.stroke);
  const lines = edges.flatMap(({ commands: edge }) =>
    line ? (strokedPaths({ kind: 'path', ...box, commands: edge, ...place }, {}, line, colors) ?? []) : [],
  );
  const painted = [image, ...lines];
  const outlines: PathPrimitive[] = [{ kind: 'path', ...box, commands, ...place }];
  const flat = {
    below: effectsBelow(painted, effects, plane, colors),
    face: [
      ...shadedInside(
        softEdged(painted, effects.softEdgeRadiusPt),
        innerShadows(painted, effects, plane, colors),
      ),
      ...(effects.bevel ? beveledEdges(outlines, effects.bevel) : []),
    ],
    outlines,
  };
  return solidObject(flat, frame, effects.space, colors);
}
