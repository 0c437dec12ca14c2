// The operations on films and sounds.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  must,
  numberFrom,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNonNegativeInteger,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { UnclearTiming } from '#pptx/edit/animations/slide-timing.ts';
import { kind, onShapes } from '#pptx/edit/batch/operation-kind.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { tr } from '#types/tr.ts';
import { addCaptions, type NewCaptions, removeCaptions } from './captions.ts';
import { insertClip, type NewClip } from './insert-clip.ts';
import { changePlayback, type PlaybackChange } from './playback.ts';
import { playedClip } from './played-clip.ts';

/**
 * Shared by the insert and playback kinds. It may be left out: an insert then falls back to
 * 'whenClickedOn', while a playback change leaves the starting effects as they are unless its
 * style brings a start of its own.
 */
const start = optional(oneOf('whenClickedOn', 'automatically', 'inClickSequence'));

/**
 * Each entry pairs the checks of an operation's fields with the step's label and the code that
 * runs it. The runs turn the slide's index into its part with `scope.slide` and leave the real
 * work to the functions of the neighbouring modules, so rules about the stored XML belong there
 * and not here.
 */
export const clipKinds = {
  'media.insert': kind<NewClip & Pick<PlaybackChange, 'start'> & { readonly shapeId?: string | null }>({
    fields: {
      shapeId: stringOrNull,
      kind: oneOf('audio', 'video'),
      clip: requireString,
      fileName: requireString,
      contentType: must(
        value => /^(?:audio|video)\/[\w.+-]+$/.test(String(value)),
        'must be such as video/mp4',
      ),
      posterImageData: stringOrNull,
      box: optional(
        record({ left: requireNumber, top: requireNumber, width: requireNumber, height: requireNumber }),
      ),
      name: stringOrNull,
      placeholderShapeId: stringOrNull,
      start,
    },
    creates: ({ shapeId }) => [shapeId],
    step: ({ kind }) => (kind === 'video' ? tr('Insert Video') : tr('Insert Audio')),
    run(scope, operation) {
      const slide = scope.slide(operation.slideIndex);
      // The asked id may be null or missing, so the lines below go on with the id that comes back
      // and not with `operation.shapeId`.
      const id = insertClip(scope, slide, operation.shapeId, operation, operation.unit);
      // Reads the clip back from the slide, which works only once `insertClip` has written the
      // shape and its relationships.
      const clip = playedClip(scope, slide, id);
      // A new clip gets a start even when none is asked for, so that `changePlayback` writes a
      // starting effect as well as a player.
      const start = operation.start ?? 'whenClickedOn';
      // The shape and its file are in place by now, so giving up on the timing leaves a clip
      // without a player of its own rather than no clip. Errors of another kind go on to the
      // caller.
      try {
        editPart(scope, slide, root => changePlayback(root, clip, { start }));
      } catch (error) {
        // Where nothing can be added to what moves on a slide, a click plays the clip all the same.
        if (!(error instanceof UnclearTiming)) throw error;
      }
    },
    // The window keeps the file that it names.
    help: false,
  }),
  'media.playback': kind<PlaybackChange & { readonly shapeId: string }>({
    fields: {
      shapeId: requireString,
      start,
      style: optionalString,
      volume: optional(numberFrom(0, 1)),
      muted: optionalBoolean,
      loop: optionalBoolean,
      rewind: optionalBoolean,
      hideWhenStopped: optionalBoolean,
      playAcrossSlides: optional(requireNonNegativeInteger),
      fullScreen: optionalBoolean,
    },
    repeats: onShapes,
    step: () => tr('Playback'),
    run(scope, operation) {
      const slide = scope.slide(operation.slideIndex);
      // Throws for a shape that plays no film or sound, before anything on the slide is changed.
      const clip = playedClip(scope, slide, operation.shapeId);
      // The whole operation serves as the change: `changePlayback` picks the settings it knows by
      // name, so fields such as `shapeId` do no harm. Unlike in an insert, an `UnclearTiming`
      // isn't caught here and the operation fails.
      editPart(scope, slide, root => changePlayback(root, clip, operation));
    },
    help: 'How a film or sound on the slide plays.',
    example: { shapeId: 'film', start: 'automatically', volume: 0.5 },
  }),
  'media.addCaptions': kind<NewCaptions & { readonly shapeId: string }>({
    fields: { shapeId: requireString, vtt: requireString, label: stringOrNull, lang: stringOrNull },
    step: () => tr('Insert Captions'),
    run: (scope, operation) =>
      addCaptions(scope, scope.slide(operation.slideIndex), operation.shapeId, operation),
    help: 'Adds captions to a film, as WebVTT.',
  }),
  'media.removeCaptions': kind<{ readonly shapeId: string; readonly tracks?: readonly string[] }>({
    fields: { shapeId: requireString, tracks: optional(listOf(requireString)) },
    step: () => tr('Remove Captions'),
    // `tracks` takes the ids under which the reader lists a clip's captions; it may be left out.
    run: (scope, { slideIndex, shapeId, tracks }) =>
      removeCaptions(scope, scope.slide(slideIndex), shapeId, tracks),
    help: 'Takes the captions off a film.',
  }),
};
