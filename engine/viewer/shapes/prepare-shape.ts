// What happens to a shape of the deck model before it is drawn.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { ShapeBuildContext } from '#viewer/context/build-context.ts';
import { withDiagramPrompt, withMasterPlaceholderPrompt } from '#viewer/placeholders/prompts.ts';
import { isInvisibleShape } from '#viewer/placeholders/visible-shape.ts';
import { shapeWithAutoFields } from './auto-fields.ts';
import { isShapeHiddenOnSlide } from './groups-around.ts';

/** The shape as it is drawn; nothing for one that doesn't show. A shape with nothing to prepare stays the same record. */
export function prepareShapeForBuild(shape: SlideShape, context: ShapeBuildContext): SlideShape | undefined {
  if (isShapeHiddenOnSlide(shape, context.slideShapes)) return undefined;
  const asking = context.placeholderPrompt ? withDiagramPrompt(shape) : shape;
  const named = context.masterPlaceholder ? withMasterPlaceholderPrompt(shape) : asking;
  const prepared = shapeWithAutoFields(named, context);
  const showsPrompts = context.placeholderPrompt || context.masterPlaceholder;
  return !showsPrompts && isInvisibleShape(prepared) ? undefined : prepared;
}
