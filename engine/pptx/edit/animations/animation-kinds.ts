// The operations on what moves on a slide.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  isRecord,
  must,
  nullOr,
  numberFrom,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireBoolean,
  requireNonNegative,
  requireNonNegativeInteger,
  requireNumber,
  requireString,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import type { MotionPathEdit } from '#pptx/animations/paths/drag-path.ts';
import { readMotionPath } from '#pptx/animations/paths/motion-path.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { chartCounts } from '#pptx/edit/charts/chart-counts.ts';
import { editPart, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { tr } from '#types/tr.ts';
import { buildChart, type ChartBuild, chartBuilds } from './build-chart.ts';
import { buildText, type TextBuild } from './build-text.ts';
import {
  addEffect,
  changeEffects,
  changePath,
  type EffectChange,
  moveEffect,
  type NewEffect,
  removeEffects,
  triggerEffects,
} from './change-effects.ts';

const presetClass = oneOf('entr', 'exit', 'emph', 'path');
const start = oneOf('onClick', 'withPrevious', 'afterPrevious');

/**
 * Rounds needn't be whole: 0.5 and 2.5 pass, while 0, negative numbers and NaN fail the
 * comparisons. The two words stand for repeating without a fixed count.
 */
const rounds = must(
  value =>
    value === 'click' || value === 'slide' || (typeof value === 'number' && value > 0 && value <= 9999),
  'must be a number of rounds, “click” or “slide”',
);

const afterwards = must(
  value =>
    value === 'stay' ||
    value === 'hide' ||
    value === 'hideOnNextClick' ||
    (isRecord(value) && typeof value.color === 'string' && value.color !== ''),
  'must be “stay”, “hide”, “hideOnNextClick” or a color',
);

/**
 * `all` stands alone, without a share. Otherwise `share` is how much of the effect's duration
 * passes between two pieces: 0.5 of 500 ms starts one every 250 ms. Unlike the shares of smoothing
 * and opacity, it may be over 1.
 */
const pieces: Check = (errors, value, path) => {
  if (value !== 'all')
    record({ by: oneOf('letter', 'word'), share: requireNonNegative })(errors, value, path);
};

const share = must(
  value => typeof value === 'number' && value >= 0 && value <= 1,
  'must be a number from 0 to 1',
);

/**
 * A pair, so that both directions can differ: [0.5, 1] passes, a single number or a third entry
 * doesn't. 1 is the full size, so these aren't percentages.
 */
const shares = must(
  value =>
    Array.isArray(value) &&
    value.length === 2 &&
    value.every(each => typeof each === 'number' && each >= 0 && each <= 100),
  'must be two shares, from 0 to 100',
);

/** Files count no further. */
/** In hundred thousandths of the slide. */
const stored = wholeNumberFrom(-(2 ** 31), 2 ** 31 - 1);
const milliseconds = numberFrom(0, 0xffffffff);

/**
 * The reader itself is the check, so what passes here can also be read back later. A path with a
 * number that is too large, such as `M 0 0 L 1e999 0`, is refused before the slide is touched.
 */
const motionPath = must(
  value => typeof value === 'string' && readMotionPath(value) !== undefined,
  'must be a motion path',
);

/** Effects are named by their places among the slide's `animations`. */
const places = all(
  listOf(requireNonNegativeInteger),
  must(value => !Array.isArray(value) || new Set(value).size === value.length, 'must name each effect once'),
);

/**
 * Each entry pairs the checks of an operation's fields with a `run` that finds the slide and hands
 * the root of its part to a function of a neighboring module, inside `editPart`. How time nodes
 * are built is left to those functions. `slideIndex` is used by each `run` but isn't listed among
 * the fields, as `kind` brings it along.
 */
export const animationKinds = {
  'animation.add': kind<{ readonly shapeId: string } & NewEffect>({
    fields: {
      shapeId: requireString,
      presetClass,
      presetId: requireNonNegativeInteger,
      presetSubtype: optional(requireNonNegativeInteger),
      start,
      durationMs: milliseconds,
      delayMs: optional(milliseconds),
      path: optional(motionPath),
    },
    repeats: onShapes,
    step: () => tr('Animation'),
    run(scope, operation) {
      const slide = scope.slide(operation.slideIndex);
      // The id in the operation isn't used as it stands: `scope` first turns it into the one that
      // counts on this slide, and the effect gets the id of the shape that is found under it.
      const { id } = shapeWithId(scope.text(slide), scope.shapeId(slide, operation.shapeId));
      editPart(scope, slide, root => addEffect(root, id, operation));
    },
    help: 'Has a shape come in at a click of the show (presetId 1 appears, 2 flies in, 10 fades, 22 wipes); presetSubtype is the side from which it comes: 1 top, 2 right, 4 bottom, 8 left.',
    example: {
      shapeId: '2',
      presetClass: 'entr',
      presetId: 10,
      start: 'onClick',
      durationMs: 500,
    },
  }),
  'animation.change': kind<{ readonly places: readonly number[] } & EffectChange>({
    fields: {
      places,
      start: optional(start),
      durationMs: optional(milliseconds),
      delayMs: optional(milliseconds),
      presetSubtype: optional(requireNonNegativeInteger),
      presetId: optional(requireNonNegativeInteger),
      presetClass: optional(presetClass),
      repeat: optional(rounds),
      autoReverse: optionalBoolean,
      rewinds: optionalBoolean,
      afterwards: optional(afterwards),
      pieces: optional(pieces),
      smoothStart: optional(share),
      smoothEnd: optional(share),
      turn: optional(requireNumber),
      scale: optional(shares),
      color: optionalString,
      opacity: optional(share),
      pathLocked: optionalBoolean,
    },
    step: () => tr('Animation'),
    // The operation is passed on whole, since it carries the fields of `EffectChange` itself. A
    // field that is absent leaves that side of the effect as it is, so a change of duration keeps
    // the start and the delay.
    run: (scope, operation) =>
      editPart(scope, scope.slide(operation.slideIndex), root =>
        changeEffects(root, operation.places, operation),
      ),
    help: 'Changes effects of a slide, named by their places from 0.',
    example: { places: [0], start: 'afterPrevious', delayMs: 300 },
  }),
  'animation.path': kind<{ readonly place: number } & MotionPathEdit>({
    fields: {
      place: requireNonNegativeInteger,
      path: motionPath,
      pointTypes: requireString,
      rotation: requireNumber,
      rotationCenter: record({ x: stored, y: stored }),
    },
    step: () => tr('Motion Path'),
    // All the fields are required here, as path, point types, rotation and center describe one
    // state together and replace the old one in a single step.
    run: (scope, operation) =>
      editPart(scope, scope.slide(operation.slideIndex), root =>
        changePath(root, operation.place, operation),
      ),
    // Somebody drags it.
    help: false,
  }),
  /** Whether a text comes paragraph by paragraph, with the effect of that place. */
  'animation.text': kind<{ readonly place: number } & TextBuild>({
    fields: {
      place: requireNonNegativeInteger,
      by: must(
        value => value === 'whole' || value === 'together' || [1, 2, 3, 4, 5].includes(value as number),
        'must be “whole”, “together” or a level from 1 to 5',
      ),
      reversed: optionalBoolean,
      withShape: optionalBoolean,
    },
    step: () => tr('Animation'),
    // What is left after `slideIndex` and `place` are taken off is the build, so a new field of
    // `TextBuild` gets through without a change to this line, but needs its check above.
    run: (scope, { slideIndex, place, ...build }) =>
      editPart(scope, scope.slide(slideIndex), root => buildText(root, place, build)),
    help: 'Has the text of the effect at that place come as a whole, together, or by paragraphs of a level from 1 to 5.',
  }),
  /** Whether a chart comes in parts, with the effect of that place; `withAxes`: what stands around them comes first. */
  'animation.chart': kind<{ readonly place: number; readonly by: ChartBuild; readonly withAxes: boolean }>({
    fields: { place: requireNonNegativeInteger, by: oneOf(...chartBuilds), withAxes: requireBoolean },
    step: () => tr('Animation'),
    run(scope, { slideIndex, place, ...build }) {
      const slide = scope.slide(slideIndex);
      // How many series and categories there are is known from the chart, not from the slide's
      // timing. `buildChart` therefore gets a function that it can ask with the id of the shape,
      // while `scope` and `slide` stay here.
      editPart(scope, slide, root => buildChart(root, place, build, id => chartCounts(scope, slide, id)));
    },
    help: 'Has the chart of the effect at that place come in parts.',
  }),
  'animation.remove': kind<{ readonly places: readonly number[] }>({
    fields: { places },
    step: () => tr('Remove Animation'),
    // The places go over in one call because they all count from the state before the removal.
    // Taken one by one, removing 1 would turn the old 2 into 1, and the next place would hit the
    // wrong effect.
    run: (scope, operation) =>
      editPart(scope, scope.slide(operation.slideIndex), root => removeEffects(root, operation.places)),
    help: 'Takes effects off a slide, by their places from 0.',
    example: { places: [0] },
  }),
  'animation.move': kind<{ readonly from: number; readonly to: number; readonly alone?: boolean }>({
    fields: { from: requireNonNegativeInteger, to: requireNonNegativeInteger, alone: optionalBoolean },
    step: () => tr('Reorder Animation'),
    // Without `alone`, the parts of a text or chart that comes in parts move together, whichever
    // of them `from` names.
    run: (scope, { slideIndex, from, to, alone }) =>
      editPart(scope, scope.slide(slideIndex), root => moveEffect(root, from, to, alone)),
    help: 'Puts an effect at another place; “alone”: without the other parts of a text or chart that comes in parts.',
  }),
  /** A click on this shape starts the effects; null puts them back into the slide's own course. */
  'animation.trigger': kind<{ readonly places: readonly number[]; readonly trigger: string | null }>({
    fields: { places, trigger: nullOr(requireString) },
    step: () => tr('Trigger'),
    // Renamed to `moved`, since `places` is the name of the check above.
    run(scope, { slideIndex, places: moved, trigger }) {
      const slide = scope.slide(slideIndex);
      // Null has to stay null, as it is the request to go back into the slide's course. An id is
      // looked up as in `animation.add`, before the edit begins.
      const shape =
        trigger === null ? null : shapeWithId(scope.text(slide), scope.shapeId(slide, trigger)).id;
      editPart(scope, slide, root => triggerEffects(root, moved, shape));
    },
    help: 'Has a click on a shape start effects; null puts them back among the others.',
    example: { places: [0], trigger: '3' },
  }),
};
