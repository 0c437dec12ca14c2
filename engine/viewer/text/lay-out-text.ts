// The text of a slide's shape, in the shape's own upright plane.
import { layOutTextBody } from '#text/body/lay-out-body.ts';
import { insetHeight } from '#text/body/text-area.ts';
import { paintLayout } from '#text/paint/paint-layout.ts';
import { slideTextContext } from '#viewer/text/slide-text-context.ts';
import { type LayOutShapeText, unwrappedWithoutRoom } from './text-frame.ts';

export const layOutShapeText: LayOutShapeText = (stated, frame, context, source) => {
  const body = unwrappedWithoutRoom(stated, frame.width, frame.box);
  const layout = layOutTextBody(body, frame.box, slideTextContext(context));
  return {
    primitives: paintLayout(layout, context.measure, source),
    // Bent text is as large as its shape.
    height: layout.bend ? frame.height : layout.textHeight + insetHeight(body),
  };
};
