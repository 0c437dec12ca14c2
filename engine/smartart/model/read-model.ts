// Reads the data part of a diagram: its items as a tree, and what was set by hand on the shapes that show them.
import { attr, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';

export type PointType = 'doc' | 'node' | 'asst' | 'parTrans' | 'sibTrans';

/** An item, the document above all items, or a transition that leads to or follows an item. */
export interface ContentPoint {
  readonly id: string;
  readonly type: PointType;
  readonly stored: XmlNode;
  readonly depth: number;
  readonly parent?: ContentPoint;
  /** In reading order: each item between the transition that leads to it and the one that follows it. */
  readonly line: ContentPoint[];
  /** Of a transition, its item. */
  readonly item?: ContentPoint;
}

export interface DiagramModel {
  readonly document: ContentPoint;
  /** Stored presentation points by the item that they present and the name of their layout node, in order. */
  readonly presentation: ReadonlyMap<string, readonly XmlNode[]>;
  /** The items that each of those shows, by its id. */
  readonly shown: ReadonlyMap<string, readonly ContentPoint[]>;
}

/** Deeper items than any diagram shows; files that go on are damaged. */
const maxDepth = 60;

/** The model of a data part; nothing when it has no document point. Each item stands in it once. */
export function readModel(data: XmlNode): DiagramModel | undefined {
  const points = new Map(descendants(data, 'pt').map(point => [attr(point, 'modelId'), point]));
  const root = [...points.values()].find(point => attr(point, 'type') === 'doc');
  if (root === undefined) return undefined;
  const links = Map.groupBy(
    descendants(data, 'cxn').filter(link => ['', 'parOf'].includes(attr(link, 'type'))),
    link => attr(link, 'srcId'),
  );
  const seen = new Set<XmlNode>([root]);
  const document: ContentPoint = { id: attr(root, 'modelId'), type: 'doc', stored: root, depth: 0, line: [] };
  const open = [document];
  const items = new Map<string, ContentPoint>();
  for (let parent = open.pop(); parent; parent = open.pop()) {
    if (parent.depth >= maxDepth) continue;
    const order = (link: XmlNode) => numberAttr(link, 'srcOrd', 0);
    for (const link of (links.get(parent.id) ?? []).toSorted((a, b) => order(a) - order(b))) {
      const stored = points.get(attr(link, 'destId'));
      if (stored === undefined || seen.has(stored)) continue;
      seen.add(stored);
      const type = attr(stored, 'type') === 'asst' ? 'asst' : 'node';
      const depth = parent.depth + 1;
      const item: ContentPoint = { id: attr(stored, 'modelId'), type, stored, depth, parent, line: [] };
      const transition = (kind: 'parTrans' | 'sibTrans'): ContentPoint[] => {
        const found = points.get(attr(link, `${kind}Id`));
        const id = attr(found, 'modelId');
        return found ? [{ id, type: kind, stored: found, depth, parent: parent!, line: [], item }] : [];
      };
      items.set(item.id, item);
      parent.line.push(...transition('parTrans'), item, ...transition('sibTrans'));
      open.push(item);
    }
  }
  return { document, presentation: presentationOf([...points.values()]), shown: shownBy(data, items) };
}

function shownBy(data: XmlNode, items: ReadonlyMap<string, ContentPoint>): DiagramModel['shown'] {
  const links = descendants(data, 'cxn')
    .filter(link => attr(link, 'type') === 'presOf')
    .toSorted((one, other) => numberAttr(one, 'destOrd', 0) - numberAttr(other, 'destOrd', 0));
  const found = new Map<string, ContentPoint[]>();
  for (const link of links) {
    const item = items.get(attr(link, 'srcId'));
    const place = attr(link, 'destId');
    if (item) found.set(place, [...(found.get(place) ?? []), item]);
  }
  return found;
}

function presentationOf(points: readonly XmlNode[]): DiagramModel['presentation'] {
  return Map.groupBy(
    points.filter(point => attr(point, 'type') === 'pres'),
    point => {
      const set = child(point, 'prSet');
      return presentationKey(attr(set, 'presAssocID'), attr(set, 'presName'));
    },
  );
}

export const presentationKey = (pointId: string, layoutNode: string): string => `${pointId}|${layoutNode}`;

/** The paragraphs of an item that hold text. */
export function paragraphsOf(point: ContentPoint): XmlNode[] {
  const paragraphs = children(child(point.stored, 't'), 'p');
  return paragraphs.some(each => descendants(each, 't').length > 0) ? paragraphs : [];
}

export const isItem = (point: ContentPoint): boolean => point.type === 'node' || point.type === 'asst';
