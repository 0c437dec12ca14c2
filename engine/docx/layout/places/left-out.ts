// What the view left out of a line, by the text beside it.
import type { PlacedLine } from '#docx/layout/page.ts';
import type { LayoutRun } from '#docx/layout/text/layout-run.ts';
import type { LeftOut } from '#docx/model/run.ts';
import type { LinePiece } from '#lines/text-line.ts';

export const leftOutOf = ({ line, paragraph }: PlacedLine): readonly LeftOut[] => [
  ...(paragraph.goneText ?? []),
  ...line.runs.flatMap(besidePiece),
];

/** A run may go on over several lines. */
function besidePiece({ run: { of, offset = 0 }, start, text }: LinePiece<LayoutRun>): readonly LeftOut[] {
  const { goneBefore = [], goneBehind = [] } = of;
  if (goneBefore.length + goneBehind.length === 0) return [];
  const from = offset + start - (of.source.offset ?? 0);
  const isEnd = of.text.slice(from + text.length).trim() === '';
  return [...(from === 0 ? goneBefore : []), ...(isEnd ? goneBehind : [])];
}
