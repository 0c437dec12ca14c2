// Copies a part with the parts that belong to it alone.
import { relationshipsPart } from '#core/package/relationships.ts';
import { elementChildren } from '#xlsx/raw-xml/element.ts';
import type { PartList } from './part-list.ts';

/** The kinds of parts that a copy needs for itself; pictures, caches and all others are shared. */
const ownKinds = new Set([
  'drawing',
  'vmlDrawing',
  'comments',
  'threadedComment',
  'table',
  'tableSingleCells',
  'queryTable',
  'pivotTable',
  'slicer',
  'timeline',
  'ctrlProp',
  'control',
  'chart',
  'chartEx',
  'chartUserShapes',
  'chartStyle',
  'chartColorStyle',
]);

/** Stores a copy under the name; gives the names of all parts that were copied, each with that of its copy. */
export function copyPart(
  parts: PartList,
  from: string,
  to: string,
  copied: Map<string, string> = new Map(),
): ReadonlyMap<string, string> {
  copied.set(from, to);
  parts.set(to, parts.version(from)!);
  const type = parts.contentType(from);
  if (type) parts.declare(to, type);
  const links = parts.links(from);
  const stored = relationshipsPart(from);
  if (!parts.has(stored)) return copied;
  parts.set(relationshipsPart(to), parts.version(stored)!);
  const { root } = parts.tree(relationshipsPart(to));
  for (const { id, type: kind, part } of links) {
    const element = elementChildren(root).find(each => each.attrs.get('Id') === id);
    const isOwn = ownKinds.has(kind.slice(kind.lastIndexOf('/') + 1)) && parts.has(part);
    if (isOwn && !copied.has(part)) copyPart(parts, part, parts.freeName(part), copied);
    element?.attrs.set('Target', `/${(isOwn && copied.get(part)) || part}`);
  }
  return copied;
}
