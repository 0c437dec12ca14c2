// Carries the keys of blocks from one version of a document to the next.
import { changedSince } from '#core/lists/changed-items.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { BODY, childAddress, contentOf, controlContent, parsedTree } from '#docx/model/addresses.ts';
import type { BlockKeys } from '#docx/model/block-keys.ts';
import { continuedBlocks, elementsOf } from './block-alignment.ts';
import { carriedCells } from './long-cells.ts';

/**
 * The keys of a new body. Blocks that stayed keep theirs, and so does a block that was changed in its place; new ones
 * get keys that no version before has used.
 */
export function carriedKeys(keys: BlockKeys, before: XmlNode, after: XmlNode): BlockKeys {
  if (before === after) return keys;
  const lists = new Map(keys.lists);
  const cells = new Map(keys.cells);
  let next = keys.next;
  const visit = (old: XmlNode, now: XmlNode, address: string) => {
    const oldKeys = keys.lists.get(address) ?? [];
    const [oldNodes, nodes] = [elementsOf(old), elementsOf(now)];
    const { from, to } = changedSince(oldNodes, nodes);
    const earlier = continuedBlocks(oldNodes, nodes);
    // Most edits leave all blocks in their places, and so the very list of their keys.
    const own = earlier?.map(at => (at === undefined ? next++ : oldKeys[at]!)) ?? oldKeys;
    lists.set(address, own);
    for (let index = from; index < to; index++) {
      const place = earlier ? earlier[index] : index;
      const oldNode = place === undefined ? undefined : oldNodes[place];
      const node = nodes[index]!;
      if (node === oldNode) continue;
      if (node.name === 'tbl') {
        const table = childAddress(address, own[index]!);
        const carried = carriedCells(keys.cells.get(table), oldNode, node, { table, next });
        cells.set(table, carried.cells);
        next = carried.next;
      }
      const content = contentOf(parsedTree, node);
      const oldContent = oldNode && contentOf(parsedTree, oldNode);
      if (content === undefined || content === oldContent) continue;
      const inner = controlContent(childAddress(address, own[index]!));
      if (oldContent) visit(oldContent, content, inner);
      else next = addKeys(lists, content, inner, next);
    }
  };
  visit(before, after, BODY);
  return { lists, cells, next };
}

/** Keys for the content of a new content control. */
function addKeys(
  lists: Map<string, readonly number[]>,
  content: XmlNode,
  address: string,
  from: number,
): number {
  let next = from;
  const own = elementsOf(content).map(node => [node, next++] as const);
  lists.set(
    address,
    own.map(([, key]) => key),
  );
  for (const [node, key] of own) {
    const inner = contentOf(parsedTree, node);
    if (inner) next = addKeys(lists, inner, controlContent(childAddress(address, key)), next);
  }
  return next;
}
