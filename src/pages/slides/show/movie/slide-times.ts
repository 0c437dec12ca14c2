// How long the slides of a show that runs by itself stand still, on the screen and in movies.
import type { AnimationStep } from '#pages/slides/show/animations/animation-steps.ts';

/**
 * The time before each click of a slide, and before the next slide comes, so that the slide stays for `staysMs` in all:
 * what plays on it counts, and is never cut short.
 */
export function restMs(
  staysMs: number,
  steps: readonly Pick<AnimationStep, 'durationMs' | 'isAutomatic' | 'isEndless'>[],
): number {
  const clicks = steps.filter(step => !step.isAutomatic).length;
  const playing = steps.reduce((sum, step) => sum + (step.isEndless ? 0 : step.durationMs), 0);
  return Math.max(0, (staysMs - playing) / (clicks + 1));
}
