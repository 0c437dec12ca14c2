// How shapes come onto a slide while it is shown.
import type { ColorText } from '#drawing/model/paint.ts';
import { tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { child, type PptRecord, RT, records } from './records.ts';
import { textColor } from './text-looks.ts';

export interface PptAnimation {
  /** Its place among the animations of the slide. */
  readonly order: number;
  /** By its number, as those of transitions; 12 flies. */
  readonly effect: number;
  readonly direction: number;
  /** It comes by itself, so long after the one before. */
  readonly delayMs?: number;
  /** The text comes by paragraphs down to this level, from 1. */
  readonly textLevel?: number;
  readonly isReversed: boolean;
  readonly afterwards?: 'hide' | 'hideOnNextClick' | { readonly color: ColorText };
  readonly pieces?: 'word' | 'letter';
}

const flag = { reversed: 1, automatic: 4 } as const;
const build = { none: 0, whole: 1, lastLevel: 6 } as const;
const longestDelay = 3_600_000;

/** Nothing for a shape that is there from the beginning. */
export function readAnimation(shape: readonly PptRecord[]): PptAnimation | undefined {
  const info = child(shape, RT.animation);
  const atom = info && child(records(info.data), RT.animationAtom)?.data;
  return atom && tried(() => readAtom(atom));
}

function readAtom(data: Uint8Array): PptAnimation | undefined {
  const [flags, kind, after] = [u32(data, 4), u8(data, 20), u8(data, 23)];
  if (kind === build.none || kind > build.lastLevel) return undefined;
  const color = after === 1 ? textColor(data, 0) : undefined;
  const afterwards = color ? { color } : ([undefined, undefined, 'hideOnNextClick', 'hide'] as const)[after];
  const pieces = ([undefined, 'word', 'letter'] as const)[u8(data, 24)];
  return {
    order: u16(data, 16),
    effect: u8(data, 21),
    direction: u8(data, 22),
    isReversed: (flags & flag.reversed) !== 0,
    ...((flags & flag.automatic) !== 0 && { delayMs: Math.min(u32(data, 12), longestDelay) }),
    ...(kind > build.whole && { textLevel: kind - build.whole }),
    ...(afterwards && { afterwards }),
    ...(pieces && { pieces }),
  };
}
