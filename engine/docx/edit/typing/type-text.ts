// Typing in a look that was chosen at the caret, before there was text to have it.

import type { LosslessNode } from '#core/lossless/node.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { type FillOptions, fillText, refuseLetters } from '#docx/edit/forms/fill-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { giveLooks } from './chosen-looks.ts';
import { fillPlaceholder, isBehindPrompt } from './placeholders.ts';
import { replaceSelection, withoutLastMark } from './replace-selection.ts';

export interface TypeOptions extends FillOptions {
  /** As `replaceSelection` takes it. */
  readonly goesOn?: boolean;
  readonly keepsComments?: boolean;
  /** The caret, at an edge of a control, stands outside it; behind a prompt it always does. */
  readonly isOutside?: boolean;
}

export const typeText =
  (
    text: string,
    looks: readonly RunChange[] = [],
    { goesOn = false, keepsComments = false, isOutside = false, ...field }: TypeOptions = {},
  ): WordCommand =>
  edit => {
    const written = withoutLastMark(edit);
    refuseLetters(edit.document, written);
    const leavesControl = isOutside || isBehindPrompt(edit.document, edit.selection);
    const filled = leavesControl
      ? undefined
      : (fillPlaceholder(edit, text) ?? fillText(edit, written, text, field));
    if (filled) return filled;
    const options = { goesOn, keepsComments, leavesControl, entersControl: !leavesControl };
    if (looks.length === 0) return replaceSelection(text, options)(edit);
    const format = (run: LosslessNode) => giveLooks(edit, looks, run);
    return replaceSelection(text, { ...options, format })(edit);
  };
