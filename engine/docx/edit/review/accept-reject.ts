// Accept and Reject: the changes that the selection touches, or all of them in every story.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isBefore, isCaret, samePosition, type WordSelection } from '#docx/edit/document/positions.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { dropEmptiedComments } from './emptied-comments.ts';
import { protectedError, protectionOf } from './protection.ts';
import { type Resolution, resolveBlocks, tidyTables } from './resolve-changes.ts';
import { removeResolvedMoves } from './resolved-moves.ts';
import { beginsTableChange, tableChangesAt } from './table-changes.ts';
import { hasTrackedMarkup, isRecord, recordId } from './tracked-markup.ts';

export type ReviewAction = 'accept' | 'reject';

/** Whose changes are meant, where it isn't everybody's. */
export type Reviewers = readonly string[] | undefined;

/** The record of a table's earlier grid names nobody: it goes with those around it. */
const isBy = (record: LosslessNode, reviewers: Reviewers) =>
  !reviewers ||
  hasLocalName(record, 'tblGridChange') ||
  reviewers.includes(attribute(record, 'author') ?? '');

/** Resolves the changes in the selection, or the one at the caret. Fails in a protected document. */
export const resolveSelected =
  (action: ReviewAction, reviewers?: Reviewers): WordCommand =>
  edit => {
    const ids = changesIn(edit.document, edit.selection);
    if (ids.size === 0) return undefined;
    if (protectionOf(edit.document.model)) throw protectedError();
    resolveStory(edit, action, record => ids.has(recordId(record) ?? '') && isBy(record, reviewers));
    return undefined;
  };

/** The same for the changes in all stories. */
export const resolveAll =
  (action: ReviewAction, reviewers?: Reviewers): WordCommand =>
  edit => {
    if (protectionOf(edit.document.model)) throw protectedError();
    const isChosen = (record: LosslessNode) => isBy(record, reviewers);
    resolveStory(edit, action, isChosen);
    const { document, parts } = edit;
    const { package: pkg, model, story } = document;
    const related = pkg
      .relationships(model.part)
      .filter(each => !each.external && /\/(?:header|footer|footnotes|endnotes)$/.test(each.type));
    for (const part of new Set([model.part, ...related.map(each => each.target)])) {
      if (part === story.part || !parts.has(part) || !hasTrackedMarkup(parts.read(part))) continue;
      const root = first(parts.write(part))!;
      resolveBlocks(root, resolutionOf(edit, action, isChosen));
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

/** Only blocks that hold changes are written. */
function resolveStory(edit: WordEdit, action: ReviewAction, isChosen: Resolution['isChosen']): void {
  const { document } = edit;
  const blocks = elements(document.body).filter(hasTrackedMarkup);
  if (blocks.length === 0) return;
  for (const block of blocks) edit.own([...document.bodyPath, block]);
  const { body } = edit;
  const dropComments = document.model.comments.length > 0 ? dropEmptiedComments(document.body) : undefined;
  resolveBlocks(body, resolutionOf(edit, action, isChosen));
  tidyTables(body, edit.prefix);
  removeResolvedMoves(body);
  dropComments?.(body);
}

/** The ids of the changes that a selection touches; a change goes on over neighboring runs of one reviewer. */
function changesIn(document: WordEditingDocument, selection: WordSelection): ReadonlySet<string> {
  const ids = new Set<string>();
  const add = (record: LosslessNode) => ids.add(recordId(record) ?? '');
  for (const { paragraph, from, to, withMark } of selectedParts(document, selection)) {
    const { node } = document.paragraph(paragraph)!;
    for (const record of tableChangesAt(document, paragraph)) add(record);
    const items = positioned(flattenInline(node)).filter(item => !item.marker);
    const touched = items.filter(item =>
      isCaret(selection) ? item.start <= from && item.end >= to : item.start < to && item.end > from,
    );
    const records = touched.flatMap(each => withNeighbors(each, items)).flatMap(recordsOf);
    for (const record of records) add(record);
    const properties = first(node, 'pPr');
    const own = first(properties, 'pPrChange');
    // How the paragraph is set belongs to its end; a caret means it where no change of text is nearer.
    if (own && (withMark || records.length === 0)) add(own);
    const mark = first(properties, 'rPr');
    if (withMark && mark) for (const each of elements(mark)) if (isRecord(each)) add(each);
  }
  return ids;
}

/** The changes around an item, of its look, and within an equation or another object. */
function recordsOf({ wrappers, node }: PlacedItem): readonly LosslessNode[] {
  const around = wrappers.filter(isRecord);
  if (!hasTrackedMarkup(node)) return around;
  if (!hasLocalName(node, 'r')) return [...around, ...recordsIn(node)];
  const look = first(first(node, 'rPr'), 'rPrChange');
  return look ? [...around, look] : around;
}

const recordsIn = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => (isRecord(each) ? [each, ...recordsIn(each)] : recordsIn(each)));

const changeOf = ({ wrappers }: PlacedItem) => wrappers.findLast(isRecord);

function withNeighbors(item: PlacedItem, items: readonly PlacedItem[]): readonly PlacedItem[] {
  const change = changeOf(item);
  if (!change) return [item];
  const isSame = (other: PlacedItem | undefined) => {
    const own = other && changeOf(other);
    return own && own.name === change.name && attribute(own, 'author') === attribute(change, 'author');
  };
  let [from, to] = [items.indexOf(item), items.indexOf(item)];
  while (isSame(items[from - 1])) from--;
  while (isSame(items[to + 1])) to++;
  return items.slice(from, to + 1);
}

/** The next change behind a place, or the one before it, as a selection; from the end it goes on at the beginning. */
export function nextChange(
  document: WordEditingDocument,
  { anchor, focus }: WordSelection,
  by: 1 | -1,
  reviewers?: Reviewers,
): WordSelection | undefined {
  const { paragraphs } = document;
  const { length } = paragraphs;
  for (let step = 0; step <= length; step++) {
    const paragraph = (focus.paragraph + by * step + length * 2) % length;
    const found = changesOf(document, paragraph, reviewers);
    const ordered = by > 0 ? found : found.toReversed();
    const hasTurned = by > 0 ? focus.paragraph + step >= length : step > focus.paragraph;
    // The last paragraph's end is selected as a caret, which isn't the next change behind itself.
    const isHere = (change: WordSelection) =>
      samePosition(change.anchor, anchor) && samePosition(change.focus, focus);
    const isFurther = (change: WordSelection) =>
      hasTurned ||
      (by > 0 ? !isBefore(change.anchor, focus) && !isHere(change) : isBefore(change.focus, focus));
    const next = ordered.find(isFurther);
    if (next) return next;
    if (step > 0 && beginsTableChange(document, paragraph, record => isBy(record, reviewers)))
      return {
        anchor: { paragraph, offset: 0 },
        focus: { paragraph, offset: paragraphs[paragraph]!.text.length },
      };
  }
  return undefined;
}

function changesOf(
  { paragraphs }: WordEditingDocument,
  paragraph: number,
  reviewers: Reviewers,
): WordSelection[] {
  const { node, text } = paragraphs[paragraph]!;
  if (!hasTrackedMarkup(node)) return [];
  const items = positioned(flattenInline(node)).filter(item => !item.marker);
  const changes: WordSelection[] = [];
  for (let at = 0; at < items.length; ) {
    const item = items[at]!;
    const change = changeOf(item);
    const group = change ? withNeighbors(item, items) : [item];
    if (recordsOf(item).some(record => isBy(record, reviewers)))
      changes.push({
        anchor: { paragraph, offset: group[0]!.start },
        focus: { paragraph, offset: group.at(-1)!.end },
      });
    at += group.length;
  }
  // The paragraph's end may be all that came or went; how it is set is a change of its own.
  const properties = first(node, 'pPr');
  const mark = first(properties, 'rPr');
  const isMark = mark && elements(mark).some(each => isRecord(each) && isBy(each, reviewers));
  const setting = first(properties, 'pPrChange');
  if ((isMark && changes.length === 0) || (setting && isBy(setting, reviewers))) {
    const end = { paragraph, offset: text.length };
    const isLast = paragraph + 1 === paragraphs.length;
    changes.push({ anchor: end, focus: isLast ? end : { paragraph: paragraph + 1, offset: 0 } });
  }
  return changes;
}
