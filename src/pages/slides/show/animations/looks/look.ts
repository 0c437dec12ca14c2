// How a drawing is shown at one moment.
import type { Shown } from '#pages/slides/transitions/transition-frame.ts';
import type { Repaint } from './repaint.ts';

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
  /** In the order in which they are applied. */
  readonly repaints?: readonly Repaint[];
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
    ...((a.repaints || b.repaints) && { repaints: [...(a.repaints ?? []), ...(b.repaints ?? [])] }),
  };
}
