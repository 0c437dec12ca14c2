// The order in which a slicer lists the items of a PivotTable's field.
import { compareItems } from '#xlsx/pivots/model/item-order.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';
import { type RawElement, xsdBoolean } from '#xlsx/raw-xml/element.ts';

/** `values` are those of the field's items; items that no record has stand last, unless somebody wants them among the others. */
export function inSlicerOrder(
  { attrs }: RawElement,
  items: readonly RawElement[],
  values: readonly PivotValue[],
): readonly RawElement[] {
  const sign = attrs.get('sortOrder') === 'descending' ? -1 : 1;
  const byLists = xsdBoolean(attrs.get('customListSort'), true);
  const emptyLast = (attrs.get('crossFilter') ?? 'showItemsWithDataAtTop') === 'showItemsWithDataAtTop';
  const isEmpty = (item: RawElement) => (emptyLast && item.attrs.get('nd') === '1' ? 1 : 0);
  const shownValue = (item: RawElement) => values[Number(item.attrs.get('x') ?? 0)]!;
  return items.toSorted(
    (one, other) =>
      isEmpty(one) - isEmpty(other) || sign * compareItems(shownValue(one), shownValue(other), byLists),
  );
}
