// Bookmarks go along with text that is moved while changes are tracked. Whoever rejects the move has them back.
import { remove } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { marksIn, type RangeMark } from '#docx/edit/clipboard/carried-ranges.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { recordsIn } from './changed-items.ts';
import { movesIn } from './move-ends.ts';
import type { Resolution } from './resolve-changes.ts';

/** Call this before the chosen moves below `root` are rejected. */
export function returnBookmarks(root: LosslessNode, { isChosen, context }: Resolution): void {
  // A move counts only if all its records are chosen. Where one is left out, its bookmarks stay at
  // the new place.
  const moves = [...movesIn(root).values()].filter(records => records.every(isChosen));
  if (moves.length === 0) return;
  const paragraphOf = new Map(
    walk(root, 'p').flatMap(paragraph => recordsIn(paragraph).map(record => [record, paragraph] as const)),
  );
  // The set keeps a paragraph once, however many records of the move it holds, in the order of the
  // records. Records outside paragraphs drop out.
  const paragraphsOf = (records: readonly LosslessNode[], name: string) => [
    ...new Set(records.filter(each => hasLocalName(each, name)).flatMap(each => paragraphOf.get(each) ?? [])),
  ];
  for (const records of moves) {
    const old = paragraphsOf(records, 'moveFrom');
    // Paragraphs pair up by position, the first new one with the first old one; a new one without
    // a counterpart keeps its bookmarks.
    for (const [at, paragraph] of paragraphsOf(records, 'moveTo').entries())
      if (old[at]) giveBack(paragraph, old[at], context);
  }
}

function giveBack(from: LosslessNode, to: LosslessNode, { prefix, nextId }: Resolution['context']): void {
  const items = positioned(flattenInline(from));
  const [length, room] = [items, positioned(flattenInline(to))].map(each => each.at(-1)?.end ?? 0);
  // With 10 characters here and 14 in the old paragraph, a mark at 4 stays at 4 and one at 10 goes
  // to 14. With only 6 there, a mark at 8 stops at 6.
  const placeOf = ({ node }: RangeMark) => {
    const at = items.find(item => item.node === node)?.start ?? 0;
    return at === length ? room! : Math.min(at, room!);
  };
  const ranges = Map.groupBy(
    marksIn(from).filter(({ range }) => range.startsWith('bookmark ')),
    ({ range }) => range,
  );
  // Only bookmarks with both marks in this paragraph go back. One that reaches into another
  // paragraph stays, or its halves would be torn apart.
  const whole = [...ranges.values()].filter(marks => marks.length === 2).flat();
  if (whole.length === 0) return;
  const marks = whole.map((mark): PlacedItem & { readonly isStart: boolean } => {
    const at = placeOf(mark);
    return {
      node: mark.node,
      wrappers: [],
      text: '',
      marker: true,
      start: at,
      end: at,
      isStart: mark.isStart,
    };
  });
  for (const { parent, node } of whole) remove(parent, node);
  const places = marks.map(({ start }) => start);
  // Splitting at the places first lets a mark stand in the middle of what was one item.
  const own = positioned(splitItems(flattenInline(to), places, prefix, nextId));
  for (const mark of marks) {
    // Between items 0–5 and 5–9, a start at 5 goes in front of the second item, and an end at 9
    // finds none and goes last.
    const next = own.findIndex(item => (mark.isStart ? item.end > mark.start : item.start >= mark.start));
    own.splice(next < 0 ? own.length : next, 0, mark);
  }
  rebuildInline(to, own, nextId);
}
