// Looks at the slides that an edit made or changed, with the measures of their real layout.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { analyzeDeckQuality, formatQualityFeedback } from '#pptx/generate/quality/deck-quality.ts';
import type { LayOutText } from '#pptx/generate/quality/slide-faults.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { TextLayout } from '#text/model/text-layout.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';
import { changedSlides } from './changed-slides.ts';

const mostTold = 12;

/** Raised letters are small on purpose. */
const smallestLetters = ({ lines }: TextLayout) =>
  Math.min(
    ...lines
      .flatMap(({ line }) => line.pieces)
      .filter(({ span, text }) => !span.raise && /\p{L}/u.test(text))
      .map(({ span }) => span.font.size),
  );

/** Scripts that put blanks between their words. */
const letter = String.raw`[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{M}]`;
const [wordBefore, wordBehind] = [new RegExp(`${letter}+$`, 'u'), new RegExp(`^${letter}+`, 'u')];

function brokenWord(
  paragraphs: readonly { readonly text: string }[],
  { lines, upright }: TextLayout,
): string | undefined {
  if (upright) return undefined;
  for (const { paragraph, line } of lines) {
    const text = paragraphs[paragraph]?.text ?? '';
    const [before] = wordBefore.exec(text.slice(0, line.end)) ?? [];
    const [behind] = wordBehind.exec(text.slice(line.end)) ?? [];
    const isStacked = line.pieces.some(({ span }) => span.shownAs?.kind === 'stacked');
    if (before && behind && !isStacked) return before + behind;
  }
  return undefined;
}

/** Lines for the model; none when all looks well. `before` is the file as it was, where there was one. */
export function judgedSlides(after: Uint8Array, before?: Uint8Array): readonly string[] {
  const parts = new LazyPartMap(after);
  const builder = new PptxBuilder(parts);
  const deck = parsePptx(parts, { mediaBytes: true });
  const stage = new SlideStage({ measure: nodeMeasurer(), pictureUri: () => '' });
  const layOut: LayOutText = (slide, shape) => {
    if (shape.tableData) {
      const cells = stage.cells(deck, slide, shape);
      const bottoms = cells.map(({ box }) => box.y + box.height);
      const broken = cells.flatMap(({ row, column, text }) => {
        const cell = shape.tableData!.rowData[row]?.cells[column];
        return (cell && brokenWord(cell.paragraphs, text().layout)) ?? [];
      });
      return { height: Math.max(shape.top, ...bottoms) - shape.top, brokenWord: broken[0] };
    }
    const { fittedHeight: height, layout } = stage.text(deck, slide, shape);
    return {
      height,
      fontSize: smallestLetters(layout),
      brokenWord: brokenWord(shape.textLines ?? [], layout),
      hasTypedBullets: layout.lines.some(
        ({ paragraph, line }) => line.marker && /^[•◦▪‣·–-]\s/.test(shape.textLines?.[paragraph]?.text ?? ''),
      ),
    };
  };
  const report = analyzeDeckQuality(deck, { layOut, isMeant: changedSlides(builder, before) });
  if (report.pass) return [];
  const slides = report.slides.filter(({ verdict }) => verdict !== 'good');
  const lines = formatQualityFeedback({ ...report, slides: slides.slice(0, mostTold) }).split('\n');
  const more = slides.length > mostTold ? [`… ${slides.length - mostTold} more slides`] : [];
  return ['Look at these slides before the user does:', ...lines, ...more];
}
