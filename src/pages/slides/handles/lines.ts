// Lines have two ends in place of a frame.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { connectorTypeOf } from '#shapes/place/connector-route.ts';

/** Whether a shape has two ends in place of a frame. */
export const isLine = (shape: SlideShape): boolean => connectorTypeOf(shape.autoShapeType) !== undefined;
