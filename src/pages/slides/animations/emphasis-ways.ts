// How far and in which direction shapes turn and grow when they are stressed.
import { themeColorNames } from '#pages/shared/pickers/theme-palette.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { EffectChange } from '#pptx/edit/animations/change-effects.ts';
import { tr } from '#types/tr.ts';

export interface EmphasisWay {
  readonly value: string;
  readonly label: string;
  /** The direction stays with another amount, and the amount with another direction. */
  change(effect: AnimationEffect): EffectChange;
}

const turns = (): readonly EmphasisWay[] => {
  const amountOf = ({ turn = 360 }: AnimationEffect) => Math.abs(turn);
  const signOf = ({ turn = 360 }: AnimationEffect) => (turn < 0 ? -1 : 1);
  const amount = (label: string, degrees: number): EmphasisWay => ({
    value: String(degrees),
    label,
    change: effect => ({ turn: signOf(effect) * degrees }),
  });
  return [
    { value: 'right', label: tr('Clockwise'), change: effect => ({ turn: amountOf(effect) }) },
    { value: 'left', label: tr('Counterclockwise'), change: effect => ({ turn: -amountOf(effect) }) },
    amount(tr('Quarter Turn'), 90),
    amount(tr('Half Turn'), 180),
    amount(tr('Full Turn'), 360),
    amount(tr('Two Turns'), 720),
  ];
};

const sizes = (): readonly EmphasisWay[] => {
  const scaleOf = ({ scale = [1.5, 1.5] }: AnimationEffect) => scale;
  /** That of the side that grows or shrinks, where the other one stays. */
  const amountOf = (effect: AnimationEffect) => {
    const [less, more] = [Math.min(...scaleOf(effect)), Math.max(...scaleOf(effect))];
    return more === 1 ? less : more;
  };
  const amount = (share: number): EmphasisWay => ({
    value: String(share),
    label: `${share * 100} %`,
    change(effect) {
      const [x, y] = scaleOf(effect);
      return { scale: x === y ? [share, share] : [x === 1 ? 1 : share, y === 1 ? 1 : share] };
    },
  });
  return [
    {
      value: 'horizontal',
      label: tr('Horizontal'),
      change: effect => ({ scale: [amountOf(effect), 1] }),
    },
    { value: 'vertical', label: tr('Vertical'), change: effect => ({ scale: [1, amountOf(effect)] }) },
    {
      value: 'both',
      label: tr('Both Directions'),
      change: effect => ({ scale: [amountOf(effect), amountOf(effect)] }),
    },
    ...[0.25, 0.5, 1.5, 2, 4].map(amount),
  ];
};

/** How much of the shape is taken away. */
const clearness = (): readonly EmphasisWay[] =>
  [0.25, 0.5, 0.75, 1].map(share => ({
    value: String(share),
    label: `${share * 100} %`,
    change: () => ({ opacity: 1 - share }),
  }));

/** The colors that come with the presentation; others are chosen with the further options. */
const colors = (): readonly EmphasisWay[] =>
  (['dk1', 'lt1', 'accent1', 'accent2', 'accent3', 'accent4', 'accent5', 'accent6'] as const).map(slot => ({
    value: slot,
    label: themeColorNames[slot],
    change: () => ({ color: `theme:${slot}` }),
  }));

const ways: Readonly<Record<number, () => readonly EmphasisWay[]>> = {
  1: colors,
  3: colors,
  6: sizes,
  7: colors,
  8: turns,
  9: clearness,
};

/** None for effects that have no such options. */
export function emphasisWays({
  presetClass,
  presetId,
}: Pick<AnimationEffect, 'presetClass' | 'presetId'>): readonly EmphasisWay[] {
  return (presetClass === 'emph' && ways[presetId]?.()) || [];
}
