// Takes out whole paragraphs, each with its end.
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { replaceWith } from './replace-selection.ts';

/** The last one of a cell or a document stays, without text. */
export const deleteParagraphs: WordCommand = edit => ({
  anchor: replaceWith(edit, wholeParagraphs(edit), [{ content: [] }]).caret,
});

function wholeParagraphs({ document, range }: WordEdit): OrderedSelection {
  const [from, to] = [range.start.paragraph, range.end.paragraph];
  const endOf = (paragraph: number) => ({ paragraph, offset: document.paragraph(paragraph)!.text.length });
  const isBeside = (one: number, other: number) =>
    document.paragraph(other) !== undefined && document.parentOf(one) === document.parentOf(other);
  const start = { paragraph: from, offset: 0 };
  if (isBeside(to, to + 1)) return { start, end: { paragraph: to + 1, offset: 0 } };
  return { start: isBeside(from, from - 1) ? endOf(from - 1) : start, end: endOf(to) };
}
