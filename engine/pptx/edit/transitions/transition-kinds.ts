// The operations on how slides come onto the screen.
import { record } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  isRecord,
  must,
  oneOf,
  optional,
  optionalBoolean,
  orNull,
  requireBoolean,
  requireNonNegative,
  requireString,
} from '#core/checks/value-checks.ts';
import { kind, onSlides } from '#pptx/edit/batch/operation-kind.ts';
import { partPath } from '#pptx/edit/checks/part-path.ts';
import { tr } from '#types/tr.ts';
import { knownEffect } from './effect-options.ts';
import { changeTransition, type TransitionChange } from './write-transition.ts';

/**
 * Kinds and option names become names of elements and attributes, so they have to fit into XML. A
 * colon isn't allowed, because effectElement puts the prefix before the kind itself.
 */
const xmlName = /^[A-Za-z_][\w.-]*$/;

/**
 * Judges the form alone; which effects and values exist is left to knownEffect. `options` has to
 * be there, but may be {}.
 */
const effect = record({
  kind: must(value => typeof value === 'string' && xmlName.test(value), 'must be the name of an effect'),
  options: must(
    value =>
      isRecord(value) &&
      Object.entries(value).every(([name, text]) => xmlName.test(name) && typeof text === 'string'),
    'must map attribute names to strings',
  ),
});

const file = { type: requireString, name: requireString, loop: requireBoolean };

const sound: Check = (errors, value, path) => {
  // Stopping the sound before needs neither name nor file, so the fields below aren't asked for.
  if (isRecord(value) && value.type === 'stopPrevious') return;
  const type = isRecord(value) ? value.type : undefined;
  oneOf('stopPrevious', 'file', 'new')(errors, type, `${path}.type`);
  // A new sound brings its `clip`; with any other type a `partPath` is expected, so a wrong type
  // can be reported along with a missing path.
  record({ ...file, ...(type === 'new' ? { clip: requireString } : { partPath }) } as Record<string, Check>)(
    errors,
    value,
    path,
  );
};

export const transitionKinds = {
  'slide.transition': kind<TransitionChange>({
    fields: {
      effect: all(orNull(effect), knownEffect),
      durationMs: optional(requireNonNegative),
      advanceOnClick: optionalBoolean,
      advanceAfterMs: orNull(requireNonNegative),
      sound: orNull(sound),
    },
    repeats: onSlides,
    step: () => tr('Transition'),
    // `durationMs` can't be null: the stored time goes when the effect is null or “none”, unless
    // the same change gives a new one.
    run: (scope, operation) => changeTransition(scope, scope.partOf(operation), operation),
    help: 'Sets how a slide comes onto the screen: fade, push, wipe, split, cover …; null takes it away.',
    example: { effect: { kind: 'fade', options: {} }, durationMs: 700 },
  }),
};
