// What names an item by its place in the list of its field: the one that a report filter shows, the one that values are
// compared with, and those that areas with a look of their own lie in.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import { nextItem, previousItem } from '#xlsx/pivots/layout/show-as.ts';

export const itemsOfField = (root: LosslessNode, at: number): readonly LosslessNode[] =>
  elements(first(elements(first(root, 'pivotFields'), 'pivotField')[at], 'items'));

/** Call it once the list has changed; `before` are its entries as they were. Without its item, a filter shows all. */
export function followItems(root: LosslessNode, at: number, before: readonly LosslessNode[]): void {
  const now = itemsOfField(root, at);
  const placeOf = (text: string | undefined) => {
    const item = text === undefined ? undefined : before[Number(text)];
    return item ? now.indexOf(item) : -1;
  };
  for (const each of elements(first(root, 'pageFields'), 'pageField')) {
    if (attribute(each, 'fld') !== String(at) || attribute(each, 'item') === undefined) continue;
    const place = placeOf(attribute(each, 'item'));
    setAttribute(each, 'item', place < 0 ? undefined : place);
  }
  for (const each of elements(first(root, 'dataFields'), 'dataField')) {
    const item = Number(attribute(each, 'baseItem') ?? 0);
    const isCompared =
      attribute(each, 'showDataAs') !== undefined && attribute(each, 'baseField') === String(at);
    if (!isCompared || item === previousItem || item === nextItem) continue;
    setAttribute(each, 'baseItem', Math.max(placeOf(String(item)), 0));
  }
  followAreas(root, String(at), place => placeOf(String(place)));
}

/** Areas name the items of a field, or values, by their places; one of which nothing is left goes. */
export function followAreas(root: LosslessNode, field: string, placeOf: (before: number) => number): void {
  for (const name of ['formats', 'conditionalFormats', 'chartFormats']) {
    const list = first(root, name);
    if (!list) continue;
    keepChildren(list, entry => {
      const own = walk(entry, 'reference').filter(each => attribute(each, 'field') === field);
      return own.every(reference => followReference(reference, placeOf));
    });
    settleList(root, name);
  }
}

/** Tells whether it still names anything; without places it stands for all. */
function followReference(reference: LosslessNode, placeOf: (before: number) => number): boolean {
  const places = elements(reference, 'x');
  if (places.length === 0) return true;
  const kept = new Set<LosslessNode>();
  for (const place of places) {
    const now = placeOf(Number(attribute(place, 'v') ?? 0));
    setAttribute(place, 'v', now);
    if (now >= 0) kept.add(place);
  }
  keepChildren(reference, each => kept.has(each));
  setAttribute(reference, 'count', kept.size);
  return kept.size > 0;
}

const isTotal = (element: LosslessNode) =>
  attribute(element, 't') !== undefined && attribute(element, 't') !== 'data';

/** A report filter names its only item; on all other sides, items are hidden one by one. */
export function hideAllBut(root: LosslessNode, at: number, place: number): void {
  itemsOfField(root, at).forEach((item, index) => {
    if (index !== place && !isTotal(item)) setAttribute(item, 'h', '1');
  });
}

/** The place of the only item that isn't hidden, which all are from then on; nothing where there are several. */
export function takeOnlyItem(root: LosslessNode, at: number): number | undefined {
  const items = itemsOfField(root, at).filter(item => !isTotal(item));
  const shown = items.filter(each => attribute(each, 'h') !== '1');
  if (shown.length !== 1 || items.length < 2) return undefined;
  for (const each of items) removeAttribute(each, 'h');
  return items.indexOf(shown[0]!);
}
