// The effects that a person can give to shapes, and the ways in which each can go.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { tr } from '#types/tr.ts';
import { nameByNumber } from './effect-names.ts';
import { letterShares } from './emphases.ts';
import type { Preset } from './presets.ts';

export interface CatalogEffect extends Preset {
  readonly label: string;
  readonly durationMs: number;
}

type Entry = readonly [id: number, label: string, durationMs: number, subtype?: number];

let catalog: readonly CatalogEffect[] | undefined;

/** In the order of the gallery: what brings shapes, stresses them, takes them away, and leads them elsewhere. */
export function effectCatalog(): readonly CatalogEffect[] {
  const all: Readonly<Record<'entr' | 'emph' | 'exit' | 'path', readonly Entry[]>> = {
    entr: [
      [1, tr('Appear'), 0],
      [10, tr('Fade In'), 500],
      [2, tr('Fly In'), 500, 4],
      [42, tr('Float In'), 1000],
      [16, tr('Split In'), 500, 37],
      [22, tr('Wipe In'), 500, 4],
      [53, tr('Zoom In'), 500, 16],
      [21, tr('Wheel In'), 2000, 1],
      [14, tr('Random Bars In'), 500, 10],
      [6, tr('Circle In'), 2000, 32],
      [4, tr('Box In'), 2000, 32],
      [8, tr('Diamond In'), 2000, 32],
      [13, tr('Plus In'), 2000, 32],
      [3, tr('Blinds In'), 500, 10],
      [5, tr('Checkerboard In'), 500, 10],
      [20, tr('Wedge In'), 2000],
      [9, tr('Dissolve In'), 500],
      [31, tr('Grow and Turn In'), 1000],
      [45, tr('Swivel In'), 2000],
      [26, tr('Bounce In'), 2000],
    ],
    emph: [
      [6, tr('Grow'), 2000],
      [8, tr('Spin'), 2000],
      [26, tr('Pulse'), 500],
      [32, tr('Teeter'), 1000],
      [27, tr('Color Pulse'), 500],
      [25, tr('Desaturate'), 500],
      [24, tr('Darken'), 500],
      [30, tr('Lighten'), 500],
      [9, tr('Transparency'), 0],
      [19, tr('Object Color'), 500],
      [21, tr('Complementary Color'), 500],
      [1, tr('Fill Color'), 2000, 2],
      [7, tr('Line Color'), 2000, 2],
      [3, tr('Font Color'), 2000, 2],
      [16, tr('Brush Color'), 500],
      [18, tr('Underline'), 500],
      [10, tr('Bold Flash'), 1000],
      [15, tr('Bold Reveal'), 500],
      [34, tr('Wave'), 500],
    ],
    exit: [
      [1, tr('Disappear'), 0],
      [10, tr('Fade Out'), 500],
      [2, tr('Fly Out'), 500, 4],
      [42, tr('Float Out'), 1000],
      [16, tr('Split Out'), 500, 37],
      [22, tr('Wipe Out'), 500, 4],
      [53, tr('Zoom Out'), 500, 32],
      [21, tr('Wheel Out'), 2000, 1],
      [14, tr('Random Bars Out'), 500, 10],
      [6, tr('Circle Out'), 2000, 32],
      [4, tr('Box Out'), 2000, 32],
      [8, tr('Diamond Out'), 2000, 32],
      [13, tr('Plus Out'), 2000, 32],
      [3, tr('Blinds Out'), 500, 10],
      [5, tr('Checkerboard Out'), 500, 10],
      [20, tr('Wedge Out'), 2000],
      [9, tr('Dissolve Out'), 500],
      [31, tr('Turn and Shrink Out'), 1000],
      [45, tr('Swivel Out'), 2000],
      [26, tr('Bounce Out'), 2000],
    ],
    path: [
      [42, tr('Move Down'), 2000],
      [64, tr('Move Up'), 2000],
      [35, tr('Move Left'), 2000],
      [63, tr('Move Right'), 2000],
      [49, tr('Move Down Right'), 2000],
      [56, tr('Move Up Right'), 2000],
      [37, tr('Arc Down'), 2000],
      [44, tr('Arc Up'), 2000],
      [50, tr('Turn Down'), 2000],
      [36, tr('Turn Right'), 2000],
      [43, tr('Turn Up'), 2000],
      [57, tr('Turn Up Right'), 2000],
      [26, tr('Figure Eight'), 2000],
      [24, tr('Loop'), 2000],
      [1, tr('Circle'), 2000],
      [3, tr('Diamond'), 2000],
      [7, tr('Square'), 2000],
    ],
  };
  catalog ??= Object.entries(all).flatMap(([presetClass, entries]) =>
    entries.map(([presetId, label, durationMs, presetSubtype = 0]) => ({
      presetClass: presetClass as CatalogEffect['presetClass'],
      presetId,
      presetSubtype,
      label,
      durationMs,
    })),
  );
  return catalog;
}

/** Floating up and floating down are one effect with two ways; files count them as two. */
const floatsDown = 47;
const floatsUp = 42;

export const effectKey = ({ presetClass, presetId }: Pick<Preset, 'presetClass' | 'presetId'>): string =>
  `${presetClass}:${presetId === floatsDown && presetClass !== 'path' ? floatsUp : presetId}`;

/** Whether an effect changes letters alone, and means nothing for a shape without any. */
export const isAboutText = ({ presetClass, presetId }: Pick<Preset, 'presetClass' | 'presetId'>): boolean =>
  presetClass === 'emph' && presetId in letterShares;

export const entryOfEffect = (key: string | undefined): CatalogEffect | undefined =>
  effectCatalog().find(each => effectKey(each) === key);

/** Stands in the gallery for any of the effects that bring a shape. */
export const randomEffectKey = 'random';

export function randomEntrance(): CatalogEffect {
  const entrances = effectCatalog().filter(({ presetClass }) => presetClass === 'entr');
  return entrances[Math.floor(Math.random() * entrances.length)]!;
}

/** What an effect is about, such as bringing a shape. */
export function classOfEffect({ presetClass }: Pick<Preset, 'presetClass'>): string {
  const classes: Readonly<Record<string, string>> = {
    entr: tr('Entrance'),
    emph: tr('Emphasis'),
    exit: tr('Exit'),
    path: tr('Motion Path'),
  };
  return classes[presetClass] ?? tr('Other Effect');
}

/** What a film or sound is told. */
function commandName(command: string): string {
  if (command.startsWith('play')) return tr('Play');
  if (command === 'togglePause') return tr('Play or Pause');
  return command === 'pause' ? tr('Pause') : tr('Stop');
}

/** What an effect is called; one that isn't in the gallery by what it is about. */
export const effectName = (effect: AnimationEffect): string =>
  effect.command
    ? commandName(effect.command)
    : (entryOfEffect(effectKey(effect))?.label ?? nameByNumber(effect) ?? classOfEffect(effect));

export interface EffectWay {
  readonly label: string;
  readonly subtype: number;
  /** Of a way that files count as an effect of its own. */
  readonly presetId?: number;
}

/** The ways of effects that don't come from a side, by their numbers. */
const otherWays = (): Readonly<Record<number, readonly EffectWay[]>> => {
  const stripes = [
    { label: tr('Horizontal'), subtype: 10 },
    { label: tr('Vertical'), subtype: 5 },
  ];
  const spokes = [1, 2, 3, 4, 8].map(count => ({
    label: count === 1 ? tr('1 Spoke') : tr('{count} Spokes', { count }),
    subtype: count,
  }));
  const box = [
    { label: tr('Outwards'), subtype: 32 },
    { label: tr('Inwards'), subtype: 16 },
  ];
  const halves = [
    { label: tr('Vertical Out'), subtype: 37 },
    { label: tr('Vertical In'), subtype: 21 },
    { label: tr('Horizontal Out'), subtype: 42 },
    { label: tr('Horizontal In'), subtype: 26 },
  ];
  return {
    3: stripes,
    4: box,
    5: stripes,
    6: box,
    8: box,
    13: box,
    14: stripes,
    16: halves,
    21: spokes,
  };
};

/** What floats in upwards comes from below; what floats out that way leaves below. */
const floatingWays = (isExit: boolean): readonly EffectWay[] =>
  [tr('Float Up'), tr('Float Down')].map((label, index) => ({
    label,
    subtype: 0,
    presetId: (index === 0) === isExit ? floatsDown : floatsUp,
  }));

/** Where an effect can come from or go to; none for one that goes only one way. */
export function waysOfEffect({
  presetClass,
  presetId,
}: Pick<Preset, 'presetClass' | 'presetId'>): EffectWay[] {
  if (!/^(entr|exit)$/.test(presetClass)) return [];
  if (presetId === floatsUp || presetId === floatsDown) return [...floatingWays(presetClass === 'exit')];
  if (presetId !== 2 && presetId !== 22 && presetId !== 53) return [...(otherWays()[presetId] ?? [])];
  const isOut = presetClass === 'exit';
  if (presetId === 53)
    return [
      { label: tr('Object Center'), subtype: isOut ? 32 : 16 },
      { label: tr('Slide Center'), subtype: isOut ? 544 : 528 },
    ];
  const isExit = isOut && presetId === 2;
  const sides = isExit
    ? [tr('To Bottom'), tr('To Left'), tr('To Right'), tr('To Top')]
    : [tr('From Bottom'), tr('From Left'), tr('From Right'), tr('From Top')];
  const corners = isExit
    ? [tr('To Bottom-Left'), tr('To Bottom-Right'), tr('To Top-Left'), tr('To Top-Right')]
    : [tr('From Bottom-Left'), tr('From Bottom-Right'), tr('From Top-Left'), tr('From Top-Right')];
  const way = (subtypes: readonly number[]) => (label: string, index: number) => ({
    label,
    subtype: subtypes[index]!,
  });
  return [...sides.map(way([4, 8, 2, 1])), ...(presetId === 2 ? corners.map(way([12, 6, 9, 3])) : [])];
}

/** The place of an effect's way among them; -1 where it has none. */
export const wayOf = (effect: Preset): number =>
  waysOfEffect(effect).findIndex(
    ({ subtype, presetId = effect.presetId }) =>
      presetId === effect.presetId && subtype === effect.presetSubtype,
  );
