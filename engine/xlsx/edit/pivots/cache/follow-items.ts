// What names an item by its place in the list of its field: the one that a report filter shows, the one that values are
// compared with, and those that areas with a look of their own lie in.
import { nextItem, previousItem } from '#xlsx/pivots/layout/show-as.ts';
import {
  elementChildren,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  rawChildren,
  settleList,
} from '#xlsx/raw-xml/element.ts';

export const itemsOfField = (root: RawElement, at: number): readonly RawElement[] =>
  elementChildren(rawChild(rawChildren(rawChild(root, 'pivotFields'), 'pivotField')[at], 'items'));

/** Call it once the list has changed; `before` are its entries as they were. Without its item, a filter shows all. */
export function followItems(root: RawElement, at: number, before: readonly RawElement[]): void {
  const now = itemsOfField(root, at);
  const placeOf = (text: string | undefined) => {
    const item = text === undefined ? undefined : before[Number(text)];
    return item ? now.indexOf(item) : -1;
  };
  for (const { attrs } of rawChildren(rawChild(root, 'pageFields'), 'pageField')) {
    if (attrs.get('fld') !== String(at) || !attrs.has('item')) continue;
    const place = placeOf(attrs.get('item'));
    if (place < 0) attrs.delete('item');
    else attrs.set('item', String(place));
  }
  for (const { attrs } of rawChildren(rawChild(root, 'dataFields'), 'dataField')) {
    const item = Number(attrs.get('baseItem') ?? 0);
    const isCompared = attrs.has('showDataAs') && attrs.get('baseField') === String(at);
    if (!isCompared || item === previousItem || item === nextItem) continue;
    attrs.set('baseItem', String(Math.max(placeOf(String(item)), 0)));
  }
  followAreas(root, String(at), place => placeOf(String(place)));
}

/** Areas name the items of a field, or values, by their places; one of which nothing is left goes. */
export function followAreas(root: RawElement, field: string, placeOf: (before: number) => number): void {
  for (const name of ['formats', 'conditionalFormats', 'chartFormats']) {
    const list = rawChild(root, name);
    if (!list) continue;
    keepChildren(list, entry => {
      const own = findDescendants(entry, 'reference').filter(({ attrs }) => attrs.get('field') === field);
      return own.every(reference => followReference(reference, placeOf));
    });
    settleList(root, name);
  }
}

/** Tells whether it still names anything; without places it stands for all. */
function followReference(reference: RawElement, placeOf: (before: number) => number): boolean {
  const places = rawChildren(reference, 'x');
  if (places.length === 0) return true;
  const kept = new Set<RawElement>();
  for (const place of places) {
    const now = placeOf(Number(place.attrs.get('v') ?? 0));
    place.attrs.set('v', String(now));
    if (now >= 0) kept.add(place);
  }
  keepChildren(reference, each => kept.has(each));
  reference.attrs.set('count', String(kept.size));
  return kept.size > 0;
}

const isTotal = ({ attrs }: RawElement) => attrs.has('t') && attrs.get('t') !== 'data';

/** A report filter names its only item; on all other sides, items are hidden one by one. */
export function hideAllBut(root: RawElement, at: number, place: number): void {
  itemsOfField(root, at).forEach((item, index) => {
    if (index !== place && !isTotal(item)) item.attrs.set('h', '1');
  });
}

/** The place of the only item that isn't hidden, which all are from then on; nothing where there are several. */
export function takeOnlyItem(root: RawElement, at: number): number | undefined {
  const items = itemsOfField(root, at).filter(item => !isTotal(item));
  const shown = items.filter(({ attrs }) => attrs.get('h') !== '1');
  if (shown.length !== 1 || items.length < 2) return undefined;
  for (const { attrs } of items) attrs.delete('h');
  return items.indexOf(shown[0]!);
}
