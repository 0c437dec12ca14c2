// A measurer for text whose spaces are wider than the font's.
import type { TextMeasurer } from '#types/text-measurer.ts';

/** Counts every space `ratio` times its width, and answers all else as the given measurer does. */
export function widenedSpaceMeasurer(measurer: TextMeasurer, ratio: number): TextMeasurer {
  if (ratio === 1) return measurer;
  const { appliesFontFeatures } = measurer;
  return {
    measure(text, font) {
      const spaces = text.split(' ').length - 1;
      const extra = spaces === 0 ? 0 : (ratio - 1) * spaces * measurer.measure(' ', font);
      return measurer.measure(text, font) + extra;
    },
    fontMetrics: (font, text) => measurer.fontMetrics(font, text),
    ...(measurer.fontTableMetrics && { fontTableMetrics: font => measurer.fontTableMetrics?.(font) }),
    ...(appliesFontFeatures !== undefined && { appliesFontFeatures }),
  };
}
