// Changes how the selected text looks.

import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, type WordSelection } from '#docx/edit/document/positions.ts';
import { type SelectedPart, selectedParts } from '#docx/edit/document/selected-text.ts';
import { formatRuns } from '#docx/edit/equations/format-letters.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type InlineItem, positioned } from '#docx/edit/text/inline-items.ts';
import { joinItems } from '#docx/edit/text/join-runs.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { inheritedSwitch, stylesOf } from './inherited-look.ts';
import type { RunChange, RunContext } from './run-change.ts';
import { trackFormatting } from './tracked-format.ts';

/** Changes the selected text, and the word around a caret. */
export const formatText =
  (change: RunChange): WordCommand =>
  edit => {
    // The wider selection serves only to find the text to change; the edit's own selection stays a
    // caret.
    const selection = wordAround(edit.document, edit.selection);
    for (const part of selectedParts(edit.document, selection)) formatPart(edit, part, change);
    return undefined;
  };

/** A caret within a word stands for all of it; any other selection for itself. */
export function wordAround({ paragraphs }: WordEditingDocument, selection: WordSelection): WordSelection {
  if (!isCaret(selection)) return selection;
  const { paragraph, offset } = selection.focus;
  const { text } = paragraphs[paragraph]!;
  // Apostrophes and underscores belong to a word, hyphens don't. In “red blue” a caret at 5 has
  // one such character before it and three behind it, so 4 to 8 is changed.
  const before = /[\p{L}\p{N}\p{M}_'’]+$/u.exec(text.slice(0, offset))?.[0].length ?? 0;
  const after = /^[\p{L}\p{N}\p{M}_'’]+/u.exec(text.slice(offset))?.[0].length ?? 0;
  // At the edge of a word one side is empty, and the caret stands for itself: in “red blue” that
  // holds at 3, 4 and 8.
  if (before === 0 || after === 0) return selection;
  return {
    anchor: { paragraph, offset: offset - before },
    focus: { paragraph, offset: offset + after },
  };
}

/** Changes a stretch of a paragraph; where it holds no text, its mark. */
export function formatPart(
  edit: WordEdit,
  { paragraph, from, to, withMark }: SelectedPart,
  change: RunChange,
): void {
  const node = edit.paragraph(paragraph);
  const { prefix, nextId } = edit;
  // Cutting at both ends first lets the test below take or leave whole items, so a run that is
  // only partly selected changes only in its selected part.
  const items = positioned(splitItems(flattenInline(node), [from, to], prefix, nextId));
  const formatted = items.map((item): InlineItem => {
    const isInside = item.start >= from && item.end <= to && item.text !== '';
    return isInside ? formattedItem(edit, node, item, change) : item;
  });
  // An empty stretch changes no text, so the paragraph's content isn't rebuilt for it.
  if (to > from) rebuildInline(node, joinItems(formatted, prefix), nextId);
  // The look of the mark is the `rPr` within the paragraph's `pPr`. A paragraph without any items
  // passes the test too, so an empty one takes the change on in its mark.
  if (withMark || items.every(item => item.text === ''))
    formatRun(edit, node, ensure(node, `${prefix}:pPr`), change);
}

function formattedItem(
  edit: WordEdit,
  paragraph: LosslessNode,
  item: InlineItem,
  change: RunChange,
): InlineItem {
  // An item of several parts, such as a field, changes in each of them, also in those without text
  // of their own, such as its code.
  if (item.parts)
    return { ...item, parts: item.parts.map(part => formattedItem(edit, paragraph, part, change)) };
  // The change works on a copy; the paragraph gets it when `formatPart` rebuilds the content.
  const node = cloneTree(item.node);
  formatRuns(node, edit.prefix, (owner, inherits) => formatRun(edit, paragraph, owner, change, inherits));
  return { ...item, node };
}

/** What changes of letters in the open story need to know of its part. */
export const runContext = (edit: WordEdit): Omit<RunContext, 'inherits'> => ({
  prefix: edit.prefix,
  usesFont: family => listFont(edit, family),
  passesOver: (prefix, namespace) => void youngerPrefix(edit.root(), prefix, namespace),
});

/** `owner` is a run, or a paragraph's properties for its mark. */
export function formatRun(
  edit: WordEdit,
  paragraph: LosslessNode,
  owner: LosslessNode,
  change: RunChange,
  switches?: RunContext['inherits'],
): void {
  const properties = opened(ensure(owner, `${edit.prefix}:rPr`));
  const settle = trackFormatting(edit, properties, edit.trackFormats);
  // The character style is read here, before the change, so `inherits` goes on answering for the
  // style that the run had even if the change sets another. `switches` from the caller take the
  // place of this lookup.
  const inherits = switches ?? inheritedSwitch(stylesOf(edit.document.model), paragraph, properties);
  change(properties, { ...runContext(edit), inherits });
  settle();
  // Checked last, so that a run whose look was cleared doesn't keep an empty `rPr`.
  if (first(properties) === undefined) remove(owner, properties);
}
