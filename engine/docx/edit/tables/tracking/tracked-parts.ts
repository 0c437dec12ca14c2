// Rows and cells that come and go while changes are tracked: they carry a record until somebody decides.

import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { flattenInline, type InlineItem, paragraphText } from '#docx/edit/text/inline-items.ts';
import { besideOthers } from '#docx/edit/text/look-records.ts';
import { insertedWrappers, revisionElement, setMarkRevision } from '#docx/edit/text/mark-revisions.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { replaceContent } from '#docx/edit/text/replace-range.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';

const kinds = {
  tr: { properties: 'trPr', inserted: 'ins', deleted: 'del' },
  tc: { properties: 'tcPr', inserted: 'cellIns', deleted: 'cellDel' },
} as const;

const kindOf = (part: LosslessNode) => kinds[hasLocalName(part, 'tr') ? 'tr' : 'tc'];

/** Whether the reviewer put in this row or cell, so that deleting it takes back the insertion. */
export function isOwnInsertion(part: LosslessNode, { author }: TrackingStamp): boolean {
  const { properties, inserted } = kindOf(part);
  const record = first(first(part, properties), inserted);
  return record !== undefined && attribute(record, 'author') === author;
}

/** Whether a row or cell waits for somebody to agree that it goes. */
export function isMarkedDeleted(part: LosslessNode): boolean {
  const { properties, deleted } = kindOf(part);
  return first(first(part, properties), deleted) !== undefined;
}

/** Marks a new row or cell; nothing happens when changes aren't tracked. */
export function markInserted(edit: WordEdit, part: LosslessNode): void {
  if (edit.track) setRecord(edit, part, 'inserted', edit.track);
}

/**
 * Marks a paragraph, a table, a row or a control that has just been put in, with all that it holds. The end of a cell's
 * last paragraph comes with the row; whoever puts in the last one of a story leaves out its end, too.
 */
export function markBlockInserted(
  edit: WordEdit,
  block: LosslessNode,
  track: TrackingStamp,
  withEnd = true,
): void {
  if (hasLocalName(block, 'p')) {
    insertText(edit, block, track);
    const mark = first(first(block, 'pPr'), 'rPr');
    if (!withEnd || first(mark, 'ins')) return;
    // An end that somebody had deleted there comes along like deleted text.
    const deletion = first(mark, 'del');
    const properties = ensure(block, `${edit.prefix}:pPr`);
    setMarkRevision(edit, properties, 'ins', track);
    if (deletion) first(properties, 'rPr')!.children.splice(1, 0, deletion);
    return;
  }
  if (hasLocalName(block, 'tr')) setRecord(edit, block, 'inserted', track);
  const inside = elements(block).filter(each => !/Pr(?:Ex)?$|Grid$/.test(localName(each)));
  for (const each of inside)
    markBlockInserted(edit, each, track, !(hasLocalName(block, 'tc') && each === inside.at(-1)));
}

function insertText(edit: WordEdit, paragraph: LosslessNode, track: TrackingStamp): void {
  const insertion = revisionElement(edit, 'ins', track);
  const inserted = (item: InlineItem): InlineItem => ({
    ...item,
    wrappers: insertedWrappers(item.wrappers, insertion),
    ...(item.parts && { parts: item.parts.map(inserted) }),
  });
  // A link that has lost its text is none.
  const items = flattenInline(paragraph).filter(({ node }) => !hasLocalName(node, 'hyperlink'));
  if (items.length > 0) rebuildInline(paragraph, items.map(inserted), edit.nextId);
}

/** Marks a row or cell as deleted, and its text with it. */
export function markDeleted(edit: WordEdit, part: LosslessNode, track: TrackingStamp): void {
  deleteTexts(edit, part, track);
  setRecord(edit, part, 'deleted', track);
}

function setRecord(
  edit: WordEdit,
  part: LosslessNode,
  what: 'inserted' | 'deleted',
  track: TrackingStamp,
): void {
  const kind = kindOf(part);
  const properties = ensure(part, `${edit.prefix}:${kind.properties}`);
  // Whoever deletes once more what somebody else has deleted changes nothing.
  if (what === 'deleted' && first(properties, kind.deleted)) return;
  // A row that somebody else inserted can be deleted too; a cell has room for one record, which holds the other one.
  const old = elements(properties).filter(each =>
    kind.properties === 'tcPr'
      ? /^cell(?:Ins|Del|Merge)$/.test(localName(each))
      : hasLocalName(each, kind[what]),
  );
  for (const each of old) remove(properties, each);
  const record = revisionElement(edit, kind[what], track);
  const other = old.find(each => hasLocalName(each, 'cellIns') && attribute(each, 'author') !== track.author);
  if (other && what === 'deleted') opened(record).children.push(besideOthers(edit, other));
  insertInOrder(properties, record);
}

/** The text of all paragraphs below an element, and the tables in it. */
export function deleteTexts(edit: WordEdit, holder: LosslessNode, track: TrackingStamp): void {
  const groups: LosslessNode[][] = [];
  let isOpen = false;
  for (const each of elements(holder)) {
    const isParagraph = hasLocalName(each, 'p');
    if (isParagraph && isOpen) groups.at(-1)!.push(each);
    else if (isParagraph) groups.push([each]);
    else if (hasLocalName(each, 'tbl')) for (const row of tableRows(each)) markDeleted(edit, row, track);
    else if (!/Pr(?:Ex)?$/.test(localName(each))) deleteTexts(edit, each, track);
    isOpen = isParagraph;
  }
  for (const group of groups)
    replaceContent(edit, holder, group, 0, paragraphText(group.at(-1)!).length, [{ content: [] }], { track });
}
