// The dashed frame of an empty placeholder, with its icons.
import type { ShapeFrame } from '#painting/shapes/shape-frame.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import { iconPath, placeholderFrameStroke, placeInsertIcons } from './insert-icons.ts';

/** In the placeholder's upright plane. */
export function buildPlaceholderFrame(shape: SlideShape, { width, height }: ShapeFrame): Primitive[] {
  return [
    {
      kind: 'rect',
      x: 0,
      y: 0,
      width,
      height,
      stroke: placeholderFrameStroke,
      strokeWidth: 0.75,
      dash: [3, 2.25],
    },
    ...placeInsertIcons(shape, width, height).map(iconPath),
  ];
}
