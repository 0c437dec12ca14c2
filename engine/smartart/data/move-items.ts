// What can be done with a single item of a diagram.

import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type StoredItem, type StoredItems, typeOf } from './stored-items.ts';
import { lookLike } from './text-beside.ts';

export const itemPlaces = ['after', 'before', 'above', 'below', 'assistant'] as const;
export type ItemPlace = (typeof itemPlaces)[number];

const siblings = (item: StoredItem): StoredItem[] => item.parent!.children;

function put(parent: StoredItem, at: number, item: StoredItem): void {
  parent.children.splice(at, 0, item);
  item.parent = parent;
}

function take(item: StoredItem): number {
  const at = siblings(item).indexOf(item);
  siblings(item).splice(at, 1);
  return at;
}

/** Puts a new item beside another one, or at the end of all where none is named. */
export function addItem(items: StoredItems, to: StoredItem | undefined, place: ItemPlace): StoredItem {
  const item = items.create(place === 'assistant' ? 'asst' : 'node');
  const isBelow = !to || place === 'below' || place === 'assistant';
  lookLike(item, isBelow ? (to ?? items.document).children.at(-1) : to);
  if (!to) {
    put(items.document, items.document.children.length, item);
    return item;
  }
  const at = siblings(to).indexOf(to);
  switch (place) {
    case 'after':
    case 'before':
      put(to.parent!, place === 'after' ? at + 1 : at, item);
      break;
    case 'above':
      put(to.parent!, take(to), item);
      put(item, 0, to);
      break;
    case 'below':
      put(to, to.children.length, item);
      break;
    case 'assistant':
      put(to, to.children.findLastIndex(each => typeOf(each) === 'asst') + 1, item);
      break;
  }
  return item;
}

/** Its first child takes the place of an item that goes, and the others follow below that. */
export function deleteItem(item: StoredItem): void {
  const parent = item.parent!;
  const at = take(item);
  const [heir, ...others] = item.children;
  if (!heir) return;
  put(parent, at, heir);
  for (const each of others) put(heir, heir.children.length, each);
}

export function moveItem(item: StoredItem, to: 'up' | 'down'): void {
  const all = siblings(item);
  const at = all.indexOf(item);
  const next = to === 'up' ? at - 1 : at + 1;
  const other = all[next];
  if (!other)
    throw new UserFacingError(
      to === 'up' ? tr('SmartArt: the item cannot move up') : tr('SmartArt: the item cannot move down'),
    );
  [all[at], all[next]] = [other, item];
}

/** Below the item before it. */
export function demoteItem(item: StoredItem): void {
  const above = siblings(item)[siblings(item).indexOf(item) - 1];
  if (!above) throw new UserFacingError(tr('SmartArt: the first item of a level cannot be demoted'));
  take(item);
  put(above, above.children.length, item);
}

/** Beside its parent; the items that followed it hang below it from then on. */
export function promoteItem(item: StoredItem): void {
  const parent = item.parent!;
  if (!parent.parent) throw new UserFacingError(tr('SmartArt: a top-level item cannot be promoted'));
  const followers = parent.children.slice(parent.children.indexOf(item) + 1);
  for (const each of followers) {
    take(each);
    put(item, item.children.length, each);
  }
  take(item);
  put(parent.parent, siblings(parent).indexOf(parent) + 1, item);
}

export const branches = ['std', 'init', 'l', 'r', 'hang'] as const;
export type Branch = (typeof branches)[number];

/** How those below an item hang in an organization chart. */
export function setBranch(root: LosslessNode, item: StoredItem, branch: Branch): void {
  const own = walk(root, 'prSet').filter(set => attribute(set, 'presAssocID') === item.id);
  const found = own.flatMap(set => first(first(set, 'presLayoutVars'), 'hierBranch') ?? [])[0];
  if (!found) throw new UserFacingError(tr('SmartArt: the item has no branch layout'));
  setAttribute(found, 'val', branch);
}
