// The text of a slide's shape, in the shape's own upright plane.
import { layOutTextBody } from './body/lay-out-body.ts';
import { insetHeight } from './body/text-area.ts';
import { paintLayout } from './paint/paint-layout.ts';
import { slideTextContext } from './text-context.ts';
import type { LayOutShapeText } from './text-frame.ts';
import { warpedText } from './warps/warped-text.ts';

export const layOutShapeText: LayOutShapeText = (body, frame, context) => {
  const setting = slideTextContext(context);
  // The plain layout is needed even when warped text replaces its primitives, because the height
  // is taken from it. `paintLayout` runs only when `warpedText` gives null or undefined.
  const layout = layOutTextBody(body, frame.box, setting);
  return {
    primitives: warpedText(body, frame.box, setting) ?? paintLayout(layout, context.measure),
    height: layout.textHeight + insetHeight(body),
  };
};
