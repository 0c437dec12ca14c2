// The pages that a turn published: they are taken back with its files.
import type { ArtifactItem, ChatItem, FileChange } from '#shared/chat/items.ts';

/** Of the turn that ends before the item `end`. */
export function pagesOfTurn(items: readonly ChatItem[], end = items.length): readonly ArtifactItem[] {
  const begin = items.findLastIndex(({ type }, at) => at < end && type === 'result') + 1;
  return items.slice(begin, end).filter(item => item.type === 'artifact');
}

/** Whether the turn that just ended left anything that can be taken back. */
export const leftSomething = (items: readonly ChatItem[], changes: readonly FileChange[]): boolean =>
  changes.length > 0 || pagesOfTurn(items).length > 0;
