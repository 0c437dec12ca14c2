// What is selected as a picture of its own, as other programs take it: shapes with all that they throw around them, or
// the whole slide.

import { type PartPicture, partPicture } from '#pages/output/pictures/part-picture.ts';
import { frameOf } from '#pages/slides/shapes/frames.ts';
import { withMembers } from '#pages/slides/shapes/selection.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { boundsOf, unionOf } from '#shapes/place/frames.ts';
import type { Box, Scene } from '#types/scene.ts';

export interface SelectionPicture extends Pick<PartPicture, 'canvas' | 'size'> {
  /** The same as a page of lines and letters, with its pictures inside it. */
  readonly scene: () => Promise<Scene>;
}

/** The shapes that are selected now; the whole slide without any, or while slides are selected. */
export async function selectionPicture(view: SlideEditor): Promise<SelectionPicture | undefined> {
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
  const { width, height } = drawn;
  const part = partPicture(
    { ...scene, width, height, primitives },
    images,
    isSlide ? undefined : framesOf(selected),
  );
  return { canvas: part.canvas, size: part.size, scene: () => session.withPictures(part.scene) };
}

function framesOf(selected: readonly SlideShape[]): Box {
  const { x, y, width, height } = unionOf(selected.map(shape => boundsOf(frameOf(shape))));
  return {
    x,
    y,
    width: Math.max(1, width),
    height: Math.max(1, height),
  };
}
