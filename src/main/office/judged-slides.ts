// Looks at the slides that an edit made or changed, with the measures of their real layout.
import { nodeMeasurer } from '#main/canvas/measurer.ts';
import { multiply } from '#painting/scene/affine.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { analyzeDeckQuality, formatQualityFeedback } from '#pptx/generate/quality/deck-quality.ts';
import type { LaidOutText, LayOutText } from '#pptx/generate/quality/slide-faults.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import type { TextLayout } from '#text/model/text-layout.ts';
import { SlideStage } from '#viewer/stage/slide-stage.ts';
import type { PlacedText } from '#viewer/text/placed-text.ts';
import { changedSlides } from './changed-slides.ts';

/**
 * Slides past this count aren't described; they only add to the number in the closing "more
 * slides" line.
 */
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
/**
 * One is anchored at the end of what precedes a break, the other at the start of what follows.
 * Without the g flag, exec keeps no position from one call to the next.
 */
const [wordBefore, wordBehind] = [new RegExp(`${letter}+$`, 'u'), new RegExp(`^${letter}+`, 'u')];

/**
 * Gives the first word that a line's end cuts in two, joined again. With "Overview" and a line
 * ending at 4, "Over" and "view" both match and "Overview" comes back. A break beside a blank or
 * hyphen leaves one side without letters, as does the end of the paragraph, so nothing is reported
 * there.
 */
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

/** The upright box around all letters. */
function inkOf({ layout, place }: Pick<PlacedText, 'layout' | 'place'>): LaidOutText['ink'] {
  if (layout.bend) return undefined;
  const [a, b, c, d, e, f] = multiply(place, layout.plane);
  const corners = layout.lines
    .filter(({ line }) => line.width > 0)
    .flatMap(({ line, x, y }) =>
      [x + line.x, x + line.x + line.width].flatMap(right =>
        [y, y + line.height].map(down => [a * right + c * down + e, b * right + d * down + f] as const),
      ),
    );
  // Without corners, Math.min and Math.max would give infinite numbers.
  if (corners.length === 0) return undefined;
  const [xs, ys] = [corners.map(([x]) => x), corners.map(([, y]) => y)];
  const [left, top] = [Math.min(...xs), Math.min(...ys)];
  return { left, top, width: Math.max(...xs) - left, height: Math.max(...ys) - top };
}

/** Lines for the model; none when all looks well. Slides that a known file has just so are the person's, and not judged. */
export function judgedSlides(after: Uint8Array, ...known: readonly Uint8Array[]): readonly string[] {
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
      // The lowest cell decides: with top 100 and bottoms at 180 and 220, the height is 120.
      // Taking shape.top into the maximum gives 0, not -Infinity, for a table without cells.
      return { height: Math.max(shape.top, ...bottoms) - shape.top, brokenWord: broken[0] };
    }
    const text = stage.text(deck, slide, shape);
    const { fittedHeight: height, layout } = text;
    const ink = inkOf(text);
    return {
      height,
      ...(!layout.bend && { textHeight: layout.textHeight }),
      ...(ink && { ink }),
      fontSize: smallestLetters(layout),
      brokenWord: brokenWord(shape.textLines ?? [], layout),
      hasTypedBullets: layout.lines.some(
        ({ paragraph, line }) => line.marker && /^[•◦▪‣·–-]\s/.test(shape.textLines?.[paragraph]?.text ?? ''),
      ),
    };
  };
  // A slide is judged only if it differs from its state in every known file; one match is enough
  // to leave it out. With no known files, every() is true and all slides are judged.
  const differs = known.map(file => changedSlides(builder, file));
  const report = analyzeDeckQuality(deck, { layOut, isMeant: slide => differs.every(from => from(slide)) });
  if (report.pass) return [];
  // Kept uncut, because the closing line counts from it: 15 such slides give 12 described and "… 3
  // more slides".
  const slides = report.slides.filter(({ verdict }) => verdict !== 'good');
  const lines = formatQualityFeedback({ ...report, slides: slides.slice(0, mostTold) }).split('\n');
  const more = slides.length > mostTold ? [`… ${slides.length - mostTold} more slides`] : [];
  return ['Look at these slides before the user does:', ...lines, ...more];
}
