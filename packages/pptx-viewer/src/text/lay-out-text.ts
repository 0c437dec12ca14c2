// The text of a slide's shape, in the shape's own upright plane.

import { shapeText, textHeight } from './shape-text.ts';
import type { LayOutShapeText, TextBody } from './text-frame.ts';

export const layOutShapeText: LayOutShapeText = (body, frame, { measure, colors, theme }) => {
  const plane = { box: { x: 0, y: 0, width: frame.width, height: frame.height } };
  const context = { measure, colors, family: theme.fonts.body.name, color: colors.dk1 ?? '#000000' };
  const lines = body.textLines ?? [];
  const insets = insetsOf(body);
  return {
    primitives: shapeText(lines, insets, plane, frame.box, context),
    height: textHeight(lines, insets, frame.box.width, context),
  };
};

/** The usual insets, in points, where a body states none. */
const insetsOf = (body: TextBody) => ({
  marginLeftPt: 7.2,
  marginTopPt: 3.6,
  marginRightPt: 7.2,
  marginBottomPt: 3.6,
  ...body,
});
