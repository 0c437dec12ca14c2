// The part of a picture that all places together show, where several show some of it.
import type { RelativeRect } from '#drawing/model/paint.ts';

const sides = ['left', 'top', 'right', 'bottom'] as const;

/** What can be cut away from a picture without changing any place where it shows; nothing where that is nothing. */
export function sharedCut(crops: readonly (RelativeRect | undefined)[]): RelativeRect | undefined {
  const least = (side: keyof RelativeRect) => Math.max(0, Math.min(...crops.map(crop => crop?.[side] ?? 0)));
  const cut = { left: least('left'), top: least('top'), right: least('right'), bottom: least('bottom') };
  return sides.some(side => cut[side] > 0) ? cut : undefined;
}

/** A crop of the whole picture as one of what is left of it; null where that shows as it is. */
export function cropOfRest(crop: RelativeRect | undefined, cut: RelativeRect): RelativeRect | null {
  const [across, down] = [1 - cut.left - cut.right, 1 - cut.top - cut.bottom];
  const rest = (side: keyof RelativeRect) => {
    const share = ((crop?.[side] ?? 0) - cut[side]) / (side === 'left' || side === 'right' ? across : down);
    // The picture is cut at whole pixels.
    return Math.abs(share) < 0.002 ? 0 : share;
  };
  const left = { left: rest('left'), top: rest('top'), right: rest('right'), bottom: rest('bottom') };
  return sides.some(side => left[side] !== 0) ? left : null;
}
