// Some of what a page shows as a picture of its own, with all that it throws around it.

import type { SceneImages } from '#painting/painter/image-sources.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';
import { translateWithClip } from '#painting/scene/move-primitive.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { Box, Scene } from '#types/scene.ts';
import { pixelsPerPoint } from '#types/units.ts';

/** Pixels for each point, unless the picture would grow too large: lines and letters may be printed, photos have no more. */
const sharpness = { lines: 600 / 72, photos: 2 };
const mostPixels = 16_000_000;
/** How far from their frames shapes may throw shadows and glows, in points. */
const reach = 100;

export interface PartPicture {
  /** Nothing is painted where the page shows through. */
  readonly canvas: OffscreenCanvas;
  /** What of the page it shows, in points. */
  readonly box: Box;
  /** The same as a page of lines and letters. */
  readonly scene: Scene;
  /** How large it is among texts and other pictures: its dots lie closer than those of a screen. */
  readonly size: PictureSize;
}

/** `part` holds what is to be seen, in points; `frames` is the box of its objects, without one the whole page. */
export function partPicture(part: Scene, images: SceneImages, frames?: Box): PartPicture {
  const paint = (box: Box, scale: number) => {
    const canvas = new OffscreenCanvas(
      Math.max(1, Math.round(box.width * scale)),
      Math.max(1, Math.round(box.height * scale)),
    );
    const context = canvas.getContext('2d')!;
    context.translate(-box.x * scale, -box.y * scale);
    paintScene(context as unknown as PaintContext, part, scale, images);
    return canvas;
  };
  const box = frames ? paintedBox(frames, paint) : { x: 0, y: 0, width: part.width, height: part.height };
  const hasPhotos = part.primitives.some(({ kind }) => kind === 'image');
  const wanted = sharpness[hasPhotos ? 'photos' : 'lines'];
  const scale = Math.min(wanted, Math.sqrt(mostPixels / (box.width * box.height)));
  return {
    canvas: paint(box, scale),
    box,
    size: { width: box.width * pixelsPerPoint, height: box.height * pixelsPerPoint },
    scene: {
      ...part,
      width: box.width,
      height: box.height,
      primitives: part.primitives.map(item => translateWithClip(item, -box.x, -box.y)),
    },
  };
}

/** The frames, grown to all that is painted around them. */
function paintedBox(frames: Box, paint: (box: Box, scale: number) => OffscreenCanvas): Box {
  const around = {
    x: frames.x - reach,
    y: frames.y - reach,
    width: frames.width + 2 * reach,
    height: frames.height + 2 * reach,
  };
  // A pixel for each point tells enough.
  const canvas = paint(around, 1);
  const { width, height } = canvas;
  const pixels = canvas.getContext('2d')!.getImageData(0, 0, width, height).data;
  const painted = { left: reach, top: reach, right: reach + frames.width, bottom: reach + frames.height };
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (pixels[(y * width + x) * 4 + 3] === 0) continue;
      painted.left = Math.min(painted.left, x);
      painted.right = Math.max(painted.right, x + 1);
      painted.top = Math.min(painted.top, y);
      painted.bottom = Math.max(painted.bottom, y + 1);
    }
  }
  return {
    x: around.x + painted.left,
    y: around.y + painted.top,
    width: painted.right - painted.left,
    height: painted.bottom - painted.top,
  };
}
