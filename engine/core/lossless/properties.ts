// Puts properties into Word's property elements where the schema wants them.
import { indexInOrder, rankInOrder } from './child-order.ts';
import { create, opened } from './edit.ts';
import { first } from './find.ts';
import { type LosslessNode, withoutPrefix } from './node.ts';

/**
 * Has a property element hold a child of that qualified name with exactly these attributes: in the place of the one
 * of that name, or where the schema wants it. Null removes the child.
 */
export function setProperty(
  parent: LosslessNode,
  name: string,
  attributes: Readonly<Record<string, string | number>> | null,
): void {
  const old = first(parent, withoutPrefix(name));
  const at = old === undefined ? indexInOrder(parent, withoutPrefix(name)) : parent.children.indexOf(old);
  const replaced = old === undefined ? 0 : 1;
  if (attributes === null) parent.children.splice(at, replaced);
  else opened(parent).children.splice(at, replaced, create(name, attributes));
}

/**
 * The first child with the local name of `name`, made when there is none: where the schema wants it, or as the first
 * child of an element that the schema doesn't know, since properties come first.
 */
export function ensure(parent: LosslessNode, name: string): LosslessNode {
  const local = withoutPrefix(name);
  const found = first(parent, local);
  if (found !== undefined) return found;
  const made = create(name);
  const at = rankInOrder(parent, local) === undefined ? 0 : indexInOrder(parent, local);
  opened(parent).children.splice(at, 0, made);
  return made;
}
