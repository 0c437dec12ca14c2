// Markup of another document under this one's prefix.
import type { LosslessNode } from '#core/lossless/node.ts';

/** Renames the elements and attributes of a tree that may be changed; most documents agree on `w`. */
export function withOwnPrefix(node: LosslessNode, from: string, to: string): LosslessNode {
  if (from === to) return node;
  const named = (local: string) => (to === '' ? local : `${to}:${local}`);
  const hasPrefix = from === '' ? !node.name.includes(':') : node.name.startsWith(`${from}:`);
  if (hasPrefix) {
    const name = named(node.name.slice(from === '' ? 0 : from.length + 1));
    node.open = `<${name}${node.open.slice(node.name.length + 1)}`;
    if (node.close !== '') node.close = `</${name}>`;
    node.name = name;
  }
  if (from !== '')
    node.open = node.open.replace(new RegExp(`(\\s)${from}:(?=[\\w.-]+\\s*=)`, 'g'), `$1${named('')}`);
  for (const each of node.children) if (typeof each !== 'string') withOwnPrefix(each, from, to);
  return node;
}
