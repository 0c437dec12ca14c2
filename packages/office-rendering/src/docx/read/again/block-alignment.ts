// Carries the keys of blocks from one version of a document to the next.
import type { XmlNode } from '#core/xml/node.ts';
import { BODY, childAddress, controlContent, parsedTree } from '#docx/model/addresses.ts';
import { type BlockKeys, contentOf } from '#docx/model/block-keys.ts';
import { nodeKey } from './node-keys.ts';

const elementsOf = (node: XmlNode): XmlNode[] => Array.from(parsedTree.numbered(node), each => each.element);

const sameBlock = (a: XmlNode, b: XmlNode) => a === b || (a.name === b.name && nodeKey(a) === nodeKey(b));

/**
 * The keys of a new body. Blocks that stayed keep theirs, and so does a block that was changed in its place; new ones
 * get keys that no version before has used.
 */
export function carriedKeys(keys: BlockKeys, before: XmlNode, after: XmlNode): BlockKeys {
  // An untouched body gives back the same keys object, not a copy.
  if (before === after) return keys;
  const lists = new Map(keys.lists);
  let next = keys.next;
  // `next` is shared by all levels of the walk, so no two new blocks get the same key.
  const visit = (old: XmlNode, now: XmlNode, address: string) => {
    const oldKeys = keys.lists.get(address) ?? [];
    const [oldNodes, nodes] = [elementsOf(old), elementsOf(now)];
    const earlier = continuedBlocks(oldNodes, nodes);
    const own = earlier.map(at => (at === undefined ? next++ : oldKeys[at]!));
    lists.set(address, own);
    for (const [index, node] of nodes.entries()) {
      const from = earlier[index];
      const content = contentOf(parsedTree, node);
      const oldContent = from === undefined ? undefined : contentOf(parsedTree, oldNodes[from]!);
      // Unchanged content needs no visit: its lists were copied at the start, and its address
      // still fits because the block around it kept its key.
      if (content === undefined || content === oldContent) continue;
      const inner = controlContent(childAddress(address, own[index]!));
      if (oldContent) visit(oldContent, content, inner);
      else next = addKeys(lists, content, inner, next);
    }
  };
  visit(before, after, BODY);
  return { lists, next };
}

/** Keys for the content of a new content control. */
function addKeys(
  lists: Map<string, readonly number[]>,
  content: XmlNode,
  address: string,
  from: number,
): number {
  let next = from;
  // Siblings are numbered before anything inside them: from 10, three blocks get 10 to 12 and
  // nested ones start at 13.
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

/** For each new block the old one that it is, or was made of. */
export function continuedBlocks(old: readonly XmlNode[], now: readonly XmlNode[]): (number | undefined)[] {
  const shorter = Math.min(old.length, now.length);
  let head = 0;
  while (head < shorter && sameBlock(old[head]!, now[head]!)) head++;
  let tail = 0;
  // Stopping at `shorter - head` keeps the tail off blocks that the head has taken, as when one of
  // two equal blocks is deleted.
  while (tail < shorter - head && sameBlock(old[old.length - 1 - tail]!, now[now.length - 1 - tail]!)) tail++;
  const earlier: (number | undefined)[] = now.map((_, index) => (index < head ? index : undefined));
  // Counted from the end: with 5 old blocks, 6 new ones and a tail of 2, new 5 and 4 continue old
  // 4 and 3.
  for (let each = 1; each <= tail; each++) earlier[now.length - each] = old.length - each;
  pairMiddle(old, now, earlier, head, tail);
  return earlier;
}

/**
 * Fills `earlier` between head and tail. Blocks with equal keys are paired first, in rising order;
 * the blocks left between two such pairs are then matched by element name, which is how an edited
 * paragraph keeps its key.
 */
function pairMiddle(
  old: readonly XmlNode[],
  now: readonly XmlNode[],
  earlier: (number | undefined)[],
  head: number,
  tail: number,
): void {
  const places = new Map<string, number[]>();
  // Walking backwards leaves each list falling, so `findLast` gives the nearest place from `from`
  // on: of [7, 4] it picks 7 when `from` is 5.
  for (let at = old.length - tail - 1; at >= head; at--) {
    const key = nodeKey(old[at]!);
    places.set(key, [...(places.get(key) ?? []), at]);
  }
  let from = head;
  let gapStart = head;
  const pairGap = (until: number, oldUntil: number) => {
    for (let at = gapStart; at < until && from < oldUntil; at++) {
      // `from` moves only on a match, so a table put before an edited paragraph gets no old block
      // and the paragraph still gets its own.
      if (old[from]!.name === now[at]!.name) earlier[at] = from++;
    }
  };
  for (let at = head; at < now.length - tail; at++) {
    const found = places.get(nodeKey(now[at]!))?.findLast(place => place >= from);
    if (found === undefined) continue;
    pairGap(at, found);
    earlier[at] = found;
    // Going past the match keeps pairs from crossing and uses each old block once at most.
    from = found + 1;
    gapStart = at + 1;
  }
  pairGap(now.length - tail, old.length - tail);
}
