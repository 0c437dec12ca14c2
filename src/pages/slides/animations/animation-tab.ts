// The ribbon's tab for what moves on a slide.
import type { Choice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { secondsText } from '#pages/slides/transitions/seconds.ts';
import {
  classOfEffect,
  effectCatalog,
  effectKey,
  entryOfEffect,
  isAboutText,
  randomEffectKey,
  waysOfEffect,
} from '#pptx/animations/effect-catalog.ts';
import { tr } from '#types/tr.ts';
import { effectPicture } from './effect-pictures.ts';
import { emphasisWays } from './emphasis-ways.ts';

/** Those on letters only for shapes that have some. */
const effects = (hasText: boolean): readonly Choice[] => [
  ...effectCatalog()
    .filter(effect => hasText || !isAboutText(effect))
    .map(effect => ({
      value: effectKey(effect),
      label: effect.label,
      picture: effectPicture(effect),
      group: classOfEffect(effect),
    })),
  { value: randomEffectKey, label: tr('Random Effect') },
];

/**
 * Choices for the command 'animation.way'. Their values must be what its `run` understands: the
 * value of an emphasis way, or the index of a way in `waysOfEffect` as text. A change to either
 * side needs the same change on the other.
 */
const waysOf = (key: string): readonly Choice[] => {
  const entry = entryOfEffect(key);
  // A key that the catalog doesn't know has no ways, so the gallery stays empty.
  if (!entry) return [];
  // These share the picture of the effect itself; only the label tells them apart.
  const emphases = emphasisWays(entry).map(({ value, label }) => ({
    value,
    label,
    picture: effectPicture(entry),
  }));
  // The index is taken here, before the emphases are put in front, so the third of these ways is
  // '2' however many emphases there are. The command looks it up in the ways of the chosen effect,
  // so both lists must have the same order. For the picture, a way without a preset of its own
  // borrows that of the entry.
  const ways = waysOfEffect(entry).map(({ label, subtype, presetId = entry.presetId }, index) => ({
    value: String(index),
    label,
    picture: effectPicture({ ...entry, presetId, presetSubtype: subtype }),
  }));
  // The order matters to the eye alone, as the values are already fixed.
  return [...emphases, ...ways];
};

/** `key` names the effect of what is selected. */
export const animationTab = (key: string, hasText: boolean): RibbonTab => ({
  id: 'animations',
  label: tr('Animations'),
  groups: [
    { label: tr('Preview'), rank: 1, controls: [large('transition.preview')] },
    {
      label: tr('Animation'),
      rank: 4,
      controls: [
        {
          kind: 'gallery',
          command: 'animation.effect',
          choices: [{ value: 'none', label: tr('None') }, ...effects(hasText)],
          captions: true,
        },
        { kind: 'gallery', command: 'animation.way', choices: waysOf(key), button: tr('Effect Options') },
        { kind: 'gallery', command: 'animation.add', choices: effects(hasText), button: tr('Add Animation') },
        toggle('pane.animations', true),
      ],
    },
    {
      label: tr('Timing'),
      rank: 3,
      controls: [
        {
          kind: 'choice',
          command: 'animation.start',
          named: true,
          width: 130,
          choices: [
            { value: 'onClick', label: tr('On Click') },
            { value: 'withPrevious', label: tr('With Previous') },
            { value: 'afterPrevious', label: tr('After Previous') },
          ],
        },
        {
          kind: 'typed',
          command: 'animation.duration',
          choices: [500, 1000, 2000, 3000, 5000].map(secondsText),
        },
        rows,
        { kind: 'typed', command: 'animation.delay', choices: [0, 500, 1000, 2000, 5000].map(secondsText) },
        button('animation.earlier'),
        button('animation.later'),
        button('animation.remove'),
      ],
    },
  ],
});
