// Effects of shapes. Neighbors that share one effect are one silhouette: a can's body and lid cast one shadow
// and fade at their common edge.
import {
  boundsOf,
  grow,
  invert,
  mapBox,
  mapPoint,
  multiply,
  transformAffine,
} from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, ImagePrimitive, Matrix, PathPrimitive, Primitive, ReflectionPaint } from '#types/scene.ts';
import {
  blurLayer,
  composeLayer,
  drawLayer,
  finestOfBlur,
  type Layer,
  paintShadowInside,
  putLayer,
} from './layers.ts';
import { clipTo, commandBounds, traceCommands } from './paths.ts';

/** Paints one item without its shared effect, in its own transform and clip. */
export type PaintItem = (context: PaintContext, item: Primitive) => void;

/** What neighbors must share to be painted as one; nothing for an item that stands alone. */
function sharedEffect(item: Primitive): unknown {
  if (item.rasterGroup) return item.rasterGroup;
  const reflection = reflectionOf(item);
  if (reflection) return reflection;
  if (item.kind === 'path') return item.innerShadow ?? (item.softEdge || undefined);
  if (item.kind !== 'image') return undefined;
  if (item.innerShadow) return item.innerShadow;
  return item.shapeSoftEdge || (item.softEdge ? item : undefined);
}

function reflectionOf(item: Primitive): ReflectionPaint | undefined {
  if (item.kind === 'path' || item.kind === 'image') return item.reflection;
  return item.kind === 'text' ? item.shapeReflection?.reflection : undefined;
}

/** Where the run of items that are painted as one with the item at `start` ends. */
export function effectRunEnd(items: readonly Primitive[], start: number): number {
  const effect = sharedEffect(items[start]!);
  let end = start + 1;
  if (effect === undefined) return end;
  while (end < items.length && sharedEffect(items[end]!) === effect) end++;
  return end;
}

/** Whether the item needs `paintEffectRun`, alone or with its neighbors. */
export const hasSharedEffect = (item: Primitive): boolean => sharedEffect(item) !== undefined;

/** Paints items that share an effect, in page coordinates. */
export function paintEffectRun(
  context: PaintContext,
  items: readonly Primitive[],
  paintItem: PaintItem,
): void {
  const first = items[0]!;
  if (reflectionOf(first)) paintReflected(context, items, reflectionOf(first)!, paintItem);
  else if ((first.kind === 'path' || first.kind === 'image') && first.innerShadow)
    paintInnerShadow(context, items, first.innerShadow, paintItem);
  else paintSoftEdged(context, items as readonly (PathPrimitive | ImagePrimitive)[], paintItem);
}

/** The box of an item in its own plane, as far as its outline reaches. */
function localBox(item: Primitive): Box | undefined {
  if (item.kind === 'line')
    return boundsOf([
      [item.x1, item.y1],
      [item.x2, item.y2],
    ]);
  if (item.kind === 'text') {
    const { size } = item.font;
    const width = item.layoutWidth ?? item.text.length * size;
    return { x: item.x, y: item.y - size, width, height: 1.3 * size };
  }
  if (item.kind !== 'path') return item;
  const bounds = commandBounds(item.commands);
  return bounds && { ...bounds, x: bounds.x + item.x, y: bounds.y + item.y };
}

function unionOf(boxes: readonly (Box | undefined)[]): Box | undefined {
  const known = boxes.filter(box => box !== undefined);
  if (known.length === 0) return undefined;
  return boundsOf(
    known.flatMap(
      box =>
        [
          [box.x, box.y],
          [box.x + box.width, box.y + box.height],
        ] as const,
    ),
  );
}

const strokeOf = (item: Primitive) => (item.kind === 'path' && item.stroke ? (item.strokeWidth ?? 1) : 0);

/** The box that the items fill on the page. */
function pageBox(items: readonly Primitive[]): Box | undefined {
  return unionOf(
    items.map(item => {
      const box = localBox(item);
      return box && mapBox(transformAffine(item.transform), grow(box, strokeOf(item) / 2));
    }),
  );
}

/** From an item's own plane to where its mirrored copy stands. */
function mirroredPlane(item: Primitive, reflection: ReflectionPaint): Matrix {
  if (item.kind === 'text' && item.shapeReflection) return item.shapeReflection.matrix;
  return multiply(transformAffine(item.transform), reflection.matrix);
}

/** The copy fades from the edge at which it touches its object, which is the foot of the unmirrored shape. */
function paintReflected(
  context: PaintContext,
  items: readonly Primitive[],
  reflection: ReflectionPaint,
  paintItem: PaintItem,
): void {
  const shapes = items.filter(item => item.kind !== 'text');
  const lead = shapes[0] ?? items[0]!;
  const foot = unionOf((shapes.length ? shapes : items).map(localBox));
  const around = unionOf(
    items.map(item => {
      const box = localBox(item);
      return box && mapBox(mirroredPlane(item, reflection), grow(box, strokeOf(item) / 2));
    }),
  );
  if (!foot || !around) return;
  const layer = drawLayer(context, grow(around, 2 * (reflection.blur ?? 0)), target => {
    for (const item of items) {
      target.save();
      const clip = item.kind === 'text' ? item.shapeReflection?.clip : undefined;
      if (clip) clipTo(target, clip);
      target.transform(...mirroredPlane(item, reflection));
      paintItem(target, withoutPlace(item));
      target.restore();
    }
  });
  if (!layer) return;
  const plane = mirroredPlane(lead, reflection);
  const back = invert(transformAffine(lead.transform));
  const [near, far] = endsAlong(back ? multiply(back, plane) : reflection.matrix, foot);
  fade(layer, mapPoint(plane, ...near), mapPoint(plane, ...far), reflection);
  putLayer(context, blurLayer(layer, (reflection.blur ?? 0) / 2));
}

type Point = readonly [x: number, y: number];

/** Where the box begins and ends along the direction that the mirror turns round, the end that stays nearest first. */
function endsAlong(mirror: Matrix, { x, y, width, height }: Box): readonly [near: Point, far: Point] {
  const [ax, ay] = turnedDirection(mirror);
  const middle: Point = [x + width / 2, y + height / 2];
  const reach = (Math.abs(ax) * width + Math.abs(ay) * height) / 2;
  const at = (distance: number): Point => [middle[0] + ax * distance, middle[1] + ay * distance];
  const moved = (point: Point) => {
    const [toX, toY] = mapPoint(mirror, ...point);
    return Math.hypot(toX - point[0], toY - point[1]);
  };
  const ends = [at(reach), at(-reach)] as const;
  return moved(ends[0]) <= moved(ends[1]) ? ends : [ends[1], ends[0]];
}

/** The direction that comes out the other way round; down, where there is none. */
function turnedDirection([a, b, c, d]: Matrix): Point {
  const half = (a + d) / 2;
  const factor = half - Math.sqrt(half * half - (a * d - b * c));
  if (!(factor < 0)) return [0, 1];
  const [one, other]: readonly [Point, Point] = [
    [c, factor - a],
    [factor - d, b],
  ];
  const [x, y] = Math.hypot(...one) >= Math.hypot(...other) ? one : other;
  const length = Math.hypot(x, y);
  return length > 0 ? [x / length, y / length] : [0, 1];
}

const withoutPlace = ({ transform: _, clip: __, ...item }: Primitive): Primitive => item as Primitive;

function fade(
  { context, box }: Layer,
  near: readonly [number, number],
  far: readonly [number, number],
  stops: ReflectionPaint,
): void {
  const style = context.createLinearGradient(...near, ...far);
  for (const [position, alpha] of reflectionStops(stops))
    style.addColorStop(position, `rgba(0, 0, 0, ${alpha})`);
  context.save();
  context.globalCompositeOperation = 'destination-in';
  context.fillStyle = style;
  context.fillRect(box.x, box.y, box.width, box.height);
  context.restore();
}

export interface Fade {
  readonly startOpacity: number;
  readonly startPosition: number;
  readonly endOpacity: number;
  readonly endPosition: number;
}

/** Opacity by place from the near edge of a mirrored copy to its far one. An end before the start is a hard step. */
export function reflectionStops(stops: Fade): [position: number, alpha: number][] {
  const clamp = (value: number) => Math.min(1, Math.max(0, value));
  const start = clamp(stops.startPosition);
  const end = Math.max(start, clamp(stops.endPosition));
  const [from, to] = [clamp(stops.startOpacity), clamp(stops.endOpacity)];
  return [
    [0, from],
    [start, from],
    [end, to],
    [1, to],
  ];
}

/** Fills every outline of the run in black. */
function drawSilhouette(context: PaintContext, items: readonly Primitive[]): void {
  for (const item of items) {
    context.save();
    if (item.clip) clipTo(context, item.clip);
    context.transform(...transformAffine(item.transform));
    traceOutline(context, item);
    context.fillStyle = '#000000';
    context.fill();
    context.restore();
  }
}

function traceOutline(context: PaintContext, item: Primitive): void {
  context.beginPath();
  if (item.kind === 'path') traceCommands(context, item.commands, item.x, item.y);
  else if (item.kind === 'image' && item.clipPath) {
    traceCommands(context, item.clipPath.commands, item.clipPath.x, item.clipPath.y);
  } else if (item.kind === 'image' && item.shape) traceCommands(context, item.shape, 0, 0);
  else if (item.kind === 'image') context.rect(item.x, item.y, item.width, item.height);
}

function paintInnerShadow(
  context: PaintContext,
  items: readonly Primitive[],
  shadow: NonNullable<PathPrimitive['innerShadow']>,
  paintItem: PaintItem,
): void {
  const box = pageBox(items);
  if (!box) return;
  const around = grow(box, Math.max(shadow.padding, Math.hypot(shadow.dx, shadow.dy) + 2 * shadow.blur));
  // A picture's edges are those of its pixels.
  const draw = (layer: PaintContext) => {
    drawSilhouette(
      layer,
      items.filter(({ kind }) => kind !== 'image'),
    );
    for (const item of items) if (item.kind === 'image') paintItem(layer, item);
  };
  paintShadowInside(context, () => drawLayer(context, around, draw), shadow);
}

/** Paints the run with its common edge fading over `radius` towards the inside. */
function paintSoftEdged(
  context: PaintContext,
  items: readonly (PathPrimitive | ImagePrimitive)[],
  paintItem: PaintItem,
): void {
  const box = pageBox(items);
  const [first] = items;
  const wanted = (first!.kind === 'image' && first!.shapeSoftEdge) || first!.softEdge || 0;
  if (!box) return;
  const radius = Math.min(wanted, Math.min(box.width, box.height) / 2);
  const content = drawLayer(context, box, layer => {
    for (const item of items) paintItem(layer, item);
  });
  if (!content) return;
  composeLayer(content, 'destination-in', softMask(context, items, box, radius) ?? content);
  putLayer(context, content);
}

/** The silhouette, opaque from `radius` inside its edge and fading to nothing at the edge itself. */
function softMask(
  context: PaintContext,
  items: readonly Primitive[],
  box: Box,
  radius: number,
): Layer | undefined {
  const sigma = radius / 5;
  const draw = (layer: PaintContext) => {
    drawSilhouette(layer, items);
    // What lies outside is painted over again, widened inwards: only the core remains, also where outlines overlap.
    const outside = drawLayer(layer, grow(box, radius), around => {
      around.fillRect(
        box.x - 2 * radius,
        box.y - 2 * radius,
        box.width + 4 * radius,
        box.height + 4 * radius,
      );
      around.globalCompositeOperation = 'destination-out';
      drawSilhouette(around, items);
    });
    if (!outside) return;
    layer.globalCompositeOperation = 'destination-out';
    for (let turn = 0; turn < 16; turn++) {
      const angle = (turn * Math.PI) / 8;
      putLayer(layer, outside, (Math.cos(angle) * radius) / 2, (Math.sin(angle) * radius) / 2);
    }
    layer.globalCompositeOperation = 'source-over';
  };
  const mask = drawLayer(context, grow(box, radius), draw, finestOfBlur(sigma));
  return mask && blurLayer(mask, sigma);
}
