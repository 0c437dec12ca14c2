// Filters of a field that ask for more than ticked items: its labels, its dates, or what a value gives for its items.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { fieldNamed } from '#xlsx/edit/pivots/fields/change-items.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { formerReport, writeReport } from '#xlsx/edit/pivots/report/write-report.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { ColumnFilter, Condition, Operator } from '#xlsx/filters/column-filter.ts';
import { criterionElement } from '#xlsx/filters/column-filter.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { ConditionFilter, TopFilter } from '#xlsx/pivots/model/filters.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';
import { changeFilters, type NewFilter } from './stored-filters.ts';

/**
 * Turns a filter that somebody asks for into the stored filter of a report's definition, and back
 * into what a dialog shows. `filterField` finds the field and the value, has the criterion built
 * in the terms of cell filters, swaps it for the field's former filters and writes the report
 * again. The names of stored types are derived from the comparisons in one place, `typeOf`, which
 * both directions use, so they can't drift apart.
 */
export const comparisons = [
  'equal',
  'notEqual',
  'beginsWith',
  'notBeginsWith',
  'endsWith',
  'notEndsWith',
  'contains',
  'notContains',
  'greaterThan',
  'greaterThanOrEqual',
  'lessThan',
  'lessThanOrEqual',
  'between',
  'notBetween',
] as const;
export type Comparison = (typeof comparisons)[number];

/** Dates are whole serial numbers. */
export type FieldFilter =
  | {
      readonly about: 'label' | 'date' | 'value';
      readonly comparison: Comparison;
      /**
       * The conditions read a second entry just for `between` and `notBetween`; missing entries
       * count as empty texts.
       */
      readonly values: readonly string[];
      /** The value field that is asked for. */
      readonly by?: string;
    }
  /** A period that moves with today's date, or a month or quarter of any year. */
  | { readonly about: 'date'; readonly period: string }
  | ({ readonly about: 'top'; readonly by: string } & Omit<TopFilter, 'field' | 'value'>);

/** Each kind takes the place of the one before; without a filter, all of the field's go. Call it within a step. */
export function filterField(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  name: string,
  filter: FieldFilter | undefined,
  mayCover = false,
): void {
  assertEditable(editor.book, part);
  const at = fieldNamed(editor, part, name);
  const { values } = definitionOf(editor.book, part);
  const by = filter && 'by' in filter ? filter.by : undefined;
  // Stays -1 for filters on labels and dates, which name no value field. The next check lets that
  // pass for them, but not for a filter that needs a value.
  const value = values.findIndex(each => each.name.toLowerCase() === by?.toLowerCase());
  if ((by !== undefined || filter?.about === 'value') && value < 0)
    throw new PivotTableError(tr('The PivotTable has no field “{name}”.', { name: by ?? '' }));
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    const added = filter && storedFilter(root, at, filter, value < 0 ? undefined : value);
    // With `multipleFieldFilters` at 0, a field can have one filter at a time, so a new one pushes
    // out all kinds. Without the attribute, several kinds stand side by side.
    const isOnly = !filter || attribute(root, 'multipleFieldFilters') === '0';
    // Filters of other fields stay, and so do those with a name, which belong to timelines. Of the
    // rest, a new filter replaces its own kind, told by `iMeasureFld`: one that asks for a value
    // removes the former value filter and leaves a label filter alone.
    const isKept = (element: LosslessNode) => {
      if (attribute(element, 'fld') !== String(at) || attribute(element, 'name') !== undefined) return true;
      return !isOnly && (attribute(element, 'iMeasureFld') !== undefined) !== (added?.value !== undefined);
    };
    changeFilters(root, isKept, added);
    // Ticked items are a filter as well: where one filter is allowed, or all go, the hidden marks
    // `h` have to go too.
    if (isOnly) {
      const field = elements(first(root, 'pivotFields'), 'pivotField')[at];
      for (const entry of elements(first(field, 'items'))) removeAttribute(entry, 'h');
    }
    return true;
  });
  writeReport(editor, ref, part, before, mayCover);
}

function storedFilter(
  root: LosslessNode,
  field: number,
  filter: FieldFilter,
  value: number | undefined,
): NewFilter {
  // Elements are made in the namespace of the root, so that they fit the markup around them.
  const element = (asked: ColumnFilter) => criterionElement(asked, local => sameNamespace(root, local));
  if (filter.about === 'top') {
    const { kind, amount, isTop } = filter;
    const criterion = element({ kind: 'top10', top: isTop, percent: kind === 'percent', value: amount });
    // The amount stands in the criterion twice, as its value and as `filterVal`.
    setAttribute(criterion, 'filterVal', amount);
    return { field, type: kind, value, criterion };
  }
  if ('period' in filter)
    return { field, type: filter.period, criterion: element({ kind: 'date', type: filter.period }) };
  const { about, comparison, values } = filter;
  const { and, conditions } = conditionsOf(comparison, values);
  const criterion = element({ kind: 'custom', and, conditions });
  // For labels, the conditions hold patterns such as "*north*", so the plain text is kept beside
  // them. Dates and values can be read back from their conditions.
  const texts = about === 'label' ? values.map(escapedText) : [];
  return { field, type: typeOf(about, comparison), value, texts, criterion };
}

/** What the dialog of a stored filter shows; `values` names the value fields. */
export function askedFilter(filter: ConditionFilter, values: readonly string[]): FieldFilter {
  // The way back from `storedFilter`: texts are preferred, as conditions may carry added stars.
  // The comparison is found by trying which one gives the stored type; a type that none gives is
  // shown as `equal`.
  const { about, type, texts, conditions, period, value } = filter;
  if (period !== undefined) return { about: 'date', period };
  return {
    about,
    comparison: comparisons.find(each => typeOf(about, each) === type) ?? 'equal',
    values: texts.length > 0 ? texts : conditions.map(each => each.value),
    ...(about === 'value' && { by: values[value] ?? '' }),
  };
}

/**
 * Four comparisons of dates have names of their own; the others follow the usual pattern, such as
 * "dateBetween".
 */
const dateTypes: Readonly<Partial<Record<Comparison, string>>> = {
  lessThan: 'dateOlderThan',
  lessThanOrEqual: 'dateOlderThanOrEqual',
  greaterThan: 'dateNewerThan',
  greaterThanOrEqual: 'dateNewerThanOrEqual',
};

/**
 * A label with `contains` gives "captionContains", a value with `greaterThan` gives
 * "valueGreaterThan", and a date with `lessThan` gives "dateOlderThan".
 */
function typeOf(about: 'label' | 'date' | 'value', comparison: Comparison): string {
  const prefix = about === 'label' ? 'caption' : about;
  const usual = prefix + comparison[0]!.toUpperCase() + comparison.slice(1);
  return about === 'date' ? (dateTypes[comparison] ?? usual) : usual;
}

/** As filters of cells ask for it; stars and question marks in the texts stand for others there, too. */
function conditionsOf(
  comparison: Comparison,
  [one = '', other = '']: readonly string[],
): { readonly and: boolean; readonly conditions: readonly Condition[] } {
  const only = (operator: Operator, value: string) => ({ and: true, conditions: [{ operator, value }] });
  const pattern = {
    beginsWith: `${one}*`,
    endsWith: `*${one}`,
    contains: `*${one}*`,
  };
  switch (comparison) {
    case 'beginsWith':
    case 'endsWith':
    case 'contains':
      return only('equal', pattern[comparison]);
    // The negated forms use the same pattern with `notEqual`: for "No", it is anything that
    // doesn't match "No*".
    case 'notBeginsWith':
      return only('notEqual', pattern.beginsWith);
    case 'notEndsWith':
      return only('notEqual', pattern.endsWith);
    case 'notContains':
      return only('notEqual', pattern.contains);
    case 'between':
      return {
        and: true,
        conditions: [
          { operator: 'greaterThanOrEqual', value: one },
          { operator: 'lessThanOrEqual', value: other },
        ],
      };
    // Joined by "or", since no value is below the one bound and above the other. With 10 and 20, 9
    // and 21 pass, while the bounds themselves don't, just as `between` includes them.
    case 'notBetween':
      return {
        and: false,
        conditions: [
          { operator: 'lessThan', value: one },
          { operator: 'greaterThan', value: other },
        ],
      };
    // The comparisons left over are spelled like the operators of cell filters, so they pass
    // through unchanged.
    default:
      return only(comparison, one);
  }
}
