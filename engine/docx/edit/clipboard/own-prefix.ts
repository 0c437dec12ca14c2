// Markup of another document under this one's prefix.
import type { LosslessNode } from '#core/lossless/node.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';

/** Renames the elements and attributes of a tree that may be changed; most documents agree on `w`. */
export function withOwnPrefix(node: LosslessNode, source: LosslessNode, to: string): LosslessNode {
  const isBare = !source.name.includes(':');
  const from = prefixOfRoot(source);
  return from === to && !isBare ? node : renamed(node, from, to, isBare);
}

/** `isBare` means elements without a prefix too, down to where another namespace begins. */
function renamed(node: LosslessNode, from: string, to: string, isBare: boolean): LosslessNode {
  const hasBare = isBare && !/\sxmlns\s*=/.test(node.open);
  const local = node.name.startsWith(`${from}:`) ? node.name.slice(from.length + 1) : node.name;
  if (local !== node.name || (hasBare && !node.name.includes(':'))) {
    const name = `${to}:${local}`;
    node.open = `<${name}${node.open.slice(node.name.length + 1)}`;
    if (node.close !== '') node.close = `</${name}>`;
    node.name = name;
  }
  node.open = node.open.replace(new RegExp(`(\\s)${from}:(?=[\\w.-]+\\s*=)`, 'g'), `$1${to}:`);
  for (const each of node.children) if (typeof each !== 'string') renamed(each, from, to, hasBare);
  return node;
}
