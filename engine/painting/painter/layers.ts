// Offscreen canvases on which effects are made before they are put onto the page.
import { grow } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box } from '#types/scene.ts';

/** A canvas that covers a box of the plane in which it was made. */
export interface Layer {
  readonly context: PaintContext;
  readonly box: Box;
  /** Pixels for each unit of that plane. */
  readonly scale: number;
}

const mostPixels = 16_000_000;
const least = new WeakMap<object, number>();

type CanvasMaker = new (width: number, height: number) => HTMLCanvasElement;

/**
 * Asks for layers of at least so many pixels per unit of the page. A page of a PDF has one pixel a point of its
 * own, at which blurs and faded edges would look coarse.
 */
export function sharpenLayers(context: PaintContext, pixelsPerUnit: number): void {
  least.set(context, pixelsPerUnit);
}

/** Whether `sharpenLayers` was asked for: what is painted here will be looked at from closer than it is drawn. */
export const isSharpened = (context: PaintContext): boolean => least.has(context);

/** A canvas like the one being painted; nothing on a host that can't make one. */
export function createLayer(context: PaintContext, width: number, height: number): PaintContext | undefined {
  const canvas = context.canvas as HTMLCanvasElement | undefined;
  const makers: (() => HTMLCanvasElement | OffscreenCanvas | undefined)[] = [
    () => {
      const made = canvas?.ownerDocument?.createElement('canvas');
      if (made) Object.assign(made, { width, height });
      return made;
    },
    () => (typeof OffscreenCanvas === 'undefined' ? undefined : new OffscreenCanvas(width, height)),
    () => canvas && new (canvas.constructor as CanvasMaker)(width, height),
  ];
  for (const make of makers) {
    try {
      const made = make()?.getContext('2d') as PaintContext | null | undefined;
      if (made) return made;
    } catch {
      // The host has no such canvas; the next kind may do.
    }
  }
  return undefined;
}

/** Device pixels for each unit of the context's current plane, along its first axis. */
export function deviceScale(context: PaintContext): number {
  const { a, b } = context.getTransform();
  return Math.hypot(a, b);
}

/** In pixels: a thinner line fades away, and a whole pixel makes the lines of small pages too heavy. */
const thinnestSeen = 0.75;

/**
 * The width of a line that is seen however small a page is shown. PDFs are looked at from any distance, so their lines
 * keep their widths.
 */
export function seenWidth(context: PaintContext, width: number): number {
  return isSharpened(context) ? width : Math.max(width, thinnestSeen / (deviceScale(context) || 1));
}

/**
 * Draws into a layer over `box`, in the same coordinates as the context's own. Nothing for boxes without an
 * area and on hosts without layers. `finest` bounds the pixels for each unit where more of them would not be seen.
 */
export function drawLayer(
  context: PaintContext,
  box: Box,
  draw: (layer: PaintContext) => void,
  finest = Number.POSITIVE_INFINITY,
): Layer | undefined {
  const around = alignToPixels(context, grow(box, 1));
  if (!(box.width > 0 && box.height > 0 && around.width < 1e6 && around.height < 1e6)) return undefined;
  const wanted = Math.min(finest, Math.max(deviceScale(context), least.get(context) ?? 0));
  const scale = Math.min(wanted, Math.sqrt(mostPixels / (around.width * around.height)));
  const width = Math.max(1, Math.round(around.width * scale));
  const height = Math.max(1, Math.round(around.height * scale));
  const layer = createLayer(context, width, height);
  if (!layer) return undefined;
  if (isSharpened(context)) sharpenLayers(layer, scale);
  layer.setTransform(width / around.width, 0, 0, height / around.height, 0, 0);
  layer.translate(-around.x, -around.y);
  draw(layer);
  return { context: layer, box: around, scale };
}

/** Puts the layer's pixels where they were drawn, or `dx`, `dy` beside it. */
export function putLayer(context: PaintContext, layer: Layer, dx = 0, dy = 0): void {
  const { x, y, width, height } = layer.box;
  context.drawImage(layer.context.canvas, x + dx, y + dy, width, height);
}

/** Puts another layer onto this one, such as with `'destination-in'` to keep only what both cover. */
export function composeLayer(layer: Layer, operation: GlobalCompositeOperation, other: Layer): void {
  const { context } = layer;
  context.save();
  context.globalCompositeOperation = operation;
  putLayer(context, other);
  context.restore();
}

/** Pixels for each unit at which a picture that is blurred this much still looks as fine as it can. */
export const finestOfBlur = (sigma: number): number => (sigma > 0 ? 4 / sigma : Number.POSITIVE_INFINITY);

/** The layer's picture, blurred by a Gaussian of this standard deviation in units of its plane. */
export function blurLayer(layer: Layer, sigma: number): Layer {
  if (!(sigma > 0)) return layer;
  const { width, height } = layer.context.canvas;
  const blurred = createLayer(layer.context, width, height);
  if (!blurred) return layer;
  blurred.filter = `blur(${sigma * layer.scale}px)`;
  blurred.drawImage(layer.context.canvas, 0, 0);
  blurred.filter = 'none';
  blurred.setTransform(layer.context.getTransform());
  if (isSharpened(layer.context)) sharpenLayers(blurred, layer.scale);
  return { ...layer, context: blurred };
}

/** Paints every drawn pixel of the layer in one color, keeping how far each is covered. */
export function tintLayer(layer: Layer, color: string): void {
  const { context, box } = layer;
  context.save();
  context.globalCompositeOperation = 'source-in';
  context.fillStyle = color;
  context.fillRect(box.x - 1, box.y - 1, box.width + 2, box.height + 2);
  context.restore();
}

/** Paints the shadow that falls onto a silhouette from its own edge. */
export function paintShadowInside(
  context: PaintContext,
  drawSilhouette: () => Layer | undefined,
  shadow: { readonly color: string; readonly blur: number; readonly dx: number; readonly dy: number },
): void {
  const [mask, outside] = [drawSilhouette(), drawSilhouette()];
  if (!mask || !outside) return;
  const { x, y, width, height } = outside.box;
  outside.context.globalCompositeOperation = 'source-out';
  outside.context.fillStyle = shadow.color;
  outside.context.fillRect(x, y, width, height);
  const cast = blurLayer(outside, shadow.blur / 2);
  const fallen = drawLayer(context, grow(mask.box, -1), layer => putLayer(layer, cast, shadow.dx, shadow.dy));
  if (!fallen) return;
  composeLayer(fallen, 'destination-in', mask);
  putLayer(context, fallen);
}

/** The box out to whole device pixels, so that a layer's pixels fall on the page's and stay sharp. */
function alignToPixels(context: PaintContext, box: Box): Box {
  const { a, b, c, d, e, f } = context.getTransform();
  if (b !== 0 || c !== 0 || a <= 0 || d <= 0 || least.has(context)) return box;
  const left = (Math.floor(box.x * a + e) - e) / a;
  const top = (Math.floor(box.y * d + f) - f) / d;
  const right = (Math.ceil((box.x + box.width) * a + e) - e) / a;
  const bottom = (Math.ceil((box.y + box.height) * d + f) - f) / d;
  return { x: left, y: top, width: right - left, height: bottom - top };
}
