// Guides that appear while a shape is moved or resized: it snaps to the edges and middles of others and of the slide.
import type { ObjectFrame } from '#pages/shared/surface/object-frame.ts';
import type { Box } from '#types/scene.ts';
import { boundsOf } from './frames.ts';

export interface Guide {
  readonly along: 'x' | 'y';
  /** Where the guide lies on that axis, and how far it reaches on the other one. */
  readonly at: number;
  readonly from: number;
  readonly to: number;
}

export interface Snapped {
  readonly frame: ObjectFrame;
  readonly guides: readonly Guide[];
}

const sizes = { x: 'width', y: 'height' } as const;
const across = { x: 'y', y: 'x' } as const;

const linesOf = (box: Box, along: 'x' | 'y'): readonly number[] => {
  const [start, size] = [box[along], box[sizes[along]]];
  return [start, start + size / 2, start + size];
};

interface Match {
  readonly by: number;
  readonly at: number;
  readonly box: Box;
}

function nearest(moving: readonly number[], others: readonly Box[], along: 'x' | 'y', reach: number) {
  let best: Match | undefined;
  for (const box of others) {
    for (const at of linesOf(box, along)) {
      for (const own of moving) {
        const by = at - own;
        if (Math.abs(by) <= (best ? Math.abs(best.by) - 0.01 : reach)) best = { by, at, box };
      }
    }
  }
  return best;
}

function guideOf({ at, box }: Match, own: Box, along: 'x' | 'y'): Guide {
  const other = across[along];
  const ends = [own, box].flatMap(each => [each[other], each[other] + each[sizes[other]]]);
  return { along, at, from: Math.min(...ends), to: Math.max(...ends) };
}

/** A moved frame, at most `reach` away from where the pointer has it. */
export function snapMove(frame: ObjectFrame, others: readonly Box[], reach: number): Snapped {
  const own = boundsOf(frame);
  const [x, y] = (['x', 'y'] as const).map(along => nearest(linesOf(own, along), others, along, reach));
  const moved = { ...frame, x: frame.x + (x?.by ?? 0), y: frame.y + (y?.by ?? 0) };
  const bounds = boundsOf(moved);
  return {
    frame: moved,
    guides: [...(x ? [guideOf(x, bounds, 'x')] : []), ...(y ? [guideOf(y, bounds, 'y')] : [])],
  };
}

/** A resized frame: the sides that moved snap, the others stay. A turned one keeps the size that it was given. */
export function snapResize(
  before: ObjectFrame,
  frame: ObjectFrame,
  others: readonly Box[],
  reach: number,
): Snapped {
  if (frame.rotation !== 0) return { frame, guides: [] };
  const guides: Guide[] = [];
  let next = frame;
  for (const along of ['x', 'y'] as const) {
    const size = sizes[along];
    const end = (each: ObjectFrame) => each[along] + each[size];
    const movesStart = Math.abs(before[along] - frame[along]) > 0.01;
    const movesEnd = Math.abs(end(before) - end(frame)) > 0.01;
    if (movesStart === movesEnd) continue;
    const match = nearest([movesStart ? frame[along] : end(frame)], others, along, reach);
    if (!match || frame[size] + (movesStart ? -match.by : match.by) <= 0) continue;
    next = movesStart
      ? { ...next, [along]: frame[along] + match.by, [size]: frame[size] - match.by }
      : { ...next, [size]: frame[size] + match.by };
    guides.push(guideOf(match, next, along));
  }
  return { frame: next, guides };
}
