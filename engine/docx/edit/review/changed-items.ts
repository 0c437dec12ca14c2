// Which records tell of the changes of a piece of text or a paragraph, and whose they are.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { PlacedItem } from '#docx/edit/text/inline-items.ts';
import { hasTrackedMarkup, isRecord } from './tracked-markup.ts';

/** Whose changes are meant, where it isn't everybody's. */
export type Reviewers = readonly string[] | undefined;

/** The record of a table's earlier grid names nobody: it goes with those around it. */
export const isBy = (record: LosslessNode, reviewers: Reviewers): boolean =>
  !reviewers ||
  hasLocalName(record, 'tblGridChange') ||
  reviewers.includes(attribute(record, 'author') ?? '');

/** Whether nothing stands behind a paragraph in its cell or story: then no selection reaches over its end. */
export function isLastOfHolder(document: WordEditingDocument, paragraph: number): boolean {
  const next = document.paragraph(paragraph + 1);
  return next === undefined || document.parentOf(paragraph + 1) !== document.parentOf(paragraph);
}

/** How a paragraph was set before, and the pages of the section that ends with it. */
export function settingsAt(document: WordEditingDocument, paragraph: number): readonly LosslessNode[] {
  const { node } = document.paragraph(paragraph)!;
  const properties = first(node, 'pPr');
  const isLast = paragraph + 1 === document.paragraphCount;
  const section = first(properties, 'sectPr') ?? (isLast ? first(document.body, 'sectPr') : undefined);
  return [first(properties, 'pPrChange'), first(section, 'sectPrChange')].filter(each => each !== undefined);
}

/** The changes around an item, of its look, and within an equation or another object. */
export function recordsOf({ wrappers, node }: PlacedItem): readonly LosslessNode[] {
  const around = wrappers.filter(isRecord);
  if (!hasTrackedMarkup(node)) return around;
  if (!hasLocalName(node, 'r')) return [...around, ...recordsIn(node)];
  const look = first(first(node, 'rPr'), 'rPrChange');
  return look ? [...around, look] : around;
}

/** All records at and below an element, in the order of the text. */
export const recordsIn = (node: LosslessNode): readonly LosslessNode[] =>
  hasTrackedMarkup(node) ? [...(isRecord(node) ? [node] : []), ...elements(node).flatMap(recordsIn)] : [];

export const changeOf = ({ wrappers }: PlacedItem) => wrappers.findLast(isRecord);

export function withNeighbors(item: PlacedItem, items: readonly PlacedItem[]): readonly PlacedItem[] {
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
