// What the tables of Word's commands have in common.
import type { FormatAt } from '#docx/edit/format/format-at.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

/** Gives the commands of one area, for the document as it is now: the older way. */
export type CommandArea = (view: WordView, format: FormatAt) => readonly Command[];

/** For commands that only ask whether the document can be changed. */
export const editable = (view: WordView) => ({ view, enabled: !view.readOnly });

/** Runs an edit of the engine's table. */
export const apply =
  (record: WordEditRecord) =>
  ({ view }: { readonly view: WordView }) =>
    view.apply(record);
