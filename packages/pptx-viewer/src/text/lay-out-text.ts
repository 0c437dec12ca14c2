// The text of a slide's shape, in the shape's own upright plane.
import { layOutTextBody } from './body/lay-out-body.ts';
import { insetHeight } from './body/text-area.ts';
import { paintLayout } from './paint/paint-layout.ts';
import { slideTextContext } from './text-context.ts';
import type { LayOutShapeText } from './text-frame.ts';

export const layOutShapeText: LayOutShapeText = (body, frame, context) => {
  const layout = layOutTextBody(body, frame.box, slideTextContext(context));
  return {
    primitives: paintLayout(layout, context.measure),
    height: layout.textHeight + insetHeight(body),
  };
};
