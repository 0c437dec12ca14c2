// What is selected as a picture of its own, as other programs take it: shapes with all that they throw around them, or
// the whole slide.

import { frameOf } from '#pages/slides/shapes/frames.ts';
import { withMembers } from '#pages/slides/shapes/selection.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { paintScene } from '#painting/painter/paint-scene.ts';
import { translateWithClip } from '#painting/scene/move-primitive.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { boundsOf, unionOf } from '#shapes/place/frames.ts';
import type { Box, Scene } from '#types/scene.ts';
import { pointsPerPixel } from '#types/units.ts';

/** Pixels for each point, unless the picture would grow too large. */
const sharpness = 2;
const mostPixels = 16_000_000;
/** How far from their frames shapes may throw shadows and glows, in points. */
const reach = 100;

export interface SelectionPicture {
  /** Nothing is painted where the slide shows through. */
  readonly canvas: OffscreenCanvas;
  /** The same as a page of lines and letters, with its pictures inside it. */
  readonly scene: () => Promise<Scene>;
}

/** The shapes that are selected now; the whole slide without any, or while slides are selected. */
export async function selectionPicture(view: SlidesView): Promise<SelectionPicture | undefined> {
  const { slide, session, selected, selection, isInThumbnails } = view;
  if (!slide) return undefined;
  const { drawn, scene, images } = await session.ready(slide);
  const ids = withMembers(slide, selection.shapes);
  const isSlide = isInThumbnails || selected.length === 0;
  const primitives = isSlide
    ? scene.primitives
    : drawn.shapes
        .filter(({ shape }) => !shape.sourceLayer && ids.has(shape.id))
        .flatMap(shape => shape.primitives);
  const paint = (box: Box, scale: number) => {
    const canvas = new OffscreenCanvas(
      Math.max(1, Math.round(box.width * scale)),
      Math.max(1, Math.round(box.height * scale)),
    );
    const context = canvas.getContext('2d')!;
    context.translate(-box.x * scale, -box.y * scale);
    paintScene(context as unknown as PaintContext, { primitives }, scale, images);
    return canvas;
  };
  const page = { x: 0, y: 0, width: drawn.width, height: drawn.height };
  const box = isSlide ? page : paintedBox(framesOf(selected), paint);
  const scale = Math.min(sharpness, Math.sqrt(mostPixels / (box.width * box.height)));
  return {
    canvas: paint(box, scale),
    scene: () =>
      session.withPictures({
        ...scene,
        width: box.width,
        height: box.height,
        primitives: primitives.map(item => translateWithClip(item, -box.x, -box.y)),
      }),
  };
}

function framesOf(selected: readonly SlideShape[]): Box {
  const { x, y, width, height } = unionOf(selected.map(shape => boundsOf(frameOf(shape))));
  return {
    x: x * pointsPerPixel,
    y: y * pointsPerPixel,
    width: Math.max(1, width * pointsPerPixel),
    height: Math.max(1, height * pointsPerPixel),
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
