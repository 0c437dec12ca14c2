// Which namespaces the names in a lossless tree belong to.
import { attributeEntries } from './attributes.ts';
import type { LosslessNode } from './node.ts';

/** Prefix (the empty text for the default namespace) to namespace. */
export type Bindings = Readonly<Record<string, string>>;

/** The bindings in scope at a node: those of `outer` with the node's own declarations over them. */
export function bindingsAt(node: LosslessNode, outer: Bindings = {}): Bindings {
  if (!node.open.includes('xmlns')) return outer;
  const own = attributeEntries(node).filter(([name]) => name === 'xmlns' || name.startsWith('xmlns:'));
  return {
    ...outer,
    ...Object.fromEntries(own.map(([name, value]) => [name.slice('xmlns:'.length), value])),
  };
}

/** The namespace of an element's name, given the bindings in scope at it. */
export function elementNamespace(name: string, bindings: Bindings): string | undefined {
  const colon = name.indexOf(':');
  return bindings[colon < 0 ? '' : name.slice(0, colon)];
}

/** The namespace of an attribute's name; one without a prefix is in none. */
export function attributeNamespace(name: string, bindings: Bindings): string | undefined {
  return name.includes(':') ? elementNamespace(name, bindings) : undefined;
}

const word = new Set([
  'http://schemas.openxmlformats.org/wordprocessingml/2006/main',
  'http://purl.oclc.org/ooxml/wordprocessingml/main',
]);

/** Whether a namespace is WordprocessingML's, in either of its two editions. */
export function isWordNamespace(namespace: string | undefined): boolean {
  return namespace !== undefined && word.has(namespace);
}
