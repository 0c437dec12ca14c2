// Which records tell of the changes of a piece of text or a paragraph, and whose they are.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { isFloatingObject } from '#docx/edit/text/floating-items.ts';
import { halfOf } from '#docx/edit/text/half-fields.ts';
import { flattenInline, type InlineItem, type PlacedItem } from '#docx/edit/text/inline-items.ts';
import { withLater } from '#docx/edit/text/look-records.ts';
import { hasTrackedMarkup, isRecord, recordsIn } from './tracked-markup.ts';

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
  const numbering = first(properties, 'numPr');
  return [
    first(numbering, 'ins') ?? first(numbering, 'numberingChange'),
    ...withLater(first(properties, 'pPrChange')),
    ...withLater(first(section, 'sectPrChange')),
  ].filter(each => each !== undefined);
}

/** The changes around an item, of its look, and within a field, an equation or another object. */
export function recordsOf({ wrappers, node, parts = [] }: InlineItem): readonly LosslessNode[] {
  const all = [wrappers, ...parts.map(part => part.wrappers)].flat();
  const around = [...new Set(all)].filter(isRecord);
  if (!hasTrackedMarkup(node)) return around;
  if (!hasLocalName(node, 'r')) return [...around, ...recordsIn(node)];
  return [...around, ...looksOf(node)];
}

/** The records of how a run looked before each of its reviewers. */
export const looksOf = (run: LosslessNode): readonly LosslessNode[] =>
  hasLocalName(run, 'r') ? withLater(first(first(run, 'rPr'), 'rPrChange')) : [];

/** Whether two records of looks come from one edit, which may have reached runs of several looks. */
export const isOneLook = (one: LosslessNode, other: LosslessNode): boolean =>
  localName(one) === 'rPrChange' &&
  isAlike(one, other) &&
  attribute(one, 'date') === attribute(other, 'date');

/** The records that an edit of looks left on the items beside one, as far as they follow one another. */
export function looksAround(item: PlacedItem, items: readonly PlacedItem[]): readonly LosslessNode[] {
  const at = items.indexOf(item);
  const sides = [items.slice(0, at).reverse(), items.slice(at + 1)];
  return looksOf(item.node).flatMap(look =>
    sides.flatMap(side => {
      const found = side.map(({ node }) => looksOf(node).find(each => isOneLook(each, look)));
      const end = found.indexOf(undefined);
      return found.slice(0, end < 0 ? undefined : end).filter(each => each !== undefined);
    }),
  );
}

export const isEquation = (node: LosslessNode): boolean => anyLocalName(node, ['oMath', 'oMathPara']);

/** Those by which one person's change is resolved alone; others may have changed the same text in another way. */
export const authorOf = (record: LosslessNode): string => attribute(record, 'author') ?? '';

/** The first record of each person. */
export const firstOfEach = (records: readonly LosslessNode[]): readonly LosslessNode[] =>
  records.filter((record, at) => records.findIndex(each => authorOf(each) === authorOf(record)) === at);

/** Whether two records tell of the same kind of change by the same person. */
export const isAlike = (one: LosslessNode, other: LosslessNode): boolean =>
  localName(one) === localName(other) && attribute(one, 'author') === attribute(other, 'author');

/**
 * The record of the paragraph's end that came or went together with all of its text: its own, or that of the paragraph
 * before, where somebody went on behind it. Without it, an empty paragraph would be left.
 */
export function endOfChange(
  document: WordEditingDocument,
  paragraph: number,
  change: LosslessNode,
): LosslessNode | undefined {
  const isBehind = paragraph > 0 && !isLastOfHolder(document, paragraph - 1);
  const before = isBehind ? markLike(document, paragraph - 1, change) : undefined;
  if (before && endsForNext(document, paragraph - 1)) return before;
  return markLike(document, paragraph, change) ?? before;
}

/** The record of a paragraph's end that tells of the same kind of change by the same person. */
function markLike(
  document: WordEditingDocument,
  paragraph: number,
  change: LosslessNode,
): LosslessNode | undefined {
  const mark = first(first(document.paragraph(paragraph)?.node, 'pPr'), 'rPr');
  return mark && elements(mark).find(each => isRecord(each) && isAlike(each, change));
}

const knownEndings = remembered((_: WordEditingDocument): Map<number, boolean> => new Map());

/**
 * Whether somebody went on behind a paragraph: its new end then came with the text below, and so did those of all new
 * paragraphs that follow.
 */
export function endsForNext(document: WordEditingDocument, paragraph: number): boolean {
  const end = newEndOf(document, paragraph);
  // Behind the last of them, an old paragraph may go on that was parted there.
  return end !== undefined && isNewLike(document, paragraph + 1, end) && wentOnAbove(document, paragraph);
}

const newEndOf = (document: WordEditingDocument, paragraph: number): LosslessNode | undefined => {
  const mark = first(first(document.paragraph(paragraph)?.node, 'pPr'), 'rPr');
  return mark && elements(mark).find(each => hasLocalName(each, 'ins'));
};

const isNewLike = (document: WordEditingDocument, paragraph: number, end: LosslessNode): boolean =>
  Boolean(document.paragraph(paragraph)?.text) && isWhollyLike(document, paragraph, end);

/** Whether the first of the new ends in a row stands behind text that was there. */
function wentOnAbove(document: WordEditingDocument, paragraph: number): boolean {
  const known = knownEndings(document);
  const passed: number[] = [];
  let result = false;
  for (let at = paragraph; ; at--) {
    const found = known.get(at);
    if (found !== undefined) {
      result = found;
      break;
    }
    passed.push(at);
    const end = newEndOf(document, at);
    if (!end || isLastOfHolder(document, at)) break;
    if (!isWhollyLike(document, at, end)) {
      result = isNewLike(document, at + 1, end);
      break;
    }
    if (at === 0 || isLastOfHolder(document, at - 1) || !markLike(document, at - 1, end)) break;
  }
  for (const at of passed) known.set(at, result);
  return result;
}

const isWhollyLike = (document: WordEditingDocument, paragraph: number, record: LosslessNode): boolean =>
  flattenInline(document.paragraph(paragraph)!.node).every(
    ({ text, wrappers }) => text === '' || wrappers.some(each => isRecord(each) && isAlike(each, record)),
  );

/** Other programs write a record around each part of a field that came or went. */
export function changeOf({ wrappers, parts = [] }: InlineItem): LosslessNode | undefined {
  const around = wrappers.findLast(isRecord);
  if (around) return around;
  const [begin, ...others] = parts.map(changeOf);
  return begin && others.every(each => each && isAlike(each, begin)) ? begin : undefined;
}

/**
 * What has no letters and yet comes or goes by itself: floating objects and fields that show nothing, such as marks for an
 * index.
 */
export const isBesideText = (item: InlineItem): boolean =>
  isFloatingObject(item) || (item.marker === true && item.parts !== undefined && !halfOf(item));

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
