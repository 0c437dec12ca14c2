// The order in which a slicer lists the items of a PivotTable's field.
import { attribute, booleanAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { compareItems } from '#xlsx/pivots/model/item-order.ts';
import type { PivotValue } from '#xlsx/pivots/model/values.ts';

/** `values` are those of the field's items; items that no record has stand last, unless somebody wants them among the others. */
export function inSlicerOrder(
  element: LosslessNode,
  items: readonly LosslessNode[],
  values: readonly PivotValue[],
): readonly LosslessNode[] {
  const sign = attribute(element, 'sortOrder') === 'descending' ? -1 : 1;
  const byLists = booleanAttribute(element, 'customListSort') ?? true;
  const emptyLast =
    (attribute(element, 'crossFilter') ?? 'showItemsWithDataAtTop') === 'showItemsWithDataAtTop';
  const isEmpty = (item: LosslessNode) => (emptyLast && attribute(item, 'nd') === '1' ? 1 : 0);
  const shownValue = (item: LosslessNode) => values[Number(attribute(item, 'x') ?? 0)]!;
  return items.toSorted(
    (one, other) =>
      isEmpty(one) - isEmpty(other) || sign * compareItems(shownValue(one), shownValue(other), byLists),
  );
}
