// Accept and Reject: the changes that the selection touches, or all of them in every story.
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isCaret, type NodeSelection } from '#docx/edit/document/positions.ts';
import { type SelectedPart, selectedParts } from '#docx/edit/document/selected-text.ts';
import {
  authorOf,
  changeOf,
  endOfChange,
  isBesideText,
  isBy,
  isEquation,
  isLastOfHolder,
  looksAround,
  type Reviewers,
  recordsOf,
  settingsAt,
  withNeighbors,
} from '#docx/edit/review/changed-items.ts';
import { withWholeDeletions } from '#docx/edit/review/long-deletions.ts';
import { protectedError, protectionOf } from '#docx/edit/review/protection/protection.ts';
import { hasTrackedMarkup, isRecord, recordId, recordsIn } from '#docx/edit/review/tracked-markup.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { halfOf } from '#docx/edit/text/half-fields.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { showPrompt } from '#docx/edit/typing/placeholders.ts';
import { dropEmptiedComments } from './emptied-comments.ts';
import { KeptPlaces } from './kept-places.ts';
import { withOtherEnds } from './move-ends.ts';
import { type Resolution, resolveBlocks, tidyTables } from './resolve-changes.ts';
import { removeResolvedMoves, withOtherMarks } from './resolved-moves.ts';
import { returnBookmarks } from './returned-bookmarks.ts';
import { tableChangesAt } from './table-changes.ts';
import { withPartedText, withWholeParts } from './whole-parts.ts';

export type ReviewAction = 'accept' | 'reject';

/**
 * Resolves the changes in the selection, or the one at the caret; of a selected equation, only those records `inside` it.
 * Fails in a protected document.
 */
export const resolveSelected =
  (action: ReviewAction, reviewers?: Reviewers, inside?: readonly number[]): WordCommand =>
  edit => {
    const { document, selection } = edit;
    const parts = selectedParts(document, selection);
    const records = inside
      ? recordsInside(document, parts).filter((_, place) => inside.includes(place))
      : changesIn(document, parts, isCaret(selection), reviewers);
    return resolveRecords(
      edit,
      action,
      records.filter(each => isBy(each, reviewers)),
    );
  };

function recordsInside(
  document: WordEditingDocument,
  [part]: readonly SelectedPart[],
): readonly LosslessNode[] {
  const items = part ? positioned(flattenInline(document.paragraph(part.paragraph)!.node)) : [];
  const equation = items.find(({ node, start }) => isEquation(node) && start === part!.from);
  return equation ? recordsIn(equation.node) : [];
}

/** The same for what happened to the table around the selection, and not to the text in it. */
export const resolveTable =
  (action: ReviewAction, reviewers?: Reviewers): WordCommand =>
  edit =>
    resolveRecords(edit, action, tableChangesAt(edit.document, edit.range.start.paragraph, reviewers));

/** Records are found again in the copy by their order: other programs give many changes the same id. */
function resolveRecords(
  edit: WordEdit,
  action: ReviewAction,
  meant: readonly LosslessNode[],
): NodeSelection | undefined {
  const { document } = edit;
  if (meant.length === 0) return undefined;
  if (protectionOf(document.model)) throw protectedError();
  const withRest = (some: readonly LosslessNode[]) =>
    withWholeDeletions(document, withWholeParts(document.body, withOtherEnds(document.body, some)));
  // A moved row brings its other end, and that the row which it left.
  const whole = withRest(withRest(meant));
  const records = action === 'reject' ? withPartedText(document.body, whole) : whole;
  const blocks = elements(document.body).filter(hasTrackedMarkup);
  const stored = new Map(blocks.map(block => [block, recordsIn(block)]));
  const known = new Set([...stored.values()].flat());
  // Of a run that holds more than text, only a copy is listed.
  const ids = new Set(records.filter(each => !known.has(each)).map(recordId));
  const isWanted = (record: LosslessNode) => records.includes(record) || ids.has(recordId(record));
  const touched = blocks.filter(block => stored.get(block)!.some(isWanted));
  const chosen = new Set(
    touched.flatMap(block => {
      const copies = recordsIn(edit.own([...document.bodyPath, block]));
      return copies.filter((_, at) => isWanted(stored.get(block)![at]!));
    }),
  );
  const resolution = resolutionOf(edit, action, record => chosen.has(record));
  return resolveStory(edit, document.bodyPath, block => touched.includes(block), resolution);
}

/** The same for the changes in all stories, or for those of looks `alone`, without what came, went or moved. */
export const resolveAll =
  (action: ReviewAction, reviewers?: Reviewers, alone?: 'looks'): WordCommand =>
  edit => {
    if (protectionOf(edit.document.model)) throw protectedError();
    const isMeant = (record: LosslessNode) => alone !== 'looks' || /Change$/.test(localName(record));
    const resolution = resolutionOf(edit, action, record => isMeant(record) && isBy(record, reviewers));
    const { document, parts } = edit;
    const { package: pkg, model, story } = document;
    // The open story may be one note of many, or a box in the text.
    const top = first(document.tree)!;
    const body = first(top, 'body');
    const selection = resolveStory(edit, body ? [top, body] : [top], () => true, resolution);
    for (const part of storyParts(pkg, model.part)) {
      if (part === story.part || !hasTrackedMarkup(parts.read(part))) continue;
      const root = first(parts.write(part))!;
      const returned = action === 'reject' ? returnBookmarks(root, resolution) : undefined;
      resolveBlocks(root, resolution);
      returned?.();
      tidyTables(root, edit.prefix);
      removeResolvedMoves(root);
    }
    return selection;
  };

const resolutionOf = (
  edit: WordEdit,
  action: ReviewAction,
  isChosen: Resolution['isChosen'],
): Resolution => ({
  accept: action === 'accept',
  isChosen,
  context: edit,
  showPrompt: control => showPrompt(edit, control),
});

/** Only blocks that are meant and hold changes are written. Answers the selection where its text moved. */
function resolveStory(
  edit: WordEdit,
  path: TreePath,
  isMeant: (block: LosslessNode) => boolean,
  resolution: Resolution,
): NodeSelection | undefined {
  const before = path.at(-1)!;
  const blocks = elements(before).filter(block => hasTrackedMarkup(block) && isMeant(block));
  if (blocks.length === 0) return undefined;
  for (const block of withOtherMarks(before, blocks)) edit.own([...path, block]);
  const holder = edit.open(path);
  const dropComments = edit.document.model.comments.length > 0 ? dropEmptiedComments(before) : undefined;
  const returned = resolution.accept ? undefined : returnBookmarks(holder, resolution);
  const places = new KeptPlaces(edit);
  resolveBlocks(holder, { ...resolution, places });
  returned?.();
  tidyTables(holder, edit.prefix);
  removeResolvedMoves(holder);
  dropComments?.(holder);
  return places.selection(holder);
}

/**
 * What shows nothing, such as a mark for an index, is selected with the text on both sides of it. Of a field over several
 * paragraphs, no end is chosen alone.
 */
function unseenIn(document: WordEditingDocument, parts: readonly SelectedPart[]): readonly PlacedItem[] {
  const items = parts.flatMap(({ paragraph, from, to, withMark }) => {
    const { node, text } = document.paragraph(paragraph)!;
    const isToEnd = withMark || to === text.length;
    return positioned(flattenInline(node)).filter(
      ({ marker, start, end }) => marker && (start > from || from === 0) && (end < to || isToEnd),
    );
  });
  const halves = items.map(halfOf);
  const isWhole =
    halves.filter(half => half === 'begin').length === halves.filter(half => half === 'end').length;
  return items.filter((_, at) => isWhole || !halves[at]);
}

/** The changes that a selection touches; a change goes on over neighboring runs of one reviewer. */
function changesIn(
  document: WordEditingDocument,
  parts: readonly SelectedPart[],
  isOnePlace: boolean,
  reviewers: Reviewers,
): readonly LosslessNode[] {
  const unseen = isOnePlace ? [] : unseenIn(document, parts);
  const inSight = parts.flatMap(({ paragraph, from, to, withMark }) => {
    const { node, text } = document.paragraph(paragraph)!;
    const items = positioned(flattenInline(node)).filter(item => !item.marker);
    const touched = items.filter(item =>
      isOnePlace ? item.start <= from && item.end >= to : item.start < to && item.end > from,
    );
    const meant = touched.flatMap(each => withNeighbors(each, items));
    // A look that somebody else gave to a part of the change is a change of that part alone.
    const isMeant = (record: LosslessNode, item: PlacedItem) =>
      touched.includes(item) || authorOf(record) === authorOf(changeOf(item)!);
    const inText = [
      ...meant.flatMap(item => recordsOf(item).filter(record => isMeant(record, item))),
      ...(isOnePlace ? touched.flatMap(item => looksAround(item, items)) : []),
    ];
    // Behind the text, the caret means what hangs on its place.
    if (isOnePlace && !inText.some(each => isBy(each, reviewers)))
      for (const item of positioned(flattenInline(node)))
        if (item.start === from && isBesideText(item)) inText.push(...recordsOf(item));
    const change = meant[0] && changeOf(meant[0]);
    const isWhole = change && items.every(each => meant.includes(each) && changeOf(each));
    const end = isWhole ? endOfChange(document, paragraph, change) : undefined;
    const hasEnd = withMark || (to === text.length && isLastOfHolder(document, paragraph));
    const mark = hasEnd ? first(first(node, 'pPr'), 'rPr') : undefined;
    // How a paragraph or a table is set is meant where no change of text is nearer.
    const isNearer = inText.length > 0 && parts.length === 1;
    return [
      ...inText,
      ...(mark ? elements(mark).filter(isRecord) : []),
      ...(end ? [end] : []),
      ...(withMark || !isNearer ? settingsAt(document, paragraph) : []),
      ...(isNearer ? [] : tableChangesAt(document, paragraph, reviewers)),
    ];
  });
  return [...inSight, ...unseen.flatMap(recordsOf)];
}
