// Records of tracked changes: around runs, and on paragraph marks.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { RevisionContext, TrackingStamp } from './revision-context.ts';

/** Of text and rows, of cells, and of earlier looks. */
export type RevisionName =
  'ins' | 'del' | 'cellIns' | 'cellDel' | `${'r' | 'p' | 'sect' | 'tbl' | 'tr' | 'tc'}PrChange`;

export function revisionElement(
  { prefix, nextId }: RevisionContext,
  name: RevisionName,
  { author, date }: TrackingStamp,
): LosslessNode {
  return create(`${prefix}:${name}`, {
    [`${prefix}:id`]: nextId(),
    [`${prefix}:author`]: author,
    ...(date && { [`${prefix}:date`]: date }),
  });
}

/** Marks a paragraph mark as inserted or deleted; without a name it is neither any more. */
export function setMarkRevision(
  context: RevisionContext,
  properties: LosslessNode,
  name?: 'ins' | 'del',
  stamp?: TrackingStamp,
): void {
  if (name === undefined && first(properties, 'rPr') === undefined) return;
  const look = ensure(properties, `${context.prefix}:rPr`);
  const records = elements(look).filter(each => anyLocalName(each, ['ins', 'del', 'moveFrom', 'moveTo']));
  const isByOther = (each: LosslessNode) => attribute(each, 'author') !== stamp?.author;
  // What somebody else took away stays theirs, as deleted text does.
  if (name === 'del' && records.some(each => !isInsertion(each) && isByOther(each))) return;
  // A mark that somebody else inserted and this reviewer deletes is both.
  const kept = name === 'del' ? records.find(each => isInsertion(each) && isByOther(each)) : undefined;
  for (const each of records) if (each !== kept) remove(look, each);
  if (name && stamp) {
    // Deletions stand between what was put in and what was moved here.
    const at = kept && hasLocalName(kept, 'ins') ? look.children.indexOf(kept) + 1 : 0;
    opened(look).children.splice(at, 0, revisionElement(context, name, stamp));
  }
}

/** The wrappers of text that comes with them: what somebody had put in keeps its record, what was taken out there came along. */
export function insertedWrappers(
  wrappers: readonly LosslessNode[],
  insertion: LosslessNode,
): readonly LosslessNode[] {
  if (wrappers.some(each => anyLocalName(each, ['ins', 'moveTo']))) return wrappers;
  const deletion = wrappers.findIndex(each => anyLocalName(each, ['del', 'moveFrom']));
  return wrappers.toSpliced(deletion < 0 ? wrappers.length : deletion, 0, insertion);
}

const isInsertion = (node: LosslessNode) => anyLocalName(node, ['ins', 'moveTo']);

const NUMBERED = ['ins', 'del', 'moveFrom', 'moveTo', 'rPrChange', 'pPrChange'];

/** Has the ids that an edit handed out follow the order of the document, where a mark comes before its text. */
export function layOutIds(paragraphs: readonly LosslessNode[], allocated: readonly string[]): void {
  if (allocated.length < 2) return;
  const ids = new Set(allocated);
  let next = Math.min(...allocated.map(Number));
  const visit = (node: LosslessNode) => {
    if (anyLocalName(node, NUMBERED) && ids.has(attribute(node, 'id') ?? '')) {
      const name = node.open.match(/([\w.-]+:)?id(?=\s*=)/)![0];
      setAttribute(node, name, String(next++));
    }
    for (const each of elements(node)) if (!Object.isFrozen(each)) visit(each);
  };
  for (const paragraph of paragraphs) visit(paragraph);
}

/** Who made a tracked change, and when; nothing where it doesn't say so. */
export function stampOf(record: LosslessNode | undefined): TrackingStamp | undefined {
  const [author, date] = [attribute(record, 'author'), attribute(record, 'date')];
  return author ? { author, ...(date && { date }) } : undefined;
}
