// What names an item by its place in the list of its field: the one that a report filter shows, and the one that values are
// compared with.
import { nextItem, previousItem } from '#xlsx/pivots/layout/show-as.ts';
import { elementChildren, type RawElement, rawChild, rawChildren } from '#xlsx/raw-xml/element.ts';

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
