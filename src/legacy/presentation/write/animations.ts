// What moves on old slides, as if somebody had animated them in the editor.
import type { PptAnimation } from '#legacy/presentation/read/animations.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';

export interface AnimatedShape {
  /** The number that the shape has on its new slide. */
  readonly id: number;
  readonly animation: PptAnimation;
}

interface Effect {
  readonly presetId: number;
  readonly presetSubtype: number;
  readonly durationMs: number;
}

const effect = (presetId: number, presetSubtype = 0, durationMs = 500): Effect => ({
  presetId,
  presetSubtype,
  durationMs,
});

/** Where something comes from, by old directions: the sides, then the corners. */
const from = [8, 1, 2, 4, 9, 3, 12, 6] as const;
/** What comes from behind an edge is uncovered from there. */
const behind = [8, 4, 2, 1] as const;
/** Wiping goes to the side that its direction names. */
const towards = [2, 4, 8, 1] as const;
const appears = effect(1, 0, 0);
const dissolves = effect(9);

/** Flying has many ways: from the sides, from behind an edge, slowly, growing, stretching and turning. */
function flight(direction: number): Effect {
  if (direction < 8) return effect(2, from[direction]);
  if (direction < 12) return effect(22, behind[direction - 8]);
  if (direction < 16) return effect(2, from[direction - 12], 5000);
  return effect(23, 16);
}

const effects: Readonly<Record<number, (direction: number) => Effect>> = {
  0: () => appears,
  2: direction => effect(3, direction === 0 ? 5 : 10),
  3: direction => effect(5, direction === 0 ? 10 : 5),
  5: () => dissolves,
  8: direction => effect(14, direction === 0 ? 10 : 5),
  9: direction => effect(22, towards[direction & 3]),
  10: direction => effect(22, towards[direction & 3]),
  11: direction => effect(4, direction === 0 ? 32 : 16),
  12: flight,
  13: direction => effect(16, [42, 26, 37, 21][direction]),
  17: () => effect(8, 32, 2000),
  18: () => effect(13, 32, 2000),
  19: () => effect(20, 0, 2000),
  23: () => effect(10),
  26: direction => effect(21, Math.max(1, direction), 2000),
  27: () => effect(6, 32, 2000),
};

/** Texts get their parts last, from the last effect on: each changes the places of those behind it. */
export function animationOperations(
  slideIndex: number,
  shapes: readonly AnimatedShape[],
): readonly DeckOperation[] {
  const ordered = shapes.toSorted((one, other) => one.animation.order - other.animation.order);
  const added = ordered.map(
    ({ id, animation: { effect: number, direction, delayMs } }): DeckOperation => ({
      type: 'animation.add',
      slideIndex,
      shapeId: String(id),
      presetClass: 'entr',
      start: delayMs === undefined ? 'onClick' : 'afterPrevious',
      ...(delayMs && { delayMs }),
      ...(effects[number] ?? effects[0]!)(direction),
    }),
  );
  const changed = ordered.flatMap(({ animation: { afterwards, pieces } }, place): DeckOperation[] =>
    afterwards || pieces
      ? [
          {
            type: 'animation.change',
            slideIndex,
            places: [place],
            ...(afterwards && { afterwards }),
            ...(pieces && { pieces: { by: pieces, share: 10 } }),
          },
        ]
      : [],
  );
  const built = ordered.flatMap(({ animation: { textLevel, isReversed } }, place): DeckOperation[] =>
    textLevel === undefined
      ? []
      : [{ type: 'animation.text', slideIndex, place, by: textLevel, reversed: isReversed }],
  );
  return [...added, ...changed, ...built.toReversed()];
}
