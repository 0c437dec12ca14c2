// The edits of PivotTables.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  isNumber,
  must,
  nullOr,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  requireBoolean,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { changingSource } from '#xlsx/edit/pivots/cache/change-source.ts';
import { refreshingAllReports, refreshingReport } from '#xlsx/edit/pivots/cache/refresh.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import {
  expandingItems,
  filteringItems,
  itemsOf,
  sortingItems,
} from '#xlsx/edit/pivots/fields/change-items.ts';
import { type Grouping, groupField, ungroupField } from '#xlsx/edit/pivots/fields/group-field.ts';
import { type Arrangement, arrangingReport } from '#xlsx/edit/pivots/report/arrange.ts';
import { insertReport, sourceOf } from '#xlsx/edit/pivots/report/insert-report.ts';
import { changeReport, type ReportOptions } from '#xlsx/edit/pivots/report/report-options.ts';
import { showingDetails } from '#xlsx/edit/pivots/report/show-details.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { shownAs } from '#xlsx/pivots/layout/show-as.ts';
import type { PivotSource } from '#xlsx/pivots/model/cache.ts';
import { summaryKinds } from '#xlsx/pivots/model/definition.ts';
import { dateLevels } from '#xlsx/pivots/model/groups.ts';
import { typedRange } from '#xlsx/read/referenced-range.ts';
import { questionKinds } from './question-kinds.ts';
import { reportHere } from './report-here.ts';

/**
 * Maps the name of each PivotTable edit to the checks of its arguments, the label of its step, the
 * work itself and a help text. Nearly all of the edits first find the report under the active cell
 * with `reportHere`, which throws if there is none, and then hand its sheet and part to a function
 * that changes it. Creating a report and refreshing all of them do without that search. Some edits
 * return or delegate to paced work, which goes on only as the caller drives it. Sources typed as
 * text go through `sourceNamed`.
 */
const limit = must(
  value => typeof value === 'string' || isNumber(value),
  'must be a number, or a date as it is typed',
);

/**
 * Only the type of the entries is checked here; whether a field of that name exists is found out
 * when the arrangement is written.
 */
const names = listOf(requireString);

/**
 * The four lists are required, since an arrangement replaces the former one as a whole: a field
 * that is in none of them leaves the report. Creating a report loosens this and fills the gaps
 * itself.
 */
const arrangement = {
  rows: names,
  columns: names,
  filters: names,
  values: listOf(
    record({
      field: requireString,
      summary: optional(oneOf(...summaryKinds)),
      name: optionalString,
      showAs: optional(oneOf(...shownAs)),
      baseField: optionalString,
      baseItem: optionalString,
      numberFormat: optionalString,
    }),
  ),
  valuesOnRows: optionalBoolean,
};

/**
 * The kinds that are spread in come first, so an entry below with the same name would replace the
 * one from there.
 */
export const pivotKinds = {
  ...questionKinds,
  create_pivot: kind<{
    readonly source: string;
    readonly fields?: Partial<Arrangement>;
    readonly cover?: boolean;
  }>({
    fields: {
      source: requireString,
      fields: optional(
        record({
          ...arrangement,
          rows: optional(names),
          columns: optional(names),
          filters: optional(names),
          values: optional(arrangement.values),
        }),
      ),
      cover: optionalBoolean,
    },
    step: () => tr('Insert PivotTable'),
    // A generator, because arranging the fields may pause; inserting the report itself runs in one
    // go.
    *run(editor, { sheet, active }, { source, fields, cover }) {
      // The source is worked out before the insertion starts, so a reference that isn't valid
      // throws while the workbook is still unchanged. The part that comes back is what the
      // arrangement below works on.
      const part = insertReport(editor, sheet, active, sourceNamed(editor, sheet, source), cover);
      // Arranging needs all four lists, while the caller may give only some: {"rows": ["Region"]}
      // becomes rows with Region and three empty lists.
      const none = { rows: [], columns: [], filters: [], values: [] };
      if (fields) yield* arrangingReport(editor, sheet, part, { ...none, ...fields }, cover);
      // The result is the single cell the report was asked for, not the whole area that it fills.
      return { top: active.row, bottom: active.row, left: active.column, right: active.column };
    },
    help: 'Puts a PivotTable at “at” that sums up the cells of “source”, such as Sales!A1:D99 or a table’s name; “fields” as in arrange_pivot.',
  }),
  arrange_pivot: kind<Arrangement & { readonly cover?: boolean }>({
    fields: { ...arrangement, cover: optionalBoolean },
    step: () => tr('PivotTable Fields'),
    // `cover` is a permission for this one edit and no part of the arrangement, so it is split off
    // and passed by itself.
    run(editor, place, { cover, ...arrangement }) {
      const { sheet, part } = reportHere(editor, place);
      // Calling a generator function runs none of its body yet, so the paced work has to be
      // returned to the caller. The search for the report above has run by then, so a wrong cell
      // fails at once.
      return arrangingReport(editor, sheet, part, arrangement, cover);
    },
    help: 'Which fields the PivotTable at “at” shows: {"rows": ["Region"], "columns": [], "filters": [], "values": [{"field": "Amount", "summary": "sum"}]}; a value may have “showAs”, such as "percentOfTotal", or "difference" with “baseField” and “baseItem”.',
  }),
  change_pivot: kind<ReportOptions & { readonly cover?: boolean }>({
    fields: {
      name: optionalString,
      style: optionalString,
      rowHeaders: optionalBoolean,
      columnHeaders: optionalBoolean,
      rowStripes: optionalBoolean,
      columnStripes: optionalBoolean,
      form: optional(oneOf('compact', 'outline', 'tabular')),
      totalRow: optionalBoolean,
      totalColumn: optionalBoolean,
      subtotals: optional(oneOf('top', 'bottom', 'none')),
      blankRows: optionalBoolean,
      repeatLabels: optionalBoolean,
      cover: optionalBoolean,
    },
    step: () => tr('PivotTable Options'),
    // What remains in `options` are just the settings that the caller gave, so `changeReport` can
    // tell those left out from those set to false.
    run(editor, place, { cover, ...options }) {
      const { sheet, part } = reportHere(editor, place);
      changeReport(editor, sheet, part, options, cover);
    },
    help: 'How the PivotTable at “at” is laid out and looks: its form, totals, and a style such as PivotStyleMedium2.',
  }),
  filter_pivot: kind<{
    readonly field: string;
    /**
     * Null and an empty list differ: null lifts the filter, an empty list names no item.
     */
    readonly items: readonly string[] | null;
    readonly cover?: boolean;
  }>({
    fields: { field: requireString, items: nullOr(names), cover: optionalBoolean },
    step: () => tr('Filter'),
    run(editor, place, { field, items, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // Null skips the lookup and is passed on as it is. An empty list is truthy, so it goes
      // through `itemsOf` like any other list.
      return filteringItems(editor, sheet, part, field, items && itemsOf(editor, part, field, items), cover);
    },
    help: 'Counts only records whose “field” is one of the items, as the PivotTable at “at” shows them; null counts all.',
  }),
  sort_pivot: kind<{ readonly field: string; readonly descending?: boolean; readonly by?: string }>({
    fields: { field: requireString, descending: optionalBoolean, by: optionalString },
    step: () => tr('Sort'),
    // Without `by` the items are sorted by themselves; `descending` then still applies.
    run(editor, place, { field, descending = false, by }) {
      const { sheet, part } = reportHere(editor, place);
      return sortingItems(editor, sheet, part, field, descending, by);
    },
    help: 'Sorts the items of a field in the PivotTable at “at”, by themselves or by a value such as “Sum of Amount”.',
  }),
  expand_pivot: kind<{
    readonly field: string;
    readonly open: boolean;
    readonly items?: readonly string[];
    readonly cover?: boolean;
  }>({
    fields: { field: requireString, open: requireBoolean, items: optional(names), cover: optionalBoolean },
    // One kind serves both directions, so the label of the step follows the argument.
    step: ({ open }) => (open ? tr('Expand') : tr('Collapse')),
    run(editor, place, { field, open, items, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // Items left out stay undefined, which `expandingItems` gets in place of a list. An empty
      // list is looked up instead, so it doesn't mean the same as no list.
      const named = items && itemsOf(editor, part, field, items);
      return expandingItems(editor, sheet, part, field, open, named, cover);
    },
    help: 'Shows or hides what is within the items of a field in the PivotTable at “at”.',
  }),
  group_pivot: kind<{ readonly field: string; readonly cover?: boolean } & Grouping>({
    fields: {
      field: requireString,
      levels: optional(listOf(oneOf(...dateLevels))),
      interval: optional(requirePositive),
      start: optional(limit),
      end: optional(limit),
      cover: optionalBoolean,
    },
    step: () => tr('Group'),
    // The rest holds `levels`, `interval`, `start` and `end`, whichever were given. The checks
    // look at each of them alone, so whether they fit together and fit the field is not settled
    // here.
    run(editor, place, { field, cover, ...grouping }) {
      const { sheet, part } = reportHere(editor, place);
      groupField(editor, sheet, part, field, grouping, cover);
    },
    help: 'Groups a field of the PivotTable at “at”: dates by “levels” such as ["months", "years"], numbers by an “interval”, from “start” to “end”. Days alone may have an interval, too, such as 7.',
  }),
  ungroup_pivot: kind<{ readonly field: string; readonly cover?: boolean }>({
    fields: { field: requireString, cover: optionalBoolean },
    step: () => tr('Ungroup'),
    run(editor, place, { field, cover }) {
      const { sheet, part } = reportHere(editor, place);
      ungroupField(editor, sheet, part, field, cover);
    },
    help: 'Takes the groups of a field in the PivotTable at “at” away.',
  }),
  source_pivot: kind<{ readonly source: string; readonly cover?: boolean }>({
    fields: { source: requireString, cover: optionalBoolean },
    step: () => tr('Change Data Source'),
    run(editor, place, { source, cover }) {
      const { sheet, part } = reportHere(editor, place);
      // The sheet of the report is the home of the reference, so that is where cells typed without
      // a sheet name are looked for.
      return changingSource(editor, part, sourceNamed(editor, sheet, source), cover);
    },
    help: 'Lets the PivotTable at “at” show other cells, such as Sales!A1:D99, or a table.',
  }),
  refresh_pivot: kind<{ readonly all?: boolean; readonly cover?: boolean }>({
    fields: { all: optionalBoolean, cover: optionalBoolean },
    step: ({ all = false }) => (all ? tr('Refresh All') : tr('Refresh')),
    run(editor, place, { all = false, cover }) {
      // With `all` the place isn't looked at, so no report needs to stand there. `cover` goes only
      // to the refresh of a single report.
      return all
        ? refreshingAllReports(editor)
        : refreshingReport(editor, reportHere(editor, place).part, cover);
    },
    // Must agree with `run`: only with `all` does it work without a report at the active cell.
    anywhere: ({ all = false }) => all,
    help: 'Reads the source of the PivotTable at “at” again, or of all.',
  }),
  detail_pivot: kind({
    fields: {},
    step: () => tr('Show Details'),
    // The active cell goes along with the report, because it tells which value the records are
    // wanted for.
    run: (editor, place) => showingDetails(editor, reportHere(editor, place), place.active),
    help: 'Lists the records behind the value of a PivotTable at “at”, on a new sheet.',
  }),
};

/** A table or a name, or cells or whole columns, which may be on another sheet. */
function sourceNamed({ book }: WorkbookEditor, home: Sheet, text: string): NonNullable<PivotSource> {
  // Cells and columns are tried first; only text that can't be read as a range is taken for a
  // name.
  const found = typedRange(book, home, text);
  if (found) return sourceOf(found.sheet, found.range);
  // An exclamation mark shows that cells on a sheet were meant, so the text must not pass as a
  // name.
  if (text.includes('!')) throw new PivotTableError(tr('Reference isn’t valid.'));
  // A name is kept as text and not looked up here. The spaces go before the sign, so “ =Sales ”
  // becomes “Sales”; the other way round the leading space would hide the sign from the pattern.
  return { name: text.trim().replace(/^=/, '') };
}
