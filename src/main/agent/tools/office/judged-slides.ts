// Looks at the slides that an edit made or changed, with the measures of their real layout.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { type LayOutText, slideFaults } from '#pptx/generate/quality/slide-faults.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';

const mostTold = 20;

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
  const faults = deck.slides.flatMap(slide => {
    if (old?.getPartXml(slide.partPath) === builder.getPartXml(slide.partPath)) return [];
    return slideFaults(deck, slide, layOut).map(fault => `- slideIndex ${slide.index}: ${fault}`);
  });
  if (faults.length === 0) return [];
  const more = faults.length > mostTold ? [`- … ${faults.length - mostTold} more`] : [];
  return ['Look at these before the user does:', ...faults.slice(0, mostTold), ...more];
}
