// The text of a slide's shape, in the shape's own upright plane.

import { shapeText } from './shape-text.ts';
import type { LayOutShapeText } from './text-frame.ts';

export const layOutShapeText: LayOutShapeText = (shape, frame, { measure, colors, theme }) => {
  const plane = { box: { x: 0, y: 0, width: frame.width, height: frame.height } };
  const family = theme.fonts.body.name;
  const color = colors.dk1 ?? '#000000';
  const primitives = shapeText(shape.textLines ?? [], shape, plane, frame.box, {
    measure,
    colors,
    family,
    color,
  });
  return { primitives, height: frame.box.height };
};
