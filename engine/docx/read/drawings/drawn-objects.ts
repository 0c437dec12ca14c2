// Lists what a part draws, block by block: drawings, older pictures, embedded objects, and the shape types that these
// refer to.
import { isLongList } from '#core/lists/recent-lists.ts';
import { remembered } from '#core/lists/remembered.ts';
import type { XmlNode } from '#core/xml/node.ts';

export type DrawnObject = 'drawing' | 'object' | 'pict' | 'shapetype';

const names: ReadonlySet<string> = new Set<DrawnObject>(['drawing', 'object', 'pict', 'shapetype']);

const none: readonly XmlNode[] = Object.freeze([]);

/** The objects in a block, itself included, in document order; listed once, since an edit leaves most blocks alone. */
export const objectsIn = remembered((block: XmlNode): readonly XmlNode[] => {
  const found: XmlNode[] = [];
  collect(block, found);
  return found.length > 0 ? found : none;
});

function collect(node: XmlNode, found: XmlNode[]): void {
  if (names.has(node.name)) found.push(node);
  // Text in a cell or a box may be as long as that around it.
  const isLong = isLongList(node.children);
  for (const each of node.children) {
    if (isLong) for (const object of objectsIn(each)) found.push(object);
    else collect(each, found);
  }
}

/** All objects of one kind in a part, in document order. */
export function objectsOf(root: XmlNode, kind: DrawnObject): XmlNode[] {
  return root.children.flatMap(container =>
    container.children.flatMap(block => objectsIn(block).filter(each => each.name === kind)),
  );
}
