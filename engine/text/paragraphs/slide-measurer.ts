// Measures the text of slides: as wide as in the typeface that the file names, also where another one shows it.
import { missingFace } from '#painting/fonts/missing-faces.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const known = new WeakMap<TextMeasurer, TextMeasurer>();

/** The one over a host's measurer. Painters fit the letters into the widths that it gives. */
export function slideMeasurer(host: TextMeasurer): TextMeasurer {
  const own = known.get(host);
  if (own) return own;
  const widenings = new WeakMap<SceneFont, number>();
  const wideningOf = (font: SceneFont): number => {
    const found = widenings.get(font);
    if (found !== undefined) return found;
    const widening = missingFace(font, host.fontMetrics(font))?.widens ?? 1;
    widenings.set(font, widening);
    return widening;
  };
  const measurer = {
    ...host,
    measure: (text: string, font: SceneFont) => host.measure(text, font) * wideningOf(font),
  };
  known.set(host, measurer);
  known.set(measurer, measurer);
  return measurer;
}
