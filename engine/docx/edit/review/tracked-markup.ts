// Where a story holds tracked changes. What versions of the document share is looked at once.
import { attribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { isControlRecord } from '#docx/edit/review/resolving/control-changes.ts';

/** Elements that record a change; their ids tell changes apart. */
const RECORDS = new Set(
  `ins del moveFrom moveTo rPrChange pPrChange sectPrChange tblPrChange tblPrExChange trPrChange tcPrChange
  tblGridChange numberingChange cellIns cellDel cellMerge`.split(/\s+/),
);

/** The outlines of drawn shapes have a `moveTo` as well, which says nothing but a point. */
export const isRecord = (node: LosslessNode): boolean => {
  const name = localName(node);
  return RECORDS.has(name) && (name !== 'moveTo' || attribute(node, 'id') !== undefined);
};

const tracked = new WeakMap<LosslessNode, boolean>();

/** Whether a tree holds any tracked change. */
export function hasTrackedMarkup(node: LosslessNode): boolean {
  const last = tracked.get(node);
  if (last !== undefined) return last;
  const has =
    isRecord(node) ||
    isControlRecord(node) ||
    node.children.some(each => typeof each !== 'string' && hasTrackedMarkup(each));
  if (Object.isFrozen(node) && node.children.length > 1) tracked.set(node, has);
  return has;
}

/** All records at and below an element, in the order of the text. */
export const recordsIn = (node: LosslessNode): readonly LosslessNode[] =>
  hasTrackedMarkup(node) ? [...(isRecord(node) ? [node] : []), ...elements(node).flatMap(recordsIn)] : [];

/** What an element holds; the end of a paragraph, of which its properties tell, stands behind its text. */
export function inTextOrder(parent: LosslessNode): readonly LosslessNode[] {
  const inside = elements(parent);
  const [properties, ...text] = inside;
  return properties && hasLocalName(properties, 'pPr') ? [...text, properties] : inside;
}

export const recordId = (node: LosslessNode): string | undefined => attribute(node, 'id');
