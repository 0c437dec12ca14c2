// What a filter asks of one column, in memory and as the file stores it.
import { attribute, attributes, booleanAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName, withoutPrefix } from '#core/lossless/node.ts';

/** The parts of a date, from the largest on; a group names them down to its own. */
export const dateFields = ['year', 'month', 'day', 'hour', 'minute', 'second'] as const;
export type DateField = (typeof dateFields)[number];

/** All dates that agree in the named parts, such as a month. Months count from 1. */
export type DateGroup = { readonly grouping: DateField; readonly year: number } & Readonly<
  Partial<Record<DateField, number>>
>;

export type Operator =
  'equal' | 'notEqual' | 'greaterThan' | 'greaterThanOrEqual' | 'lessThan' | 'lessThanOrEqual';

export interface Condition {
  readonly operator: Operator;
  /** A number or a text, in which `*` and `?` stand for others. */
  readonly value: string;
}

export type ColumnFilter =
  | {
      readonly kind: 'values';
      /** As the cells show them. */
      readonly texts: readonly string[];
      readonly blanks: boolean;
      readonly dates: readonly DateGroup[];
    }
  | { readonly kind: 'custom'; readonly and: boolean; readonly conditions: readonly Condition[] }
  | { readonly kind: 'top10'; readonly top: boolean; readonly percent: boolean; readonly value: number }
  | { readonly kind: 'average'; readonly above: boolean }
  /** A period that moves with today's date, or a month or quarter of any year. */
  | { readonly kind: 'date'; readonly type: string }
  /** The format that the index names holds the color. */
  | { readonly kind: 'color'; readonly ofCell: boolean; readonly format: number | undefined }
  /** Without an index: cells without an icon. */
  | { readonly kind: 'icon'; readonly set: string; readonly index: number | undefined };

/** Nothing for a criterion that the program doesn't know. */
function readColumnFilter(column: LosslessNode): ColumnFilter | undefined {
  const criterion = elements(column).find(each => localName(each) !== 'extLst');
  if (!criterion) return undefined;
  const flag = (name: string, fallback: boolean) => booleanAttribute(criterion, name) ?? fallback;
  switch (localName(criterion)) {
    case 'filters':
      return {
        kind: 'values',
        texts: elements(criterion, 'filter').map(each => attribute(each, 'val') ?? ''),
        blanks: flag('blank', false),
        dates: elements(criterion, 'dateGroupItem').flatMap(each => readDateGroup(each) ?? []),
      };
    case 'customFilters': {
      const conditions = elements(criterion, 'customFilter').map(each => ({
        operator: (attribute(each, 'operator') ?? 'equal') as Operator,
        value: attribute(each, 'val') ?? '',
      }));
      return { kind: 'custom', and: flag('and', false) || conditions.length < 2, conditions };
    }
    case 'top10': {
      const value = Number(attribute(criterion, 'val') ?? 10);
      return { kind: 'top10', top: flag('top', true), percent: flag('percent', false), value };
    }
    case 'dynamicFilter': {
      const type = attribute(criterion, 'type') ?? '';
      if (type === 'aboveAverage' || type === 'belowAverage') {
        return { kind: 'average', above: type === 'aboveAverage' };
      }
      return { kind: 'date', type };
    }
    case 'colorFilter': {
      const format = attribute(criterion, 'dxfId');
      return {
        kind: 'color',
        ofCell: flag('cellColor', true),
        format: format === undefined ? undefined : Number(format),
      };
    }
    case 'iconFilter': {
      const index = attribute(criterion, 'iconId');
      const set = attribute(criterion, 'iconSet') ?? '3TrafficLights1';
      return { kind: 'icon', set, index: index === undefined ? undefined : Number(index) };
    }
    default:
      return undefined;
  }
}

function readDateGroup(element: LosslessNode): DateGroup | undefined {
  const grouping = (attribute(element, 'dateTimeGrouping') ?? 'year') as DateField;
  if (!dateFields.includes(grouping) || attribute(element, 'year') === undefined) return undefined;
  const parts = dateFields.flatMap(field =>
    attribute(element, field) !== undefined ? [[field, Number(attribute(element, field))] as const] : [],
  );
  return { grouping, ...Object.fromEntries(parts) } as DateGroup;
}

/** The element of a column that counts from the filter's first one; `name` puts names into the part's namespace. */
function columnElement(offset: number, filter: ColumnFilter, name: (local: string) => string): LosslessNode {
  return create(name('filterColumn'), { colId: offset }, [criterionElement(filter, name)]);
}

/** What is asked, without the column. */
export function criterionElement(filter: ColumnFilter, name: (local: string) => string): LosslessNode {
  const made = (
    local: string,
    attrs: Readonly<Record<string, string | number | undefined>>,
    children: readonly LosslessNode[] = [],
  ) => create(name(local), attrs, children);
  switch (filter.kind) {
    case 'values':
      return made('filters', { blank: filter.blanks ? 1 : undefined }, [
        ...filter.texts.map(val => made('filter', { val })),
        ...filter.dates.map(({ grouping, ...parts }) =>
          made('dateGroupItem', { ...parts, dateTimeGrouping: grouping }),
        ),
      ]);
    case 'custom': {
      const { and, conditions } = filter;
      const each = conditions.map(({ operator, value }) =>
        made('customFilter', { operator: operator === 'equal' ? undefined : operator, val: value }),
      );
      return made('customFilters', { and: and && conditions.length > 1 ? 1 : undefined }, each);
    }
    case 'top10':
      return made('top10', {
        top: filter.top ? undefined : 0,
        percent: filter.percent ? 1 : undefined,
        val: filter.value,
      });
    case 'average':
      return made('dynamicFilter', { type: filter.above ? 'aboveAverage' : 'belowAverage' });
    case 'date':
      return made('dynamicFilter', { type: filter.type });
    case 'color':
      return made('colorFilter', { dxfId: filter.format, cellColor: filter.ofCell ? undefined : 0 });
    case 'icon':
      return made('iconFilter', { iconSet: filter.set, iconId: filter.index });
  }
}

/** What the filter's element says, by the column's place in it. */
export function readFilterColumns(filter: LosslessNode): ReadonlyMap<number, ColumnFilter> {
  return new Map(
    elements(filter, 'filterColumn').flatMap(column => {
      const found = readColumnFilter(column);
      return found ? [[Number(attribute(column, 'colId') ?? 0), found] as const] : [];
    }),
  );
}

/** Replaces what is asked of one column, or of none; columns stay in their order, and those without a button so. */
export function writeFilterColumn(
  filter: LosslessNode,
  offset: number,
  next: ColumnFilter | undefined,
  name: (local: string) => string,
): void {
  const present = elements(filter, 'filterColumn');
  const columns = present.flatMap(column =>
    placeOf(column) === offset ? (withoutCriterion(column) ?? []) : [column],
  );
  const own = columns.find(column => placeOf(column) === offset);
  if (next && own) own.children.unshift(criterionElement(next, name));
  else if (next) columns.push(columnElement(offset, next, name));
  columns.sort((one, other) => placeOf(one) - placeOf(other));
  const others = filter.children.filter(node => !present.includes(node as LosslessNode));
  filter.children = [...columns, ...others];
}

const placeOf = (element: LosslessNode) => Number(attribute(element, 'colId') ?? 0);

/** Asks nothing of any column. */
export function clearFilterColumns(filter: LosslessNode): void {
  const kept = filter.children.flatMap(node =>
    typeof node !== 'string' && localName(node) === 'filterColumn' ? (withoutCriterion(node) ?? []) : [node],
  );
  filter.children = kept;
}

/** What is left to say of the column: whether it has a button. */
function withoutCriterion(element: LosslessNode): LosslessNode | undefined {
  return attribute(element, 'hiddenButton') !== undefined || attribute(element, 'showButton') !== undefined
    ? create(element.name, attributes(element))
    : undefined;
}

/** Whether any column is asked something, known or not. */
export const hasCriteria = (filter: LosslessNode | undefined): boolean =>
  elements(filter, 'filterColumn').some(column =>
    elements(column).some(({ name }) => withoutPrefix(name) !== 'extLst'),
  );
