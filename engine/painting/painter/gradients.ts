// Gradients over a box, as fill styles of a canvas or, where a canvas has none of that kind, painted ring by ring.
import { aroundTurned } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, GradientPaint } from '#types/scene.ts';
import { colorRamp, type Stop } from './color-ramp.ts';
import { channelsOf } from './colors.ts';

/** From corner to corner of the box, at the gradient's angle. */
function linearPoints(
  { x, y, width, height }: Box,
  angle = 0,
  scaled = false,
): [x0: number, y0: number, x1: number, y1: number] {
  let dx = Math.cos((angle * Math.PI) / 180);
  let dy = Math.sin((angle * Math.PI) / 180);
  if (scaled && width > 0 && height > 0) {
    const length = Math.hypot(dx / width, dy / height);
    [dx, dy] = [dx / width / length, dy / height / length];
  }
  const half = (Math.abs(width * dx) + Math.abs(height * dy)) / 2;
  const [cx, cy] = [x + width / 2, y + height / 2];
  return [cx - dx * half, cy - dy * half, cx + dx * half, cy + dy * half];
}

/** Nothing for gradients that follow a rectangle: no canvas has such a style (`paintRings` draws them). */
export function gradientStyle(
  context: PaintContext,
  gradient: GradientPaint,
  box: Box,
): CanvasGradient | undefined {
  if (!gradient.stops.length || isRectangular(gradient)) return undefined;
  const over = boxOf(gradient, box);
  const style =
    gradient.kind === 'linear'
      ? context.createLinearGradient(...linearPoints(over, gradient.angle, gradient.scaled))
      : radialStyle(context, gradient, over);
  for (const stop of colorRamp(gradient)) style.addColorStop(stop.position, stop.color);
  return style;
}

function partOf(space: Box | undefined, box: Box): Box {
  if (!space) return box;
  return {
    x: box.x + space.x * box.width,
    y: box.y + space.y * box.height,
    width: space.width * box.width,
    height: space.height * box.height,
  };
}

/** The box over which the colors run. */
const boxOf = ({ space, upright = 0 }: GradientPaint, box: Box): Box =>
  upright ? aroundTurned(partOf(space, box), upright) : partOf(space, box);

/** Turned back about the middle of a box. */
function turnedBack(
  { x, y, width, height }: Box,
  degrees: number,
  point: readonly [number, number],
): readonly [number, number] {
  const angle = (-degrees * Math.PI) / 180;
  const [cx, cy] = [x + width / 2, y + height / 2];
  const [dx, dy] = [point[0] - cx, point[1] - cy];
  return [cx + dx * Math.cos(angle) - dy * Math.sin(angle), cy + dx * Math.sin(angle) + dy * Math.cos(angle)];
}

const isRectangular = (gradient: GradientPaint): boolean =>
  gradient.kind === 'path' && gradient.path !== 'circle';

const centered = { left: 0.5, top: 0.5, right: 0.5, bottom: 0.5 };

/** Circles around the middle of the focus, the last one through the farthest corner. */
function radialStyle(context: PaintContext, gradient: GradientPaint, box: Box): CanvasGradient {
  const focus = gradient.focus ?? centered;
  const reach = partOf(gradient.reach, box);
  // Sides that pass each other leave a point where the first of them lies.
  const middle = (before: number, after: number) => before + Math.max(0, 1 - before - after) / 2;
  const fx = box.x + middle(focus.left, focus.right) * box.width;
  const fy = box.y + middle(focus.top, focus.bottom) * box.height;
  const across = Math.max(Math.abs(fx - reach.x), Math.abs(reach.x + reach.width - fx));
  const down = Math.max(Math.abs(fy - reach.y), Math.abs(reach.y + reach.height - fy));
  const [x, y] = gradient.upright ? turnedBack(box, gradient.upright, [fx, fy]) : [fx, fy];
  return context.createRadialGradient(x, y, 0, x, y, Math.hypot(across, down));
}

/** Fills the current clip with a gradient that spreads from its focus to the box's sides; it may turn the context. */
export function paintRings(context: PaintContext, gradient: GradientPaint, own: Box): void {
  const box = boxOf(gradient, own);
  if (gradient.upright) turnAbout(context, box, -gradient.upright);
  const reach = partOf(gradient.reach, box);
  const { left, top, right, bottom } = gradient.focus ?? centered;
  const stops = colorRamp(gradient);
  const first = stops[0];
  if (!first) return;
  const rings = Math.min(128, Math.max(16, Math.ceil(Math.max(box.width, box.height))));
  const colorAt = colorsAlong(stops);
  for (let ring = rings; ring >= 0; ring--) {
    const out = ring / rings;
    context.fillStyle = colorAt(out);
    const between = (focus: number, edge: number) => focus + (edge - focus) * out;
    context.fillRect(
      between(box.x + box.width * left, reach.x),
      between(box.y + box.height * top, reach.y),
      between(box.width * (1 - left - right), reach.width),
      between(box.height * (1 - top - bottom), reach.height),
    );
  }
}

/** Turns the context about the middle of a box. */
export function turnAbout(context: PaintContext, { x, y, width, height }: Box, degrees: number): void {
  context.translate(x + width / 2, y + height / 2);
  context.rotate((degrees * Math.PI) / 180);
  context.translate(-x - width / 2, -y - height / 2);
}

/** The color at each place between 0 and 1; colors that can't be mixed change at once. */
function colorsAlong(stops: readonly Stop[]): (position: number) => string {
  const known = stops.map(stop => ({ ...stop, channels: channelsOf(stop.color) }));
  return position => {
    const next = known.findIndex(stop => stop.position >= position);
    if (next === 0) return known[0]!.color;
    if (next < 0) return known.at(-1)!.color;
    const [from, to] = [known[next - 1]!, known[next]!];
    const share = (position - from.position) / (to.position - from.position || 1);
    if (!from.channels || !to.channels) return share < 0.5 ? from.color : to.color;
    const mixed = from.channels.map((value, index) => value + (to.channels![index]! - value) * share);
    return `rgba(${mixed.slice(0, 3).map(Math.round).join(', ')}, ${mixed[3]!.toFixed(4)})`;
  };
}
