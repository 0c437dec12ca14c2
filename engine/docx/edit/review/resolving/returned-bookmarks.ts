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
    const old = paragraphsOf(records, 'moveFrom');
    return paragraphsOf(records, 'moveTo').flatMap((now, at) => (old[at] ? [[old[at], now] as const] : []));
  });
  const returns = [...moved, ...writtenAnew(root, isChosen)].flatMap(([old, paragraph]) => {
    const marks = takenMarks(paragraph);
    const from = placeOfOld(old);
    const boxes = namedBoxes(old, paragraph);
    return [...boxes, ...(marks.length > 0 ? [() => putMarks(old, from, marks, context)] : [])];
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

/** Deleted paragraphs with those that say the same elsewhere: the file has no record of a move into a table. */
function writtenAnew(
  root: LosslessNode,
  isChosen: Resolution['isChosen'],
): readonly (readonly [old: LosslessNode, now: LosslessNode])[] {
  if (walk(root, 'bookmarkStart').length === 0) return [];
  const changed = walk(root, 'p').filter(hasTrackedMarkup);
  const isWholly = (name: 'ins' | 'del') => (paragraph: LosslessNode) =>
    paragraphText(paragraph) !== '' &&
    flattenInline(paragraph).every(
      ({ text, wrappers }) =>
        text === '' || wrappers.some(each => hasLocalName(each, name) && isChosen(each)),
    );
  const gone = changed.filter(isWholly('del'));
  return changed.filter(isWholly('ins')).flatMap(now => {
    const at = gone.findIndex(old => paragraphText(old) === paragraphText(now));
    return at < 0 ? [] : gone.splice(at, 1).map(old => [old, now] as const);
  });
}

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
  const hasCome = isIn(items.some(isIn('moveTo')) ? 'moveTo' : 'ins');
  const placeOf = (node: LosslessNode) => items.findIndex(item => item.node === node);
  const bookmarks = marksIn(paragraph).filter(({ range }) => range.startsWith('bookmark '));
  const taken = [...Map.groupBy(bookmarks, ({ range }) => range).values()].filter(marks => {
    const [from, to] = marks.map(({ node }) => placeOf(node));
    // Those in a text box name the text there.
    if (from === undefined || to === undefined || from < 0) return false;
    const named = items.slice(from, to + 1);
    const text = named.filter(each => each.text !== '');
    return (text.length > 0 ? text : named).every(hasCome);
  });
  return taken.flat().map(({ node, parent, isStart }) => {
    remove(parent, node);
    return { node, isStart, at: lettersIn(items.slice(0, placeOf(node)).filter(hasCome)) };
  });
}

/** Letters before the text that comes back, without those that go. */
function placeOfOld(paragraph: LosslessNode): number {
  const items = flattenInline(paragraph).filter(each => !isIn('ins', 'moveTo')(each));
  const first = items.findIndex(isIn('moveFrom'));
  return first < 0 ? 0 : lettersIn(items.slice(0, first));
}

function putMarks(
  paragraph: LosslessNode,
  from: number,
  marks: readonly TakenMark[],
  { prefix, nextId }: Resolution['context'],
): void {
  const places = marks.map(({ at }) => from + at);
  const items: PlacedItem[] = positioned(splitItems(flattenInline(paragraph), places, prefix, nextId));
  for (const [index, { node, isStart }] of marks.entries()) {
    const at = places[index]!;
    const next = items.findIndex(({ start, end }) => (isStart ? end > at : start >= at));
    const place = next < 0 ? items.length : next;
    items.splice(place, 0, { node, wrappers: [], text: '', marker: true, start: at, end: at });
  }
  rebuildInline(paragraph, items, nextId);
}
