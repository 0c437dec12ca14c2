// Which blocks of a new version are those of the last one.
import { changedSince } from '#core/lists/changed-items.ts';
import { RarelyChanged } from '#core/lists/rarely-changed.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { nodeKey, sameNodes } from './node-keys.ts';

const containers = new RarelyChanged<XmlNode>();

/** A container's children without the blanks between them; listed once for an element that never changes. */
export const elementsOf = remembered((node: XmlNode): readonly XmlNode[] =>
  containers.changed(node.children, withoutBlanks),
);

const withoutBlanks = (children: readonly XmlNode[]): readonly XmlNode[] =>
  children.some(isBlank) ? children.filter(each => !isBlank(each)) : children;

const isBlank = ({ name }: XmlNode) => name === '#text';

/** For each new block the old one that it is, or was made of; nothing when each is the one in its own place. */
export function continuedBlocks(
  old: readonly XmlNode[],
  now: readonly XmlNode[],
): (number | undefined)[] | undefined {
  const shorter = Math.min(old.length, now.length);
  const { from, to } = changedSince(old, now);
  let head = from;
  while (head < shorter && sameNodes(old[head]!, now[head]!)) head++;
  let tail = Math.min(now.length - to, shorter - head);
  while (tail < shorter - head && sameNodes(old[old.length - 1 - tail]!, now[now.length - 1 - tail]!)) tail++;
  const changed = old.length - head - tail;
  const inPlace =
    old.length === now.length && (changed === 0 || (changed === 1 && old[head]!.name === now[head]!.name));
  if (inPlace) return undefined;
  const earlier = now.map((_, index): number | undefined => (index < head ? index : undefined));
  for (let each = 1; each <= tail; each++) earlier[now.length - each] = old.length - each;
  pairMiddle(old, now, earlier, head, tail);
  return earlier;
}

function pairMiddle(
  old: readonly XmlNode[],
  now: readonly XmlNode[],
  earlier: (number | undefined)[],
  head: number,
  tail: number,
): void {
  if (old.length === head + tail || now.length === head + tail) return;
  const places = new Map<string, number[]>();
  // The first place of each comes last, where it is taken off once others have passed it.
  for (let at = old.length - tail - 1; at >= head; at--) {
    const key = nodeKey(old[at]!);
    const known = places.get(key);
    if (known) known.push(at);
    else places.set(key, [at]);
  }
  let from = head;
  let gapStart = head;
  const pairGap = (until: number, oldUntil: number) => {
    for (let at = gapStart; at < until && from < oldUntil; at++) {
      if (old[from]!.name === now[at]!.name) earlier[at] = from++;
    }
  };
  for (let at = head; at < now.length - tail; at++) {
    const alike = places.get(nodeKey(now[at]!)) ?? [];
    while (alike.length > 0 && alike.at(-1)! < from) alike.pop();
    const found = alike.at(-1);
    if (found === undefined) continue;
    pairGap(at, found);
    earlier[at] = found;
    from = found + 1;
    gapStart = at + 1;
  }
  pairGap(now.length - tail, old.length - tail);
}
