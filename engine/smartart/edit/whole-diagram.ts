// What concerns a diagram as a whole: its layout, its style and colors, and the direction in which it runs.

import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder, removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { type DiagramLayout, diagramLayouts } from '#smartart/gallery/layouts.ts';
import { type DiagramLook, diagramColors, diagramStyles } from '#smartart/gallery/looks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Draft } from './draft.ts';

/**
 * Keys of the draft's `diagram`; the value under each names the part that `take` replaces.
 */
type Kept = 'layout' | 'quickStyle' | 'colors';

/**
 * Evaluated as an argument of `take`, so an unknown id throws before the draft has changed.
 */
function found<T extends DiagramLayout | DiagramLook>(known: readonly T[], id: string): T {
  const look = known.find(each => each.id === id);
  if (look) return look;
  throw new UserFacingError(tr('SmartArt: no built-in layout {id}', { id }));
}

/** Stores a definition, and has the document point name it. */
function take(
  { diagram, items }: Draft,
  part: Kept,
  prefix: 'lo' | 'qs' | 'cs',
  { id, category, definition }: Pick<DiagramLook, 'id' | 'category' | 'definition'>,
): void {
  const name = diagram[part];
  // Checked before the first write, so a diagram without the part is left as it was.
  if (name === undefined) throw new UserFacingError(tr('This diagram is damaged: parts of it are missing.'));
  // The definition is kept as text and parsed anew at each call. Where the document point has no
  // `prSet`, the part is still replaced and just the naming below is left out.
  diagram.parts.take(name, parseLossless(`${head}${definition}`));
  const set = first(items.document.point, 'prSet');
  if (!set) return;
  // With the prefix `lo` these two become `loTypeId` and `loCatId`.
  setAttribute(set, `${prefix}TypeId`, id);
  setAttribute(set, `${prefix}CatId`, category);
}

const head = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n';

/**
 * Fills and sizes that single shapes have of their own stay; `resetLooks` clears those.
 */
export const setStyle = (draft: Draft, id: string) =>
  take(draft, 'quickStyle', 'qs', found(diagramStyles, id));

export const setColors = (draft: Draft, id: string) => take(draft, 'colors', 'cs', found(diagramColors, id));

/** Other shapes show the items from then on. What somebody filled a shape with goes over to its item. */
export function setLayout(draft: Draft, id: string): void {
  take(draft, 'layout', 'lo', found(diagramLayouts, id));
  const points = first(draft.root, 'ptLst');
  if (!points) return;
  const places = elements(points, 'pt').filter(point => attribute(point, 'type') === 'pres');
  const items = new Map(draft.items.all().map(({ item }) => [item.id, item.point]));
  // Fills have to be read before the places are removed below. If two places show one item, the
  // first fill found stays, since `fillItem` passes over an item that has one.
  for (const place of places) {
    const fill = elements(first(place, 'spPr') ?? place).find(isFill);
    const item = items.get(attribute(first(place, 'prSet'), 'presAssocID') ?? '');
    if (fill && item) fillItem(item, fill);
  }
  // Compared by identity, so other points and any text between them stay in their order.
  points.children = points.children.filter(each => !places.includes(each as LosslessNode));
}

/**
 * `noFill` counts too, so a shape that was deliberately emptied stays empty under the new layout.
 */
const fills = ['noFill', 'solidFill', 'gradFill', 'blipFill', 'pattFill', 'grpFill'];
const isFill = (node: LosslessNode) => fills.includes(localName(node));

function fillItem(item: LosslessNode, fill: LosslessNode): void {
  const look = first(item, 'spPr');
  // A fill the item already has wins. The copy keeps one node from hanging under two parents.
  if (look && !elements(look).some(isFill)) insertInOrder(opened(look), cloneTree(fill));
}

/** The settings of the outermost place, which the whole diagram follows. */
function rootSettings({ root, items }: Draft): LosslessNode {
  const set = walk(root, 'prSet').find(each => attribute(each, 'presAssocID') === items.document.id);
  if (!set) throw new UserFacingError(tr('SmartArt: the diagram has no root presentation point'));
  const known = first(set, 'presLayoutVars');
  if (known) return opened(known);
  const made = create('dgm:presLayoutVars', {}, []);
  // The schema wants `presLayoutVars` ahead of `style` in a `prSet`, hence the front.
  opened(set).children.unshift(made);
  return opened(made);
}

/**
 * The order in which the schema wants the children of `presLayoutVars`; `setDirection` finds its
 * place by it.
 */
const settingsOrder = [
  'orgChart',
  'chMax',
  'chPref',
  'bulletEnabled',
  'dir',
  'hierBranch',
  'animOne',
  'animLvl',
  'resizeHandles',
];

/**
 * Left to right is the format's default, so it is written by leaving `val` out, or by adding no
 * `dir` at all.
 */
export function setDirection(draft: Draft, fromRight: boolean): void {
  const settings = rootSettings(draft);
  const known = first(settings, 'dir');
  if (known && fromRight) setAttribute(known, 'val', 'rev');
  else if (known) removeAttribute(known, 'val');
  else if (fromRight) {
    const rank = (each: LosslessNode | string) =>
      typeof each === 'string' ? -1 : settingsOrder.indexOf(localName(each));
    // With `orgChart`, `hierBranch` and `animLvl` the ranks are 0, 5 and 7. The first above the 4
    // of `dir` is at index 1, so `dir` goes between the first two. Text ranks -1 and is passed
    // over; if nothing ranks higher, `dir` goes last.
    const at = settings.children.findIndex(each => rank(each) > settingsOrder.indexOf('dir'));
    const place = at < 0 ? settings.children.length : at;
    settings.children.splice(place, 0, create('dgm:dir', { val: 'rev' }));
  }
}

/** Takes away all that somebody set of single shapes. */
export function resetLooks(draft: Draft): void {
  for (const point of walk(draft.root, 'pt')) {
    const look = first(point, 'spPr');
    // The element itself stays, so `fillItem` still finds an `spPr` to put a fill into.
    if (look && elements(look).length > 0) look.children = [];
    const set = first(point, 'prSet');
    if (!set) continue;
    removeChildren(set, 'style');
    for (const name of changes) removeAttribute(set, name);
  }
  for (const name of ['bg', 'whole']) {
    const own = first(draft.root, name);
    if (own) own.children = [];
  }
  // The first entry of each gallery list serves as the default, so neither list may be empty.
  take(draft, 'quickStyle', 'qs', diagramStyles[0]!);
  take(draft, 'colors', 'cs', diagramColors[0]!);
}

/** Sizes, moves and turns by hand. */
const changes = [
  ...['custAng', 'custFlipVert', 'custFlipHor', 'custSzX', 'custSzY', 'custScaleX', 'custScaleY', 'custT'],
  ...['custLinFactX', 'custLinFactY', 'custLinFactNeighborX', 'custLinFactNeighborY'],
  ...['custRadScaleRad', 'custRadScaleInc'],
];
