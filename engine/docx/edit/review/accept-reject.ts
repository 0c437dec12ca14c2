// Accept and Reject: the changes that the selection touches, or all of them in every story.
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret } from '#docx/edit/document/positions.ts';
import { type SelectedPart, selectedParts } from '#docx/edit/document/selected-text.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { isBy, type Reviewers, recordsOf, settingsAt, withNeighbors } from './changed-items.ts';
import { dropEmptiedComments } from './emptied-comments.ts';
import { protectedError, protectionOf } from './protection.ts';
import { type Resolution, resolveBlocks, tidyTables } from './resolve-changes.ts';
import { removeResolvedMoves } from './resolved-moves.ts';
import { isTableLook, tableChangesAt } from './table-changes.ts';
import { hasTrackedMarkup, isRecord, recordId } from './tracked-markup.ts';

export type ReviewAction = 'accept' | 'reject';

/** Resolves the changes in the selection, or the one at the caret. Fails in a protected document. */
export const resolveSelected =
  (action: ReviewAction, reviewers?: Reviewers): WordCommand =>
  edit => {
    const { document, selection } = edit;
    const parts = selectedParts(document, selection);
    const ids = changesIn(document, parts, isCaret(selection));
    if (ids.size === 0) return undefined;
    if (protectionOf(document.model)) throw protectedError();
    // Other programs give changes of different paragraphs the same id.
    const touched = new Set(parts.map(({ paragraph }) => document.blockOf(paragraph)));
    const isTouched = (block: LosslessNode) => touched.has(block) || hasLocalName(block, 'sectPr');
    const isChosen = (record: LosslessNode) => ids.has(recordId(record) ?? '') && isBy(record, reviewers);
    resolveStory(edit, document.bodyPath, isTouched, resolutionOf(edit, action, isChosen));
    return undefined;
  };

/** The same for the changes in all stories. */
export const resolveAll =
  (action: ReviewAction, reviewers?: Reviewers): WordCommand =>
  edit => {
    if (protectionOf(edit.document.model)) throw protectedError();
    const resolution = resolutionOf(edit, action, record => isBy(record, reviewers));
    const { document, parts } = edit;
    const { package: pkg, model, story } = document;
    // The open story may be one note of many, or a box in the text.
    const top = first(document.tree)!;
    const body = first(top, 'body');
    resolveStory(edit, body ? [top, body] : [top], () => true, resolution);
    for (const part of storyParts(pkg, model.part)) {
      if (part === story.part || !hasTrackedMarkup(parts.read(part))) continue;
      const root = first(parts.write(part))!;
      resolveBlocks(root, resolution);
      tidyTables(root, edit.prefix);
      removeResolvedMoves(root);
    }
    return undefined;
  };

const resolutionOf = (
  edit: WordEdit,
  action: ReviewAction,
  isChosen: Resolution['isChosen'],
): Resolution => ({
  accept: action === 'accept',
  isChosen,
  context: edit,
});

/** Only blocks that are meant and hold changes are written. */
function resolveStory(
  edit: WordEdit,
  path: TreePath,
  isMeant: (block: LosslessNode) => boolean,
  resolution: Resolution,
): void {
  const before = path.at(-1)!;
  const blocks = elements(before).filter(block => hasTrackedMarkup(block) && isMeant(block));
  if (blocks.length === 0) return;
  for (const block of blocks) edit.own([...path, block]);
  const holder = edit.open(path);
  const dropComments = edit.document.model.comments.length > 0 ? dropEmptiedComments(before) : undefined;
  resolveBlocks(holder, resolution);
  tidyTables(holder, edit.prefix);
  removeResolvedMoves(holder);
  dropComments?.(holder);
}

/** The ids of the changes that a selection touches; a change goes on over neighboring runs of one reviewer. */
function changesIn(
  document: WordEditingDocument,
  parts: readonly SelectedPart[],
  isOnePlace: boolean,
): ReadonlySet<string> {
  const ids = new Set<string>();
  const add = (record: LosslessNode) => ids.add(recordId(record) ?? '');
  for (const { paragraph, from, to, withMark } of parts) {
    const { node } = document.paragraph(paragraph)!;
    const items = positioned(flattenInline(node)).filter(item => !item.marker);
    const touched = items.filter(item =>
      isOnePlace ? item.start <= from && item.end >= to : item.start < to && item.end > from,
    );
    const records = touched.flatMap(each => withNeighbors(each, items)).flatMap(recordsOf);
    for (const record of records) add(record);
    // How the paragraph is set belongs to its end; a caret means it where no change of text is nearer.
    if (withMark || records.length === 0) for (const own of settingsAt(document, paragraph)) add(own);
    const isNearer = isOnePlace && records.length > 0;
    for (const record of tableChangesAt(document, paragraph))
      if (!isNearer || !isTableLook(record)) add(record);
    const mark = first(first(node, 'pPr'), 'rPr');
    if (withMark && mark) for (const each of elements(mark)) if (isRecord(each)) add(each);
  }
  return ids;
}
