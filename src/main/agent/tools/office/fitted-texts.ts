// Texts that shrink to fit their shape do so only where somebody stores by how much, as windows do while people type.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';
import { changedSlides } from './changed-slides.ts';

/** The file with the scale of each such text on slides that changed. `before` is the file as it was, if there was one. */
export function withFittedTexts(file: Uint8Array, before?: Uint8Array): Uint8Array {
  const parts = new LazyPartMap(file);
  const builder = new PptxBuilder(parts);
  const deck = parsePptx(parts, { mediaBytes: true });
  const stage = new SlideStage({ measure: nodeMeasurer(), pictureUri: () => '' });
  const operations: DeckOperation[] = [];
  for (const slide of deck.slides.filter(changedSlides(builder, before)))
    for (const shape of slide.shapes) {
      const {
        sourceLayer,
        textContent,
        autoSize,
        autoFitFontScale = 1,
        autoFitLineSpacingReduction = 0,
      } = shape;
      if (sourceLayer || !textContent.trim() || autoSize !== 'TEXT_TO_FIT_SHAPE') continue;
      const { fontScale, spacingReduction } = stage.text(deck, slide, shape).fit();
      if (fontScale === autoFitFontScale && spacingReduction === autoFitLineSpacingReduction) continue;
      const updates = { autoFitFontScale: fontScale, autoFitLineSpacingReduction: spacingReduction };
      operations.push({ type: 'shape.update', slideIndex: slide.index, shapeId: String(shape.id), updates });
    }
  if (operations.length === 0) return file;
  runBatch(builder, operations);
  return writePackage(parts);
}
