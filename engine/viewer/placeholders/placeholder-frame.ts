// The dashed frame of an empty placeholder, with its icons.
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { iconPath, markScale, placeholderFrameStroke, placeInsertIcons } from './insert-icons.ts';

/** In the placeholder's upright plane, on a slide of that size. */
export function buildPlaceholderFrame(
  shape: SlideShape,
  { width, height }: ShapeFrame,
  slide: Parameters<typeof markScale>[0],
): Primitive[] {
  const scale = markScale(slide);
  return [
    {
      kind: 'rect',
      x: 0,
      y: 0,
      width,
      height,
      stroke: placeholderFrameStroke,
      strokeWidth: 0.75 * scale,
      dash: [3 * scale, 2.25 * scale],
    },
    ...buildInsertIcons(shape, { width, height }, slide),
  ];
}

/** The icons alone. */
export function buildInsertIcons(
  shape: SlideShape,
  { width, height }: Pick<ShapeFrame, 'width' | 'height'>,
  slide: Parameters<typeof markScale>[0],
): Primitive[] {
  const scale = markScale(slide);
  return placeInsertIcons(shape, width, height, scale).map(icon => iconPath(icon, scale));
}
