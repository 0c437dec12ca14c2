// What can be done about how slides come onto the screen.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { transitionMs } from '#pptx/edit/transitions/speeds.ts';
import type { TransitionChange } from '#pptx/edit/transitions/write-transition.ts';
import { tr } from '#types/tr.ts';
import { entryOf, transitionCatalog, wayOf } from './catalog.ts';
import { readSeconds, secondsText } from './seconds.ts';

const none: SlideTransition = { kind: 'none', options: {}, advanceOnClick: true };

async function change(
  view: SlidesView,
  changed: TransitionChange,
  slides = view.slideSelection,
): Promise<void> {
  await view.edit(
    tr('Transition'),
    slides.map(slideIndex => ({ type: 'slide.transition', slideIndex, ...changed })),
  );
}

async function choose(view: SlidesView, kind: string | undefined): Promise<void> {
  const entry = transitionCatalog().find(each => each.kind === kind);
  if (!entry) return;
  if (entry.kind === 'none') return change(view, { effect: null });
  const options = entry.ways[0]?.options ?? {};
  await change(view, { effect: { kind: entry.kind, options }, durationMs: entry.durationMs });
  await previewSlide(view);
}

/** The slide's own transition, sound included, on every slide. */
function toAll(view: SlidesView, { kind, options, durationMs, ...rest }: SlideTransition): Promise<void> {
  const { advanceOnClick, advanceAfterMs = null, sound } = rest;
  const all = view.deck.slides.map(({ index }) => index);
  const isKnown = sound?.type === 'stopPrevious' || sound?.partPath !== undefined;
  return change(
    view,
    {
      effect: kind === 'none' ? null : { kind, options },
      ...(durationMs !== undefined && { durationMs }),
      advanceOnClick,
      advanceAfterMs,
      ...(!sound && { sound: null }),
      ...(sound && isKnown && { sound: sound as TransitionChange['sound'] & object }),
    },
    all.filter(index => index !== view.current),
  );
}

export const transitionCommands: CommandArea = view => {
  const { slide, readOnly } = view;
  const enabled = slide !== undefined && !readOnly && !view.showsMasters;
  const transition = slide?.transition ?? none;
  const hasEffect = transition.kind !== 'none';
  const seconds = async (text: string | undefined, set: (ms: number) => TransitionChange) => {
    const ms = readSeconds(text);
    if (ms === undefined) view.host.notify(tr('Give the time in seconds, such as 1.5.'));
    else await change(view, set(ms));
  };
  return [
    command('transition.kind', tr('Transitions'), kind => choose(view, kind), {
      enabled,
      value: transition.kind,
    }),
    command(
      'transition.way',
      tr('Effect Options'),
      async way => {
        const options = entryOf(transition)?.ways[Number(way)]?.options;
        if (!options) return;
        await change(view, { effect: { kind: transition.kind, options } });
        await previewSlide(view);
      },
      {
        icon: 'Options',
        enabled: enabled && (entryOf(transition)?.ways.length ?? 0) > 0,
        value: String(wayOf(transition)),
      },
    ),
    command('transition.duration', tr('Duration'), text => seconds(text, durationMs => ({ durationMs })), {
      enabled: enabled && hasEffect,
      value: secondsText(transitionMs(transition)),
    }),
    command(
      'transition.onClick',
      tr('On Mouse Click'),
      () => change(view, { advanceOnClick: !transition.advanceOnClick }),
      { icon: 'CursorClick', enabled, checked: transition.advanceOnClick },
    ),
    command(
      'transition.after',
      tr('After'),
      text =>
        !text?.trim() || text === tr('Never')
          ? change(view, { advanceAfterMs: null })
          : seconds(text, advanceAfterMs => ({ advanceAfterMs })),
      {
        enabled,
        value: transition.advanceAfterMs === undefined ? tr('Never') : secondsText(transition.advanceAfterMs),
      },
    ),
    command('transition.toAll', tr('Apply to All'), () => toAll(view, transition), {
      icon: 'SlideMultiple',
      enabled: enabled && view.count > 1,
    }),
    command('transition.preview', tr('Preview'), () => previewSlide(view), {
      icon: 'SlidePlay',
      enabled: slide !== undefined && !view.showsMasters && !view.showsSorter,
    }),
  ];
};
