// The content of stored elements as texts, so that elements which read alike can be told by comparing them.
import { changedSince } from '#core/lists/changed-items.ts';
import { isLongList } from '#core/lists/recent-lists.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { XmlNode } from '#core/xml/node.ts';

/** Tables with more children than this have keys put together from their rows' keys. */
const COMPOSED_KEY_CHILDREN = 16;

/**
 * Two elements with equal keys read alike. Kept for each element; after an edit in a long table only the changed
 * row's key is made again. The time stamps that tracked changes carry for other programs are left out.
 */
export const nodeKey = remembered((node: XmlNode): string => {
  const composed = node.name === 'tbl' && node.children.length > COMPOSED_KEY_CHILDREN;
  return composed ? `${tagKey(node)}${node.children.map(nodeKey).join('')}/` : contentKey(node);
});

/** As `nodeKey`, without keeping it: for small elements that are asked about once. */
export function contentKey(node: XmlNode): string {
  if (node.name === '#text') return `"${JSON.stringify(node.text)}`;
  let key = tagKey(node);
  for (const child of node.children) key += contentKey(child);
  return `${key}/`;
}

function tagKey(node: XmlNode): string {
  let key = `<${node.name}`;
  const { attributes } = node;
  for (const name in attributes) {
    if (name !== 'dateUtc') key += ` ${name}=${JSON.stringify(attributes[name])}`;
  }
  return `${key}>`;
}

/** Whether two elements read alike, told without making keys. */
export function sameNodes(a: XmlNode, b: XmlNode): boolean {
  if (a === b) return true;
  if (a.name !== b.name || a.text !== b.text || a.children.length !== b.children.length) return false;
  if (!sameKeyedAttributes(a.attributes, b.attributes)) return false;
  const same = (child: XmlNode, index: number) => sameNodes(child, b.children[index]!);
  if (!isLongList(a.children)) return a.children.every(same);
  // Of a cell or table that holds a whole text, only what changed since is compared.
  const { from, to } = changedSince(a.children, b.children);
  return a.children.slice(from, to).every((child, at) => same(child, from + at));
}

type Attributes = Readonly<Record<string, string>>;

function sameKeyedAttributes(a: Attributes, b: Attributes): boolean {
  if (a === b) return true;
  const names = (attributes: Attributes) => Object.keys(attributes).filter(name => name !== 'dateUtc');
  const ours = names(a);
  const theirs = names(b);
  return (
    ours.length === theirs.length &&
    ours.every((name, index) => name === theirs[index] && a[name] === b[name])
  );
}
