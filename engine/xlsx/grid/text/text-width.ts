// Widths of cell texts, in which two characters stand for blanks of a certain width.
import { FIGURE_SPACE, SLASH_SPACE } from '#formats/number-format/marks.ts';
import { displayRevision } from '#painting/fonts/display-families.ts';
import type { TextPiece } from '#painting/text/wrap-runs.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const padding = /[\u2007\u2008]/;
const paddings = /([\u2007\u2008])/;

const numeric = /^[\d.,%$€£() +-]{3,}$/;

export function textWidth(measure: TextMeasurer, text: string, font: SceneFont): number {
  if (numeric.test(text)) return numberWidth(measure, text, font);
  if (!padding.test(text)) return measure.measure(text, font);
  return measure.measure(text.replaceAll(FIGURE_SPACE, '0').replaceAll(SLASH_SPACE, '/'), font);
}

/** A cell asks several times in a row how wide its number is. */
let last:
  | readonly [measurer: unknown, revision: number, font: unknown, text: string, width: number]
  | undefined;

function numberWidth(measurer: TextMeasurer, text: string, font: SceneFont): number {
  const revision = displayRevision();
  if (last && last[3] === text && last[2] === font && last[1] === revision && last[0] === measurer)
    return last[4];
  const width = widthByPairs(measurer, text, font);
  last = [measurer, revision, font, text, width];
  return width;
}

/**
 * By pairs of characters, which a measurer soon knows by heart: a long sheet has millions of different numbers, and
 * fonts set nothing but neighboring figures closer.
 */
function widthByPairs({ measure }: TextMeasurer, text: string, font: SceneFont): number {
  let width = measure(text.slice(0, 2), font);
  for (let at = 1; at < text.length - 1; at++) {
    width += measure(text.slice(at, at + 2), font) - measure(text[at], font);
  }
  return width;
}

export const piecesWidth = (measure: TextMeasurer, pieces: readonly TextPiece[]): number =>
  pieces.reduce((sum, { text, font }) => sum + textWidth(measure, text, font), 0);

/** The text parted at its blanks of certain width, so that no font decides how wide they are. */
export function splitPadding(text: string): readonly string[] {
  return padding.test(text) ? text.split(paddings).filter(Boolean) : [text];
}

export const isPadding = (text: string): boolean => text === FIGURE_SPACE || text === SLASH_SPACE;
