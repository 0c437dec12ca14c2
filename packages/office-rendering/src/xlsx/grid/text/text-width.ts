// Widths of cell texts, in which two characters stand for blanks of a certain width.
import { FIGURE_SPACE, SLASH_SPACE } from '#formats/number-format/marks.ts';
import type { TextPiece } from '#painting/text/wrap-runs.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

const padding = /[\u2007\u2008]/;
const paddings = /([\u2007\u2008])/;

export function textWidth(measure: TextMeasurer, text: string, font: SceneFont): number {
  if (!padding.test(text)) return measure.measure(text, font);
  return measure.measure(text.replaceAll(FIGURE_SPACE, '0').replaceAll(SLASH_SPACE, '/'), font);
}

export const piecesWidth = (measure: TextMeasurer, pieces: readonly TextPiece[]): number =>
  pieces.reduce((sum, { text, font }) => sum + textWidth(measure, text, font), 0);

/** The text parted at its blanks of certain width, so that no font decides how wide they are. */
export function splitPadding(text: string): readonly string[] {
  return padding.test(text) ? text.split(paddings).filter(Boolean) : [text];
}

export const isPadding = (text: string): boolean => text === FIGURE_SPACE || text === SLASH_SPACE;
