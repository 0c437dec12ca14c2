// What the files of commands have in common.
import type { FormatAt } from '#docx/edit/format/format-at.ts';
import type { Command } from '#pages/shared/commands/command.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

/** Gives the commands of one area, for the document as it is now. */
export type CommandArea = (view: WordView, format: FormatAt) => readonly Command[];
