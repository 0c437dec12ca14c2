// Bookmarks go along with text that is moved while changes are tracked. Whoever rejects the move has them back.
import { remove } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { marksIn } from '#docx/edit/clipboard/carried/carried-ranges.ts';
import { recordsIn } from '#docx/edit/review/tracked-markup.ts';
import { flattenInline, type PlacedItem, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline, splitItems } from '#docx/edit/text/rebuild-inline.ts';
import { movesIn } from './move-ends.ts';
import type { Resolution } from './resolve-changes.ts';

/** Call this before the chosen moves below `root` are rejected, and its answer afterwards. */
export function returnBookmarks(root: LosslessNode, { isChosen, context }: Resolution): () => void {
  const moves = [...movesIn(root).values()].filter(records => records.every(isChosen));
  const paragraphOf = new Map(
    (moves.length > 0 ? walk(root, 'p') : []).flatMap(paragraph =>
      recordsIn(paragraph).map(record => [record, paragraph] as const),
    ),
  );
  const paragraphsOf = (records: readonly LosslessNode[], name: string) => [
    ...new Set(records.filter(each => hasLocalName(each, name)).flatMap(each => paragraphOf.get(each) ?? [])),
  ];
  const returns = moves.flatMap(records => {
    const old = paragraphsOf(records, 'moveFrom');
    return paragraphsOf(records, 'moveTo').flatMap((paragraph, at) => {
      const marks = old[at] ? takenMarks(paragraph) : [];
      return marks.length > 0 ? [() => putMarks(old[at]!, marks, context)] : [];
    });
  });
  return () => {
    for (const putBack of returns) putBack();
  };
}

interface TakenMark {
  readonly node: LosslessNode;
  readonly isStart: boolean;
  /** Letters before it; nothing at the end of the text. */
  readonly at: number | undefined;
}

/** Takes the bookmarks out that begin and end in a paragraph. */
function takenMarks(paragraph: LosslessNode): readonly TakenMark[] {
  const items = positioned(flattenInline(paragraph));
  const bookmarks = marksIn(paragraph).filter(({ range }) => range.startsWith('bookmark '));
  const whole = [...Map.groupBy(bookmarks, ({ range }) => range).values()].filter(
    ({ length }) => length === 2,
  );
  return whole.flat().map(({ node, parent, isStart }) => {
    remove(parent, node);
    const at = items.find(item => item.node === node)?.start ?? 0;
    return { node, isStart, at: at === items.at(-1)!.end ? undefined : at };
  });
}

function putMarks(
  paragraph: LosslessNode,
  marks: readonly TakenMark[],
  { prefix, nextId }: Resolution['context'],
): void {
  const places = marks.flatMap(({ at }) => at ?? []);
  const items: PlacedItem[] = positioned(splitItems(flattenInline(paragraph), places, prefix, nextId));
  const length = items.at(-1)?.end ?? 0;
  for (const { node, isStart, at } of marks) {
    const next =
      at === undefined ? -1 : items.findIndex(({ start, end }) => (isStart ? end > at : start >= at));
    const place = next < 0 ? items.length : next;
    const start = at ?? length;
    items.splice(place, 0, { node, wrappers: [], text: '', marker: true, start, end: start });
  }
  rebuildInline(paragraph, items, nextId);
}
