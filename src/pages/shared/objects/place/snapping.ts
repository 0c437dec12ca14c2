// Guides that appear while a shape is moved or resized: it snaps to the edges and middles of others and of the slide.
import { boundsOf } from '#shapes/place/frames.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import type { Box } from '#types/scene.ts';

export interface Guide {
  readonly along: 'x' | 'y';
  /** Where the guide lies on that axis, and how far it reaches on the other one. */
  readonly at: number;
  readonly from: number;
  readonly to: number;
  /** It shows one of several equal gaps. */
  readonly isGap?: true;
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

interface EqualGaps {
  readonly by: number;
  /** The gaps as pairs of the boxes beside them; the moved one is missing. */
  readonly between: readonly (readonly [Box | undefined, Box | undefined])[];
}

/** Where a box stands as far from its neighbors as they do from each other, or in the middle between two. */
function equalGaps(own: Box, others: readonly Box[], along: 'x' | 'y', reach: number): EqualGaps | undefined {
  const [size, other] = [sizes[along], across[along]];
  const end = (box: Box) => box[along] + box[size];
  const isBeside = (box: Box) =>
    box[other] < own[other] + own[sizes[other]] && box[other] + box[sizes[other]] > own[other];
  const row = others.filter(isBeside).sort((one, next) => one[along] - next[along]);
  const found = row.slice(1).flatMap((next, index): EqualGaps[] => {
    const before = row[index]!;
    const gap = next[along] - end(before);
    if (gap <= 0) return [];
    const middle = (end(before) + next[along] - own[size]) / 2;
    return [
      {
        by: end(next) + gap - own[along],
        between: [
          [before, next],
          [next, undefined],
        ],
      },
      {
        by: before[along] - gap - end(own),
        between: [
          [undefined, before],
          [before, next],
        ],
      },
      ...(gap > own[size]
        ? [
            {
              by: middle - own[along],
              between: [
                [before, undefined],
                [undefined, next],
              ],
            } as const,
          ]
        : []),
    ];
  });
  const near = found.filter(({ by }) => Math.abs(by) <= reach);
  return near.sort((one, next) => Math.abs(one.by) - Math.abs(next.by))[0];
}

function gapGuides({ between }: EqualGaps, own: Box, along: 'x' | 'y'): Guide[] {
  const [size, other] = [sizes[along], across[along]];
  const at = own[other] + own[sizes[other]] / 2;
  return between.map(([before = own, next = own]) => ({
    along: other,
    at,
    from: before[along] + before[size],
    to: next[along],
    isGap: true,
  }));
}

/**
 * A moved frame, at most `reach` away from where the pointer has it. `edges` are what it lines up with, `shapes` those of
 * them that it keeps an equal distance from.
 */
export function snapMove(
  frame: ObjectFrame,
  edges: readonly Box[],
  reach: number,
  shapes: readonly Box[] = [],
): Snapped {
  const own = boundsOf(frame);
  const found = (['x', 'y'] as const).map(along => {
    const line = nearest(linesOf(own, along), edges, along, reach);
    const gaps = equalGaps(own, shapes, along, reach);
    return gaps && (!line || Math.abs(gaps.by) < Math.abs(line.by)) ? { along, gaps } : { along, line };
  });
  const [x = 0, y = 0] = found.map(({ gaps, line }) => gaps?.by ?? line?.by ?? 0);
  const moved = { ...frame, x: frame.x + x, y: frame.y + y };
  const bounds = boundsOf(moved);
  const guides = found.flatMap(({ along, gaps, line }) =>
    gaps ? gapGuides(gaps, bounds, along) : line ? [guideOf(line, bounds, along)] : [],
  );
  return { frame: moved, guides };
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
