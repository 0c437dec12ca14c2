// What can be done about what moves on a slide.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { readSeconds, secondsText } from '#pages/slides/transitions/seconds.ts';
import type { EffectChange } from '#pptx/edit/animations/change-effects.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chooseEffect, chosenEffects, effectsOf } from './chosen-effects.ts';
import { effectKey, entryOfEffect, randomEffectKey, randomEntrance, waysOfEffect } from './effect-catalog.ts';
import { emphasisWays } from './emphasis-ways.ts';

/** Gives the selected shapes an effect, in the place of those that they have or beside them. */
async function addEffect(view: SlidesView, key: string | undefined, replaces: boolean): Promise<void> {
  const slideIndex = view.current;
  const old = replaces ? chosenEffects(view).map(({ place }) => place) : [];
  const presetOf = () => (key === randomEffectKey ? randomEntrance() : entryOfEffect(key));
  const remove: DeckOperation[] =
    old.length > 0 ? [{ type: 'animation.remove', slideIndex, places: old }] : [];
  if (!presetOf()) {
    await view.edit(tr('Remove Animation'), remove);
    return;
  }
  const left = effectsOf(view).filter(({ effect, place }) => !effect.trigger && !old.includes(place)).length;
  const operations = view.selected.flatMap(({ id }, index): DeckOperation[] => {
    const { label: _, ...preset } = presetOf()!;
    return [
      {
        type: 'animation.add',
        slideIndex,
        shapeId: String(id),
        ...preset,
        // Shapes that get an effect together come together.
        start: index === 0 ? 'onClick' : 'withPrevious',
      },
      ...(old.length > 0 && old[0]! < left
        ? [{ type: 'animation.move' as const, slideIndex, from: left + index, to: old[0]! + index }]
        : []),
    ];
  });
  await view.edit(tr('Animation'), [...remove, ...operations]);
  await previewSlide(view);
}

async function changeChosen(view: SlidesView, change: EffectChange): Promise<void> {
  const places = chosenEffects(view).map(({ place }) => place);
  await view.edit(tr('Animation'), [
    { type: 'animation.change', slideIndex: view.current, places, ...change },
  ]);
}

async function move(view: SlidesView, from: number, to: number): Promise<void> {
  await view.edit(tr('Reorder Animation'), [{ type: 'animation.move', slideIndex: view.current, from, to }]);
  chooseEffect(view, to);
}

/** Times are typed in seconds. */
async function setTime(view: SlidesView, text: string | undefined, set: (ms: number) => EffectChange) {
  const ms = readSeconds(text);
  if (ms === undefined) view.host.notify(tr('Give the time in seconds, such as 1.5.'));
  else await changeChosen(view, set(ms));
}

function animationFacts(view: SlidesView) {
  const chosen = chosenEffects(view);
  const [first] = chosen;
  const canEdit = !view.showsMasters && canChangeAnimations(view);
  const enabled = canEdit && first !== undefined;
  return { view, first, canEdit, enabled, isOne: enabled && chosen.length === 1 };
}

export const animationCommands = commandTable(animationFacts, [
  {
    id: 'animation.effect',
    label: tr('Animation'),
    now: ({ view, canEdit, first }) => ({
      enabled: canEdit && view.selected.length > 0,
      value: first ? effectKey(first.effect) : 'none',
    }),
    run: ({ view }, key) => addEffect(view, key, true),
  },
  {
    id: 'animation.add',
    label: tr('Add Animation'),
    icon: 'StarAdd',
    now: ({ view, canEdit }) => ({ enabled: canEdit && view.selected.length > 0 }),
    run: ({ view }, key) => addEffect(view, key, false),
  },
  {
    id: 'animation.way',
    label: tr('Effect Options'),
    icon: 'Options',
    now: ({ isOne, first }) => ({
      enabled:
        isOne &&
        first !== undefined &&
        waysOfEffect(first.effect).length + emphasisWays(first.effect).length > 0,
      value: first?.effect.presetClass === 'emph' ? '' : String(first?.effect.presetSubtype ?? ''),
    }),
    async run({ view, first }, way) {
      const emphasis = first && emphasisWays(first.effect).find(({ value }) => value === way);
      await changeChosen(view, emphasis?.change(first.effect) ?? { presetSubtype: Number(way) });
      await previewSlide(view);
    },
  },
  {
    id: 'animation.start',
    label: tr('Start'),
    now: ({ first }) => ({ value: first?.effect.start ?? '' }),
    run: ({ view }, start) => changeChosen(view, { start: start as EffectChange['start'] & string }),
  },
  {
    id: 'animation.duration',
    label: tr('Duration'),
    now: ({ enabled, first }) => ({
      enabled: enabled && first !== undefined && first.effect.durationMs > 0,
      value: first ? secondsText(first.effect.durationMs) : '',
    }),
    run: ({ view }, text) => setTime(view, text, durationMs => ({ durationMs })),
  },
  {
    id: 'animation.delay',
    label: tr('Delay'),
    now: ({ first }) => ({ value: first ? secondsText(first.effect.delayMs) : '' }),
    run: ({ view }, text) => setTime(view, text, delayMs => ({ delayMs })),
  },
  {
    id: 'animation.earlier',
    label: tr('Move Earlier'),
    icon: 'ArrowUp',
    now: ({ isOne, first }) => ({ enabled: isOne && first !== undefined && first.place > 0 }),
    run: ({ view, first }) => move(view, first!.place, first!.place - 1),
  },
  {
    id: 'animation.later',
    label: tr('Move Later'),
    icon: 'ArrowDown',
    now: ({ view, isOne, first }) => ({
      enabled: isOne && first !== undefined && first.place < effectsOf(view).length - 1,
    }),
    run: ({ view, first }) => move(view, first!.place, first!.place + 1),
  },
  {
    id: 'animation.remove',
    label: tr('Remove Animation'),
    icon: 'Delete',
    run: ({ view }) => addEffect(view, undefined, true),
  },
]);
