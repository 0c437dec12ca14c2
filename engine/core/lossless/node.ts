// The lossless tree: it writes back exactly the text it was read from, and edits patch that text in place.

/**
 * An element as written. `open` is its start tag (or the whole tag of an empty element), `close` its end tag ("" for
 * an empty element); strings among `children` are text, comments, processing instructions and CDATA sections, with
 * their references as they stand. The root is named "#document" and has no tags of its own.
 */
export interface LosslessNode {
  name: string;
  open: string;
  close: string;
  children: (LosslessNode | string)[];
}

/** The name of the node that holds a whole text. */
export const documentName = '#document';

/** A name without its prefix. */
export function withoutPrefix(name: string): string {
  return name.slice(name.lastIndexOf(':') + 1);
}

/** An element's name without its prefix. */
export function localName(node: LosslessNode): string {
  return withoutPrefix(node.name);
}

/** The prefix of an element; empty where it has none. */
export function prefixOf({ name }: Pick<LosslessNode, 'name'>): string {
  return name.slice(0, Math.max(0, name.indexOf(':')));
}

/** The same with its colon, as it stands in tags. */
export function tagPrefix({ name }: Pick<LosslessNode, 'name'>): string {
  return name.slice(0, name.indexOf(':') + 1);
}

/** The name with the prefix of the given element, so that both are in one namespace. */
export function sameNamespace(node: LosslessNode, local: string): string {
  return tagPrefix(node) + local;
}

/** Whether an element has that name, whatever its prefix. */
export function hasLocalName(node: LosslessNode, name: string): boolean {
  const own = node.name;
  if (!own.endsWith(name)) return false;
  return own.length === name.length
    ? !name.includes(':')
    : own.charCodeAt(own.length - name.length - 1) === 58;
}

/** Whether an element has one of those names, whatever its prefix. */
export function anyLocalName(node: LosslessNode, names: readonly string[]): boolean {
  return names.includes(localName(node));
}

/** An element that was written as an empty one gets an end tag once it holds something. */
export function endTagged(node: LosslessNode): LosslessNode {
  if (node.close === '' && node.children.length > 0 && node.open.endsWith('/>')) {
    node.open = `${node.open.slice(0, -2).trimEnd()}>`;
    node.close = `</${node.name}>`;
  }
  return node;
}

/** The XML text of a node: unchanged markup exactly as it was read. */
export function serialize(node: LosslessNode | string): string {
  if (typeof node === 'string') return node;
  endTagged(node);
  let text = node.open;
  for (const each of node.children) text += serialize(each);
  return text + node.close;
}
