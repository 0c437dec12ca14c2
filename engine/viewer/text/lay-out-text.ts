// The text of a slide's shape, in the shape's own upright plane.
import { layOutTextBody } from './body/lay-out-body.ts';
import { insetHeight } from './body/text-area.ts';
import { paintLayout } from './paint/paint-layout.ts';
import { slideTextContext } from './text-context.ts';
import type { LayOutShapeText } from './text-frame.ts';
import { warpedText } from './warps/warped-text.ts';

export const layOutShapeText: LayOutShapeText = (body, frame, context, source) => {
  const setting = slideTextContext(context);
  const layout = layOutTextBody(body, frame.box, setting);
  const warped = warpedText(body, frame.box, setting);
  return {
    primitives:
      warped?.map(item => (source ? { ...item, source } : item)) ??
      paintLayout(layout, context.measure, source),
    height: layout.textHeight + insetHeight(body),
  };
};
