// Names of effects that files have and the gallery doesn't.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { tr } from '#types/tr.ts';

type Names = Readonly<Record<number, string>>;

/** What brings a shape and what takes it away have the same numbers. */
const passing = (): Names => ({
  7: tr('Crawl'),
  11: tr('Flash Once'),
  12: tr('Peek'),
  15: tr('Spiral'),
  17: tr('Stretch'),
  18: tr('Strips'),
  19: tr('Swivel'),
  23: tr('Basic Zoom'),
  25: tr('Boomerang'),
  27: tr('Colored Lettering'),
  28: tr('Credits'),
  29: tr('Ease'),
  30: tr('Float'),
  34: tr('Light Speed'),
  35: tr('Pinwheel'),
  37: tr('Rise'),
  38: tr('Swish'),
  39: tr('Thin Line'),
  40: tr('Unfold'),
  41: tr('Whip'),
  43: tr('Center Revolve'),
  48: tr('Sling'),
  49: tr('Spinner'),
  50: tr('Compress'),
  51: tr('Zip'),
  52: tr('Arc'),
  54: tr('Glide'),
  55: tr('Expand'),
  56: tr('Flip'),
  58: tr('Fold'),
});

const emphases = (): Names => ({
  2: tr('Font'),
  4: tr('Font Size'),
  5: tr('Font Style'),
  14: tr('Blast'),
  20: tr('Color Wave'),
  22: tr('Complementary Color'),
  23: tr('Contrasting Color'),
  28: tr('Grow with Color'),
  33: tr('Vertical Highlight'),
  35: tr('Blink'),
  36: tr('Shimmer'),
});

/** Nothing for motion paths, and for numbers that nobody knows. */
export function nameByNumber({
  presetClass,
  presetId,
}: Pick<AnimationEffect, 'presetClass' | 'presetId'>): string | undefined {
  if (presetClass === 'entr' || presetClass === 'exit') return passing()[presetId];
  return presetClass === 'emph' ? emphases()[presetId] : undefined;
}
