// The number of the page, as a field at the caret.
import { create } from '#core/lossless/edit.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';

export const insertPageNumber: WordCommand = edit => {
  const { prefix } = edit;
  const text = create(`${prefix}:t`, {}, ['1']);
  const field = create(`${prefix}:fldSimple`, { [`${prefix}:instr`]: ' PAGE ' }, [
    create(`${prefix}:r`, {}, [text]),
  ]);
  return { anchor: replaceWith(edit, edit.range, [{ content: [field] }]).caret };
};
