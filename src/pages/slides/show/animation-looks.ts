// How an effect has a shape look at one moment of its time. Effects that aren't here come and go at once.

import { type Shown, transitionFrame } from '#pages/slides/transitions/transition-frame.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { pathPoint } from './path-point.ts';

/** What is changed of a drawing; lengths are shares of the slide. */
export interface Look {
  readonly opacity: number;
  readonly move: readonly [x: number, y: number];
  readonly scale: readonly [x: number, y: number];
  /** Degrees, clockwise. */
  readonly turn: number;
  /** The part of its box that is there, in shares of the box: left, top, right, bottom. */
  readonly shown: readonly [left: number, top: number, right: number, bottom: number];
  /** Forms of which nothing outside is there, in shares of the box. */
  readonly within?: readonly Shown[];
}

export const plainLook: Look = {
  opacity: 1,
  move: [0, 0],
  scale: [1, 1],
  turn: 0,
  shown: [0, 0, 1, 1],
};

/** Where the drawing stands, in shares of the slide. */
export interface Place {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** `there` runs from 0, where nothing is seen yet, to 1, where the shape stands as it is. */
type Coming = (there: number, subtype: number, place: Place) => Partial<Look>;

/** The sides that a subtype names: 1 for the top, 2 for the right, 4 for the bottom, 8 for the left. */
const isFrom = (subtype: number, side: 1 | 2 | 4 | 8) => (subtype & side) !== 0;

/** From beyond the edge of the slide. */
const fly: Coming = (there, subtype, { left, top, right, bottom }) => {
  const x = isFrom(subtype, 2) ? 1 - left : isFrom(subtype, 8) ? -right : 0;
  const y = isFrom(subtype, 4) ? 1 - top : isFrom(subtype, 1) ? -bottom : 0;
  return { move: [x * (1 - there), y * (1 - there)] };
};

const wipe: Coming = (there, subtype) => ({
  shown: [
    isFrom(subtype, 2) ? 1 - there : 0,
    isFrom(subtype, 4) ? 1 - there : 0,
    isFrom(subtype, 8) ? there : 1,
    isFrom(subtype, 1) ? there : 1,
  ],
});

const fade: Coming = there => ({ opacity: there });
const grow: Coming = there => ({ scale: [there, there] });
const float =
  (from: number): Coming =>
  there => ({ opacity: there, move: [0, from * (1 - there)] });

/** As a slide comes with the transition of that kind. */
const as =
  (kind: string, options: (subtype: number) => SlideTransition['options'] = () => ({})): Coming =>
  (there, subtype) => {
    const { shown } = transitionFrame({ kind, options: options(subtype), advanceOnClick: true }, there);
    return shown ? { within: shown } : {};
  };

const across = (subtype: number) => ({ dir: subtype === 5 ? 'vert' : 'horz' });

/** The effects that bring a shape or take it away, by their numbers. */
const comings: Readonly<Record<number, Coming>> = {
  2: fly,
  3: as('blinds', across),
  4: as('zoom', subtype => ({ dir: subtype === 16 ? 'in' : 'out' })),
  5: as('checker', across),
  6: as('circle'),
  8: as('diamond'),
  9: as('dissolve'),
  10: fade,
  13: as('plus'),
  14: as('randomBar', across),
  16: there => ({ shown: [0.5 - there / 2, 0, 0.5 + there / 2, 1] }),
  20: as('wedge'),
  21: as('wheel', subtype => ({ spokes: String(subtype || 1) })),
  22: wipe,
  23: grow,
  42: float(0.1),
  47: float(-0.1),
  53: there => ({ opacity: there, scale: [there, there] }),
};

/** `at` runs from 0 to 1. */
export function lookOf(effect: AnimationEffect, at: number, place: Place): Look {
  const { presetClass, presetId, presetSubtype, turn = 0, scale = [1, 1], path } = effect;
  if (presetClass === 'entr' || presetClass === 'exit') {
    const there = presetClass === 'entr' ? at : 1 - at;
    const coming = comings[presetId];
    const isThere = presetClass === 'entr' || at < 1;
    return { ...plainLook, opacity: isThere ? 1 : 0, ...coming?.(there, presetSubtype, place) };
  }
  if (presetClass === 'path' && path) return { ...plainLook, move: pathPoint(path, at) };
  if (presetClass !== 'emph') return plainLook;
  const scaled = ([x, y]: readonly [number, number]) => [1 + (x - 1) * at, 1 + (y - 1) * at] as const;
  return { ...plainLook, turn: turn * at, scale: scaled(scale) };
}

/** One look over the other. */
export function joined(a: Look, b: Look): Look {
  return {
    opacity: a.opacity * b.opacity,
    move: [a.move[0] + b.move[0], a.move[1] + b.move[1]],
    scale: [a.scale[0] * b.scale[0], a.scale[1] * b.scale[1]],
    turn: a.turn + b.turn,
    shown: [
      Math.max(a.shown[0], b.shown[0]),
      Math.max(a.shown[1], b.shown[1]),
      Math.min(a.shown[2], b.shown[2]),
      Math.min(a.shown[3], b.shown[3]),
    ],
    ...((b.within ?? a.within) && { within: (b.within ?? a.within)! }),
  };
}
