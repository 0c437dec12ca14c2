// What can be done about what moves on a slide.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/slides/commands/command-list.ts';
import { previewSlide } from '#pages/slides/show/preview.ts';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { readSeconds, secondsText } from '#pages/slides/transitions/seconds.ts';
import type { EffectChange } from '#pptx/edit/animations/change-effects.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { tr } from '#types/tr.ts';
import { chooseEffect, chosenEffects, effectsOf } from './chosen-effects.ts';
import { effectKey, entryOfEffect, waysOfEffect } from './effect-catalog.ts';

/** Gives the selected shapes an effect, in the place of those that they have or beside them. */
async function addEffect(view: SlidesView, key: string | undefined, replaces: boolean): Promise<void> {
  const slideIndex = view.current;
  const old = replaces ? chosenEffects(view).map(({ place }) => place) : [];
  const entry = entryOfEffect(key);
  const remove: DeckOperation[] =
    old.length > 0 ? [{ type: 'animation.remove', slideIndex, places: old }] : [];
  if (!entry) {
    await view.edit(tr('Remove Animation'), remove);
    return;
  }
  const { label: _, ...preset } = entry;
  const left = effectsOf(view).filter(({ effect, place }) => !effect.trigger && !old.includes(place)).length;
  const operations = view.selected.flatMap(({ id }, index): DeckOperation[] => [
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
  ]);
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

export const animationCommands: CommandArea = view => {
  const { readOnly, showsMasters, selected } = view;
  const canEdit = view.slide !== undefined && !readOnly && !showsMasters;
  const chosen = chosenEffects(view);
  const [first] = chosen;
  const enabled = canEdit && first !== undefined;
  const isOne = enabled && chosen.length === 1;
  const count = effectsOf(view).length;
  const seconds = async (text: string | undefined, set: (ms: number) => EffectChange) => {
    const ms = readSeconds(text);
    if (ms === undefined) view.host.notify(tr('Give the time in seconds, such as 1.5.'));
    else await changeChosen(view, set(ms));
  };
  return [
    command('animation.effect', tr('Animation'), key => addEffect(view, key, true), {
      enabled: canEdit && selected.length > 0,
      value: first ? effectKey(first.effect) : 'none',
    }),
    command('animation.add', tr('Add Animation'), key => addEffect(view, key, false), {
      icon: 'StarAdd',
      enabled: canEdit && selected.length > 0,
    }),
    command(
      'animation.way',
      tr('Effect Options'),
      async way => {
        await changeChosen(view, { presetSubtype: Number(way) });
        await previewSlide(view);
      },
      {
        icon: 'Options',
        enabled: isOne && waysOfEffect(first.effect).length > 0,
        value: String(first?.effect.presetSubtype ?? ''),
      },
    ),
    command(
      'animation.start',
      tr('Start'),
      start => changeChosen(view, { start: start as EffectChange['start'] & string }),
      { enabled, value: first?.effect.start ?? '' },
    ),
    command('animation.duration', tr('Duration'), text => seconds(text, durationMs => ({ durationMs })), {
      enabled: enabled && first.effect.durationMs > 0,
      value: first ? secondsText(first.effect.durationMs) : '',
    }),
    command('animation.delay', tr('Delay'), text => seconds(text, delayMs => ({ delayMs })), {
      enabled,
      value: first ? secondsText(first.effect.delayMs) : '',
    }),
    command('animation.earlier', tr('Move Earlier'), () => move(view, first!.place, first!.place - 1), {
      icon: 'ArrowUp',
      enabled: isOne && first.place > 0,
    }),
    command('animation.later', tr('Move Later'), () => move(view, first!.place, first!.place + 1), {
      icon: 'ArrowDown',
      enabled: isOne && first.place < count - 1,
    }),
    command('animation.remove', tr('Remove Animation'), () => addEffect(view, undefined, true), {
      icon: 'Delete',
      enabled,
    }),
  ];
};
