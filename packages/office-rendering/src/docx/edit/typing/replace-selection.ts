// Replaces what is selected by text.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { type ReplaceOptions, replaceRange } from '#docx/edit/text/replace-range.ts';

/** Types the text over the selection: U+000A begins a new paragraph, U+000B a new line. */
export const replaceSelection =
  (text: string, options: Omit<ReplaceOptions, 'track'> = {}): WordCommand =>
  edit => {
    const { start, end } = edit.range;
    if (text === '' && start.paragraph === end.paragraph && start.offset === end.offset) return undefined;
    const holder = edit.holder(start.paragraph);
    const nodes = paragraphsFrom(edit, start.paragraph, end.paragraph);
    const { caret } = replaceRange(edit, holder, nodes, start.offset, end.offset, text, {
      ...options,
      ...(edit.track && { track: edit.track }),
    });
    return { anchor: caret };
  };

const paragraphsFrom = ({ document }: WordEdit, from: number, to: number): LosslessNode[] =>
  document.paragraphs.slice(from, to + 1).map(({ node }) => node);
