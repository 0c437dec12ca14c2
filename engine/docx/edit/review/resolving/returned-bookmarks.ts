// Bookmarks go along with text that is moved while changes are tracked, or that becomes a table. Whoever rejects that has them
// back.
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { marksIn } from '#docx/edit/clipboard/carried/carried-ranges.ts';
import { hasTrackedMarkup, recordsIn } from '#docx/edit/review/tracked-markup.ts';
import {
  flattenInline,
  type InlineItem,
  type PlacedItem,
  paragraphText,
  positioned,
} from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { movesIn } from './move-ends.ts';
import type { Resolution } from './resolve-changes.ts';

/** Call this before the chosen changes below `root` are rejected, and its answer afterwards. */
export function returnBookmarks(root: LosslessNode, { isChosen, context }: Resolution): () => void {
  const moves = [...movesIn(root).values()].filter(records => records.every(isChosen));
  // The end of a paragraph may have moved with the text behind it.
  const inText = (paragraph: LosslessNode) =>
    elements(paragraph).flatMap(each => (hasLocalName(each, 'pPr') ? [] : recordsIn(each)));
  const paragraphOf = new Map(
    (moves.length > 0 ? walk(root, 'p') : []).flatMap(paragraph =>
      inText(paragraph).map(record => [record, paragraph] as const),
    ),
  );
  const paragraphsOf = (records: readonly LosslessNode[], name: string) => [
    ...new Set(records.filter(each => hasLocalName(each, name)).flatMap(each => paragraphOf.get(each) ?? [])),
  ];
  const moved = moves.flatMap(records => {
    const [old, now] = [paragraphsOf(records, 'moveFrom'), paragraphsOf(records, 'moveTo')];
    // Somebody may have parted or joined the lines since.
    if (old.length !== now.length) return pairedByText(old, now, 'moveFrom', 'moveTo');
    return now.map((paragraph, at): ReturnedText => [old[at]!, paragraph]);
  });
  const returns = [...moved, ...writtenAnew(root, isChosen)].flatMap(([old, paragraph]) => {
    const marks = takenMarks(paragraph);
    const back = marks.length > 0 ? placedBack(old, lettersThatCame(paragraph), marks) : [];
    const boxes = namedBoxes(old, paragraph);
    return [...boxes, ...(back.length > 0 ? [() => putMarks(old, back, context)] : [])];
  });
  return () => {
    for (const putBack of returns) putBack();
  };
}

/** Gives names back to the text of boxes that went along with a paragraph. */
function namedBoxes(old: LosslessNode, now: LosslessNode): readonly (() => void)[] {
  const linesIn = (paragraph: LosslessNode) => walk(paragraph, 'txbxContent').flatMap(box => walk(box, 'p'));
  const lines = linesIn(old);
  return linesIn(now).flatMap((line, at) => {
    const own = lines[at];
    const isNamed = marksIn(line).some(({ range }) => range.startsWith('bookmark '));
    if (!own || !isNamed || hasTrackedMarkup(line) || paragraphText(own) !== paragraphText(line)) return [];
    const children = line.children.map(each => (typeof each === 'string' ? each : cloneTree(each)));
    return [() => void (opened(own).children = children)];
  });
}

/** A paragraph whose text comes back, and the one in which that text stands now. */
type ReturnedText = readonly [old: LosslessNode, now: LosslessNode];

/** Deleted paragraphs with the same text elsewhere: the file has no record of a move into a table or another paragraph. */
function writtenAnew(root: LosslessNode, isChosen: Resolution['isChosen']): readonly ReturnedText[] {
  if (walk(root, 'bookmarkStart').length === 0) return [];
  const changed = walk(root, 'p').filter(hasTrackedMarkup);
  const holds = (name: 'ins' | 'del', { text, wrappers }: InlineItem) =>
    text !== '' && wrappers.some(each => hasLocalName(each, name) && isChosen(each));
  const gone = changed.filter(paragraph => {
    const texts = flattenInline(paragraph).filter(({ text }) => text !== '');
    return texts.length > 0 && texts.every(each => holds('del', each));
  });
  const came = changed.filter(paragraph => flattenInline(paragraph).some(each => holds('ins', each)));
  return pairedByText(gone, came, 'del', 'ins');
}

/** Paragraphs that say the same; then, for those with bookmarks, the ones that say nearly the same. */
function pairedByText(
  old: readonly LosslessNode[],
  now: readonly LosslessNode[],
  went: string,
  came: string,
): readonly ReturnedText[] {
  const left = old.map(paragraph => ({ paragraph, text: textWithin(paragraph, went) }));
  const pairs: ReturnedText[] = [];
  const pair = (paragraph: LosslessNode, at: number) => {
    if (at >= 0) pairs.push([left.splice(at, 1)[0]!.paragraph, paragraph]);
    return at >= 0;
  };
  const texts = now.map(paragraph => ({ paragraph, text: textWithin(paragraph, came) }));
  const edited = texts.filter(
    ({ paragraph, text }) =>
      !pair(
        paragraph,
        left.findIndex(each => each.text === text),
      ),
  );
  for (const { paragraph, text } of edited)
    if (marksIn(paragraph).length > 0)
      pair(
        paragraph,
        left.findIndex(each => isAlike(each.text, text)),
      );
  return pairs;
}

/** Whether at least half of the longer text is the beginning and the end of both. */
function isAlike(one: string, other: string): boolean {
  const [short, long] = one.length < other.length ? [one, other] : [other, one];
  let start = 0;
  while (start < short.length && short[start] === long[start]) start++;
  let end = 0;
  while (end < short.length - start && short.at(-1 - end) === long.at(-1 - end)) end++;
  return (start + end) * 2 >= long.length && start + end > 0;
}

const textWithin = (paragraph: LosslessNode, name: string): string =>
  flattenInline(paragraph)
    .filter(isIn(name))
    .map(({ text }) => text)
    .join('');

interface TakenMark {
  readonly node: LosslessNode;
  readonly isStart: boolean;
  /** Letters of the text that came with it, before it. */
  readonly at: number;
}

const isIn =
  (...names: readonly string[]) =>
  ({ wrappers }: InlineItem) =>
    wrappers.some(each => anyLocalName(each, names));

const lettersIn = (items: readonly InlineItem[]) => items.reduce((sum, { text }) => sum + text.length, 0);

/** Takes the bookmarks out that came with text: those of the paragraph that it came into stay. */
function takenMarks(paragraph: LosslessNode): readonly TakenMark[] {
  const items = flattenInline(paragraph);
  const hasCome = isIn(arrivalIn(paragraph));
  // What was written within a name since has no place in the old text, but the name has.
  const isNew = isIn('moveTo', 'ins');
  const placeOf = (node: LosslessNode) => items.findIndex(item => item.node === node);
  const bookmarks = marksIn(paragraph).filter(({ range }) => range.startsWith('bookmark '));
  const taken = [...Map.groupBy(bookmarks, ({ range }) => range).values()].filter(marks => {
    const [from, to] = marks.map(({ node }) => placeOf(node));
    // Those in a text box name the text there.
    if (from === undefined || to === undefined || from < 0) return false;
    const named = items.slice(from, to + 1);
    const text = named.filter(each => each.text !== '');
    const held = text.length > 0 ? text : named;
    return held.some(hasCome) && held.every(isNew);
  });
  return taken.flat().map(({ node, parent, isStart }) => {
    remove(parent, node);
    return { node, isStart, at: lettersIn(items.slice(0, placeOf(node)).filter(hasCome)) };
  });
}

/** The record under which text came into a paragraph. */
const arrivalIn = (paragraph: LosslessNode): 'moveTo' | 'ins' =>
  flattenInline(paragraph).some(isIn('moveTo')) ? 'moveTo' : 'ins';

const lettersThatCame = (paragraph: LosslessNode): string => textWithin(paragraph, arrivalIn(paragraph));

/** The marks with their places in the old paragraph, without the text there that goes. */
function placedBack(old: LosslessNode, now: string, marks: readonly TakenMark[]): readonly TakenMark[] {
  const items = flattenInline(old).filter(each => !isIn('ins', 'moveTo')(each));
  const first = items.findIndex(isIn('moveFrom'));
  const from = first < 0 ? 0 : lettersIn(items.slice(0, first));
  const text = textWithin(old, first < 0 ? 'del' : 'moveFrom');
  return marks.map(mark => ({ ...mark, at: from + placeInOld(text, now, mark) }));
}

/** Where the mover changed the text, a name begins and ends beside the same letters as far as they are there. */
function placeInOld(old: string, now: string, { at, isStart }: TakenMark): number {
  const fromEnd = old.length - (now.length - at);
  const isSameBefore = old.startsWith(now.slice(0, at));
  const isSameBehind = old.endsWith(now.slice(at));
  if (isStart ? isSameBefore : !isSameBehind) return Math.min(at, old.length);
  return isSameBehind ? fromEnd : Math.min(at, old.length);
}

function putMarks(
  paragraph: LosslessNode,
  marks: readonly TakenMark[],
  { prefix, nextId }: Resolution['context'],
): void {
  const places = marks.map(({ at }) => at);
  const items: PlacedItem[] = positioned(splitItems(flattenInline(paragraph), places, prefix, nextId));
  for (const [index, { node, isStart }] of marks.entries()) {
    const at = places[index]!;
    const next = items.findIndex(({ start, end }) => (isStart ? end > at : start >= at));
    const place = next < 0 ? items.length : next;
    items.splice(place, 0, { node, wrappers: [], text: '', marker: true, start: at, end: at });
  }
  rebuildInline(paragraph, items, nextId);
}
