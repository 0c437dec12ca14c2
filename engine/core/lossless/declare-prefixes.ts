// Declares the usual prefixes of new elements where the document doesn't bind them.
import { attributeEntries, setAttribute } from './attributes.ts';
import { elements } from './find.ts';
import { type Bindings, bindingsAt } from './namespaces.ts';
import type { LosslessNode } from './node.ts';

/**
 * Gives every outermost element below a node (itself included) the declaration of a prefix that it uses, which `usual`
 * knows and nothing around it binds. `outer` are the bindings around the node.
 */
export function declarePrefixes(node: LosslessNode, usual: Bindings, outer: Bindings): void {
  const bound = bindingsAt(node, outer);
  const missing = new Set(
    [node.name, ...attributeEntries(node).map(([name]) => name)]
      .filter(name => name.includes(':'))
      .map(name => name.slice(0, name.indexOf(':')))
      .filter(prefix => bound[prefix] === undefined && usual[prefix] !== undefined),
  );
  for (const prefix of missing) setAttribute(node, `xmlns:${prefix}`, usual[prefix]!);
  const inner = missing.size === 0 ? bound : bindingsAt(node, outer);
  for (const each of elements(node)) declarePrefixes(each, usual, inner);
}
