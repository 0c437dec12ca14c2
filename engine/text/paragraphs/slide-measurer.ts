// Measures the text of slides: as wide as in the typeface that the file names, also where another one shows it.
import { remembered } from '#core/lists/remembered.ts';
import { missingFace } from '#painting/fonts/missing-faces.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const measurers = new WeakMap<TextMeasurer, TextMeasurer>();

/** The one over a host's measurer. Painters fit the letters into the widths that it gives. */
export function slideMeasurer(host: TextMeasurer): TextMeasurer {
  const own = measurers.get(host);
  if (own) return own;
  const wideningOf = remembered((font: SceneFont) => missingFace(font, host.fontMetrics(font))?.widens ?? 1);
  const measurer = {
    ...host,
    measure: (text: string, font: SceneFont) => host.measure(text, font) * wideningOf(font),
  };
  measurers.set(host, measurer);
  measurers.set(measurer, measurer);
  return measurer;
}
