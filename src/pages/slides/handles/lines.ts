// Lines have two ends in place of a frame.

import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';

/** Whether a shape has two ends in place of a frame. */
export const isLine = (shape: SlideShape): boolean => connectorTypeOf(shape.autoShapeType) !== undefined;
