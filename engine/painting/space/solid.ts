// Shapes, pictures and texts that are turned in space, or have a body behind their face.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { edgeLight } from '#drawing/effects/light-rigs.ts';
import type { ThreeD } from '#drawing/model/effects.ts';
import { invert, mapPoint, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import { textBlock } from '#painting/text/text-block.ts';
import type { PathPrimitive, Primitive, SceneFont, TextPrimitive } from '#types/scene.ts';
import { emuPerPoint } from '#types/units.ts';
import { bodySides, darkened } from './body.ts';
import { cameraOf } from './camera.ts';
import { litFace } from './light.ts';
import { type SpaceView, seenPoint, seenPrimitives } from './seen-primitives.ts';

/** A drawn object, each part back to front. */
export interface FlatObject {
  readonly below: readonly Primitive[];
  readonly face: readonly Primitive[];
  /** What its body is as broad as. */
  readonly outlines: readonly PathPrimitive[];
  /** How far the face stands above the foot of its edges, in points. */
  readonly rise?: number;
}

function viewOf(frame: ShapeFrame, threeD: ThreeD): SpaceView | undefined {
  const { x, y, width, height, rotation = 0 } = frame;
  const camera = cameraOf(width, height, threeD);
  if (!camera) return undefined;
  const middle = transformAffine({ x: x + width / 2, y: y + height / 2, rotation });
  const place = multiply(middle, [1, 0, 0, 1, -width / 2, -height / 2]);
  return { camera, place, back: invert(place)! };
}

const depthOf = ({ extrusionHeightEmu = 0 }: ThreeD) => extrusionHeightEmu / emuPerPoint;

/** The object as its camera sees it, back to front. */
export function solidObject(
  { below, face, outlines, rise = 0 }: FlatObject,
  frame: ShapeFrame,
  threeD: ThreeD | undefined,
  colors: ColorsBySlot,
): readonly Primitive[] {
  const rim = contour(outlines, threeD, colors);
  const view = threeD && viewOf(frame, threeD);
  if (!view) return [...below, ...rim, ...face];
  const depth = depthOf(threeD);
  const bodyColor = resolveColorText(threeD.extrusionColor, colors) ?? faceColor(face);
  const sides = depth > 0 ? bodySides(outlines, view, depth, bodyColor, edgeLight(threeD)) : [];
  const lit = litFace(face, view.camera, threeD);
  return [...seenPrimitives(below, view, depth + rise), ...sides, ...seenPrimitives([...rim, ...lit], view)];
}

/** The rim around a face: what of a line below it isn't covered. */
function contour(
  outlines: readonly PathPrimitive[],
  { contourWidthPt: width = 0, contourColor }: ThreeD = {},
  colors: ColorsBySlot,
): readonly PathPrimitive[] {
  if (!(width > 0)) return [];
  const stroke = resolveColorText(contourColor, colors) ?? '#000000';
  return outlines.map(outline => ({
    ...outline,
    stroke,
    strokeWidth: 2 * width,
    lineJoin: 'miter' as const,
  }));
}

/** A body has the color of its face unless it is given another. */
function faceColor(face: readonly Primitive[]): string {
  for (const item of face) {
    const color = item.kind === 'path' && (item.fill ?? item.gradient?.stops[0]?.color);
    if (color) return color;
  }
  return '#808080';
}

/** Text that lies on the face of such an object. */
export function onFace(
  text: readonly Primitive[],
  frame: ShapeFrame,
  threeD: ThreeD | undefined,
): readonly Primitive[] {
  const view = threeD && viewOf(frame, threeD);
  return view ? seenPrimitives(text, view) : text;
}

/** Letters are repeated this often on their way back, in points; more copies wouldn't be seen. */
const letterStep = 0.75;
const mostCopies = 24;
/** How light the bodies of letters are beside their faces. */
const letterLight = 0.5;

/** Text that is turned in space by itself, with the bodies of its letters. */
export function solidText(
  text: readonly Primitive[],
  frame: ShapeFrame,
  threeD: ThreeD | undefined,
  colors: ColorsBySlot,
): readonly Primitive[] {
  const block = threeD && blockFrame(text, frame);
  const view = block && viewOf(block, threeD);
  if (!view) return text;
  const depth = depthOf(threeD);
  const letters = text.filter(item => item.kind === 'text');
  const color = resolveColorText(threeD.extrusionColor, colors);
  const copies = depth > 0 ? Math.min(mostCopies, Math.ceil(wayBack(view, block, depth) / letterStep)) : 0;
  const bodies = Array.from({ length: copies }, (_, at) =>
    seenPrimitives(letters.map(bodyLetters(color)), view, depth * (1 - at / copies)),
  );
  return [...bodies.flat(), ...seenPrimitives(text, view)];
}

/** Text turns about its own middle, not that of its shape. */
function blockFrame(text: readonly Primitive[], { rotation = 0 }: ShapeFrame): ShapeFrame | undefined {
  const upright = transformAffine({ x: 0, y: 0, rotation });
  const block = textBlock(text, upright);
  if (!block) return undefined;
  const { width, height } = block;
  const [x, y] = mapPoint(upright, block.x + width / 2, block.y + height / 2);
  return { x: x - width / 2, y: y - height / 2, width, height, rotation };
}

/** How far apart front and back are seen. */
function wayBack(view: SpaceView, { x, y, width, height }: ShapeFrame, depth: number): number {
  const corners = [
    [x, y],
    [x + width, y + height],
  ] as const;
  return Math.max(
    ...corners.map(([right, down]) => {
      const [front, back] = [seenPoint(view, right, down), seenPoint(view, right, down, -depth)];
      return Math.hypot(front[0] - back[0], front[1] - back[1]);
    }),
  );
}

/** Letters that tell no place: they are neither found nor read aloud. */
const bodyLetters = (color: string | undefined) => {
  const fonts = new Map<SceneFont, SceneFont>();
  return ({ source: _, block: _block, hyperlink: _link, ...item }: TextPrimitive): TextPrimitive => {
    const { family, size, bold, italic, fallbackFamilies, alternativeFamily, letterSpacing, scaleX } =
      item.font;
    const { kerning, fontFeatureSettings } = item.font;
    const font = fonts.get(item.font) ?? {
      family,
      size,
      color: darkened(color ?? item.font.color, letterLight),
      ...(bold && { bold }),
      ...(italic && { italic }),
      ...(fallbackFamilies && { fallbackFamilies }),
      ...(alternativeFamily && { alternativeFamily }),
      ...(letterSpacing && { letterSpacing }),
      ...(scaleX && { scaleX }),
      // With other ligatures the letters would stand elsewhere than their faces.
      ...(kerning !== undefined && { kerning }),
      ...(fontFeatureSettings && { fontFeatureSettings }),
    };
    fonts.set(item.font, font);
    return { ...item, font };
  };
};
