// Which of a diagram's data each shape of its drawing shows.
import { attr, attrIfAny, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DiagramPoint } from '#docx/model/drawing.ts';
import { emuPerPoint } from '#types/units.ts';

/** Which data item each presentation point shows; of several the first paragraph's, never a bullet's. */
function diagramShownItems(data: XmlNode, types: readonly string[]): ReadonlyMap<string, string> {
  // Ids of the points that count as data items; links from points of other types are ignored
  // below.
  const items = new Set(
    descendants(data, 'pt')
      .filter(point => types.includes(attr(point, 'type')))
      .map(point => attr(point, 'modelId')),
  );
  const shown = new Map<string, { readonly item: string; readonly order: number }>();
  for (const link of descendants(data, 'cxn')) {
    const item = attr(link, 'srcId');
    if (attr(link, 'type') !== 'presOf' || !items.has(item)) continue;
    const point = attr(link, 'destId');
    // A missing or unreadable order counts as 0.
    const order = Number(attr(link, 'destOrd')) || 0;
    const known = shown.get(point);
    // The lowest order wins whatever the sequence of links: with orders 2, 0 and 1 for one point,
    // the item of order 0 stays. Of equal orders the first link is kept.
    if (known === undefined || known.order > order) shown.set(point, { item, order });
  }
  return new Map([...shown].map(([point, { item }]) => [point, item]));
}

/** The shapes of a saved drawing that show data items, in their order. */
export function diagramPoints(data: XmlNode, tree: XmlNode | undefined): DiagramPoint[] {
  const shown = diagramShownItems(data, ['', 'node']);
  // Keyed by the data item that a presentation point belongs to, so that it can be looked up with
  // the `pointId` of a shape. A later point for the same item replaces the earlier one.
  const branches = new Map<string, string>();
  for (const point of descendants(data, 'pt')) {
    const set = attr(point, 'type') === 'pres' ? child(point, 'prSet') : undefined;
    const branch = descendants(set, 'hierBranch')[0];
    if (branch) branches.set(attr(set, 'presAssocID'), attr(branch, 'val') || 'std');
  }
  return children(tree, 'sp').flatMap(shape => {
    // A shape carries the id of a presentation point, which `shown` turns into the id of the data
    // item.
    const pointId = shown.get(attrIfAny(shape, 'modelId') ?? '');
    const xfrm = child(child(shape, 'spPr'), 'xfrm');
    const offset = child(xfrm, 'off');
    const extent = child(xfrm, 'ext');
    // Shapes that show no item, or lack an offset or extent, are left out, so positions in the
    // result don't match positions in the tree.
    if (pointId === undefined || !offset || !extent) return [];
    const branch = branches.get(pointId);
    // From EMU to points, so 914,400 gives 72; a missing number gives 0.
    const points = (node: XmlNode, name: string) => numberAttr(node, name, 0) / emuPerPoint;
    return [
      {
        pointId,
        ...(branch && { branch }),
        x: points(offset, 'x'),
        y: points(offset, 'y'),
        width: points(extent, 'cx'),
        height: points(extent, 'cy'),
      },
    ];
  });
}
