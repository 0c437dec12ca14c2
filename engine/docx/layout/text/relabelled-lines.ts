// List items of which the number alone changed, as it does for all behind a new one: where the new number is as wide as
// the old one, their lines stay as they were broken.

import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import type { LinePiece } from '#lines/text-line.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import type { LayoutRun } from './layout-run.ts';
import type { WordLine } from './word-line.ts';

/** What a paragraph goes on with behind its label: items that are numbered anew share it. */
export function labelledText({ runs: [label, text] }: WordParagraph): WordTextRun | undefined {
  return label?.numberingMarker ? text : undefined;
}

/** Letters and digits of other kinds might be parted in another way. */
function haveOneShape(one: string, other: string): boolean {
  if (one.length !== other.length) return false;
  for (let at = 0; at < one.length; at++)
    if (one[at] !== other[at] && !(isDigit(one[at]!) && isDigit(other[at]!))) return false;
  return true;
}

const isDigit = (character: string) => character >= '0' && character <= '9';

/** Whether `paragraph` is `old` with another label that could stand in its place. */
export const isRelabelled = (old: WordParagraph, paragraph: WordParagraph): boolean =>
  old.style === paragraph.style &&
  old.paragraphMarkFont === paragraph.paragraphMarkFont &&
  old.runs.length === paragraph.runs.length &&
  old.runs.every((run, at) => at === 0 || run === paragraph.runs[at]) &&
  old.runs[0]!.font === paragraph.runs[0]!.font &&
  haveOneShape(old.runs[0]!.text, paragraph.runs[0]!.text);

/**
 * The lines with the new label in place of the old one; nothing where that was drawn otherwise than it is written, or has
 * another width.
 */
export function relabelledLines(
  lines: readonly WordLine[],
  old: WordTextRun,
  label: WordTextRun,
  measure: TextMeasurer,
): readonly WordLine[] | undefined {
  const [line, ...others] = lines;
  const own = line?.runs.filter(({ run }) => run.of === old) ?? [];
  const drawn = own[0]?.run;
  if (!line || !drawn || drawn.text !== old.text) return undefined;
  const run: LayoutRun = { ...drawn, of: label, text: label.text };
  const widthOf = ({ text, font }: LayoutRun) => measure.measure(text.trimEnd(), font);
  if (widthOf(run) !== widthOf(drawn)) return undefined;
  const relabelled = (piece: LinePiece<LayoutRun>): LinePiece<LayoutRun> => {
    if (!own.includes(piece)) return piece;
    return { ...piece, run, text: label.text.slice(piece.start, piece.start + piece.text.length) };
  };
  return [{ ...line, runs: line.runs.map(relabelled) }, ...others];
}
