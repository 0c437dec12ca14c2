// The drawing that was saved for a diagram, prepared for the shape painter, and which data each shape shows.
import { attr, attrIfAny, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DiagramPoint } from '#docx/model/drawing.ts';
import { emuPerPoint } from '#types/units.ts';

const element = (
  name: string,
  nodes: readonly XmlNode[] = [],
  attributes: XmlNode['attributes'] = {},
): XmlNode => ({ name, attributes, children: nodes, text: '' });

/** A shape whose text has a rectangle of its own as two: the painted shape, and a box that holds the text. */
export function splitTextRectangle(shape: XmlNode): readonly XmlNode[] {
  const rectangle = child(shape, 'txXfrm');
  const text = child(shape, 'txBody');
  if (shape.name !== 'sp' || !rectangle || !text) return [shape];
  const painted = shape.children.filter(each => each !== rectangle && each !== text);
  const { xmlns: _, ...attributes } = rectangle.attributes;
  const properties = element('spPr', [
    element('xfrm', rectangle.children, attributes),
    element('prstGeom', [element('avLst')], { prst: 'rect' }),
    element('noFill'),
    element('ln', [element('noFill')]),
  ]);
  const box = [...painted.filter(each => each.name !== 'spPr'), properties, text];
  return [
    { ...shape, children: painted },
    { ...shape, children: box },
  ];
}

/** Which data item each presentation point shows; of several the first paragraph's, never a bullet's. */
export function diagramShownItems(data: XmlNode, types: readonly string[]): ReadonlyMap<string, string> {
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
    const order = Number(attr(link, 'destOrd')) || 0;
    const known = shown.get(point);
    if (known === undefined || known.order > order) shown.set(point, { item, order });
  }
  return new Map([...shown].map(([point, { item }]) => [point, item]));
}

/** The shapes of a saved drawing that show data items, in their order. */
export function diagramPoints(data: XmlNode, tree: XmlNode | undefined): DiagramPoint[] {
  const shown = diagramShownItems(data, ['', 'node']);
  const branches = new Map<string, string>();
  for (const point of descendants(data, 'pt')) {
    const set = attr(point, 'type') === 'pres' ? child(point, 'prSet') : undefined;
    const branch = descendants(set, 'hierBranch')[0];
    if (branch) branches.set(attr(set, 'presAssocID'), attr(branch, 'val') || 'std');
  }
  return children(tree, 'sp').flatMap(shape => {
    const pointId = shown.get(attrIfAny(shape, 'modelId') ?? '');
    const xfrm = child(child(shape, 'spPr'), 'xfrm');
    const offset = child(xfrm, 'off');
    const extent = child(xfrm, 'ext');
    if (pointId === undefined || !offset || !extent) return [];
    const branch = branches.get(pointId);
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
