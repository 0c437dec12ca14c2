import { elements, first, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { caretAt, type OrderedSelection, type WordPosition } from '#docx/edit/document/positions.ts';
import { markMove } from '#docx/edit/review/mark-move.ts';
import { readsAlike } from '#docx/edit/review/taken-back.ts';
import { recordId, recordsIn } from '#docx/edit/review/tracked-markup.ts';
import { type EditedDocument, runCommand, type WordCommand, within } from '#docx/edit/session/run-command.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { isDeletion, lettersTo, remaining } from './accepted-text.ts';
import type { EndChange } from './changes.ts';
import { ObjectSigns } from './paragraphs/object-signs.ts';
import { ChangePlan } from './plan-changes.ts';
import { ComparedSide } from './side.ts';
import { flat, paragraphsIn, removeAll, takingNames } from './whole-document/taken-names.ts';
import { writeChanges } from './write-changes.ts';

/** Whether the review shows all that a tracked edit did; accepting or rejecting changes is no edit of its own. */
export const isRecorded = (
  before: WordEditingDocument,
  after: WordEditingDocument,
  { author }: TrackingStamp,
): boolean =>
  readsAlike(before, after, 'rejected', author) ||
  (isResolved(before, after) &&
    (readsAlike(before, after, 'rejected') || readsAlike(before, after, 'accepted')));

/** Whether a change that was tracked before has been decided on. */
function isResolved(before: WordEditingDocument, after: WordEditingDocument): boolean {
  const left = new Set(recordsIn(after.body).map(recordId));
  return recordsIn(before.body).some(record => !left.has(recordId(record)));
}

/** The edit with a record of what it did; nothing where the format has none for that. */
export function recordedEdit(
  before: WordEditingDocument,
  { document: after, selection, moved }: EditedDocument,
  track: TrackingStamp,
): EditedDocument | undefined {
  const signs = new ObjectSigns();
  const [original, revised] = [new ComparedSide(before, signs), new ComparedSide(after, signs)];
  const plan = new ChangePlan(original, revised, { moved: new Set(moved) });
  const change = writeChanges(plan, original, revised, track, nobodyElse);
  const write = takingNames(plan.changes, edit => {
    change(edit);
    // What was moved before is new text in its new place.
    for (const each of flat(plan.changes))
      if (each.kind === 'insert')
        removeAll(each.block, mark => /^move(?:From|To)Range/.test(localName(mark)));
    return undefined;
  });
  const ends: Record<'delete' | 'insert', MovedBlock[]> = { delete: [], insert: [] };
  const noted: WordCommand = edit => {
    write(edit);
    for (const change of flat(plan.changes))
      if ((change.kind === 'delete' || change.kind === 'insert') && change.isMoved)
        ends[change.kind].push({ node: edit.current(change.block), end: change.end });
    return undefined;
  };
  const { document: written } = runCommand(before, caretAt(0, 0), noted, track);
  const [from, to] = [rangeOf(written, ends.delete), rangeOf(written, ends.insert)];
  const document =
    from && to ? runCommand(written, caretAt(0, 0), markMove(from, to), track).document : written;
  if (!readsAlike(before, document, 'rejected') || !readsAlike(after, document, 'accepted')) return undefined;
  const [accepted, place] = [acceptedPlace(after), placeIn(document)];
  return {
    document,
    selection: within(document, {
      anchor: place(accepted(selection.anchor)),
      focus: place(accepted(selection.focus)),
    }),
  };
}

/** Whoever changes what somebody else wrote is the one who changed it. */
const nobodyElse = () => undefined;

interface MovedBlock {
  readonly node: LosslessNode;
  readonly end: EndChange;
}

/** What neighboring blocks hold. The end of a story's last paragraph stays: in its place, the one before them went or came. */
function rangeOf(
  { paragraphs }: WordEditingDocument,
  blocks: readonly MovedBlock[],
): OrderedSelection | undefined {
  const nodes = new Set(blocks.flatMap(({ node }) => paragraphsIn(node)));
  const first = paragraphs.findIndex(({ node }) => nodes.has(node));
  const last = paragraphs.findLastIndex(({ node }) => nodes.has(node));
  if (first < 0) return undefined;
  if (blocks.at(-1)!.end !== 'kept')
    return { start: { paragraph: first, offset: 0 }, end: { paragraph: last + 1, offset: 0 } };
  const above = paragraphs[first - 1];
  return {
    start: above ? { paragraph: first - 1, offset: above.text.length } : { paragraph: first, offset: 0 },
    end: { paragraph: last, offset: paragraphs[last]!.text.length },
  };
}

/** A place of the text as it reads once all is accepted: how many paragraphs end before it, and the letters since. */
function acceptedPlace(document: WordEditingDocument): (place: WordPosition) => WordPosition {
  const { paragraphs } = document;
  const lost = lostWithCells(document);
  return ({ paragraph, offset }) => {
    const before = paragraphs.slice(0, paragraph).flatMap(({ node }) => (lost.has(node) ? [] : node));
    const joined = before.slice(before.findLastIndex(node => !isGone(node)) + 1);
    const { node } = paragraphs[paragraph]!;
    return {
      paragraph: before.filter(each => !isGone(each)).length,
      offset: joined.reduce(
        (sum, each) => sum + lettersTo(each),
        lost.has(node) ? 0 : lettersTo(node, offset),
      ),
    };
  };
}

/** Where a place of the accepted text stands among what was deleted. */
function placeIn(document: WordEditingDocument): (place: WordPosition) => WordPosition {
  const { paragraphs } = document;
  const lost = lostWithCells(document);
  const kept = [...paragraphs.keys()].filter(index => !lost.has(paragraphs[index]!.node));
  const ends = kept.filter(index => !isGone(paragraphs[index]!.node));
  return ({ paragraph, offset }) => {
    const last = ends[paragraph] ?? kept.at(-1) ?? 0;
    const from = ends[paragraph - 1] ?? -1;
    let rest = offset;
    for (const index of kept.filter(each => from < each && each <= last))
      for (const { text, start } of remaining(paragraphs[index]!.node)) {
        if (rest <= text.length) return { paragraph: index, offset: start + rest };
        rest -= text.length;
      }
    return { paragraph: last, offset: paragraphs[last]!.text.length };
  };
}

/** The paragraphs of deleted rows and cells: accepting takes them with these, whatever their own marks say. */
function lostWithCells({ body }: WordEditingDocument): ReadonlySet<LosslessNode> {
  const rows = walkShared(body, 'tr').filter(row => first(first(row, 'trPr'), 'del'));
  const cells = walkShared(body, 'tc').filter(cell => first(first(cell, 'tcPr'), 'cellDel'));
  return new Set([...rows, ...cells].flatMap(each => walkShared(each, 'p')));
}

/** Whether accepting takes the paragraph's end. */
function isGone(paragraph: LosslessNode): boolean {
  const mark = first(first(paragraph, 'pPr'), 'rPr');
  return mark !== undefined && elements(mark).some(isDeletion);
}
