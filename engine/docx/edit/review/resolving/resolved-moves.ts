// Text that was moved is marked at both places by a range. Once a move is accepted or rejected, nothing is left to mark.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, walk, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { inTextOrder, isRecord, recordsIn } from '#docx/edit/review/tracked-markup.ts';
import { mergeRuns } from '#docx/edit/text/join-runs.ts';
import { mergeParted } from '#docx/edit/text/parted-wrappers.ts';

interface MoveRange {
  readonly parent: LosslessNode;
  readonly start: LosslessNode;
  isInUse: boolean;
}

const MARK = /^move(From|To)Range(Start|End)$/;
const marks = ['FromRangeStart', 'FromRangeEnd', 'ToRangeStart', 'ToRangeEnd'].map(each => `move${each}`);

const keyOf = (mark: LosslessNode): string => `${MARK.exec(localName(mark))![1]} ${attribute(mark, 'id')}`;

/** The blocks of a holder, with those in which the ranges of moves that they mark begin or end. */
export function withOtherMarks(
  holder: LosslessNode,
  blocks: readonly LosslessNode[],
): readonly LosslessNode[] {
  const rangesIn = (block: LosslessNode) => marks.flatMap(name => walkShared(block, name)).map(keyOf);
  const ranges = new Set(blocks.flatMap(rangesIn));
  if (ranges.size === 0) return blocks;
  const known = new Set(blocks);
  return elements(holder).filter(block => known.has(block) || rangesIn(block).some(each => ranges.has(each)));
}

/** Removes the marks of moves of which no text is tracked any more. What versions share stays as it is. */
export function removeResolvedMoves(root: LosslessNode): void {
  const open = new Map<string, MoveRange>();
  const ended: { readonly parent: LosslessNode; readonly end: LosslessNode }[] = [];
  let hasMoves = false;
  const use = (record: LosslessNode) => {
    const [, kind] = /^move(From|To)$/.exec(localName(record)) ?? [];
    if (!kind) return;
    hasMoves = true;
    for (const [key, range] of open) if (key.startsWith(`${kind} `)) range.isInUse = true;
  };
  const visit = (parent: LosslessNode) => {
    for (const node of inTextOrder(parent)) {
      const [, , end] = MARK.exec(localName(node)) ?? [];
      const range = end && open.get(keyOf(node));
      if (end === 'Start') open.set(keyOf(node), { parent, start: node, isInUse: false });
      else if (range) {
        open.delete(keyOf(node));
        if (range.isInUse) continue;
        remove(range.parent, range.start);
        remove(parent, node);
        for (const touched of new Set([range.parent, parent])) {
          mergeRuns(touched);
          mergeParted(touched);
        }
      } else if (end) {
        // Its text may be what is still tracked above.
        if (!hasMoves) ended.push({ parent, end: node });
      } else if (Object.isFrozen(node)) for (const each of recordsIn(node)) use(each);
      else {
        if (isRecord(node)) use(node);
        visit(node);
      }
    }
  };
  visit(root);
  // The other end may have gone with a table.
  const isAlone = (mark: LosslessNode, other: 'Start' | 'End') =>
    !walk(root, localName(mark).replace(/Start$|End$/, other)).some(each => keyOf(each) === keyOf(mark));
  for (const { parent, start, isInUse } of open.values())
    if (!isInUse && isAlone(start, 'End')) remove(parent, start);
  for (const { parent, end } of ended) if (isAlone(end, 'Start')) remove(parent, end);
}
