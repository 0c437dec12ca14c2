// Bookmarks go along with text that is moved while changes are tracked, or that becomes a table. Whoever rejects that has them
// back.
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { marksIn, type RangeMark } from '#docx/edit/clipboard/carried/carried-ranges.ts';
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
    const back = placedBack(old, takenNames(paragraph), textWithin(paragraph, arrivalIn(paragraph)));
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
  const came = changed.filter(
    paragraph => arrivalIn(paragraph) === 'ins' && flattenInline(paragraph).some(each => holds('ins', each)),
  );
  return pairedByText(gone, came, 'del', 'ins');
}

/** Paragraphs that say the same; then, for those with bookmarks, the ones that say nearly the same, or what is named. */
function pairedByText(
  old: readonly LosslessNode[],
  now: readonly LosslessNode[],
  went: string,
  came: string,
): readonly ReturnedText[] {
  const left = old.map(paragraph => ({ paragraph, text: textWithin(paragraph, went) }));
  const pairs: ReturnedText[] = [];
  const pair = (paragraph: LosslessNode, isMeant: (text: string) => boolean) => {
    const at = left.findIndex(each => isMeant(each.text));
    if (at >= 0) pairs.push([left.splice(at, 1)[0]!.paragraph, paragraph]);
    return at >= 0;
  };
  const texts = now.map(paragraph => ({ paragraph, text: textWithin(paragraph, came) }));
  const changed = texts.filter(({ paragraph, text }) => !pair(paragraph, each => each === text));
  for (const { paragraph, text } of changed) {
    const names = namesThatCame(paragraph);
    if (names.length === 0 || pair(paragraph, each => isAlike(each, text))) continue;
    const named = names.map(({ from, to }) => text.slice(from, to)).filter(each => each !== '');
    pair(paragraph, each => each !== '' && named.some(name => each.includes(name) || name.includes(each)));
  }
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

/** A bookmark that came with text, and its place among the letters of that. */
interface CameName {
  readonly marks: readonly RangeMark[];
  readonly from: number;
  readonly to: number;
}

const isIn =
  (...names: readonly string[]) =>
  ({ wrappers }: InlineItem) =>
    wrappers.some(each => anyLocalName(each, names));

const lettersIn = (items: readonly InlineItem[]) => items.reduce((sum, { text }) => sum + text.length, 0);

/** Those of the paragraph that the text came into stay with it. */
function namesThatCame(paragraph: LosslessNode): readonly CameName[] {
  const items = flattenInline(paragraph);
  const hasCome = isIn(arrivalIn(paragraph));
  // What was written within a name since has no place in the old text, but the name has.
  const isNew = isIn('moveTo', 'ins');
  const bookmarks = marksIn(paragraph).filter(({ range }) => range.startsWith('bookmark '));
  return [...Map.groupBy(bookmarks, ({ range }) => range).values()].flatMap(marks => {
    const [start, end] = marks.map(({ node }) => items.findIndex(item => item.node === node));
    // Those in a text box name the text there.
    if (start === undefined || end === undefined || start < 0) return [];
    const named = items.slice(start, end + 1);
    const text = named.filter(each => each.text !== '');
    const held = text.length > 0 ? text : named;
    if (!held.some(hasCome) || !held.every(isNew)) return [];
    const lettersTo = (at: number) => lettersIn(items.slice(0, at).filter(hasCome));
    return [{ marks, from: lettersTo(start), to: lettersTo(end) }];
  });
}

function takenNames(paragraph: LosslessNode): readonly CameName[] {
  const names = namesThatCame(paragraph);
  for (const { node, parent } of names.flatMap(({ marks }) => marks)) remove(parent, node);
  return names;
}

/** The record under which text came into a paragraph. */
const arrivalIn = (paragraph: LosslessNode): 'moveTo' | 'ins' =>
  flattenInline(paragraph).some(isIn('moveTo')) ? 'moveTo' : 'ins';

/** The same names with their places in the old paragraph, without the text there that goes; `now` is the text that came. */
function placedBack(old: LosslessNode, names: readonly CameName[], now: string): readonly CameName[] {
  const items = flattenInline(old).filter(each => !isIn('ins', 'moveTo')(each));
  const first = items.findIndex(isIn('moveFrom'));
  const before = first < 0 ? 0 : lettersIn(items.slice(0, first));
  const text = textWithin(old, first < 0 ? 'del' : 'moveFrom');
  return names.map(name => {
    const [from, to] = placeInOld(text, now, name);
    return { ...name, from: before + from, to: before + to };
  });
}

/** Where the text was changed since, a name is given to the same letters, or to those at its place. */
function placeInOld(old: string, now: string, { from, to }: CameName): readonly [from: number, to: number] {
  if (from === 0 && to === now.length) return [0, old.length];
  const named = now.slice(from, to);
  const behind = now.length - to;
  const places = [from, old.length - behind - named.length, old.indexOf(named)];
  const at = places.find(place => place >= 0 && old.startsWith(named, place)) ?? from;
  return [Math.min(at, old.length), Math.min(at + named.length, old.length)];
}

function putMarks(
  paragraph: LosslessNode,
  names: readonly CameName[],
  { prefix, nextId }: Resolution['context'],
): void {
  const places = names.flatMap(({ from, to }) => [from, to]);
  const items: PlacedItem[] = positioned(splitItems(flattenInline(paragraph), places, prefix, nextId));
  for (const { marks, from, to } of names)
    for (const { node, isStart } of marks) {
      const at = isStart ? from : to;
      const next = items.findIndex(({ start, end }) => (isStart ? end > at : start >= at));
      const place = next < 0 ? items.length : next;
      items.splice(place, 0, { node, wrappers: [], text: '', marker: true, start: at, end: at });
    }
  rebuildInline(paragraph, items, nextId);
}
