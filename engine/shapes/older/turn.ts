// How older shapes are turned and mirrored. They are mirrored after they were turned, and newer ones before: with one axis
// mirrored, the same look takes the opposite turn.
import { vmlRotation } from './style.ts';

/** As newer shapes tell it. */
export interface ShapeTurn {
  /** Degrees, clockwise. */
  readonly rotation: number;
  readonly flipH: boolean;
  readonly flipV: boolean;
}

/** From the declarations of an older shape's style. */
export function turnOfOlder(style: ReadonlyMap<string, string>): ShapeTurn {
  const flip = (style.get('flip') ?? '').toLowerCase();
  const [flipH, flipV] = [flip.includes('x'), flip.includes('y')];
  const degrees = vmlRotation(style.get('rotation'));
  return { rotation: flipH === flipV ? degrees : (360 - degrees) % 360, flipH, flipV };
}

/** The declarations that say so in an older shape's style; null for one that isn't needed. */
export function olderTurn({ rotation, flipH, flipV }: ShapeTurn) {
  const turned = (flipH === flipV ? rotation : -rotation) % 360;
  const degrees = Math.round((turned < 0 ? turned + 360 : turned) * 100) / 100;
  const flip = [flipH && 'x', flipV && 'y'].filter(Boolean).join(' ');
  return { rotation: degrees === 0 ? null : String(degrees), flip: flip || null };
}
