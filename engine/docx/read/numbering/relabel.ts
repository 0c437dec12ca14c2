// Gives a list paragraph that stayed as it was the label that it has now.
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { NumberingQuestion } from '#docx/read/again/numbering-replay.ts';
import { holdsComplexScript } from '#docx/read/fonts/complex-script.ts';
import { sameNumbering } from './lists/resolver.ts';

/** The paragraph with its new label; nothing when more than the label changed. */
export function relabelled(
  blocks: readonly WordBlock[],
  old: readonly NumberingQuestion[],
  now: readonly NumberingQuestion[],
): readonly WordBlock[] | undefined {
  const [paragraph] = blocks;
  const [before, after] = [old[0]?.answer, now[0]?.answer];
  // Works only for one block that is a paragraph and one numbering question asked now; for the
  // rest the answer is undefined.
  if (blocks.length !== 1 || now.length !== 1 || paragraph?.kind !== 'paragraph') return undefined;
  if (!before || !after || after.picture) return undefined;
  const { marker, value, numbers } = after;
  // The new marker, value and numbers are put into the old answer first, so a difference that is
  // still found lies in something other than the label.
  const onlyLabel = sameNumbering({ ...before, marker, value, numbers }, after);
  const label = paragraph.runs[0];
  const behind = after.suffix === 'tab' ? '\t' : after.suffix === 'space' ? ' ' : '';
  if (!onlyLabel || !label?.numberingMarker || !marker || !before.marker) return undefined;
  // The label run must be exactly the old marker and its suffix: "3." with a tab is "3.\t", and
  // becomes "4.\t" below.
  if (paragraph.listMarker !== before.marker || label.text !== `${before.marker}${behind}`) return undefined;
  // The label run keeps its other properties, so both markers must agree on holding complex
  // script.
  if (holdsComplexScript(before.marker) !== holdsComplexScript(marker)) return undefined;
  const changed: WordParagraph = {
    ...paragraph,
    runs: [{ ...label, text: `${marker}${behind}` }, ...paragraph.runs.slice(1)],
    listMarker: marker,
    ...(paragraph.listValue !== undefined && { listValue: value }),
    listNumbers: numbers,
  };
  return [changed];
}
