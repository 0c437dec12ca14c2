// What slides need beside their edits, and only who has fonts and a canvas can give them.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { drawnSvg } from '#main/canvas/skia.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { addStandIns } from '#pptx/edit/pictures/stand-ins.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { outsideContent } from '#pptx/stored/links/outside-content.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { changedSlides } from './changed-slides.ts';

export interface FinishedFile {
  readonly bytes: Uint8Array;
  /** What its author should know. */
  readonly notes: readonly string[];
}

/**
 * The file in which, on slides that changed, text is as small as its shape asks for, boxes of equations are as large as
 * these, and drawings have their pictures.
 * `before` is the file as it was, if there was one.
 */
export async function finishedDeck(file: Uint8Array, before?: Uint8Array): Promise<FinishedFile> {
  const parts = new LazyPartMap(file);
  const builder = new PptxBuilder(parts);
  const deck = parsePptx(parts, { mediaBytes: true });
  const slides = deck.slides.filter(changedSlides(builder, before));
  const operations = fittedTexts(deck, slides);
  if (operations.length > 0) runBatch(builder, operations);
  let isChanged = operations.length > 0;
  for (const { partPath } of slides)
    if (await addStandIns(builder, partPath, svg => drawnSvg(svg).catch(() => undefined))) isChanged = true;
  return { bytes: isChanged ? writePackage(parts) : file, notes: outsideNotes(parts, before) };
}

/** A template, or slides of another presentation, may bring along what calls out. */
function outsideNotes(parts: PartMap, before: Uint8Array | undefined): readonly string[] {
  const known = before ? outsideContent(new LazyPartMap(before)) : [];
  const addresses = outsideContent(parts).filter(address => !known.includes(address));
  if (addresses.length === 0) return [];
  return [
    `Whoever opens this presentation calls up what lies elsewhere: ${addresses.join(', ')}. Put pictures of the project in its place, or tell the user.`,
  ];
}

/** Texts that shrink to fit do so only where somebody stores by how much, as windows do while people type. */
function fittedTexts(deck: DeckModel, slides: readonly Slide[]): readonly DeckOperation[] {
  const stage = new SlideStage({ measure: nodeMeasurer(), pictureUri: () => '' });
  return slides.flatMap(slide =>
    slide.shapes.flatMap((shape): DeckOperation[] => {
      const { sourceLayer, textContent, autoSize } = shape;
      if (isEquationBox(shape)) {
        const updates = equationBox(shape, stage.text(deck, slide, shape));
        const isFitted =
          Math.max(Math.abs(updates.left - shape.left), Math.abs(updates.top - shape.top)) < 0.5;
        if (isFitted) return [];
        return [{ type: 'shape.update', slideIndex: slide.index, shapeId: String(shape.id), updates }];
      }
      if (sourceLayer || !textContent.trim() || autoSize !== 'TEXT_TO_FIT_SHAPE') return [];
      const { fontScale, spacingReduction } = stage.text(deck, slide, shape).fit();
      const { autoFitFontScale = 1, autoFitLineSpacingReduction = 0 } = shape;
      if (fontScale === autoFitFontScale && spacingReduction === autoFitLineSpacingReduction) return [];
      const updates = { autoFitFontScale: fontScale, autoFitLineSpacingReduction: spacingReduction };
      return [{ type: 'shape.update', slideIndex: slide.index, shapeId: String(shape.id), updates }];
    }),
  );
}

/** Other programs draw an equation as large as its box. */
const isEquationBox = ({
  sourceLayer,
  autoSize,
  wordWrap,
  textLines: [line, ...others] = [],
}: SlideShape): boolean =>
  !sourceLayer &&
  autoSize === 'SHAPE_TO_FIT_TEXT' &&
  wordWrap === false &&
  others.length === 0 &&
  line?.runs.length === 1 &&
  line.runs[0]!.equation !== undefined;

/** Around the middle of the box that it had. */
function equationBox(
  { left, top, width, height }: SlideShape,
  { fittedWidth = width, fittedHeight }: PlacedText,
) {
  return {
    left: left + (width - fittedWidth) / 2,
    top: top + (height - fittedHeight) / 2,
    width: fittedWidth,
    height: fittedHeight,
  };
}
