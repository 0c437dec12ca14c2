// A quiet frame with its name, where a shape's content can't be drawn.
import type { ShapeFrame } from '#painting/shapes/shape-frame.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Primitive } from '#types/scene.ts';
import type { ShapeBuildContext } from '#viewer/stage/build-context.ts';

export function standIn(
  shape: SlideShape,
  { x, y, width, height }: ShapeFrame,
  { measure }: ShapeBuildContext,
): Primitive[] {
  const frame: Primitive = {
    kind: 'rect',
    x,
    y,
    width,
    height,
    fill: '#f2f2f2',
    stroke: '#bfbfbf',
    strokeWidth: 0.75,
  };
  // A third of the height, up to 14: a shape 30 high gets size 10.
  const font = { family: 'Calibri', size: Math.min(14, height / 3), color: '#595959' };
  const textWidth = measure.measure(shape.name, font);
  // A name that doesn't fit on one line is left out rather than cut or wrapped.
  if (shape.name === '' || textWidth > width) return [frame];
  // `y` is the baseline, so it lies a little below the middle: at height 60 and size 14, 30 + 4.9
  // = 34.9 down.
  const name: Primitive = {
    kind: 'text',
    x: x + (width - textWidth) / 2,
    y: y + height / 2 + font.size * 0.35,
    text: shape.name,
    font,
  };
  return [frame, name];
}
