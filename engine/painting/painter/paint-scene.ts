// Paints a laid-out page onto a 2-D canvas: of a page, of a picture or of a PDF. Primitives are painted in
// their order, which is back to front.

import { paintText } from '#painting/painter/letters/paint-text.ts';
import { isSurelyWithin } from '#painting/scene/text-extent.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { setRunFont } from '#painting/text/glyph-run.ts';
import type { Box, Primitive, Scene, TextPrimitive, Transform } from '#types/scene.ts';
import { effectRunEnd, hasSharedEffect, paintEffectRun } from './effects.ts';
import type { SceneImages } from './image-sources.ts';
import { composeLayer, drawLayer, putLayer } from './layers.ts';
import { paintImage } from './paint-image.ts';
import { paintBlurred, paintLine, paintPlainPath, paintRect } from './paint-path.ts';
import { clipTo } from './paths.ts';
import { sceneCandidates } from './visible.ts';

const noImages: SceneImages = new Map();

/** Hears of primitives before they are painted, to mark in the output where something begins. */
export interface PaintMarks {
  begins(index: number): boolean;
  /** May draw at the page's origin; nothing is clipped. */
  begin(): void;
  /** Called before and after each primitive is painted; having called `unclip`, it may add what the clip leaves out. */
  beside?(index: number, side: 'before' | 'after', unclip: () => void): void;
}

/**
 * Paints every primitive at `scale` pixels per scene unit, from the context's current origin. `images` holds
 * the decoded pictures of this scene. With `visible`, in scene units, what surely lies above or below may be
 * left out. The context's state is as before afterwards.
 * `marks` goes with whole pages only.
 */
export function paintScene(
  context: PaintContext,
  scene: Pick<Scene, 'primitives'>,
  scale = 1,
  images: SceneImages = noImages,
  visible?: Box,
  marks?: PaintMarks,
): void {
  const candidates = visible && sceneCandidates(scene.primitives, visible);
  const primitives = candidates ? candidates.map(index => scene.primitives[index]!) : scene.primitives;
  context.save();
  context.scale(scale, scale);
  const clips = new ClipKeeper(context);
  const unclip = () => clips.set(undefined);
  for (let index = 0; index < primitives.length; ) {
    const item = primitives[index]!;
    if (marks?.begins(index)) {
      clips.set(undefined);
      marks.begin();
    }
    if (!hasSharedEffect(item)) {
      marks?.beside?.(index, 'before', unclip);
      clips.set(item.clip, item);
      paintPrimitive(context, item, images);
      marks?.beside?.(index, 'after', unclip);
      index++;
      continue;
    }
    const end = effectRunEnd(primitives, index);
    clips.set(undefined);
    paintRun(context, primitives.slice(index, end), images);
    index = end;
  }
  clips.set(undefined);
  context.restore();
}

/** Members of a raster group may have effects of their own. */
function paintRun(context: PaintContext, items: readonly Primitive[], images: SceneImages): void {
  const { rasterGroup } = items[0]!;
  if (rasterGroup) {
    const members = items.map(({ rasterGroup: _, ...item }) => item as Primitive);
    const layerOf = (primitives: readonly Primitive[]) =>
      drawLayer(context, rasterGroup, target => paintScene(target, { primitives }, 1, images));
    const layer = layerOf(members);
    const mask =
      layer && rasterGroup.keepsToPictures && layerOf(members.filter(({ kind }) => kind === 'image'));
    if (mask) composeLayer(layer, 'destination-in', mask);
    if (layer) putLayer(context, layer);
    return;
  }
  paintEffectRun(context, items, (target, item) => {
    target.save();
    if (item.clip) clipTo(target, item.clip);
    paintPrimitive(target, item, images);
    target.restore();
  });
}

/** Neighbors mostly share their clip, and every saved state costs time and room in a PDF. */
class ClipKeeper {
  readonly #context: PaintContext;
  #clip: Box | undefined;

  constructor(context: PaintContext) {
    this.#context = context;
  }

  set(clip: Box | undefined, next?: Primitive): void {
    const last = this.#clip;
    if (clip === last || (clip && last && isSameBox(clip, last))) return;
    if (last) this.#context.restore();
    this.#clip = undefined;
    // Most texts of a sheet's page lie within it, and a clip takes as long as they do.
    if (clip && next?.kind === 'text' && isPlain(next) && isSurelyWithin(next, clip)) return;
    this.#clip = clip;
    if (!clip) return;
    // A font that is set within the clip is forgotten with it, and the next cell would have to set it again.
    if (next?.kind === 'text') setRunFont(this.#context, next.font, next.direction);
    this.#context.save();
    clipTo(this.#context, clip);
  }
}

const isPlain = ({ transform, font }: TextPrimitive): boolean =>
  !transform && !font.shadow && !font.glow && !font.reflection && !font.textOutline;

const isSameBox = (one: Box, other: Box): boolean =>
  one.x === other.x && one.y === other.y && one.width === other.width && one.height === other.height;

/** Paints one primitive, its own transform applied. */
function paintPrimitive(context: PaintContext, item: Primitive, images: SceneImages): void {
  if (item.transform) {
    context.save();
    applyTransform(context, item.transform);
  }
  switch (item.kind) {
    case 'text':
      paintText(context, item);
      break;
    case 'rect':
      paintRect(context, item);
      break;
    case 'line':
      paintLine(context, item);
      break;
    case 'path':
      if (item.blur !== undefined) paintBlurred(context, item, item.blur);
      else paintPlainPath(context, item);
      break;
    case 'image':
      paintImage(context, item, images);
  }
  if (item.transform) context.restore();
}

/** Moved to the transform's origin, turned, skewed, then scaled. */
function applyTransform(context: PaintContext, transform: Transform): void {
  const { x, y, rotation, skew, scaleX = 1, scaleY = 1 } = transform;
  context.translate(x, y);
  if (rotation) context.rotate((rotation * Math.PI) / 180);
  if (skew) context.transform(1, 0, skew, 1, 0, 0);
  if (scaleX !== 1 || scaleY !== 1) context.scale(scaleX, scaleY);
}
