// The operations on what moves on a slide.
import { listOf } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  requireNonNegative,
  requireNonNegativeInteger,
  requireString,
} from '#core/checks/value-checks.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import {
  addEffect,
  changeEffects,
  type EffectChange,
  moveEffect,
  type NewEffect,
  removeEffects,
} from './change-effects.ts';

const start = oneOf('onClick', 'withPrevious', 'afterPrevious');

/** Effects are named by their places among the slide's `animations`. */
const places = listOf(requireNonNegativeInteger);

export const animationKinds = {
  'animation.add': kind<{ readonly shapeId: string } & NewEffect>({
    fields: {
      shapeId: requireString,
      presetClass: oneOf('entr', 'exit', 'emph', 'path'),
      presetId: requireNonNegativeInteger,
      presetSubtype: requireNonNegativeInteger,
      start,
      durationMs: requireNonNegative,
      delayMs: optional(requireNonNegative),
    },
    repeats: onShapes,
    run(scope, operation) {
      const slide = scope.slide(operation.slideIndex);
      editPart(scope, slide, root => addEffect(root, scope.shapeId(slide, operation.shapeId), operation));
    },
  }),
  'animation.change': kind<{ readonly places: readonly number[] } & EffectChange>({
    fields: {
      places,
      start: optional(start),
      durationMs: optional(requireNonNegative),
      delayMs: optional(requireNonNegative),
      presetSubtype: optional(requireNonNegativeInteger),
    },
    run: (scope, operation) =>
      editPart(scope, scope.slide(operation.slideIndex), root =>
        changeEffects(root, operation.places, operation),
      ),
  }),
  'animation.remove': kind<{ readonly places: readonly number[] }>({
    fields: { places },
    run: (scope, operation) =>
      editPart(scope, scope.slide(operation.slideIndex), root => removeEffects(root, operation.places)),
  }),
  'animation.move': kind<{ readonly from: number; readonly to: number }>({
    fields: { from: requireNonNegativeInteger, to: requireNonNegativeInteger },
    run: (scope, { slideIndex, from, to }) =>
      editPart(scope, scope.slide(slideIndex), root => moveEffect(root, from, to)),
  }),
};
