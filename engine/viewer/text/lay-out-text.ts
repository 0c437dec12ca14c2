// The text of a slide's shape, in the shape's own upright plane.
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import { insetHeight } from '#text/body/text-area.ts';
import { paintLayout } from '#text/paint/paint-layout.ts';
import { warpedText } from '#text/warps/warped-text.ts';
import { slideTextContext } from '#viewer/text/slide-text-context.ts';
import { type LayOutShapeText, unwrappedWithoutRoom } from './text-frame.ts';

export const layOutShapeText: LayOutShapeText = (stated, frame, context, source) => {
  const body = unwrappedWithoutRoom(stated, frame.width, frame.box);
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
