// Characters by their numbers: what stands before the caret becomes its character, and a character its number.
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { codeOrCharacter } from '#types/character-codes.ts';
import { replaceWith } from './replace-selection.ts';

export const exchangeCode: WordCommand = edit => {
  const { start, end } = edit.range;
  const text = edit.document.paragraph(end.paragraph)!.text.slice(0, end.offset);
  const selected = start.paragraph === end.paragraph ? text.slice(start.offset) : '';
  const found = codeOrCharacter(selected || text);
  if (!found) return undefined;
  const from = { paragraph: end.paragraph, offset: end.offset - found.length };
  return { anchor: replaceWith(edit, { start: from, end }, [{ content: [found.text] }]).caret };
};
