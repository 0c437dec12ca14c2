// How long a transition takes: newer files say it in milliseconds, older ones in one of three speeds.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';

type Speed = NonNullable<SlideTransition['speed']>;

const durations: Readonly<Record<Speed, number>> = { fast: 500, med: 750, slow: 1000 };

/** In milliseconds; 0 where there is nothing to see. */
export function transitionMs({ kind, durationMs, speed = 'fast' }: SlideTransition): number {
  return kind === 'none' ? 0 : (durationMs ?? durations[speed]);
}

/** The speed for programs that don't know the exact time. */
export function speedOf(durationMs: number): Speed {
  if (durationMs <= durations.fast) return 'fast';
  return durationMs <= durations.med ? 'med' : 'slow';
}
