// Text that an older shape bends while it fills it, or sets in several lines.
import type { TextPath } from '#docx/model/drawing.ts';
import { affineTransform, multiply, transformAffine } from '#painting/scene/affine.ts';
import { planeOf, type ShapeFrame } from '#painting/scene/shape-frame.ts';
import type { LinePiece, PlacedLine } from '#text/model/text-layout.ts';
import { textBend } from '#text/warps/bends.ts';
import { bentLetters } from '#text/warps/bent-letters.ts';
import { curveLength } from '#text/warps/curves.ts';
import { followsPath, textWarpRowPaths } from '#text/warps/row-paths.ts';
import type { Box, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

/**
 * Lays out the words of an older shape as letters bent by its text warp and set in the shape's
 * place. The text is split into rows, given one font size and made into lines centered on zero;
 * the warp then maps these lines letter by letter, and each letter's transform is combined with
 * that of the shape's plane.
 */
const lineHeight = 1.2;

/** None for text without width. */
export function bentWords(
  words: Required<TextPath>,
  frame: ShapeFrame,
  measure: TextMeasurer,
): readonly TextPrimitive[] {
  const { box, transform } = planeOf(frame);
  const plane = transformAffine(transform);
  return lettersIn(words, box, measure).flatMap(letter => {
    // The letter's own transform applies first, then the plane's. A letter for which no transform
    // results is left out.
    const placed = affineTransform(multiply(plane, transformAffine(letter.transform)));
    return placed ? [{ ...letter, transform: placed }] : [];
  });
}

function lettersIn(
  { text, font, bend }: Required<TextPath>,
  box: Box,
  measure: TextMeasurer,
): readonly TextPrimitive[] {
  const rows = text.split(/\r\n?|\n/);
  const widest = Math.max(...rows.map(row => measure.measure(row, font)));
  // Written as a negation so that NaN ends here as well as zero; the next line divides by this
  // width.
  if (!(widest > 0)) return [];
  // On a path, the widest row sets the size for all: 36 points with a row 200 wide on a curve 300
  // long become 54.
  const size = followsPath(bend.preset) ? (font.size * lengthOf(bend, box, rows.length)) / widest : font.size;
  const lines = rows.map((row, index) => lineOf(row, index, { ...font, size }, measure));
  const map = textBend({ prstTxWarp: bend, textLines: [] }, lines, box, measure);
  return map ? lines.flatMap(line => bentLetters(line, map, measure)) : [];
}

/** Words on a curve are as large as it has room for, from one end to the other. */
function lengthOf({ preset, adjustments }: Required<TextPath>['bend'], box: Box, count: number): number {
  // Only the number of rows counts here. The lines can't be measured yet, since their size depends
  // on this result.
  const rows = Array.from({ length: count }, () => ({ spaceBefore: 0, height: 0 }));
  return Math.max(...textWarpRowPaths(preset, adjustments.adj, box, rows).map(curveLength));
}

function lineOf(text: string, index: number, font: TextPath['font'], measure: TextMeasurer): PlacedLine {
  const width = measure.measure(text, font);
  const span = { start: 0, text, font, lineSize: font.size };
  // Half the width lies on each side of zero: a row 120 wide runs from -60 to 60, so rows of
  // unequal width share a center.
  const piece: LinePiece = { span, start: 0, end: text.length, text, x: -width / 2, width };
  // At 36 points a row is 43.2 high, and the third one starts at 86.4.
  const height = font.size * lineHeight;
  return {
    paragraph: index,
    x: 0,
    y: index * height,
    rtl: false,
    line: {
      start: 0,
      end: text.length,
      pieces: [piece],
      x: -width / 2,
      width,
      height,
      baseline: font.size,
    },
  };
}
