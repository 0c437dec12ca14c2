// How often an effect plays, whether it goes back the way it came, and how smoothly it starts and ends.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { EffectChange } from '#pptx/edit/animations/change-effects.ts';
import { tr } from '#types/tr.ts';
import { canChangeAnimations, chosenEffects, type PlacedEffect } from './chosen-effects.ts';

/**
 * What the commands below share: the chosen effects that take time, and whether they may be
 * changed.
 */
interface RepeatFacts {
  readonly view: SlideEditor;
  /**
   * Holds at least one effect, since the facts are left out otherwise. The commands rely on this
   * when they read `effects[0]!`.
   */
  readonly effects: readonly PlacedEffect[];
  readonly enabled: boolean;
}

/**
 * Gives all chosen effects the same new value in one edit, even where they differed before.
 */
const change = ({ view, effects }: RepeatFacts, changed: EffectChange): Promise<void> =>
  view.edit([
    {
      type: 'animation.change',
      slideIndex: view.current,
      places: effects.map(({ place }) => place),
      ...changed,
    },
  ]);

/** Of a round: one that starts and ends smoothly is at its fastest half-way. */
const smoothShare = 0.5;

/**
 * Both texts are shown as choices and compared again when one is picked, so `roundsOf` and
 * `roundsText` have to use these same constants.
 */
const untilClick = tr('Until Next Click');
const untilSlide = tr('Until Next Slide');

/**
 * Reads what is typed or picked: "3 ×" gives 3, since parsing stops at the first sign that is no
 * part of a number, and "2,5" gives 2.5 because the comma is turned into a point. Text without a
 * number at its start gives NaN, which the caller has to turn down.
 */
const roundsOf = (text: string) =>
  text === untilClick ? 'click' : text === untilSlide ? 'slide' : Number.parseFloat(text.replace(',', '.'));

/**
 * The way back from `roundsOf`: 3 becomes "3 ×", which reads as 3 again when the field is left as
 * it was.
 */
function roundsText(repeat: number | 'click' | 'slide'): string {
  if (repeat === 'click') return untilClick;
  return repeat === 'slide' ? untilSlide : `${repeat} ×`;
}

export const repeatTable = commandTable(
  (view: SlideEditor): RepeatFacts | undefined => {
    // Effects without a duration are left out, as there is no course in them to repeat, reverse or
    // smooth. The remaining ones are changed even when such an effect was chosen with them.
    const effects = view.showsMasters
      ? []
      : chosenEffects(view).filter(({ effect }) => effect.durationMs > 0);
    return effects.length > 0 ? { view, effects, enabled: canChangeAnimations(view) } : undefined;
  },
  [
    {
      id: 'animation.repeat',
      label: tr('Repeat'),
      // With several effects the first speaks for all. One that states no repeat plays once.
      now: ({ effects }) => ({ value: roundsText(effects[0]!.effect.repeat ?? 1) }),
      async run(about, text = '') {
        const repeat = roundsOf(text);
        // NaN fails both comparisons and so ends in the notice, as do 0, negative numbers and
        // anything above 9999. A fraction such as 0.5 passes.
        if (typeof repeat === 'string' || (repeat > 0 && repeat <= 9999)) await change(about, { repeat });
        else about.view.host.notify(tr('Give how often it plays, such as 3.'));
      },
    },
    {
      id: 'animation.autoReverse',
      label: tr('And Back'),
      icon: 'ArrowBidirectionalLeftRight',
      now: ({ effects }) => ({ checked: effects[0]!.effect.autoReverse === true }),
      // The new state is the opposite of the first effect's and goes to all, so effects that
      // differed agree afterwards.
      run: about => change(about, { autoReverse: about.effects[0]!.effect.autoReverse !== true }),
    },
    {
      id: 'animation.smoothStart',
      label: tr('Smooth Start'),
      now: ({ effects }) => ({ checked: effects[0]!.effect.smoothStart !== undefined }),
      // Again the first effect decides: without a share, or with 0, all get 0.5; with any other
      // share all get 0.
      run: about => change(about, { smoothStart: about.effects[0]!.effect.smoothStart ? 0 : smoothShare }),
    },
    {
      id: 'animation.smoothEnd',
      label: tr('Smooth End'),
      now: ({ effects }) => ({ checked: effects[0]!.effect.smoothEnd !== undefined }),
      // Works as the smooth start does, and leaves that one untouched because only this key is
      // part of the change.
      run: about => change(about, { smoothEnd: about.effects[0]!.effect.smoothEnd ? 0 : smoothShare }),
    },
  ],
  {
    ribbon: {
      animations: [
        {
          label: tr('Repeat'),
          controls: [
            {
              kind: 'typed',
              command: 'animation.repeat',
              choices: ['1 ×', '2 ×', '3 ×', '5 ×', '10 ×', untilClick, untilSlide],
            },
            toggle('animation.autoReverse', true),
            rows,
            toggle('animation.smoothStart', true),
            toggle('animation.smoothEnd', true),
          ],
        },
      ],
    },
  },
);
