// A picture of a Word document or a worksheet as scene primitives.
import type { Effects, LitBevel } from '#drawing/model/effects.ts';
import type { ShapeGeometry } from '#drawing/model/geometry.ts';
import type { Outline, RelativeRect } from '#drawing/model/paint.ts';
import { isOpaqueNamed } from '#painting/pictures/named-pictures.ts';
import { turnOfNamed } from '#painting/pictures/photo-turn.ts';
import { mapBox, transformAffine } from '#painting/scene/affine.ts';
import { planeOf, type ShapeFrame } from '#painting/scene/shape-frame.ts';
import { seenFoot } from '#painting/space/foot.ts';
import { type FlatObject, solidObject } from '#painting/space/solid.ts';
import type { Box, ImagePrimitive, Matrix, PathPrimitive, Primitive } from '#types/scene.ts';
import { beveledEdges } from './bevels.ts';
import { mapCommands, outlineOf } from './outlines.ts';
import { wholePicture } from './picture-fill.ts';
import { effectsBelow, innerShadows, shadedInside, softEdged } from './shape-effects.ts';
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
  /** As `turnByFrame` tells, where the picture's name doesn't lead to its file. */
  readonly turnedByFrame?: number;
}

const isPlain = (geometry: ShapeGeometry | undefined): boolean =>
  !geometry || geometry.kind === 'none' || (geometry.kind === 'preset' && geometry.preset === 'rect');

/** What lies over the light and dark sides of forms such as cans and cubes. */
const sides: Readonly<Partial<Record<string, string>>> = {
  lighten: 'rgba(255, 255, 255, 0.4)',
  lightenLess: 'rgba(255, 255, 255, 0.2)',
  darken: 'rgba(0, 0, 0, 0.4)',
  darkenLess: 'rgba(0, 0, 0, 0.2)',
};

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
  const turned = picture.turnedByFrame ?? turnOfNamed({ ...frame, ...sizeOf(whole) }, dataUri);
  const isCut = !isPlain(geometry) || whole.width !== box.width || whole.height !== box.height;
  const commands = filled.flatMap(path => path.commands);
  const image: ImagePrimitive = {
    kind: 'image',
    ...(turned ? asStored(whole, turned) : whole),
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
  const shades = filled.flatMap(({ fill, commands: side }): PathPrimitive[] => {
    const color = sides[fill];
    return color ? [{ kind: 'path', ...box, commands: side, fill: color, ...place }] : [];
  });
  const outlines: PathPrimitive[] = [{ kind: 'path', ...box, commands, ...place }];
  const flat = {
    below: effectsBelow(painted, effects, plane, colors),
    face: shadedInside(
      softEdged([image, ...shades, ...lines], effects.softEdgeRadiusPt),
      innerShadows(painted, effects, plane, colors),
    ),
    outlines,
  };
  const { bevel, space } = effects;
  if (!bevel) return solidObject(flat, frame, space, colors);
  const rim = lines.length > 0 ? (line?.widthPt ?? 1) / 2 : 0;
  // What is cut off where the foot of its edges is seen has to be an upright box.
  const foot = seenFoot(box, rim, isPlain(geometry) && !transform ? space : undefined);
  return solidObject(withRaisedEdges(flat, box, rim, foot, bevel), frame, space, colors);
}

const sizeOf = ({ width, height }: Box) => ({ width, height });

/** Painters turn the photo as its file asks; within this it comes back to how it is stored. */
function asStored({ x, y, width, height }: Box, turn: number): Box & Pick<ImagePrimitive, 'upright'> {
  const middle = { x: x + width / 2, y: y + height / 2 };
  const upright = { ...middle, degrees: turn };
  if (turn === 180) return { x, y, width, height, upright };
  return { x: middle.x - height / 2, y: middle.y - width / 2, width: height, height: width, upright };
}

/** The edges of a see-through picture are those of its frame, but light falls only on what it shows. */
function onOwnPixels(
  face: readonly Primitive[],
  edges: readonly PathPrimitive[],
  box: Box,
): readonly Primitive[] {
  const all = [...face, ...edges];
  const isAlone = face.every(item => item.kind === 'image' && !isOpaqueNamed(item.dataUri));
  if (!isAlone || edges.length === 0 || edges.some(edge => edge.rasterGroup)) return all;
  const rasterGroup = { ...mapBox(transformAffine(face[0]?.transform), box), keepsToPictures: true as const };
  return all.map(item => ({ ...item, rasterGroup }));
}

/** The edges begin where the picture's line ends, or where `foot` is seen within that. */
function withRaisedEdges(flat: FlatObject, box: Box, rim: number, foot: Box, bevel: LitBevel): FlatObject {
  const toFoot: Matrix = [foot.width / box.width, 0, 0, foot.height / box.height, 0, 0];
  const outlines = flat.outlines.map(outline => ({
    ...outline,
    ...foot,
    commands: mapCommands(outline.commands, toFoot),
  }));
  const hidden = rim + (foot.x - box.x + foot.y - box.y) / 2;
  const edges = beveledEdges(outlines, { ...bevel, widthPt: bevel.widthPt - hidden });
  if (hidden < 0.01) return { ...flat, outlines, face: onOwnPixels(flat.face, edges, box) };
  const face = flat.face.map(item => ({ ...item, clip: foot }));
  return { ...flat, outlines, face: [...face, ...edges], rise: bevel.heightPt };
}
