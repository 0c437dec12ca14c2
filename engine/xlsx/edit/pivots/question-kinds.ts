// The edits that ask more of a PivotTable: filters by conditions, and what is calculated from its fields and items.
import { namedAs } from '#core/checks/file-names.ts';
import { listOf } from '#core/checks/list-checks.ts';
import {
  all,
  type Check,
  nullOr,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireNonNegativeInteger,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { calculateField } from '#xlsx/edit/pivots/fields/calculate-field.ts';
import { calculateItem, moveCalculatedItem } from '#xlsx/edit/pivots/fields/calculate-item.ts';
import { fieldNamed, itemsOf } from '#xlsx/edit/pivots/fields/change-items.ts';
import { changeField, type FieldOptions } from '#xlsx/edit/pivots/fields/field-options.ts';
import { groupItems } from '#xlsx/edit/pivots/fields/group-items.ts';
import { nameLabel } from '#xlsx/edit/pivots/fields/name-label.ts';
import { clearFilters } from '#xlsx/edit/pivots/filters/clear-filters.ts';
import { type Comparison, comparisons, filterField } from '#xlsx/edit/pivots/filters/filter-field.ts';
import { clearReport } from '#xlsx/edit/pivots/report/clear-report.ts';
import { showFilterPages } from '#xlsx/edit/pivots/report/filter-pages.ts';
import { moveReport, moveToNewSheet } from '#xlsx/edit/pivots/report/move-report.ts';
import { changeOptions, optionFlags, type StoredOptions } from '#xlsx/edit/pivots/report/stored-options.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseCellInput } from '#xlsx/entry/parse-cell-input.ts';
import type { TopFilter } from '#xlsx/pivots/model/filters.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';
import { reportHere } from './report-here.ts';

/** A date or number as the person writes it, as filters store it. */
function storedOperand({ book, options }: WorkbookEditor, text: string, isDate: boolean): string {
  // The text is read like an entry in a cell, with the workbook's date system and the person's
  // locale, so that a date becomes the same number that a cell would hold.
  const read = parseCellInput(text, book.date1904, options.locale);
  // Filters store numbers as text, so “100” is read as 100 and comes back as “100”, while a date
  // comes back as its serial number.
  if (read.kind === 'value' && typeof read.value === 'number') return String(read.value);
  // Only a date has to be readable as a number; for a value comparison, other text passes through
  // unchanged.
  if (isDate) throw new UserFacingError(tr('“{text}” is no date.', { text }));
  return text;
}

/**
 * These entries are spread into `pivotKinds`. Each of them looks the report up before it changes
 * anything, so a cell outside a PivotTable leaves the workbook as it was. Where there is a
 * `cover`, it is passed on as given, undefined included.
 */
export const questionKinds = {
  top_pivot: kind<{
    readonly field: string;
    readonly by: string;
    /**
     * Null takes the filter away; a number must be above zero.
     */
    readonly amount: number | null;
    readonly kind?: TopFilter['kind'];
    readonly smallest?: boolean;
    readonly cover?: boolean;
  }>({
    fields: {
      field: requireString,
      by: requireString,
      amount: nullOr(requirePositive),
      kind: optional(oneOf('count', 'percent', 'sum')),
      smallest: optionalBoolean,
      cover: optionalBoolean,
    },
    step: () => tr('Filter'),
    // The argument `kind` gets another name here, since `kind` is also the function that builds
    // these entries.
    run(editor, place, { field, by, amount, kind: counted = 'count', smallest = false, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // An amount of 10 with nothing else set gives a filter of kind “count” with `isTop` true,
      // the ten largest. With `smallest` the same filter has `isTop` false. No amount gives no
      // filter at all.
      const filter =
        amount === null
          ? undefined
          : ({ about: 'top', by, amount, kind: counted, isTop: !smallest } as const);
      filterField(editor, sheet, part, field, filter, cover);
    },
    help: 'Keeps the “amount” items of a field in the PivotTable at “at” whose value “by” is largest; null keeps all.',
  }),
  condition_pivot: kind<{
    readonly field: string;
    readonly about?: 'label' | 'date' | 'value';
    readonly comparison?: Comparison;
    /**
     * Operands come as typed text and are turned into stored numbers only for dates and values.
     */
    readonly values?: readonly string[];
    readonly by?: string;
    readonly period?: string;
    readonly cover?: boolean;
  }>({
    fields: {
      field: requireString,
      about: optional(oneOf('label', 'date', 'value')),
      comparison: optional(oneOf(...comparisons)),
      values: optional(listOf(requireString)),
      by: optionalString,
      period: optional(all(requireString, namedAs('DynamicFilterType'))),
      cover: optionalBoolean,
    },
    step: () => tr('Filter'),
    // `values` falls back to an empty list, so a comparison without operands gets as far as
    // `filterField`, and the mapping below needs no check.
    run(editor, place, { field, about, comparison, values = [], by, period, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // A period decides alone: `about`, `comparison` and `values` are not looked at once it is
      // given.
      if (period !== undefined) {
        filterField(editor, sheet, part, field, { about: 'date', period }, cover);
        return;
      }
      // A condition needs both parts. With either left out, the filter of the field is taken away,
      // so {"field": "Region"} alone clears it.
      if (!about || !comparison) {
        filterField(editor, sheet, part, field, undefined, cover);
        return;
      }
      // Labels are compared as text and must keep their spelling, so “007” stays “007”. Dates and
      // values go through `storedOperand`, which throws for a date it can't read before any filter
      // is changed.
      const stored =
        about === 'label' ? values : values.map(text => storedOperand(editor, text, about === 'date'));
      // `by` is added only when given, so the filter has no such key with undefined in it.
      const filter = { about, comparison, values: stored, ...(by !== undefined && { by }) };
      filterField(editor, sheet, part, field, filter, cover);
    },
    help: 'Keeps the items of a field in the PivotTable at “at” whose label, date or value “by” is as asked: {"about": "value", "by": "Sum of Amount", "comparison": "greaterThan", "values": ["100"]}, or a “period” such as thisMonth. Without either, all items stay.',
  }),
  field_pivot: kind<{ readonly field: string; readonly cover?: boolean } & FieldOptions>({
    fields: {
      field: requireString,
      caption: optional(stringOrNull),
      subtotals: optionalBoolean,
      blankRows: optionalBoolean,
      repeatLabels: optionalBoolean,
      cover: optionalBoolean,
    },
    step: () => tr('Field Settings'),
    // The options keep three cases of `caption` apart: left out, null and a text.
    run(editor, place, { field, cover, ...options }) {
      const { sheet, part } = reportHere(editor, place);
      changeField(editor, sheet, part, field, options, cover);
    },
    help: 'Changes a field of the PivotTable at “at”: its “caption”, and whether it has subtotals, blank rows and repeated labels.',
  }),
  page_pivot: kind<{ readonly field: string }>({
    fields: { field: requireString },
    step: () => tr('Show Report Filter Pages'),
    run(editor, place, { field }) {
      const { sheet, part } = reportHere(editor, place);
      // The name is resolved to the field first, since `showFilterPages` doesn't take the typed
      // name.
      showFilterPages(editor, sheet, part, fieldNamed(editor, part, field));
    },
    help: 'Makes a sheet for each item of a report filter of the PivotTable at “at”, with the report for that item alone.',
  }),
  name_pivot_label: kind<{ readonly text: string }>({
    fields: { text: requireString },
    step: () => tr('Typing'),
    run(editor, place, { text }) {
      const { sheet, part } = reportHere(editor, place);
      // The active cell itself counts here, not just the report around it: the label that stands
      // there decides whether a value, a field or an item gets the name.
      nameLabel(editor, sheet, part, place.active, text);
    },
    help: 'Gives the value, field or item whose label stands at “at” in a PivotTable another name there.',
  }),
  clear_pivot: kind({
    fields: {},
    step: () => tr('Clear All'),
    run(editor, place) {
      const { sheet, part } = reportHere(editor, place);
      clearReport(editor, sheet, part);
    },
    help: 'Takes all fields out of the PivotTable at “at”.',
  }),
  move_pivot: kind<{ readonly to?: string; readonly cover?: boolean }>({
    fields: { to: optionalString, cover: optionalBoolean },
    step: () => tr('Move PivotTable'),
    run(editor, place, { to, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // Without a target the report goes to a sheet of its own, where `cover` has no use.
      if (to === undefined) {
        moveToNewSheet(editor, sheet, part);
        return;
      }
      // A target without a sheet name is read against the sheet on which the report stands now.
      const target = referencedRange(editor.book, sheet, to);
      if (!target) throw new UserFacingError(tr('Enter a cell such as B4 or Sales!B4.'));
      // Only the upper left cell of the target counts, so Sales!B4:D9 moves the report to B4.
      const { top: row, left: column } = target.range;
      moveReport(editor, sheet, part, target.sheet, { row, column }, cover);
    },
    help: 'Takes the PivotTable at “at” to another cell, such as Sales!B4, or to a new sheet.',
  }),
  group_pivot_items: kind<{
    readonly field: string;
    readonly items: readonly string[];
    readonly cover?: boolean;
  }>({
    fields: { field: requireString, items: listOf(requireString), cover: optionalBoolean },
    step: () => tr('Group'),
    run(editor, place, { field, items, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // The labels are matched to items of the field before `groupItems` starts, so what it gets
      // are items and not typed text.
      groupItems(editor, sheet, part, field, itemsOf(editor, part, field, items), cover);
    },
    help: 'Puts items of a field in the PivotTable at “at” together, such as East and West, in a group of their own.',
  }),
  clear_pivot_filters: kind<{ readonly field?: string; readonly cover?: boolean }>({
    fields: { field: optionalString, cover: optionalBoolean },
    step: () => tr('Clear Filter'),
    run(editor, place, { field, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // An undefined `field` is passed on and stands for all fields.
      clearFilters(editor, sheet, part, field, cover);
    },
    help: 'Lets all items of a field of the PivotTable at “at” count again, or of all fields.',
  }),
  option_pivot: kind<Partial<StoredOptions> & { readonly cover?: boolean }>({
    fields: {
      ...(Object.fromEntries(optionFlags.map(flag => [flag, optionalBoolean])) as Record<
        (typeof optionFlags)[number],
        Check
      >),
      emptyCells: optional(stringOrNull),
      errorValues: optional(stringOrNull),
      indent: optional(requirePositive),
      reportFilterColumns: optional(requireNonNegativeInteger),
      cover: optionalBoolean,
    },
    step: () => tr('PivotTable Options'),
    // Each name in `optionFlags` is accepted as an optional boolean, so a flag added to that list
    // is accepted here, too. `emptyCells` and `errorValues` may also be null, which is not the
    // same as being left out.
    run(editor, place, { cover, ...options }) {
      const { sheet, part } = reportHere(editor, place);
      changeOptions(editor, sheet, part, options, cover);
    },
    help: 'Sets options of the PivotTable at “at”, such as {"emptyCells": "-", "refreshOnOpen": true}.',
  }),
  calculate_pivot: kind<{ readonly name: string; readonly formula: string | null; readonly cover?: boolean }>(
    {
      fields: { name: requireString, formula: nullOr(requireString), cover: optionalBoolean },
      step: () => tr('Calculated Field'),
      run(editor, place, { name, formula, cover }) {
        const { sheet, part } = reportHere(editor, place);
        // A null `formula` goes through the same call; it is the request to remove the calculated
        // field.
        calculateField(editor, sheet, part, name, formula, cover);
      },
      help: 'Adds or changes a value in the PivotTable at “at” that is calculated from the sums of its fields, such as =Amount*0.2; null removes it.',
    },
  ),
  calculate_pivot_item: kind<{
    readonly field: string;
    readonly name: string;
    readonly formula: string | null;
  }>({
    fields: { field: requireString, name: requireString, formula: nullOr(requireString) },
    step: () => tr('Calculated Item'),
    // The calculation belongs to a field of the cache part's report, so only `part` is passed and
    // not the sheet. There is no `cover` in this edit, so the caller can't allow covering cells
    // through it.
    run: (editor, place, { field, name, formula }) =>
      calculateItem(editor, reportHere(editor, place).part, field, name, formula),
    help: 'Adds or changes an item of a field in the PivotTable at “at” that adds or takes away others, such as =East-West; null removes it.',
  }),
  order_pivot_items: kind<{ readonly from: number; readonly to: number }>({
    fields: { from: requireNonNegativeInteger, to: requireNonNegativeInteger },
    step: () => tr('Solve Order'),
    // Both are places in the order of calculation. The checks let 0 and above through; whether a
    // calculated item stands at that place is not checked here.
    run: (editor, place, { from, to }) =>
      moveCalculatedItem(editor, reportHere(editor, place).part, from, to),
    help: 'Moves a calculated item of the PivotTable at “at” to another place in the order of calculation.',
  }),
};
