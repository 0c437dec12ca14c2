// Which place of the layout shows what: a diagram's data keeps that too, and its drawing names these places. They follow from
// the items and the layout, while what somebody set of a place stays with it.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { attr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { type PresentationNode, walkLayout, withDescendants } from '#smartart/definition/walk.ts';
import { type StylePlace, stylePlaces } from '#smartart/drawing/look.ts';
import type { NewId } from '#smartart/model/model-ids.ts';
import { readModel } from '#smartart/model/read-model.ts';
import { keep, setIfOther } from './stored-items.ts';

/** Brings the places in the data, whose document element this is, in line with its items. */
export function writePresentation(root: LosslessNode, layout: XmlNode, newId: NewId): void {
  // The items are read from a reparsed copy, as the walk takes plain `XmlNode`s while the changes
  // go into the lossless tree. The two meet again only through `modelId`.
  const model = readModel(parseXmlText(serialize(root)));
  // An endless definition throws here, before anything in the data has changed.
  const tree = model && walkLayout(layout, model);
  const [points, links] = [first(root, 'ptLst'), first(root, 'cxnLst')];
  if (!tree || !points || !links) return;
  const stored = new Map(elements(points, 'pt').map(point => [attribute(point, 'modelId') ?? '', point]));
  const nodes = [...withDescendants(tree)];
  const places = stylePlaces(tree);
  const own = new Map(
    nodes.map(node => {
      // A place that the walk found in the data keeps its point, and with it its id and settings.
      // A new id is used up only for a place without one.
      const known = stored.get(attr(node.stored, 'modelId'));
      return [node, known ?? newPoint(node, newId())] as const;
    }),
  );
  for (const [node, point] of own) writeStyle(first(point, 'prSet')!, node, places.get(node));
  const wanted = new Set(own.values());
  // Places in the data that the walk no longer reaches, such as those of a deleted item.
  const gone = [...stored.values()].filter(point => isPlace(point) && !wanted.has(point));
  keepLooks(gone, own);
  keep(points, 'pt', point => !isPlace(point) || wanted.has(point), wanted);
  writeLinks(links, { nodes, own, document: model.document.id, layout: attr(layout, 'uniqueId') }, newId);
}

const isPlace = (point: LosslessNode) => attribute(point, 'type') === 'pres';

function newPoint({ point, name, variables }: PresentationNode, modelId: string): LosslessNode {
  const settings = variables.map(({ name: each, attributes }) => create(`dgm:${each}`, attributes));
  return create('dgm:pt', { modelId, type: 'pres' }, [
    create(
      'dgm:prSet',
      { presAssocID: point.id, presName: name },
      settings.length > 0 ? [create('dgm:presLayoutVars', {}, settings)] : [],
    ),
    create('dgm:spPr'),
  ]);
}

/** Colors are spread over all shapes of a style. */
function writeStyle(
  set: LosslessNode,
  { styleLabel }: PresentationNode,
  place: StylePlace | undefined,
): void {
  // A place without a share in its style gets only a count of 0, and its label and index are left
  // alone. One at 1 among 3 gets the index "1" and the count "3".
  if (place) {
    if (attribute(set, 'presStyleLbl') === undefined) setAttribute(set, 'presStyleLbl', styleLabel);
    setIfOther(set, 'presStyleIdx', String(place.at));
  }
  setIfOther(set, 'presStyleCnt', String(place?.count ?? 0));
}

type Places = ReadonlyMap<PresentationNode, LosslessNode>;

/** An item that is shown by another shape now takes along what somebody set of the one before. */
function keepLooks(gone: readonly LosslessNode[], places: Places): void {
  // Only places made just now can inherit, and only those that draw something. The entries stay
  // the same arrays, so `delete` below finds them.
  const fresh = new Set(
    [...places].filter(([node]) => node.stored === undefined && node.shape !== undefined),
  );
  for (const point of gone) {
    const set = first(point, 'prSet');
    const sizes = set ? attributeEntries(set).filter(([name]) => name.startsWith('cust')) : [];
    const look = first(point, 'spPr');
    const hasLook = look !== undefined && elements(look).length > 0;
    if (!hasLook && sizes.length === 0) continue;
    const ofItem = [...fresh].filter(([node]) => node.point.id === attribute(set, 'presAssocID'));
    const alike = ofItem.find(([node]) => node.styleLabel === attribute(set, 'presStyleLbl'));
    // Colors and outlines may go to any new shape of the item, but sizes and moves only to one of
    // the same style label. Without such a shape, a point that has sizes alone passes on nothing.
    const next = alike ?? (hasLook ? ofItem[0] : undefined);
    if (!next) continue;
    // Taken out so that a second lost place can't overwrite what this one handed on.
    fresh.delete(next);
    const [, own] = next;
    if (hasLook) own.children = own.children.map(each => (each === first(own, 'spPr') ? look : each));
    // Layouts that have a place for each number of items call the same one by several names.
    if (alike) for (const [name, value] of sizes) setAttribute(first(own, 'prSet')!, name, value);
  }
}

interface Presented {
  readonly nodes: readonly PresentationNode[];
  readonly own: Places;
  readonly document: string;
  readonly layout: string;
}

function writeLinks(links: LosslessNode, { nodes, own, document, layout }: Presented, newId: NewId): void {
  const idOf = (node: PresentationNode) => attribute(own.get(node)!, 'modelId')!;
  // Keyed by type and both ends, not by `presId`: a link made under another layout is found again
  // and gets the new `presId` in `tie`. Of links with equal keys the last is used.
  const known = new Map(walk(links, 'cxn').map(link => [keyOf(link), link]));
  const shown = new Map<string, number>();
  const wanted = new Set<LosslessNode>();
  // Finds or makes the one link of a type between two ends, then corrects its order and layout.
  // Whatever isn't tied here doesn't count as wanted below.
  const tie = (type: string, from: string, to: string, orders: readonly [from: number, to: number]) => {
    const [srcOrd, destOrd] = orders.map(String) as [string, string];
    const made = () =>
      create('dgm:cxn', {
        modelId: newId(),
        type,
        srcId: from,
        destId: to,
        srcOrd,
        destOrd,
        presId: layout,
      });
    const link = known.get(`${type} ${from} ${to}`) ?? made();
    setIfOther(link, 'srcOrd', srcOrd);
    setIfOther(link, 'destOrd', destOrd);
    setIfOther(link, 'presId', layout);
    wanted.add(link);
  };
  for (const node of nodes) {
    // The root stands for the document, other places for their items if they draw a shape, and
    // mere rooms for none.
    const items = node.parent === undefined ? [document] : node.shape ? node.items.map(({ id }) => id) : [];
    for (const [at, item] of items.entries()) {
      // `srcOrd` counts the places that show an item so far, `destOrd` the item's position within
      // the place. An item shown first in two places gets 0 and 0, then 1 and 0.
      const before = shown.get(item) ?? 0;
      shown.set(item, before + 1);
      tie('presOf', item, idOf(node), [before, at]);
    }
    for (const [at, member] of node.children.entries()) tie('presParOf', idOf(node), idOf(member), [at, 0]);
  }
  // Links between the items themselves have other types or none, and pass untouched.
  const isOther = (link: LosslessNode) => !['presOf', 'presParOf'].includes(attribute(link, 'type') ?? '');
  keep(links, 'cxn', link => isOther(link) || wanted.has(link), wanted);
}

const keyOf = (link: LosslessNode) =>
  ['type', 'srcId', 'destId'].map(name => attribute(link, name) ?? '').join(' ');
