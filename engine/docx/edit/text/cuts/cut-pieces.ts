// What a replaced range cuts its paragraphs into: what stays before it, what goes, and what stays behind.
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { halfOf } from '#docx/edit/text/half-fields.ts';
import { flattenInline, type InlineItem, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { beginsLink } from '#docx/edit/text/link-stretches.ts';
import { splitItems } from '#docx/edit/text/rebuild-inline.ts';
import type { RevisionContext } from '#docx/edit/text/revision-context.ts';

/** A paragraph's end within the replaced range. */
export interface Break {
  readonly break: true;
  readonly paragraph: LosslessNode;
  readonly fresh?: boolean;
  readonly revision?: 'ins' | 'del';
}

export type Piece = InlineItem | Break;

export const isBreak = (piece: Piece): piece is Break => 'break' in piece;

export interface CutPieces {
  readonly before: readonly Piece[];
  readonly removed: readonly Piece[];
  readonly rest: readonly InlineItem[];
}

export const isText = (piece: Piece) => isBreak(piece) || piece.text !== '';

interface CutOptions {
  /** What stands before the caret was typed just now: a comment on it goes on with it. */
  readonly goesOn: boolean;
  /** Also behind a field without text that stands at the paragraph's beginning. */
  readonly isBehind: boolean;
  /** Whole paragraphs are put in. */
  readonly isLines: boolean;
  readonly text: string;
}

export function cutPieces(
  { prefix, nextId }: RevisionContext,
  paragraphs: readonly LosslessNode[],
  lo: number,
  hi: number,
  options: CutOptions,
): CutPieces {
  const last = paragraphs.length - 1;
  const before: Piece[] = [];
  const removed: Piece[] = [];
  const rest: InlineItem[] = [];
  for (const [index, paragraph] of paragraphs.entries()) {
    const from = index === 0 ? lo : 0;
    const to = index === last ? hi : Number.POSITIVE_INFINITY;
    const items = positioned(splitItems(flattenInline(paragraph), [from, to], prefix, nextId));
    const isUntouched = index === last && index > 0 && to === 0;
    const caret = from === to && !isUntouched ? caretIndex(items, from, options) : undefined;
    const ended = isUntouched ? items.findIndex(item => !endsBefore(item)) : 0;
    const takesText = items.some(item => item.text !== '' && item.end > from && item.start < to);
    for (const [at, item] of items.entries()) {
      if (isUntouched) (at < ended || ended < 0 ? removed : rest).push(item);
      else if (caret !== undefined) (at < caret ? before : rest).push(item);
      else if (index === 0 && item.end <= from && (item.start < from || !takesText || staysBefore(item)))
        before.push(item);
      else if (index === last && item.start >= to) rest.push(item);
      else removed.push(item);
    }
    if (index < last) removed.push({ break: true, paragraph });
  }
  return { before, removed, rest };
}

/** Whether a range of the text above ends at the very beginning of the paragraph. */
const endsBefore = ({ node, end }: PlacedItem): boolean =>
  end === 0 && /(?:bookmark|commentRange)End$/.test(node.name);

/**
 * The first item behind what is put in. Of the marks at the caret, those that hold no text yet stay behind it, and
 * bookmarks and fields that begin there, such as a table of contents, stay with their text when paragraphs come before it.
 */
function caretIndex(items: readonly PlacedItem[], at: number, options: CutOptions): number {
  const next = items.findIndex(item => item.start >= at);
  if (next < 0) return items.length;
  const before = items.findLast(item => item.end <= at && item.text !== '')?.text ?? '';
  const isInWord = /[\p{L}\p{M}]$/u.test(before) && /^\p{L}/u.test(options.text);
  for (let index = next; index < items.length; index++) {
    const item = items[index]!;
    if (!item.marker || item.start > at || opensBehind(item, items, at, options)) return index;
    if (options.goesOn && hasLocalName(item.node, 'commentRangeEnd')) return index;
    if (isInWord && isUnseenField(item)) return index;
    if (!options.isLines && endsReferredText(item, items)) return index;
  }
  return items.length;
}

/** Whether a reference means all words up to the paragraph's end, as those of a heading: it goes on with them. */
function endsReferredText(item: PlacedItem, items: readonly PlacedItem[]): boolean {
  if (!hasLocalName(item.node, 'bookmarkEnd') || item.end < items.at(-1)!.end) return false;
  const id = attribute(item.node, 'id');
  const begins = items.find(
    ({ node }) => hasLocalName(node, 'bookmarkStart') && attribute(node, 'id') === id,
  );
  const last = items.findLast(({ text }) => text !== '');
  // The number of a caption that has no words yet stays by itself.
  return begins?.start === 0 && last?.atomic !== true && !!attribute(begins.node, 'name')?.startsWith('_Ref');
}

function opensBehind(
  item: PlacedItem,
  items: readonly PlacedItem[],
  at: number,
  { isLines, isBehind }: CutOptions,
): boolean {
  // Whoever types at the end of a range that everybody may edit stays within it.
  const names = ['commentRangeStart', 'moveFromRangeStart', 'moveToRangeStart', 'permEnd'];
  if (anyLocalName(item.node, names)) return true;
  if (isLines && !isBehind && at === 0 && beginsField(item)) return true;
  // Text before a link isn't part of it.
  if (beginsLink(item)) return true;
  return hasLocalName(item.node, 'bookmarkStart') && (isLines || !opensBookmark(item, items, at));
}

const beginsField = ({ node, parts }: InlineItem): boolean =>
  attribute(first(parts?.[0]?.node ?? node, 'fldChar'), 'fldCharType') === 'begin';

/** Whether a bookmark that begins at the caret holds text, so that typed text goes into it. */
function opensBookmark(piece: PlacedItem, placed: readonly PlacedItem[], at: number): boolean {
  const id = attribute(piece.node, 'id');
  const end = placed.find(
    other => hasLocalName(other.node, 'bookmarkEnd') && attribute(other.node, 'id') === id,
  );
  return end === undefined || end.start > at;
}

/** A mark at the very beginning of a paragraph is about its text. */
const staysBefore = (item: PlacedItem): boolean =>
  item.marker === true && !(item.start === 0 && isUnseenField(item));

/** A mark for an index, for one, goes with the text around it. */
export const isUnseenField = (item: InlineItem): boolean =>
  item.marker === true && item.parts !== undefined && halfOf(item) === undefined;

export const hasText = (pieces: readonly Piece[]): boolean =>
  pieces.some(piece => !isBreak(piece) && piece.text !== '');
