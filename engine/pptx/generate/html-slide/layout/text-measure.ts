// True widths for slides that are written as HTML, from whatever measures text where they are made.
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { MeasureText } from './inline.ts';

/** What a browser takes where only a kind of face is named. */
const usualFamily = 'Arial';

export const textMeasure = (measurer: TextMeasurer): MeasureText => {
  const font = ({
    family = usualFamily,
    sizePx,
    bold,
    italic,
    letterSpacingPx,
  }: Parameters<MeasureText['lineHeightPx']>[0]) => ({
    family,
    size: sizePx,
    bold,
    italic,
    letterSpacing: letterSpacingPx,
    color: '#000000',
  });
  return {
    widthPx: (text, look) => measurer.measure(text, font(look)),
    lineHeightPx(look) {
      const metrics = measurer.fontTableMetrics?.(font(look));
      return metrics ? metrics.ascent + metrics.descent : look.sizePx * 1.2;
    },
  };
};
