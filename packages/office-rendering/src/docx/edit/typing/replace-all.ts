// Replaces many places in one step, as a search does.
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { replaceRange } from '#docx/edit/text/replace-range.ts';
import { replaceWith } from './replace-selection.ts';

export interface TextMatch {
  readonly paragraph: number;
  readonly start: number;
  readonly end: number;
}

/** Whether a match neither begins nor ends within a reference or another object, which can only be replaced as a whole. */
export function isReplaceable(paragraph: LosslessNode, { start, end }: TextMatch): boolean {
  const cuts = (at: number, item: { readonly start: number; readonly end: number }) =>
    at > item.start && at < item.end;
  return !positioned(flattenInline(paragraph)).some(
    item => item.atomic && (cuts(start, item) || cuts(end, item)),
  );
}

/** `matches` are in document order and don't overlap; each may have a `text` of its own. */
export const replaceAll =
  (matches: readonly (TextMatch & { readonly text?: string })[], usual = ''): WordCommand =>
  edit => {
    const written = new Map<number, LosslessNode>();
    for (const { paragraph, start, end, text = usual } of matches.toReversed()) {
      const node = written.get(paragraph) ?? edit.current(edit.document.paragraphs[paragraph]!.node);
      const track = edit.track && { track: edit.track };
      const done = replaceRange(edit, edit.holder(paragraph), [node], start, end, text, { ...track });
      written.set(paragraph, done.paragraphs[0]!);
    }
    return undefined;
  };

/** Replaces a place that may reach over paragraphs; U+000A in the text begins another one. */
export const replacePlace =
  (place: OrderedSelection, text: string): WordCommand =>
  edit => {
    const lines = text.split('\n').map(line => ({ content: line === '' ? [] : [line] }));
    return { anchor: replaceWith(edit, place, lines).caret };
  };
