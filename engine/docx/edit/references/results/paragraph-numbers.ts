// The numbers of numbered paragraphs, as references give them.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';

/** What a label loses at its end: "1." is told as "1". */
const withoutEnd = (label: string): string => label.trim().replace(/[.,:;]+$/, '');

/**
 * `n` is the paragraph's own number, `w` the one with all levels above it, and `r` leaves out what the paragraph `from`
 * stands in, too. "0" without any.
 */
export function paragraphNumber(
  document: WordEditingDocument,
  paragraph: number,
  context: 'n' | 'r' | 'w',
  from: number,
): string {
  const model = paragraphModel(document, paragraph);
  const label = model?.runs.find(run => run.numberingMarker)?.text;
  const numbers = model?.listNumbers;
  if (!label?.trim() || !numbers) return '0';
  if (context === 'n') return withoutEnd(label);
  if (context === 'w') return withoutEnd(numbers.full);
  const around = levelsAbove(document, from);
  const own = aboveOwn(numbers);
  return withoutEnd(own !== '' && own === around ? numbers.own : numbers.full);
}

const aboveOwn = ({ own, full }: { readonly own: string; readonly full: string }) =>
  full.endsWith(own) ? full.slice(0, -own.length) : '';

/** Of the nearest numbered paragraph at or before a place. */
function levelsAbove(document: WordEditingDocument, from: number): string | undefined {
  for (let index = from; index >= 0; index--) {
    const numbers = paragraphModel(document, index)?.listNumbers;
    if (numbers) return aboveOwn(numbers);
  }
  return undefined;
}
