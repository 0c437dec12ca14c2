// Edits of a text, and others of what these made of it, as edits of the first text alone.
import type { TextEdit } from '#docx/compare/paragraphs/text-edits.ts';

/** How much longer the text is behind these edits. */
const growth = (edits: readonly TextEdit[]): number =>
  edits.reduce((sum, { start, end, at, atEnd }) => sum + atEnd - at - (end - start), 0);

/** Nothing where both change the same letters. What the first ones only took away stays. */
export function oneAfterOther(
  first: readonly TextEdit[],
  second: readonly TextEdit[],
): readonly TextEdit[] | undefined {
  const meet = (one: TextEdit, other: TextEdit) => one.at < other.end && other.start < one.atEnd;
  if (first.some(one => second.some(other => meet(one, other)))) return undefined;
  const isBefore = (one: TextEdit, other: TextEdit) => one.atEnd <= other.start && one.at < other.end;
  const early = first.map((edit): TextEdit => {
    const shift = growth(second.filter(other => !isBefore(edit, other) && other.end <= edit.at));
    const start = edit.insert === '' ? edit.end : edit.start;
    return { ...edit, start, at: edit.at + shift, atEnd: edit.atEnd + shift };
  });
  const late = second.map((edit): TextEdit => {
    const shift = growth(first.filter(one => isBefore(one, edit)));
    return { ...edit, start: edit.start - shift, end: edit.end - shift };
  });
  const all = [...early, ...late].sort((one, other) => one.start - other.start || one.at - other.at);
  return all.every(({ start, end, insert }) => start === end && insert === '') ? [] : all;
}
