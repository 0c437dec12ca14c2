// Measures text without fonts: every letter is half as wide as it is high, and a line as high as its text's size.
import type { TextMeasurer } from '#types/text-measurer.ts';

export const simpleMeasurer: TextMeasurer = {
  measure: (text, font) => (text.length * font.size) / 2,
  fontMetrics: font => ({ ascent: font.size * 0.8, descent: font.size * 0.2 }),
};
