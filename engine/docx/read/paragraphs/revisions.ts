// Tracked changes as they stand in the markup.
import { attr, attrIfAny, type XmlNode } from '#core/xml/node.ts';
import type { LookChange, RevisionMark } from '#docx/model/run.ts';

const TYPES: Readonly<Record<string, RevisionMark['type']>> = {
  ins: 'insertion',
  del: 'deletion',
  moveFrom: 'moveFrom',
  moveTo: 'moveTo',
  cellIns: 'insertion',
  cellDel: 'deletion',
};

/** The change that a wrapper or mark element records. */
export function revisionOf(node: XmlNode): RevisionMark | undefined {
  const type = TYPES[node.name];
  if (type === undefined) return undefined;
  return { type, id: attr(node, 'id'), ...authorOf(node) };
}

/** Who made a change, and when. */
function authorOf(node: XmlNode): { readonly author: string; readonly date?: string } {
  const date = attrIfAny(node, 'date');
  return { author: attr(node, 'author'), ...(date && { date }) };
}

/** Who changed a look, and who did so after that. */
export function lookChangeOf(record: XmlNode): LookChange {
  const later = record.children.filter(each => each.name === record.name).map(authorOf);
  return { ...authorOf(record), ...(later.length > 0 && { later }) };
}

/** The change that put in or took out a single cell. */
export function cellRevisionOf(props: XmlNode | undefined): RevisionMark | undefined {
  const mark = props?.children.find(({ name }) => name === 'cellIns' || name === 'cellDel');
  return mark && revisionOf(mark);
}

/** Of a mark that was inserted by one and deleted by another, the deletion. */
export function markRevisionOf(props: XmlNode | undefined): RevisionMark | undefined {
  const marks = props?.children.filter(each => Object.hasOwn(TYPES, each.name)) ?? [];
  const removed = marks.find(each => each.name === 'del' || each.name === 'moveFrom');
  const mark = removed ?? marks[0];
  return mark && revisionOf(mark);
}
