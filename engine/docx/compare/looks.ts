// Sections, tables, rows and cells that two versions of a document set in another way.
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { revisionElement, stampOf } from '#docx/edit/text/mark-revisions.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';

export type LookName = 'sectPr' | 'tblPr' | 'tblGrid' | 'trPr' | 'tcPr';

const isReference = (node: LosslessNode) => /^(?:header|footer)Reference$/.test(localName(node));

/** What came or went, and what leads to other parts, belongs to no look. */
export const isBeside = (node: LosslessNode) =>
  isReference(node) || /^(?:ins|del|cell(?:Ins|Del|Merge)|printerSettings|\w+Change)$/.test(localName(node));

const lookOf = (properties: LosslessNode | undefined) =>
  properties ? elements(properties).filter(each => !isBeside(each)) : [];

const recordOf = (properties: LosslessNode | undefined) =>
  properties && elements(properties).find(each => localName(each).endsWith('Change'));

/** Whether the original's has to become the revised one: it stays where only its own reviewer changed it. */
export function looksChanged(original: LosslessNode | undefined, revised: LosslessNode | undefined): boolean {
  if (recordOf(original) && !recordOf(revised)) return false;
  const text = (properties: LosslessNode | undefined) => lookOf(properties).map(serialize).join('');
  return text(original) !== text(revised);
}

/** The element's properties of this name become `revised`, a copy that is given away, and remember what they were. */
export function setLook(
  edit: WordEdit,
  holder: LosslessNode,
  name: LookName,
  revised: LosslessNode,
  track: TrackingStamp,
): void {
  const own = first(holder, name);
  const made = opened(create(`${edit.prefix}:${name}`));
  const beside = own ? elements(own).filter(isBeside) : [];
  made.children = [
    ...beside.filter(isReference),
    ...lookOf(revised),
    ...beside.filter(each => !isReference(each)),
  ];
  if (!recordOf(own)) {
    const earlier = create(made.name, {}, lookOf(own));
    const theirs = recordOf(revised);
    const stamp = (theirs && stampOf(theirs)) ?? track;
    made.children.push(record(edit, name, earlier, stamp));
  }
  if (own) holder.children[holder.children.indexOf(own)] = made;
  else insertInOrder(holder, made);
}

/** That of a grid names nobody. */
function record(edit: WordEdit, name: LookName, earlier: LosslessNode, track: TrackingStamp): LosslessNode {
  if (name === 'tblGrid')
    return create(`${edit.prefix}:tblGridChange`, { [`${edit.prefix}:id`]: edit.nextId() }, [earlier]);
  const node = opened(revisionElement(edit, `${name}Change`, track));
  node.children.push(earlier);
  return node;
}
