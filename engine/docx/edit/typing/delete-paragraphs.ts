// Takes out whole paragraphs, each with its end.
import { remove } from '#core/lossless/edit.ts';
import type { NodeSelection, OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { promptAround } from './placeholders.ts';
import { replaceWith } from './replace-selection.ts';

/** The last one of a cell or a document stays, without text. */
export const deleteParagraphs: WordCommand = edit =>
  deletePrompt(edit) ?? { anchor: replaceWith(edit, wholeParagraphs(edit), [{ content: [] }]).caret };

/** A control that asks for whole paragraphs goes with them: an empty line would be left of it. */
function deletePrompt(edit: WordEdit): NodeSelection | undefined {
  const { document, range, track } = edit;
  const [from, to] = [range.start.paragraph, range.end.paragraph];
  const prompt = promptAround(document, from);
  const next = document.paragraph(to + 1);
  const isWhole = prompt && prompt.first === from && prompt.last === to;
  const path = document.pathOf(from);
  const above = path[path.indexOf(prompt?.control ?? path[0]!) - 1];
  if (track || !isWhole || !next || document.parentOf(to + 1) !== above) return undefined;
  remove(edit.open(path.slice(0, path.indexOf(prompt.control))), edit.current(prompt.control));
  return { anchor: { paragraph: edit.current(next.node), offset: 0 } };
}

function wholeParagraphs({ document, range }: WordEdit): OrderedSelection {
  const [from, to] = [range.start.paragraph, range.end.paragraph];
  const endOf = (paragraph: number) => ({ paragraph, offset: document.paragraph(paragraph)!.text.length });
  const isBeside = (one: number, other: number) =>
    document.paragraph(other) !== undefined && document.parentOf(one) === document.parentOf(other);
  const start = { paragraph: from, offset: 0 };
  if (isBeside(to, to + 1)) return { start, end: { paragraph: to + 1, offset: 0 } };
  return { start: isBeside(from, from - 1) ? endOf(from - 1) : start, end: endOf(to) };
}
