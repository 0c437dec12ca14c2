// The ribbon's tab for how slides come onto the screen.
import type { Choice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { large, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { transitionCatalog } from './catalog.ts';
import { secondsText } from './seconds.ts';
import { transitionPicture } from './transition-pictures.ts';

/**
 * The choices of both galleries are made from the catalog each time the tab is built. An effect is
 * known by its kind and shows its first way, or empty options if it has none. In `waysOf` a way is
 * known only by its place in the list, as `0` or `1`, so putting the ways in another order changes
 * what such a value stands for. A kind that the catalog lacks gives an empty list of ways. The
 * group is spread in only when there is one, so that other choices don't have the key at all.
 */
const effects = (): readonly Choice[] =>
  transitionCatalog().map(({ kind, label, group, ways }) => ({
    value: kind,
    label,
    ...(group && { group }),
    picture: transitionPicture({ kind, options: ways[0]?.options ?? {} }),
  }));

/** The ways in which the slide's own effect can go. */
const waysOf = (kind: string): readonly Choice[] =>
  transitionCatalog()
    .find(each => each.kind === kind)
    ?.ways.map(({ label, options }, index) => ({
      value: String(index),
      label,
      picture: transitionPicture({ kind, options }),
    })) ?? [];

/** `kind` is the effect of the slide in front. */
export const transitionTab = (kind: string): RibbonTab => ({
  id: 'transitions',
  label: tr('Transitions'),
  groups: [
    { label: tr('Preview'), rank: 1, controls: [large('transition.preview')] },
    {
      label: tr('Transition to This Slide'),
      rank: 2,
      controls: [
        { kind: 'gallery', command: 'transition.kind', choices: effects(), captions: true },
        { kind: 'gallery', command: 'transition.way', choices: waysOf(kind), button: tr('Effect Options') },
      ],
    },
    {
      label: tr('Timing'),
      rank: 3,
      controls: [
        {
          kind: 'typed',
          command: 'transition.duration',
          choices: [250, 500, 700, 1000, 2000, 3000].map(secondsText),
        },
        toggle('transition.onClick', true),
        rows,
        {
          kind: 'typed',
          command: 'transition.after',
          choices: [tr('Never'), '0 s', '2 s', '5 s', '10 s', '30 s'],
        },
        { kind: 'button', command: 'transition.toAll', text: true },
      ],
    },
  ],
});
