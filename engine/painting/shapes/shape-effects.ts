// Shadows, glows and reflections of drawn objects, as primitives around those of the object itself.
import { type ColorsBySlot, resolveColorText } from '#drawing/colors/color-text.ts';
import { presetShadowCopies } from '#drawing/effects/preset-shadows.ts';
import type { Effects, OuterShadow, Reflection } from '#drawing/model/effects.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import { channelsOf, cssWithAlpha } from '#painting/painter/colors.ts';
import { invert, mapBox, multiply, transformAffine } from '#painting/scene/affine.ts';
import { anchoredScaleSkew, anchorOf } from '#painting/scene/anchored-map.ts';
import { intoPlane, type ShapePlane } from '#painting/scene/shape-frame.ts';
import type { Box, ImagePrimitive, Matrix, PathPrimitive, Primitive, ReflectionPaint } from '#types/scene.ts';
import { mapCommands } from './outlines.ts';

type Point = readonly [number, number];

const towards = (distance: number, degrees: number): Point => {
  const angle = (degrees * Math.PI) / 180;
  return [distance * Math.cos(angle), distance * Math.sin(angle)];
};

const shownColor = (color: ColorText, opacity: number, colors: ColorsBySlot) =>
  cssWithAlpha(resolveColorText(color, colors) ?? '#000000', opacity);

const isFilled = ({ fill, gradient, pattern }: PathPrimitive): boolean =>
  Boolean(fill || gradient || pattern);

/** The outlines that an effect follows: what is filled, or the lines of a shape without a fill. */
function silhouettes(painted: readonly Primitive[]): PathPrimitive[] {
  const paths = painted.flatMap(item =>
    item.kind === 'path' ? [item] : item.kind === 'image' ? [imageOutline(item)] : [],
  );
  const filled = paths.filter(isFilled);
  return filled.length ? filled : paths;
}

function imageOutline(image: ImagePrimitive): PathPrimitive {
  const { x, y, width, height, transform, clipPath } = image;
  const place = clipPath ?? { x, y };
  return {
    kind: 'path',
    x: place.x,
    y: place.y,
    width,
    height,
    commands: clipPath?.commands ?? [
      ['M', 0, 0],
      ['L', width, 0],
      ['L', width, height],
      ['L', 0, height],
      ['Z'],
    ],
    fill: '#000000',
    ...(transform && { transform }),
  };
}

/** What lies below the object, back to front: its reflection, its shadow, its glow. */
export function effectsBelow(
  painted: readonly Primitive[],
  effects: Effects,
  plane: ShapePlane,
  colors: ColorsBySlot,
): Primitive[] {
  const { reflection, shadow, presetShadow, glow } = effects;
  const shadows = shadow ? [shadow] : presetShadowCopies(presetShadow);
  return [
    ...(reflection ? reflected(painted, reflection, plane) : []),
    ...shadows.flatMap(each => shadowOf(painted, each, plane, colors)),
    ...(glow && glow.radiusPt > 0
      ? glowOf(painted, glow.radiusPt, shownColor(glow.color, glow.opacity, colors))
      : []),
  ];
}

const outlineOnly = ({ kind, x, y, width, height, commands, transform }: PathPrimitive): PathPrimitive => ({
  kind,
  x,
  y,
  width,
  height,
  commands,
  ...(transform && { transform }),
});

/** Whatever is painted glows: the pixels of pictures, fills, and the lines of what has no fill. */
function glowOf(painted: readonly Primitive[], radius: number, color: string): Primitive[] {
  const [blur, grown] = [0.34 * radius, 0.475 * radius];
  const pictures = painted.filter(item => item.kind === 'image');
  const paths = pictures.length > 0 ? painted.filter(isLine) : silhouettes(painted);
  return [
    ...pictures.map(({ source: _, ...picture }) => ({ ...picture, cast: { color, blur, grown } })),
    ...paths.map(path => ({
      ...outlineOnly(path),
      ...(isFilled(path) && { fill: color }),
      stroke: color,
      strokeWidth: 2 * grown + (path.stroke ? (path.strokeWidth ?? 1) : 0),
      lineJoin: 'round' as const,
      blur,
    })),
  ];
}

/** The picture elsewhere and at another size; pictures can't be skewed. */
function mappedImage({ source: _, ...image }: ImagePrimitive, matrix: Matrix): ImagePrimitive {
  const [a, , , d, e, f] = matrix;
  const moved = <B extends Box>(box: B): B => ({
    ...box,
    x: a * box.x + e,
    y: d * box.y + f,
    width: a * box.width,
    height: d * box.height,
  });
  const { clipPath, tile, upright: turned } = image;
  const upright: Matrix = [a, 0, 0, d, e, f];
  return {
    ...moved(image),
    ...(tile && { tile: moved(tile) }),
    ...(turned && { upright: { ...turned, x: a * turned.x + e, y: d * turned.y + f } }),
    ...(clipPath && {
      clipPath: {
        x: 0,
        y: 0,
        commands: mapCommands(mapCommands(clipPath.commands, [1, 0, 0, 1, clipPath.x, clipPath.y]), upright),
        ...(clipPath.box && { box: moved(clipPath.box) }),
      },
    }),
  };
}

/** What light shines through throws a fainter shadow. */
function densityOf({ fill, gradient }: PathPrimitive): number {
  const colors = fill ? [fill] : (gradient?.stops.map(stop => stop.color) ?? []);
  const densities = colors.map(color => channelsOf(color)?.[3] ?? 1);
  return densities.length ? densities.reduce((sum, each) => sum + each, 0) / densities.length : 1;
}

/** Shadows fall on the page, whichever way the object is turned, unless they turn with it. */
function shadowOf(
  painted: readonly Primitive[],
  shadow: OuterShadow,
  plane: ShapePlane,
  colors: ColorsBySlot,
): Primitive[] {
  const thrown = towards(shadow.distPt, shadow.dirDeg);
  const offset = shadow.rotateWithShape ? thrown : intoPlane(plane, thrown);
  const skewed = {
    scaleX: shadow.scaleX,
    scaleY: shadow.scaleY,
    skewX: shadow.skewXDeg,
    skewY: shadow.skewYDeg,
  };
  const matrix = anchoredScaleSkew(skewed, anchorOf(plane.box, shadow.alignment), offset);
  if (matrix[0] * matrix[3] === matrix[1] * matrix[2]) return [];
  const pictures = painted.filter(item => item.kind === 'image');
  const cast = { color: shownColor(shadow.color, shadow.opacity, colors), blur: shadow.blurPt };
  const casters =
    pictures.length > 0 ? painted.flatMap(item => (isLine(item) ? [item] : [])) : silhouettes(painted);
  return [
    ...pictures.map(picture => ({ ...mappedImage(picture, matrix), cast })),
    ...casters.map(path => shadowOfPath(path, shadow, matrix, colors)),
  ];
}

const isLine = (item: Primitive): item is PathPrimitive =>
  item.kind === 'path' && item.stroke !== undefined && !isFilled(item);

function shadowOfPath(
  path: PathPrimitive,
  shadow: OuterShadow,
  matrix: Matrix,
  colors: ColorsBySlot,
): PathPrimitive {
  const onPlane = mapCommands(path.commands, [1, 0, 0, 1, path.x, path.y]);
  const hasFill = isFilled(path);
  const { stroke, strokeWidth, dash } = path;
  const color = shownColor(shadow.color, shadow.opacity * densityOf(path), colors);
  return {
    ...outlineOnly(path),
    x: 0,
    y: 0,
    commands: mapCommands(onPlane, matrix),
    ...(hasFill && { fill: color }),
    ...(stroke && { stroke: color, ...(strokeWidth && { strokeWidth }) }),
    ...(!hasFill && dash && { dash }),
    // Also a sharp shadow of fill and line is one form.
    ...((shadow.blurPt > 0 || (hasFill && stroke)) && { blur: shadow.blurPt }),
  };
}

/** How an object is mirrored that fills the plane's box. Most reflections lie below it, whichever way it is turned. */
export function reflectionPaint(reflection: Reflection, { box, transform }: ShapePlane): ReflectionPaint {
  const { scaleX, scaleY, skewXDeg: skewX, skewYDeg: skewY } = reflection;
  const offset = towards(reflection.distancePt, reflection.directionDeg);
  const mirrorAt = (seen: Box) =>
    anchoredScaleSkew({ scaleX, scaleY, skewX, skewY }, anchorOf(seen, reflection.alignment), offset);
  const toPage = transformAffine(transform);
  const back = reflection.rotateWithShape ? undefined : invert(toPage);
  return {
    matrix: back ? multiply(multiply(back, mirrorAt(mapBox(toPage, box))), toPage) : mirrorAt(box),
    startOpacity: reflection.startOpacity,
    startPosition: reflection.startPosition,
    endOpacity: reflection.endOpacity,
    endPosition: reflection.endPosition,
    ...(reflection.blurPt > 0 && { blur: reflection.blurPt }),
  };
}

/** Copies of everything that the object shows; they share one record and so fade as one. */
function reflected(painted: readonly Primitive[], reflection: Reflection, plane: ShapePlane): Primitive[] {
  const record = reflectionPaint(reflection, plane);
  return painted.flatMap(({ source: _, ...item }) =>
    item.kind === 'path' || item.kind === 'image' ? [{ ...item, reflection: record } as Primitive] : [],
  );
}

/** A shadow that falls into the object from its own edge, over its fill. */
export function innerShadows(
  painted: readonly Primitive[],
  effects: Effects,
  plane: ShapePlane,
  colors: ColorsBySlot,
): Primitive[] {
  const { innerShadow } = effects;
  if (!innerShadow) return [];
  const [dx, dy] = towards(innerShadow.distPt, innerShadow.dirDeg);
  const [a, b, c, d] = transformAffine(plane.transform);
  const record = {
    color: shownColor(innerShadow.color, innerShadow.opacity, colors),
    blur: innerShadow.blurPt,
    dx: a * dx + c * dy,
    dy: b * dx + d * dy,
    padding: innerShadow.distPt + 2 * innerShadow.blurPt,
  };
  return painted.flatMap((item): Primitive[] => {
    if (item.kind === 'image') return [{ ...item, innerShadow: record }];
    if (item.kind !== 'path' || !isFilled(item)) return [];
    const outline = outlineOnly(item);
    // Light also comes through a fill that isn't opaque: there the shadow falls on what is left of it.
    const density = densityOf(item);
    const through = (1 - density) * density * innerShadow.opacity;
    const veil = shownColor(innerShadow.color, through, colors);
    return [...(through > 0 ? [{ ...outline, fill: veil }] : []), { ...outline, innerShadow: record }];
  });
}

/** The object with the shadows that fall into it: they lie over its fills and below its lines. */
export function shadedInside(
  painted: readonly Primitive[],
  shadows: readonly Primitive[],
): readonly Primitive[] {
  if (shadows.length === 0) return painted;
  const fills = painted.flatMap((item): Primitive[] => {
    if (item.kind !== 'path') return [item];
    const { stroke: _, strokeGradient: __, ...filled } = item;
    return isFilled(item) ? [filled] : [];
  });
  const lines = painted.flatMap(item => {
    if (item.kind !== 'path' || !(item.stroke || item.strokeGradient)) return [];
    const { fill: _, gradient: __, pattern: ___, ...line } = item;
    return [line];
  });
  return [...fills, ...shadows, ...lines];
}

/** The object with its edge fading out; all its parts fade at their common edge. */
export function softEdged(painted: readonly Primitive[], radius: number | undefined): readonly Primitive[] {
  if (!radius) return painted;
  return painted.map(item => {
    if (item.kind === 'path') return { ...item, softEdge: radius };
    return item.kind === 'image' ? { ...item, shapeSoftEdge: radius } : item;
  });
}

/**
 * Mirrored copies of a shape's text right behind those of its outline: a shape and its text are reflected
 * together. Without a reflection the primitives stay as they are.
 */
export function reflectShapeText(
  shape: readonly Primitive[],
  text: readonly Primitive[],
): readonly Primitive[] {
  const first = shape.findIndex(item => item.kind === 'path' && item.reflection);
  const lead = shape[first];
  const reflection = lead?.kind === 'path' ? lead.reflection : undefined;
  if (!lead || !reflection) return shape;
  const copies = mirroredText(text, reflection, transformAffine(lead.transform));
  let end = first;
  while (end < shape.length && (shape[end] as PathPrimitive).reflection === reflection) end++;
  return [...shape.slice(0, end), ...copies, ...shape.slice(end)];
}

/** `plane` leads from where the reflection was worked out to the page. */
export function mirroredText(
  text: readonly Primitive[],
  reflection: ReflectionPaint,
  plane: Matrix,
): Primitive[] {
  const back = invert(plane);
  if (!back) return [];
  const mirror = multiply(multiply(plane, reflection.matrix), back);
  return text.flatMap(item => {
    if (item.kind !== 'text' || !item.text.trim()) return [];
    const { source: _, clip, ...copy } = item;
    const matrix = multiply(mirror, transformAffine(item.transform));
    return [{ ...copy, shapeReflection: { reflection, matrix, ...(clip && { clip }) } }];
  });
}
