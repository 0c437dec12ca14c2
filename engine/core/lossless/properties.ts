// Puts properties into Word's property elements where the schema wants them.
import { create, opened } from './edit.ts';
import { first } from './find.ts';
import { hasLocalName, type LosslessNode, localName, withoutPrefix } from './node.ts';
import { propertyOrder } from './property-order.ts';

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
  const at = old === undefined ? placeOf(parent, withoutPrefix(name)) : parent.children.indexOf(old);
  const replaced = old === undefined ? 0 : 1;
  if (attributes === null) parent.children.splice(at, replaced);
  else opened(parent).children.splice(at, replaced, create(name, attributes));
}

/** Puts a child with content of its own where the schema wants it, behind others of its name. */
export function insertProperty(parent: LosslessNode, node: LosslessNode): void {
  opened(parent).children.splice(placeOf(parent, localName(node)), 0, node);
}

/** After the last child that the order puts before the name; what the schema doesn't know keeps its neighbors. */
function placeOf(parent: LosslessNode, name: string): number {
  const order = propertyOrder(localName(parent));
  const rank = order.indexOf(name);
  const before = (child: LosslessNode | string) => {
    if (typeof child === 'string') return false;
    const other = order.indexOf(localName(child));
    // A record of tracked changes closes the element, whatever else there is.
    return rank < 0 ? !localName(child).endsWith('Change') : other >= 0 && other <= rank;
  };
  return parent.children.findLastIndex(before) + 1;
}

const ordered = ['pPr', 'sectPr', 'tblPr', 'tcPr', 'trPr'];

/**
 * The first child with the local name of `name`, made when there is none: in a property element where the schema
 * wants it, elsewhere as the first child, since properties come first.
 */
export function ensure(parent: LosslessNode, name: string): LosslessNode {
  const local = withoutPrefix(name);
  const found = first(parent, local);
  if (found !== undefined) return found;
  if (ordered.includes(localName(parent))) {
    setProperty(parent, name, {});
    return first(parent, local)!;
  }
  const made = create(name);
  const exceptions = parent.children.findIndex(
    each => typeof each !== 'string' && hasLocalName(each, 'tblPrEx'),
  );
  opened(parent).children.splice(local === 'trPr' ? exceptions + 1 : 0, 0, made);
  return made;
}
