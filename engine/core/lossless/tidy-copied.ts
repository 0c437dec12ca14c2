// Sets the structure of copied property elements right: properties once each, and in the schema's order.
import { rankInOrder } from './child-order.ts';
import { create, opened } from './edit.ts';
import { elements } from './find.ts';
import { type Bindings, bindingsAt, elementNamespace } from './namespaces.ts';
import { type LosslessNode, localName, tagPrefix } from './node.ts';

const propertyElements = new Set(['pPr', 'rPr', 'sectPr', 'tblPr', 'tblPrEx', 'tcPr', 'trPr']);
/** Properties that hold others, each of them once. */
const holders = new Set(['numPr', 'pBdr', 'pgBorders', 'tblBorders', 'tcBorders', 'tblCellMar', 'tcMar']);

/** Tidies every property element of a copied block; `inherited` holds the namespaces bound around it. */
export function tidyCopiedBlock(block: LosslessNode, inherited: Bindings = {}): void {
  if (propertyElements.has(localName(block))) {
    tidyCopiedStructure(block, inherited);
    return;
  }
  const bindings = bindingsAt(block, inherited);
  for (const child of elements(block)) tidyCopiedBlock(child, bindings);
}

/** Tidies one copied property element with what stands in it. */
export function tidyCopiedStructure(properties: LosslessNode, inherited: Bindings = {}): void {
  const bindings = bindingsAt(properties, inherited);
  const own = elementNamespace(properties.name, bindings);
  const name = localName(properties);
  // A row's properties may come in any order.
  if (name !== 'trPr') orderCopiedChildren(properties, bindings);
  for (const child of elements(properties)) {
    const within = bindingsAt(child, bindings);
    if (elementNamespace(child.name, within) !== own) continue;
    const childName = localName(child);
    if (childName === 'rPr') tidyCopiedStructure(child, bindings);
    else if (childName === `${name}Change`) holdEarlierProperties(child, name);
    else if (holders.has(childName)) orderCopiedChildren(child, within);
  }
}

/** A record of tracked changes must hold the earlier properties, even when there were none. */
function holdEarlierProperties(change: LosslessNode, name: string): void {
  if (elements(change).length > 0) return;
  const prefix = tagPrefix(change);
  opened(change).children = [create(prefix + name)];
}

function orderCopiedChildren(parent: LosslessNode, bindings: Bindings): void {
  const own = elementNamespace(parent.name, bindings);
  const rankOf = (child: LosslessNode) =>
    (elementNamespace(child.name, bindingsAt(child, bindings)) === own
      ? rankInOrder(parent, localName(child))
      : undefined) ?? -1;
  const met = new Set<number>();
  const kept = parent.children.filter(child => {
    const rank = typeof child === 'string' ? -1 : rankOf(child);
    // A section names its headers and footers one by one; everything else is said once.
    if (typeof child === 'string' || rank < 0 || /^(?:header|footer)Reference$/.test(localName(child)))
      return true;
    return !met.has(rank) && met.add(rank);
  });
  if (kept.length < parent.children.length) parent.children = kept;
  const all = elements(parent);
  const ranks = all.map(rankOf);
  if (ranks.includes(-1) || ranks.every((rank, index) => index === 0 || ranks[index - 1]! <= rank)) return;
  parent.children = all.toSorted((a, b) => rankOf(a) - rankOf(b));
}
