// How older pictures state that they are lighter, or have less contrast, than what their file shows.
import type { PictureRecolor } from '#drawing/model/paint.ts';

/** By the factor of all colors, 1 as a rule, and by what is added to them, from -0.5 to 0.5; nothing without a change. */
export function luminanceOfOlder(gain = 1, blackLevel = 0): PictureRecolor['imageLuminance'] {
  const contrast = gain > 1 ? 1 - 1 / gain : gain - 1;
  return blackLevel !== 0 || contrast !== 0 ? { brightness: blackLevel * 2, contrast } : undefined;
}
