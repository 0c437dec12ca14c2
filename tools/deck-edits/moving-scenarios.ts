// Edits of what moves in presentations: transitions and animations.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { Scenario } from './scenarios.ts';

/**
 * Spread into one operation for each slide. The 1500 ms appear again in the check of 'transitions
 * set', so change both together.
 */
const transition = {
  effect: { kind: 'push', options: { dir: 'u' } },
  durationMs: 1500,
  advanceAfterMs: 4000,
};

/** The first slide with a shape of its own. */
const stage = (deck: DeckModel) =>
  deck.slides.find(({ shapes }) => shapes.some(({ elementTag }) => elementTag === 'p:sp'));

/**
 * Plays out on the first slide that `stage` finds; without a 'p:sp' shape on the slides there is
 * nothing to animate, and the result is undefined.
 */
function animated(deck: DeckModel): readonly DeckOperation[] | undefined {
  const slide = stage(deck);
  const shape = slide?.shapes.find(({ elementTag }) => elementTag === 'p:sp');
  if (!slide || !shape) return undefined;
  const slideIndex = slide.index;
  // Those that a click on a shape starts come behind all others.
  const last = slide.animations?.filter(({ trigger }) => trigger === undefined).length ?? 0;
  // What the three additions share: they all animate the same shape.
  const add = { type: 'animation.add' as const, slideIndex, shapeId: String(shape.id) };
  // The places count on the additions before them. With two effects without a trigger, `last` is 2
  // and the new ones take 2, 3 and 4: the change hits the entrance at 2, the move brings the exit
  // from 4 to 0.
  return [
    { ...add, presetClass: 'entr', presetId: 2, presetSubtype: 4, start: 'onClick', durationMs: 700 },
    { ...add, presetClass: 'path', presetId: 42, presetSubtype: 0, start: 'afterPrevious', durationMs: 900 },
    { ...add, presetClass: 'exit', presetId: 53, presetSubtype: 32, start: 'onClick', durationMs: 500 },
    { type: 'animation.change', slideIndex, places: [last], presetSubtype: 8, delayMs: 300 },
    { type: 'animation.move', slideIndex, from: last + 2, to: 0 },
  ];
}

const clip = {
  type: 'media.insert' as const,
  slideIndex: 0,
  shapeId: '70001',
  kind: 'video' as const,
  // Whatever the bytes are: nobody decodes them here.
  clip: 'AAAAAAAAAAAAAAAAAAAAAA==',
  fileName: 'film.mp4',
  contentType: 'video/mp4',
};
/**
 * Must name the same slide and shape as `clip`, or the later operations miss the film.
 */
const clipAgain = { slideIndex: 0, shapeId: '70001' };

export const movingScenarios: Readonly<Record<string, Scenario>> = {
  'transitions set': {
    // The first slide gets a second transition without a duration, after the round over all
    // slides.
    edit: deck => [
      ...deck.slides.map(({ index }) => ({
        type: 'slide.transition' as const,
        slideIndex: index,
        ...transition,
      })),
      ...(deck.slides.length > 0
        ? [
            {
              type: 'slide.transition' as const,
              slideIndex: 0,
              effect: { kind: 'prism', options: { isInverted: '1' } },
            },
          ]
        : []),
    ],
    // The first slide must show the later effect and still have the 1500 ms of the earlier
    // operation.
    holds: after =>
      after.slides.every(
        (slide, index) =>
          slide.transition?.kind === (index === 0 ? 'prism' : 'push') && slide.transition.durationMs === 1500,
      ),
  },
  'shapes animated': {
    edit: animated,
    // The slide is looked up in the deck from before. Only the additions count: changing and
    // moving leave the number alone, hence 3 more.
    holds: (after, before) => {
      const index = stage(before)!.index;
      const effects = after.slides[index]?.animations ?? [];
      return effects.length === (before.slides[index]!.animations?.length ?? 0) + 3;
    },
  },
  'films inserted': {
    // The clone comes last, so that it copies a film that already has its captions and its loop.
    edit: deck =>
      deck.slides.length === 0
        ? undefined
        : [
            clip,
            { type: 'media.playback', ...clipAgain, start: 'automatically', loop: true, volume: 0.4 },
            { type: 'media.addCaptions', ...clipAgain, vtt: 'WEBVTT', label: 'English', lang: 'en' },
            { type: 'shape.clone', slideIndex: 0, sourceShapeId: '70001', shapeId: '70002' },
          ],
    // The film and its clone make two. Looping clips may be more, since the slide can have had
    // some before.
    holds: after => {
      const [slide] = after.slides;
      const films = slide?.shapes.filter(({ media }) => media?.captions?.length === 1) ?? [];
      const loops = slide?.clips?.filter(({ loop }) => loop) ?? [];
      return films.length === 2 && loops.length >= 2;
    },
  },
};
