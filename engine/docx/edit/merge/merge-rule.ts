// Rules of a merge as fields, whose codes hold fields of their own.
import { codeRuns } from '#docx/edit/references/fields/code-pieces.ts';
import { markRun } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';

/** `code` has the fields in it in braces. */
export const insertMergeRule =
  (code: string): WordCommand =>
  edit => {
    const { prefix } = edit;
    const mark = (type: string) => markRun(undefined, type, prefix);
    const content = [
      mark('begin'),
      ...codeRuns(` ${code} `, undefined, prefix),
      mark('separate'),
      mark('end'),
    ];
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };
