// Looks at the slides that an edit made or changed, with the measures of their real layout.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { analyzeDeckQuality, formatQualityFeedback } from '#pptx/generate/quality/deck-quality.ts';
import type { LayOutText } from '#pptx/generate/quality/slide-faults.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';

const mostTold = 12;

/** Lines for the model; none when all looks well. `before` is the file as it was, where there was one. */
export function judgedSlides(after: Uint8Array, before?: Uint8Array): readonly string[] {
  const parts = new LazyPartMap(after);
  const builder = new PptxBuilder(parts);
  const old = before && new PptxBuilder(new LazyPartMap(before));
  const deck = parsePptx(parts, { mediaBytes: true });
  const stage = new SlideStage({ measure: nodeMeasurer(), pictureUri: () => '' });
  const layOut: LayOutText = (slide, shape) => {
    const text = stage.text(deck, slide, shape);
    return { height: text.fittedHeight, scale: () => text.fit().fontScale };
  };
  const isNew = ({ partPath }: { readonly partPath: string }) =>
    old?.getPartXml(partPath) !== builder.getPartXml(partPath);
  const report = analyzeDeckQuality(deck, { layOut, isMeant: isNew });
  if (report.pass) return [];
  const slides = report.slides.filter(({ verdict }) => verdict !== 'good');
  const lines = formatQualityFeedback({ ...report, slides: slides.slice(0, mostTold) }).split('\n');
  const more = slides.length > mostTold ? [`… ${slides.length - mostTold} more slides`] : [];
  return ['Look at these slides before the user does:', ...lines, ...more];
}
