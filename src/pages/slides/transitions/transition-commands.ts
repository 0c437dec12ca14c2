// What can be done about how slides come onto the screen.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { transitionMs } from '#pptx/edit/transitions/speeds.ts';
import type { TransitionChange } from '#pptx/edit/transitions/write-transition.ts';
import { tr } from '#types/tr.ts';
import { entryOf, transitionCatalog, wayOf } from './catalog.ts';
import { readSeconds, secondsText } from './seconds.ts';

/**
 * Stands in for a slide without a transition, so that the commands can read `kind`, `options` and
 * `advanceOnClick` without asking first.
 */
const none: SlideTransition = { kind: 'none', options: {}, advanceOnClick: true };

/**
 * Only the fields given in `changed` go into the edit, the same for each slide. Without `slides`
 * it takes the selection as it is at the time of the call.
 */
async function change(
  view: SlideEditor,
  changed: TransitionChange,
  slides = view.slideSelection,
): Promise<void> {
  await view.edit(slides.map(slideIndex => ({ type: 'slide.transition', slideIndex, ...changed })));
}

/**
 * Sets a kind from the catalog on the selected slides and then previews it. A kind that the
 * catalog doesn't list changes nothing, and `none` removes the effect without a preview.
 */
async function choose(view: SlideEditor, kind: string | undefined): Promise<void> {
  const entry = transitionCatalog().find(each => each.kind === kind);
  if (!entry) return;
  if (entry.kind === 'none') return change(view, { effect: null });
  // A newly chosen kind starts in the first way of its entry, or with no options if it has no
  // ways.
  const options = entry.ways[0]?.options ?? {};
  // Slides that come like this already keep their way and their time.
  const slides = view.slideSelection.filter(
    index => view.deck.slides[index]?.transition?.kind !== entry.kind,
  );
  // When every selected slide has this kind already, there is nothing to edit, but the preview
  // still plays.
  if (slides.length > 0)
    await change(view, { effect: { kind: entry.kind, options }, durationMs: entry.durationMs }, slides);
  await previewSlide(view, 'transition');
}

/** The slide's own transition, sound included, on every slide. */
function toAll(view: SlideEditor, transition: SlideTransition): Promise<void> {
  // A missing time becomes null, the value that After sends for Never, so that it is part of the
  // change instead of being left out.
  const { kind, options, advanceOnClick, advanceAfterMs = null, sound } = transition;
  const all = view.deck.slides.map(({ index }) => index);
  // Three cases follow: without a sound, null is sent; a stop command or a sound with a `partPath`
  // is sent as it is; for any other sound the field is left out of the change.
  const isKnown = sound?.type === 'stopPrevious' || sound?.partPath !== undefined;
  return change(
    view,
    {
      effect: kind === 'none' ? null : { kind, options },
      // Older files tell a speed, and none at all means the usual one.
      ...(kind !== 'none' && { durationMs: transitionMs(transition) }),
      advanceOnClick,
      advanceAfterMs,
      ...(!sound && { sound: null }),
      ...(sound && isKnown && { sound: sound as TransitionChange['sound'] & object }),
    },
    all.filter(index => index !== view.current),
  );
}

/** Times are typed in seconds. */
async function setTime(view: SlideEditor, text: string | undefined, set: (ms: number) => TransitionChange) {
  // "1,5" gives 1500 and "1:30" gives 90000. Zero is a valid time, hence the comparison with
  // undefined; text that can't be read, or more than a day, only brings the notice.
  const ms = readSeconds(text);
  if (ms === undefined) view.host.notify(tr('Give the time in seconds, such as 1.5.'));
  else await change(view, set(ms));
}

async function chooseWay(view: SlideEditor, transition: SlideTransition, way: number): Promise<void> {
  // `way` is an index into the ways of the current slide's kind. One that isn't there, NaN
  // included, ends here without an edit; otherwise all selected slides get this kind together with
  // the options.
  const options = entryOf(transition)?.ways[way]?.options;
  if (!options) return;
  await change(view, { effect: { kind: transition.kind, options } });
  await previewSlide(view, 'transition');
}

export const transitionCommands = commandTable(
  (view: SlideEditor) => ({
    view,
    transition: view.slide?.transition ?? none,
    enabled: view.slide !== undefined && !view.readOnly && !view.showsMasters,
  }),
  [
    {
      id: 'transition.kind',
      label: tr('Transitions'),
      now: ({ transition }) => ({ value: transition.kind }),
      run: ({ view }, kind) => choose(view, kind),
    },
    {
      id: 'transition.way',
      label: tr('Effect Options'),
      icon: 'Options',
      // The value is the way's index as text, which `run` turns back into a number.
      now: ({ enabled, transition }) => ({
        enabled: enabled && (entryOf(transition)?.ways.length ?? 0) > 0,
        value: String(wayOf(transition)),
      }),
      run: ({ view, transition }, way) => chooseWay(view, transition, Number(way)),
    },
    {
      id: 'transition.duration',
      label: tr('Duration'),
      now: ({ enabled, transition }) => ({
        enabled: enabled && transition.kind !== 'none',
        value: secondsText(transitionMs(transition)),
      }),
      run: ({ view }, text) => setTime(view, text, durationMs => ({ durationMs })),
    },
    {
      id: 'transition.onClick',
      label: tr('On Mouse Click'),
      icon: 'CursorClick',
      now: ({ transition }) => ({ checked: transition.advanceOnClick }),
      // The current slide decides the new state, and all selected slides get it, whatever they had
      // before.
      run: ({ view, transition }) => change(view, { advanceOnClick: !transition.advanceOnClick }),
    },
    {
      id: 'transition.after',
      label: tr('After'),
      now: ({ transition: { advanceAfterMs } }) => ({
        value: advanceAfterMs === undefined ? tr('Never') : secondsText(advanceAfterMs),
      }),
      // An emptied field counts as Never. The word is compared in its translated form, since that
      // is what `now` puts into the field.
      run: ({ view }, text) =>
        !text?.trim() || text === tr('Never')
          ? change(view, { advanceAfterMs: null })
          : setTime(view, text, advanceAfterMs => ({ advanceAfterMs })),
    },
    {
      id: 'transition.toAll',
      label: tr('Apply to All'),
      icon: 'SlideMultiple',
      now: ({ enabled, view }) => ({ enabled: enabled && view.count > 1 }),
      run: ({ view, transition }) => toAll(view, transition),
    },
    {
      id: 'transition.preview',
      label: tr('Preview'),
      icon: 'SlidePlay',
      // Doesn't use the shared `enabled`, because a preview changes nothing and so is possible in
      // a read-only view too.
      now: ({ view }) => ({
        enabled: view.slide !== undefined && !view.showsMasters && !view.showsSorter,
      }),
      run: ({ view }) => previewSlide(view),
    },
  ],
);
