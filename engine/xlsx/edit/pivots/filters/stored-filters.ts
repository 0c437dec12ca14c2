// The list of filters in a report's definition: what stands in it, and what follows when values or fields move.

import { followAreas } from '#xlsx/edit/pivots/cache/follow-items.ts';
import { valuesReference } from '#xlsx/pivots/model/definition.ts';
import {
  elementChildren,
  elementMaker,
  ensureChild,
  findDescendants,
  keepChildren,
  type RawElement,
  rawChild,
  settleList,
} from '#xlsx/raw-xml/element.ts';
import { pivotOrder } from '#xlsx/raw-xml/schema-order.ts';

export interface NewFilter {
  readonly field: number;
  /** As the file calls it, such as "captionContains". */
  readonly type: string;
  /** The value field that it asks for. */
  readonly value?: number | undefined;
  /** Of the timeline that it belongs to. */
  readonly name?: string;
  readonly texts?: readonly string[];
  /** What is asked, as filters of cells say it. */
  readonly criterion: RawElement;
  readonly extensions?: RawElement;
}

/** Takes filters out that aren't kept, then adds one. */
export function changeFilters(
  root: RawElement,
  isKept: (filter: RawElement) => boolean,
  added?: NewFilter,
): void {
  const list = ensureChild(root, 'filters', pivotOrder);
  const id = Math.max(0, ...elementChildren(list).map(({ attrs }) => Number(attrs.get('id') ?? 0))) + 1;
  keepChildren(list, isKept);
  if (added) list.children.push(filterElement(root, id, added));
  settleList(root, 'filters');
}

function filterElement(root: RawElement, id: number, filter: NewFilter): RawElement {
  const made = elementMaker(root);
  const { field, type, value, name, texts = [], criterion, extensions } = filter;
  const attributes = {
    fld: field,
    type,
    evalOrder: -1,
    id,
    iMeasureFld: value,
    name,
    stringValue1: texts[0],
    stringValue2: texts[1],
  };
  const asked = made('autoFilter', { ref: 'A1' }, [made('filterColumn', { colId: 0 }, [criterion])]);
  return made('filter', attributes, [asked, ...(extensions ? [extensions] : [])]);
}

/**
 * Values have moved, or went: filters, sortings and areas that ask for one follow it, and those of values that are gone go too.
 * `now` tells the new place of each former value.
 */
export function followValues(root: RawElement, now: readonly number[]): void {
  const isGone = ({ attrs }: RawElement) => {
    const value = attrs.get('iMeasureFld');
    if (value === undefined) return false;
    attrs.set('iMeasureFld', String(now[Number(value)] ?? -1));
    return (now[Number(value)] ?? -1) < 0;
  };
  if (rawChild(root, 'filters')) changeFilters(root, filter => !isGone(filter));
  followAreas(root, String(valuesReference), place => now[place] ?? -1);
  for (const field of elementChildren(rawChild(root, 'pivotFields'))) {
    const scope = rawChild(field, 'autoSortScope');
    const reference = findDescendants(scope, 'reference').find(
      ({ attrs }) => attrs.get('field') === String(valuesReference),
    );
    const place = rawChild(reference, 'x');
    if (!place) continue;
    const next = now[Number(place.attrs.get('v') ?? 0)] ?? -1;
    if (next < 0) keepChildren(field, each => each !== scope);
    else place.attrs.set('v', String(next));
  }
}
