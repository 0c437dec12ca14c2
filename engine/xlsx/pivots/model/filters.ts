// Filters of a PivotTable that ask for more than that an item is ticked: by labels, dates, or one of the values.
import { attr, attrIfAny, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Condition, Operator } from '#xlsx/filters/column-filter.ts';
import { decodeXstring } from '#xlsx/read/cells/shared-strings.ts';

/** Keeps the largest or smallest items. */
export interface TopFilter {
  readonly field: number;
  /** The value field that decides. */
  readonly value: number;
  readonly kind: 'count' | 'percent' | 'sum';
  readonly amount: number;
  readonly isTop: boolean;
}

/** Keeps the items whose label, date or result is as the conditions say. */
export interface ConditionFilter {
  readonly field: number;
  readonly about: 'label' | 'date' | 'value';
  /** The value field, where the filter is about one. */
  readonly value: number;
  /** All conditions have to hold, not just one. */
  readonly and: boolean;
  readonly conditions: readonly Condition[];
  /** A period that moves with today's date, or a month or quarter of any year, in place of conditions. */
  readonly period: string | undefined;
  /** As the file calls it, such as "captionContains", with the texts that somebody typed. */
  readonly type: string;
  readonly texts: readonly string[];
  /** A timeline's filter has the name of its cache. */
  readonly name: string | undefined;
}

const topKinds = ['count', 'percent', 'sum'] as const;

export function readTopFilter(node: XmlNode): TopFilter | undefined {
  const kind = topKinds.find(each => each === attr(node, 'type'));
  const columns = columnsOf(node);
  const top = child(columns[0], 'top10');
  const amount = numberAttr(top, 'val');
  const value = numberAttr(node, 'iMeasureFld');
  if (!kind || columns.length !== 1 || amount === undefined || value === undefined) return undefined;
  return { field: numberAttr(node, 'fld', 0), value, kind, amount, isTop: booleanAttr(top, 'top') ?? true };
}

/** Nothing for a filter whose criterion the program doesn't know. */
export function readConditionFilter(node: XmlNode): ConditionFilter | undefined {
  const type = attr(node, 'type');
  const columns = columnsOf(node);
  if (columns.length !== 1 || numberAttr(node, 'iMeasureHier') !== undefined) return undefined;
  const about = type.startsWith('caption') ? 'label' : type.startsWith('value') ? 'value' : 'date';
  const value = numberAttr(node, 'iMeasureFld');
  const custom = child(columns[0], 'customFilters');
  const listed = children(child(columns[0], 'filters'), 'filter');
  const conditions = [
    ...children(custom, 'customFilter').map(each => ({
      operator: attr(each, 'operator', 'equal') as Operator,
      value: decodeXstring(attr(each, 'val')),
    })),
    ...listed.map(each => ({ operator: 'equal' as const, value: decodeXstring(attr(each, 'val')) })),
  ];
  const period = attrIfAny(child(columns[0], 'dynamicFilter'), 'type');
  if ((about === 'value' && value === undefined) || (conditions.length === 0 && period === undefined))
    return undefined;
  return {
    field: numberAttr(node, 'fld', 0),
    about,
    value: value ?? 0,
    and: booleanAttr(custom, 'and') ?? false,
    conditions,
    period,
    type,
    texts: ['stringValue1', 'stringValue2'].flatMap(key => attrIfAny(node, key) ?? []).map(decodeXstring),
    name: attrIfAny(node, 'name'),
  };
}

const columnsOf = (node: XmlNode) => children(child(node, 'autoFilter'), 'filterColumn');
