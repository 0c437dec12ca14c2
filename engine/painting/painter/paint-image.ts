// Pictures on the page: stretched into their box or tiled over it, within an outline where they have one.

import { silhouette } from '#painting/painter/letters/effects.ts';
import { grow } from '#painting/scene/affine.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { glyphRun } from '#painting/text/glyph-run.ts';
import type { Box, ImagePrimitive, TextPrimitive } from '#types/scene.ts';
import { apart } from './colors.ts';
import { turnAbout } from './gradients.ts';
import { type Picture, type SceneImages, sceneImageKey } from './image-sources.ts';
import {
  blurLayer,
  composeLayer,
  createLayer,
  deviceScale,
  drawLayer,
  finestOfBlur,
  isSharpened,
  type Layer,
  putLayer,
  tintLayer,
} from './layers.ts';
import { clipTo, commandBounds, traceCommands, tracePath } from './paths.ts';

/**
 * Bounds the drawing of tiles one by one; beyond it only a pattern is tried.
 */
const mostTiles = 10_000;
const mostPatternPixels = 4_000_000;

/** In the context's current plane and clip. */
export function paintImage(context: PaintContext, item: ImagePrimitive, images: SceneImages): void {
  // An item with a cast paints the shadow alone, not the picture, and the cast comes before
  // letters.
  if (item.cast) paintCast(context, item, item.cast, images);
  else if (item.letters) paintInLetters(context, item, item.letters, images);
  else paintPicture(context, item, images);
}

/** What is see-through in the picture throws no shadow. */
function paintCast(
  context: PaintContext,
  { cast: _, ...item }: ImagePrimitive,
  { color, blur, grown = 0 }: NonNullable<ImagePrimitive['cast']>,
  images: SceneImages,
): void {
  const { clipPath } = item;
  // With a clip path the shadow is that of the cut form, so its bounds count, moved to where the
  // path lies.
  const cut = clipPath && commandBounds(clipPath.commands);
  const box = cut ? { ...cut, x: cut.x + clipPath.x, y: cut.y + clipPath.y } : item;
  // The blur's deviation is half of `blur`, so this leaves four deviations for it to fade out,
  // beyond what the form grows. A blur of 6 grown by 2 gets 14 on each side.
  const around = grow(box, 2 * blur + grown);
  const draw = (target: PaintContext) => paintPicture(target, item, images);
  // A blur of 8 has a deviation of 4, for which one pixel per unit is enough; without a blur there
  // is no such bound.
  const layer = drawLayer(context, around, draw, finestOfBlur(blur / 2));
  if (!layer) return;
  // The color's alpha waits until the finished shadow is put down. `spread` lays many copies over
  // each other, and see-through ones would add up to a darker middle.
  const { opaque, alpha } = apart(color);
  tintLayer(layer, opaque);
  // The spread layer needs no more pixels per unit than the one it copies.
  const cast =
    grown > 0 ? drawLayer(context, around, target => spread(target, layer, grown), layer.scale) : layer;
  if (!cast) return;
  context.save();
  context.globalAlpha *= alpha;
  putLayer(context, blurLayer(cast, blur / 2));
  context.restore();
}

/** The layer's form, wider on all sides. */
function spread(context: PaintContext, layer: Layer, by: number): void {
  // The form itself and two rings of copies around it. The outer ring alone would leave gaps
  // inside forms thinner than `by`, which the ring at half the distance helps to fill. With `by`
  // 6, neighbors on the outer ring are about 1.6 apart.
  putLayer(context, layer);
  for (const [reach, steps] of [
    [by / 2, 8],
    [by, 24],
  ] as const)
    for (let step = 0; step < steps; step++) {
      const angle = (step * 2 * Math.PI) / steps;
      putLayer(context, layer, Math.cos(angle) * reach, Math.sin(angle) * reach);
    }
}

function paintInLetters(
  context: PaintContext,
  item: ImagePrimitive,
  letters: TextPrimitive,
  images: SceneImages,
): void {
  const run = glyphRun(context, letters);
  // Only the coverage of this silhouette is used, so its color doesn't matter.
  const mask = silhouette(context, run, '#000000');
  // `drawLayer` grows its box by 1, so taking 1 off first makes the picture's layer cover the same
  // box as the mask. A mask from 9 to 61 is asked for as 10 to 60.
  const layer = mask && drawLayer(context, grow(mask.box, -1), target => paintPicture(target, item, images));
  if (!layer) return;
  // Keeps the picture only where the letters cover it, along with the letters' soft edges.
  composeLayer(layer, 'destination-in', mask);
  putLayer(context, layer);
}

function paintPicture(context: PaintContext, item: ImagePrimitive, images: SceneImages): void {
  const picture = images.get(sceneImageKey(item)) ?? images.get(item.dataUri);
  // The clips, the turn, the alpha and whatever the tiling does to the plane all end with the
  // restore below.
  context.save();
  if (item.clipPath) {
    if (item.clipPath.box) clipTo(context, item.clipPath.box);
    context.beginPath();
    tracePath(context, item.clipPath);
    context.clip();
  }
  // Clips intersect, so an item with both a clip path and a shape shows only what lies within
  // both.
  if (item.shape) {
    context.beginPath();
    traceCommands(context, item.shape, 0, 0);
    context.clip();
  }
  // Comes after the clips, which stay where they were set: the picture turns back while its
  // outline keeps the turned position.
  if (item.upright) {
    const { x, y, degrees } = item.upright;
    turnAbout(context, { x, y, width: 0, height: 0 }, -degrees);
  }
  // Small pictures of large ones would otherwise skip most of their pixels.
  context.imageSmoothingQuality = 'high';
  // The canvas ignores an alpha outside 0 to 1, so the opacity is clamped first. Multiplying keeps
  // the alpha that the caller has set.
  context.globalAlpha *= Math.min(1, Math.max(0, item.opacity ?? 1));
  if (!picture) paintMissing(context, item);
  else if (item.tile) paintImageTiles(context, item, item.tile, picture);
  else context.drawImage(picture, item.x, item.y, item.width, item.height);
  context.restore();
}

/** All tiles that the box needs. */
function paintImageTiles(
  context: PaintContext,
  item: Box,
  tile: NonNullable<ImagePrimitive['tile']>,
  picture: Picture,
): void {
  // A tile without a size would make the counts below infinite or NaN.
  if (!(tile.width > 0 && tile.height > 0)) return;
  // The box's corner measured in tiles. A box from 25 to 55 over tiles 10 wide starting at 0 gives
  // 2.5; columns 2 to 5 are needed, which is ceil(5.5) - 2 = 4.
  const [left, top] = [(item.x - tile.x) / tile.width, (item.y - tile.y) / tile.height];
  const [firstColumn, firstRow] = [Math.floor(left), Math.floor(top)];
  const columns = Math.ceil(left + item.width / tile.width) - firstColumn;
  const rows = Math.ceil(top + item.height / tile.height) - firstRow;
  // The outer tiles reach beyond the box and are cut here. The caller's restore lifts the clip.
  clipTo(context, item);
  // Between tiles that are drawn one by one the ground shows; PDFs have no pixels between which it could.
  const isPattern = columns * rows > 1 && !isSharpened(context);
  // Too many tiles go to the pattern even on a sharpened context. If that fails, nothing is drawn,
  // as the loop could take far too long; the negated comparison also catches NaN.
  if (isPattern || !(columns * rows <= mostTiles)) {
    if (fillWithTiles(context, item, tile, picture) || !(columns * rows <= mostTiles)) return;
  }
  for (let row = firstRow; row < firstRow + rows; row++) {
    for (let column = firstColumn; column < firstColumn + columns; column++) {
      // Compared with 0 and not with 1, because the remainder of a negative odd number is -1.
      const mirrorX = tile.flipX && column % 2 !== 0;
      const mirrorY = tile.flipY && row % 2 !== 0;
      context.save();
      // A mirrored tile starts at its far edge and is drawn backwards into its place: column 3 of
      // width 10 starts at 40 and runs back to 30.
      context.translate(
        tile.x + (column + (mirrorX ? 1 : 0)) * tile.width,
        tile.y + (row + (mirrorY ? 1 : 0)) * tile.height,
      );
      context.scale(mirrorX ? -1 : 1, mirrorY ? -1 : 1);
      context.drawImage(picture, 0, 0, tile.width, tile.height);
      context.restore();
    }
  }
}

/** The tiles as a pattern: a picture of one of them, or of four where neighbors are mirrored. Answers whether it did. */
function fillWithTiles(
  context: PaintContext,
  item: Box,
  tile: NonNullable<ImagePrimitive['tile']>,
  picture: Picture,
): boolean {
  // A mirrored direction repeats only after two tiles, so the pattern has to hold both.
  const [across, down] = [tile.flipX ? 2 : 1, tile.flipY ? 2 : 1];
  const most = Math.sqrt(mostPatternPixels / (tile.width * across * tile.height * down));
  // At least one and at most 16 pixels per unit, unless the bound on the canvas asks for fewer. A
  // tile of 1000 by 1000 without mirroring gets at most 2.
  const scale = Math.min(16, Math.max(deviceScale(context), 1), most);
  const pixels = (length: number) => Math.max(1, Math.round(length * scale));
  const [width, height] = [pixels(tile.width), pixels(tile.height)];
  const layer = createLayer(context, width * across, height * down);
  if (!layer) return false;
  layer.imageSmoothingQuality = 'high';
  for (let column = 0; column < across; column++) {
    for (let row = 0; row < down; row++) {
      // The second column maps 0 to twice the width and runs backwards, so its picture fills the
      // second cell mirrored; rows work the same way.
      layer.setTransform(column ? -1 : 1, 0, 0, row ? -1 : 1, column * 2 * width, row * 2 * height);
      layer.drawImage(picture, 0, 0, width, height);
    }
  }
  const pattern = context.createPattern(layer.canvas, 'repeat');
  if (!pattern) return false;
  // Rounding to whole pixels changes the tile's size, and these factors undo it. A tile 10.3 wide
  // drawn with 10 pixels gets 1.03 units for each, so the repeats don't drift.
  const [unitX, unitY] = [tile.width / width, tile.height / height];
  // A pattern starts at the origin of the plane in which it is filled, so the origin moves to tile
  // 0. The context is changed only once success is certain; after a failure the caller can still
  // draw single tiles.
  context.translate(tile.x, tile.y);
  context.scale(unitX, unitY);
  context.fillStyle = pattern;
  // The box in the pattern's pixels: dividing by the units cancels the scaling, so exactly the
  // item's box is filled.
  context.fillRect(
    (item.x - tile.x) / unitX,
    (item.y - tile.y) / unitY,
    item.width / unitX,
    item.height / unitY,
  );
  return true;
}

/** A quiet frame where a picture can't be shown. */
function paintMissing(context: PaintContext, { x, y, width, height }: Box): void {
  // Drawn within the item's clips and opacity, which `paintPicture` has already set.
  context.fillStyle = '#f2f2f2';
  context.fillRect(x, y, width, height);
  context.strokeStyle = '#bfbfbf';
  context.lineWidth = 0.75;
  context.strokeRect(x, y, width, height);
  context.beginPath();
  context.moveTo(x, y);
  context.lineTo(x + width, y + height);
  context.moveTo(x + width, y);
  context.lineTo(x, y + height);
  context.stroke();
}
