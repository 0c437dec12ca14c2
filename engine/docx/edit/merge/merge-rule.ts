// Rules of a merge as fields, whose codes hold fields of their own.
import { create } from '#core/lossless/edit.ts';
import { mergedText, writingOf } from '#docx/edit/merge/letters/merged-text.ts';
import { codeRuns, piecesIn } from '#docx/edit/references/fields/code-pieces.ts';
import { markRun } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { placeholderOf } from './preview-record.ts';
import type { MergeCursor } from './recipients.ts';

/** `code` has the fields in it in braces. A choice between texts shows the one for the record of `cursor`. */
export const insertMergeRule =
  (code: string, cursor?: MergeCursor): WordCommand =>
  edit => {
    const { prefix } = edit;
    const mark = (type: string) => markRun(undefined, type, prefix);
    const instruction = [mark('begin'), ...codeRuns(` ${code} `, undefined, prefix), mark('separate')];
    const record = cursor && {
      cursor,
      bookmarks: new Map<string, string>(),
      ...writingOf(edit.document.model),
    };
    const isChoice = /^\s*IF\b/i.test(code);
    const result = isChoice
      ? record && mergedText(piecesIn(instruction) ?? [], record)?.text
      : placeholderOf(code);
    const shown = result ? [create(`${prefix}:r`, {}, textNodes(prefix, result))] : [];
    const content = [...instruction, ...shown, mark('end')];
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };
