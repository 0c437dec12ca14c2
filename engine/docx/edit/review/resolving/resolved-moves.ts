// Text that was moved is marked at both places by a range. Once a move is accepted or rejected, nothing is left to mark.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { hasTrackedMarkup, inTextOrder, isRecord } from '#docx/edit/review/tracked-markup.ts';
import { mergeRuns } from '#docx/edit/text/join-runs.ts';

interface MoveRange {
  readonly parent: LosslessNode;
  readonly start: LosslessNode;
  isInUse: boolean;
}

/** Removes the marks of moves without any tracked change between them. What versions share stays as it is. */
export function removeResolvedMoves(root: LosslessNode): void {
  const open = new Map<string, MoveRange>();
  const ended: { readonly parent: LosslessNode; readonly end: LosslessNode; readonly start: string }[] = [];
  let hasChange = false;
  const use = () => {
    hasChange = true;
    for (const range of open.values()) range.isInUse = true;
  };
  const visit = (parent: LosslessNode) => {
    for (const node of inTextOrder(parent)) {
      const [, kind, end] = /^move(From|To)Range(Start|End)$/.exec(localName(node)) ?? [];
      const key = `${kind} ${attribute(node, 'id')}`;
      const range = open.get(key);
      if (end === 'Start') open.set(key, { parent, start: node, isInUse: false });
      else if (end === 'End' && range) {
        open.delete(key);
        if (range.isInUse) continue;
        remove(range.parent, range.start);
        remove(parent, node);
        for (const touched of new Set([range.parent, parent])) mergeRuns(touched);
      } else if (end === 'End') {
        // Its text may be what is still tracked above.
        if (!hasChange) ended.push({ parent, end: node, start: `move${kind}RangeStart` });
      } else if (isRecord(node)) use();
      else if (!Object.isFrozen(node)) visit(node);
      else if (hasTrackedMarkup(node)) use();
    }
  };
  visit(root);
  // The other end may have gone with a table.
  for (const [key, { parent, start, isInUse }] of open) {
    const [kind, id] = key.split(' ');
    const ends = walk(root, `move${kind}RangeEnd`);
    if (!isInUse && !ends.some(end => attribute(end, 'id') === id)) remove(parent, start);
  }
  for (const { parent, end, start } of ended)
    if (!walk(root, start).some(each => attribute(each, 'id') === attribute(end, 'id'))) remove(parent, end);
}
