// Rectangles, lines and paths: fills, gradients, patterns and strokes.

import { grow } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, LinePrimitive, PathPrimitive, RectPrimitive } from '#types/scene.ts';
import { apart } from './colors.ts';
import { gradientStyle, paintRings } from './gradients.ts';
import { blurLayer, drawLayer, finestOfBlur, isSharpened, putLayer, seenWidth } from './layers.ts';
import { paintPattern } from './paint-pattern.ts';
import { commandBounds, traceCommands } from './paths.ts';

/**
 * Fill, pattern and stroke are painted in this order, so the outline ends up on top. The stroke is
 * centered on the box's edge, so half its width lies outside.
 */
export function paintRect(context: PaintContext, item: RectPrimitive): void {
  const { x, y, width, height } = item;
  if (item.fill) {
    context.fillStyle = item.fill;
    context.fillRect(x, y, width, height);
  }
  if (item.pattern) paintPattern(context, item, item.pattern);
  if (!item.stroke) return;
  context.strokeStyle = item.stroke;
  context.lineWidth = item.strokeWidth ?? 1;
  // An empty list makes the line solid again; otherwise the dashes of an earlier primitive would
  // carry over.
  context.setLineDash([...(item.dash ?? [])]);
  context.strokeRect(x, y, width, height);
}

export function paintLine(context: PaintContext, item: LinePrimitive): void {
  // Put as a negation so that NaN is refused along with zero and less. A canvas ignores such a
  // `lineWidth` and would stroke with the width set before.
  if (!(item.width > 0)) return;
  // A PDF has no pixels: there lines lie where the text beside them expects them.
  const [x1, y1, x2, y2] =
    item.snapToPixels && !isSharpened(context)
      ? snappedLine(context, item)
      : [item.x1, item.y1, item.x2, item.y2];
  context.strokeStyle = item.color;
  context.lineWidth = item.width;
  if (paintFilledDashes(context, item, x1, y1, x2, y2)) return;
  context.setLineDash([...(item.dash ?? [])]);
  context.lineDashOffset = item.dashOffset ?? 0;
  context.lineCap = 'butt';
  context.beginPath();
  context.moveTo(x1, y1);
  context.lineTo(x2, y2);
  context.stroke();
  // `paintRect` sets its dashes but no offset, so one left here would shift them.
  context.lineDashOffset = 0;
}

/**
 * Draws the dots of thin upright and level lines as exact rectangles, which strokes would widen. Answers
 * whether it did.
 */
function paintFilledDashes(
  context: PaintContext,
  line: LinePrimitive,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
): boolean {
  const [on = 0, off = 0] = line.dash ?? [];
  const isLevel = y1 === y2;
  // Other dash lists, slanted lines and lines with a transform of their own go back to the caller,
  // which strokes them.
  if (!line.fillDashes || line.transform || line.dash?.length !== 2 || !(isLevel || x1 === x2)) return false;
  if (!(on > 0 && off > 0 && Number.isFinite(on + off))) return false;
  const { b, c } = context.getTransform();
  if (b !== 0 || c !== 0) return false;
  const period = on + off;
  // Brings any offset into 0 up to the period, negative ones too: with a period of 5, an offset of
  // -2 becomes 3.
  const phase = (((line.dashOffset ?? 0) % period) + period) % period;
  const length = isLevel ? Math.abs(x2 - x1) : Math.abs(y2 - y1);
  const half = line.width / 2;
  context.fillStyle = line.color;
  // Starts before the line so that a dash cut by its beginning still shows. With 3 on, 2 off, a
  // phase of 1 and a length of 10, the dashes cover 0 to 2, 4 to 7 and 9 to 10.
  for (let start = -phase; start < length; start += period) {
    const from = Math.max(0, start);
    const size = Math.min(length, start + on) - from;
    if (!(size > 0)) continue;
    // Dashes are counted from the first end, but a rectangle needs its left or upper edge. On a
    // line from 10 to 0, the dash from 4 to 7 begins at 10 - 4 - 3 = 3.
    if (isLevel) context.fillRect(x2 < x1 ? x1 - from - size : x1 + from, y1 - half, size, 2 * half);
    else context.fillRect(x1 - half, y2 < y1 ? y1 - from - size : y1 + from, 2 * half, size);
  }
  return true;
}

/** Moves an upright or level line so that its stroke covers whole device pixels. */
function snappedLine(context: PaintContext, line: LinePrimitive): [number, number, number, number] {
  const { x1, y1, x2, y2, width } = line;
  const { a, b, c, d, e, f } = context.getTransform();
  if (b !== 0 || c !== 0 || !(x1 === x2 || y1 === y2)) return [x1, y1, x2, y2];
  const snap = (value: number, scale: number, origin: number) => {
    const pixels = Math.max(1, Math.round(width * Math.abs(scale)));
    const middle = (pixels % 2) / 2;
    return (Math.round(value * scale + origin - middle) + middle - origin) / scale;
  };
  if (x1 === x2) return [snap(x1, a, e), y1, snap(x1, a, e), y2];
  return [x1, snap(y1, d, f), x2, snap(y1, d, f)];
}

/** The path's own fill and stroke, in the context's current plane. */
export function paintPlainPath(context: PaintContext, item: PathPrimitive): void {
  // Called anew before the pattern and the stroke, because painting a pattern may begin another
  // path, and `restore` doesn't bring back the old one.
  const trace = () => {
    context.beginPath();
    traceCommands(context, item.commands, item.x, item.y);
  };
  trace();
  if (item.blend) context.globalCompositeOperation = item.blend;
  if (item.fill) {
    context.fillStyle = item.fill;
    context.fill();
  }
  if (item.gradient) fillWithGradient(context, item, item.gradient);
  if (item.pattern) {
    context.save();
    trace();
    context.clip();
    // Parts of an outline may reach beyond the item's box, such as the tail of a callout.
    const bounds = commandBounds(item.commands);
    if (bounds) {
      // The bounds are relative to the item, the area is in scene units. The pattern starts at the
      // item's position unless it names an origin, which wins because it is spread last.
      const area = { ...bounds, x: bounds.x + item.x, y: bounds.y + item.y };
      paintPattern(context, area, { origin: { x: item.x, y: item.y }, ...item.pattern });
    }
    context.restore();
  }
  if (item.stroke) strokePath(context, item, trace);
  // Goes back to the default rather than to the mode before, so a caller's own blend mode doesn't
  // outlast a blended path.
  if (item.blend) context.globalCompositeOperation = 'source-over';
}

/**
 * A canvas strokes only astride the outline. For a line inside, it clips to the shape and doubles
 * the width: of 6 units drawn for a width of 3, the inner 3 remain. Paths that are never closed
 * are stroked as usual.
 */
function strokePath(context: PaintContext, item: PathPrimitive, trace: () => void): void {
  trace();
  const isInside = item.strokeInside && item.commands.some(command => command[0] === 'Z');
  if (isInside) {
    context.save();
    context.clip();
  }
  const gradient = item.strokeGradient && gradientStyle(context, item.strokeGradient, item);
  // The plain color stands in where no gradient style can be made. `paintPlainPath` comes here
  // only if `stroke` is set, so a stroke gradient alone draws nothing.
  context.strokeStyle = gradient ?? item.stroke!;
  context.lineWidth = strokeWidthOf(context, item) * (isInside ? 2 : 1);
  context.lineCap = item.lineCap ?? 'butt';
  context.lineJoin = item.lineJoin ?? 'miter';
  context.miterLimit = item.miterLimit ?? 10;
  context.setLineDash([...(item.dash ?? [])]);
  context.lineDashOffset = item.dashOffset ?? 0;
  context.stroke();
  context.lineDashOffset = 0;
  if (isInside) context.restore();
}

const strokeWidthOf = (context: PaintContext, { strokeWidth = 1, deviceHairline }: PathPrimitive): number =>
  deviceHairline ? seenWidth(context, strokeWidth) : strokeWidth;

/** A path as it looks out of focus: the soft copy that stands for a shadow. A sharp one has no blur. */
export function paintBlurred(context: PaintContext, item: PathPrimitive, blur: number): void {
  const bounds = commandBounds(item.commands);
  if (!bounds) return;
  const box = { ...bounds, x: bounds.x + item.x, y: bounds.y + item.y };
  // The layer must hold what the blur spreads beyond the outline: a blur of 8 with a stroke of 2
  // gives 18 units on each side.
  const room = 2 * blur + (item.stroke ? (item.strokeWidth ?? 1) : 0);
  const finest = finestOfBlur(blur / 2);
  const { fill, stroke } = item;
  // Fill and line are one form: where they overlap, as much shines through as elsewhere.
  const { opaque, alpha } = fill && fill === stroke ? apart(fill) : { opaque: fill, alpha: 1 };
  if (blur === 0 && alpha === 1) {
    paintPlainPath(context, item);
    return;
  }
  // Drawn opaque here and made translucent only as a whole layer. Painted one over the other at
  // 0.5, fill and line would reach 0.75 where they overlap.
  const form = alpha < 1 && opaque ? { ...item, fill: opaque, stroke: opaque } : item;
  const layer = drawLayer(context, grow(box, room), target => paintPlainPath(target, form), finest);
  if (!layer) return;
  context.save();
  // Multiplied, so that an alpha already set on the context still counts.
  context.globalAlpha *= alpha;
  putLayer(context, blurLayer(layer, blur / 2));
  context.restore();
}

function fillWithGradient(
  context: PaintContext,
  box: Box,
  gradient: NonNullable<PathPrimitive['gradient']>,
): void {
  // Needs the outline as the current path. Without a style for the canvas, rings are painted
  // within the outline as a clip.
  const style = gradientStyle(context, gradient, box);
  if (style) {
    context.fillStyle = style;
    context.fill();
    return;
  }
  context.save();
  context.clip();
  paintRings(context, gradient, box);
  context.restore();
}
