// An equation that is wider than its line goes on in the next one.
import { splitMathBox } from '#math/layout/split-lines.ts';
import type { TextSpan } from '#text/model/text-layout.ts';

/** The span in the pieces between its operators, each with a part of its text; one that fits stays whole. */
export function piecesOfEquation(span: TextSpan, width: number): readonly TextSpan[] {
  const { shownAs, text, start } = span;
  if (shownAs?.kind !== 'equation' || shownAs.box.width <= width) return [span];
  const pieces = splitMathBox(shownAs.box);
  if (pieces.length === 1 || pieces.length > text.length) return [span];
  return pieces.map(({ box, gap }, index): TextSpan => {
    const isLast = index === pieces.length - 1;
    const [from, to] = [index, index + 1].map(part => Math.round((part * text.length) / pieces.length));
    return {
      ...span,
      start: start + from!,
      text: text.slice(from, to),
      shownAs: {
        ...shownAs,
        box: { ...shownAs.box, ...box, width: box.width + gap },
        equationStart: start,
        goesOn: !isLast,
      },
    };
  });
}
