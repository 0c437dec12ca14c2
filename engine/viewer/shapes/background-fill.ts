// Shapes that are filled with what the slide's background shows beneath them.
import type { Fill } from '#drawing/model/paint.ts';
import type { ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';

/** What shows where a slide has no background of its own. */
const paper: Fill = { type: 'solid', color: '#ffffff' };

/** The background's fill, spread over the whole slide however small the shape is. */
export function fillBehind(
  { x, y, width, height }: ShapeFrame,
  { background }: ShapeBuildContext,
): Fill | undefined {
  if (!(width > 0 && height > 0)) return undefined;
  if (!background.fill || background.fill.type === 'none') return paper;
  const { fill, width: across, height: down } = background;
  if (fill.type === 'gradient') {
    const space = { left: -x / width, top: -y / height, width: across / width, height: down / height };
    return { ...fill, gradientCoordinateSpace: { ...space, aspectRatio: across / down } };
  }
  if (fill.type !== 'picture' || fill.imageTileMode === 'tile') return fill;
  return {
    ...fill,
    imageStretchInsets: {
      left: -x / width,
      top: -y / height,
      right: (x + width - across) / width,
      bottom: (y + height - down) / height,
    },
  };
}
