// Where slides stand in space, as seen from in front.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';

/** Where an edge is: beside the middle of the screen, and behind it; lengths are shares of the slide. */
export type Edge = readonly [beside: number, behind: number];

export interface Face {
  readonly of: 'old' | 'next';
  /** Its edges stand upright and go from left to right; lying ones go from the top down. */
  readonly isUpright: boolean;
  readonly from: Edge;
  readonly to: Edge;
  /** Which part of the slide it shows, between these edges. */
  readonly part?: readonly [from: number, to: number];
  /** 1 without it. */
  readonly opacity?: number;
  /** Towards white, up to 1, or towards black, down to -1. */
  readonly shade?: number;
}

/** From where the slides are looked at, in shares of their width. */
const distance = 2;

/** How large things are that lie so far behind the screen. */
export const sizeAt = (behind: number): number => distance / Math.max(0.1, distance + behind);

const behindFor = (size: number) => distance / size - distance;

export const turned = ([x, z]: Edge, angle: number, [aroundX, aroundZ]: Edge): Edge => {
  const [dx, dz] = [x - aroundX, z - aroundZ];
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [aroundX + dx * cos - dz * sin, aroundZ + dx * sin + dz * cos];
};

/** What comes from the right; other directions are the same, mirrored or lying. */
export type Scene = (at: number, options: SlideTransition['options']) => readonly SceneFace[];

/** Without `isUpright` it stands as its direction has it. */
export type SceneFace = Omit<Face, 'isUpright'> & Partial<Pick<Face, 'isUpright'>>;

export const quarter = Math.PI / 2;

export const flat = (size: number, x = 0): Pick<Face, 'from' | 'to'> => {
  const behind = behindFor(size);
  return { from: [x - 0.5, behind], to: [x + 0.5, behind] };
};
