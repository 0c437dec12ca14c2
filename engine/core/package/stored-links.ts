// The relationships of a part, in the lossless tree of its relationships part.
import { attribute } from '#core/lossless/attributes.ts';
import { create, frozenTree, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import {
  type Relationship,
  type ResolvedRelationship,
  readRelationship,
  resolvedFrom,
} from './relationships.ts';

const frozenLinks = new WeakMap<LosslessNode, ReadonlyMap<string, readonly ResolvedRelationship[]>>();

/** A part's relationships. One whose target names no place in the package is left out, and stays as it is written. */
export function linksIn(tree: LosslessNode, part: string): readonly ResolvedRelationship[] {
  const held = frozenLinks.get(tree);
  const links: readonly ResolvedRelationship[] =
    held?.get(part) ??
    elements(first(tree)!, 'Relationship')
      .map(each => resolvedFrom(part, linkOf(each)))
      .filter(({ external, target }) => external || target !== '');
  if (held?.has(part) !== true && frozenTree(tree))
    frozenLinks.set(tree, new Map([...(held ?? []), [part, links]]));
  return links;
}

/** What an element says, with its target as it is written. */
export const linkOf = (element: LosslessNode): Relationship =>
  readRelationship(name => attribute(element, name));

/** Adds a relationship with its target as it is to be written, and gives its id. */
export function addLink(tree: LosslessNode, type: string, target: string, external: boolean): string {
  const root = opened(first(tree)!);
  const links = elements(root);
  const taken = new Set(links.map(each => attribute(each, 'Id')));
  let number = links.length + 1;
  while (taken.has(`rId${number}`)) number++;
  const id = `rId${number}`;
  const link = { Id: id, Type: type, Target: target, ...(external && { TargetMode: 'External' }) };
  root.children.push(create(sameNamespace(root, 'Relationship'), link));
  return id;
}
