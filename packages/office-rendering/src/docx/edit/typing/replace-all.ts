// Replaces many places in one step, as a search does.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { replaceRange } from '#docx/edit/text/replace-range.ts';

export interface TextMatch {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
}

/** `matches` are in document order and don't overlap. */
export const replaceAll =
  (matches: readonly TextMatch[], text: string): WordCommand =>
  edit => {
    const written = new Map<number, LosslessNode>();
    for (const { paragraph, start, end } of matches.toReversed()) {
      const node = written.get(paragraph) ?? edit.current(edit.document.paragraphs[paragraph]!.node);
      const track = edit.track && { track: edit.track };
      const done = replaceRange(edit, edit.holder(paragraph), [node], start, end, text, { ...track });
      written.set(paragraph, done.paragraphs[0]!);
    }
    return undefined;
  };
