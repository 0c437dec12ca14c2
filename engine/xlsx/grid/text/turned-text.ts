// Text that is turned, or stands letter below letter.
import { graphemeSegments } from '#painting/scene/graphemes.ts';
import type { TextPiece, WrappedLine } from '#painting/text/wrap-runs.ts';
import type { Box, TextPrimitive } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { VerticalAlignment } from '#xlsx/model/style.ts';
import { placeBlock, type Side, type TextBlock } from './text-block.ts';

/** One character on each line; blanks stay as empty lines. */
export function stackedLines(pieces: readonly TextPiece[], { measure }: TextMeasurer): WrappedLine[] {
  // Splitting by grapheme keeps a letter and its combining marks on one line. Line breaks are
  // dropped, or each would leave an empty line of its own.
  return pieces.flatMap(({ text, font }) =>
    graphemeSegments(text)
      .filter(character => !/[\r\n]/.test(character))
      .map(character => {
        const blank = character.trim() === '';
        const width = blank ? 0 : measure(character, font);
        // A blank has no pieces and no width but still gets its font's height: at size 10, 10
        // above the baseline and 2 below.
        return {
          pieces: blank ? [] : [{ text: character, font, x: 0, width }],
          width,
          ascent: font.size,
          descent: 0.2 * font.size,
          isLast: true,
        };
      }),
  );
}

/**
 * The block turned clockwise about the middle of its bounds, which are aligned in the box like plain text.
 */
export function turnedBlock(
  block: TextBlock,
  box: Box,
  rotation: number,
  side: Side,
  vertical: VerticalAlignment,
  measure: TextMeasurer,
): TextPrimitive[] {
  const angle = (rotation * Math.PI) / 180;
  // Absolute values keep the bounds positive whichever way the text leans. A block of 100 by 20
  // turned by 90 or -90 degrees takes 20 by 100.
  const [cos, sin] = [Math.abs(Math.cos(angle)), Math.abs(Math.sin(angle))];
  const width = block.width * cos + block.height * sin;
  const height = block.width * sin + block.height * cos;
  // This is the middle of the turned bounds, so half their width keeps them flush with the chosen
  // edge; any other side centers them.
  const x =
    side === 'left'
      ? box.x + width / 2
      : side === 'right'
        ? box.x + box.width - width / 2
        : box.x + box.width / 2;
  const y =
    vertical === 'top'
      ? box.y + height / 2
      : vertical === 'bottom'
        ? box.y + box.height - height / 2
        : box.y + box.height / 2;
  const half = block.width / 2;
  // Places count from the block's middle at 0, 0. The side is fixed because x already holds the
  // cell's alignment.
  const place = {
    left: -half,
    right: half,
    top: -block.height / 2,
    side: 'left' as const,
    wholeUnits: false,
  };
  // All texts share one transform, so mirroring a sheet needs to negate only its x.
  return placeBlock(block, place, measure).map(text => ({ ...text, transform: { x, y, rotation } }));
}
