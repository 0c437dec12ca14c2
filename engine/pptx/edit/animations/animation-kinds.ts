// The operations on what moves on a slide.
import { listOf } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  requireNonNegative,
  requireNonNegativeInteger,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { editPart, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import {
  addEffect,
  changeEffects,
  type EffectChange,
  moveEffect,
  type NewEffect,
  removeEffects,
  triggerEffects,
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
  /** A click on this shape starts the effects; null puts them back into the slide's own course. */
  'animation.trigger': kind<{ readonly places: readonly number[]; readonly trigger: string | null }>({
    fields: { places, trigger: stringOrNull },
    run(scope, { slideIndex, places: moved, trigger }) {
      const slide = scope.slide(slideIndex);
      const shape =
        trigger === null ? null : shapeWithId(scope.text(slide), scope.shapeId(slide, trigger)).id;
      editPart(scope, slide, root => triggerEffects(root, moved, shape));
    },
  }),
};
