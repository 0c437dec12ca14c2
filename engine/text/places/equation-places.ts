// Carets within the equations of laid-out text.
import { caretReach } from '#math/layout/math-box.ts';
import type { MathStop } from '#math/model/math-node.ts';
import { mapPoint } from '#painting/scene/affine.ts';
import type { TextLayout } from '#text/model/text-layout.ts';
import type { Caret, TextPlace } from './text-places.ts';

/**
 * One caret position inside an equation: the caret's two points in the shape's upright box,
 * together with the stop data that the equation's own layout gave it.
 */
export interface EquationCaret extends Caret, MathStop {
  readonly isQuiet?: boolean;
}

/** Every place of the equation that begins at a place of the text. */
export function equationCarets(
  { lines, plane }: TextLayout,
  { paragraph, offset }: TextPlace,
): readonly EquationCaret[] {
  return lines.flatMap(({ line, paragraph: own, x, y }) => {
    if (own !== paragraph) return [];
    return line.pieces.flatMap(piece => {
      const { shownAs } = piece.span;
      // A piece is matched by `equationStart` where it has one, else by its own start, so pieces
      // that share an `equationStart` all add their carets.
      if (shownAs?.kind !== 'equation' || (shownAs.equationStart ?? piece.start) !== offset) return [];
      return shownAs.box.carets.map(({ x: across, y: down, size, ...stop }) => {
        // Heights grow downwards, so the top subtracts its reach and the foot adds it.
        const baseline = y + line.baseline + down;
        const at = (height: number) => mapPoint(plane, x + piece.x + across, height);
        return {
          ...stop,
          top: at(baseline - caretReach.above * size),
          foot: at(baseline + caretReach.below * size),
        };
      });
    });
  });
}
