// The list of filters in a report's definition: what stands in it, and what follows when values or fields move.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { elementMaker, keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { followAreas } from '#xlsx/edit/pivots/cache/follow-items.ts';
import { settleList } from '#xlsx/markup/settle-list.ts';
import { valuesReference } from '#xlsx/pivots/model/definition.ts';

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
  readonly criterion: LosslessNode;
  readonly extensions?: LosslessNode;
}

/** Takes filters out that aren't kept, then adds one. */
export function changeFilters(
  root: LosslessNode,
  isKept: (filter: LosslessNode) => boolean,
  added?: NewFilter,
): void {
  const list = ensureChild(root, 'filters');
  const id = Math.max(0, ...elements(list).map(each => Number(attribute(each, 'id') ?? 0))) + 1;
  keepChildren(list, isKept);
  if (added) list.children.push(filterElement(root, id, added));
  settleList(root, 'filters');
}

function filterElement(root: LosslessNode, id: number, filter: NewFilter): LosslessNode {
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
export function followValues(root: LosslessNode, now: readonly number[]): void {
  const isGone = (entry: LosslessNode) => {
    const value = attribute(entry, 'iMeasureFld');
    if (value === undefined) return false;
    setAttribute(entry, 'iMeasureFld', now[Number(value)] ?? -1);
    return (now[Number(value)] ?? -1) < 0;
  };
  if (first(root, 'filters')) changeFilters(root, filter => !isGone(filter));
  followAreas(root, String(valuesReference), place => now[place] ?? -1);
  for (const field of elements(first(root, 'pivotFields'))) {
    const scope = first(field, 'autoSortScope');
    const reference = walk(scope, 'reference').find(
      entry => attribute(entry, 'field') === String(valuesReference),
    );
    const place = first(reference, 'x');
    if (!place) continue;
    const next = now[Number(attribute(place, 'v') ?? 0)] ?? -1;
    if (next < 0) keepChildren(field, each => each !== scope);
    else setAttribute(place, 'v', next);
  }
}
