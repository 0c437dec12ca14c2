// Typing in a look that was chosen at the caret, before there was text to have it.

import { opened, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { ensure } from '#core/lossless/properties.ts';
import { runContext } from '#docx/edit/format/format-text.ts';
import { inheritedSwitch, stylesOf } from '#docx/edit/format/inherited-look.ts';
import type { RunChange } from '#docx/edit/format/run-change.ts';
import { allOf } from '#docx/edit/format/run-changes.ts';
import { type FillOptions, fillText, refuseLetters } from '#docx/edit/forms/fill-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { fillPlaceholder, isBehindPrompt } from './placeholders.ts';
import { replaceSelection, withoutLastMark } from './replace-selection.ts';

export interface TypeOptions extends FillOptions {
  /** As `replaceSelection` takes it. */
  readonly goesOn?: boolean;
  /** The caret, at an edge of a control, stands outside it; behind a prompt it always does. */
  readonly isOutside?: boolean;
}

export const typeText =
  (
    text: string,
    looks: readonly RunChange[] = [],
    { goesOn = false, isOutside = false, ...field }: TypeOptions = {},
  ): WordCommand =>
  edit => {
    const written = withoutLastMark(edit);
    refuseLetters(edit.document, written);
    const leavesControl = isOutside || isBehindPrompt(edit.document, edit.selection);
    const filled = leavesControl
      ? undefined
      : (fillPlaceholder(edit, text) ?? fillText(edit, written, text, field));
    if (filled) return filled;
    const options = { goesOn, leavesControl, entersControl: !leavesControl };
    if (looks.length === 0) return replaceSelection(text, options)(edit);
    const { prefix, document, range } = edit;
    const { node } = document.paragraph(range.start.paragraph)!;
    const format = (run: Parameters<typeof opened>[0]) => {
      const properties = opened(ensure(run, `${prefix}:rPr`));
      const inherits = inheritedSwitch(stylesOf(document.model), node, properties);
      allOf(...looks)(properties, { ...runContext(edit), inherits });
      if (first(properties) === undefined) remove(run, properties);
    };
    return replaceSelection(text, { ...options, format })(edit);
  };
