// Examples of what is asked of PivotTables, slicers and timelines, for the tests that run all kinds of edits.

import { attr, descendants } from '#core/xml/node.ts';
import { readScenarios } from '#xlsx/edit/data/what-if/scenarios.ts';
import { sparklineGroups } from '#xlsx/grid/sparklines/sparkline-group.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { slicerItems, slicerNamed } from '#xlsx/slicers/read-slicers.ts';
import { timelineNamed } from '#xlsx/slicers/read-timelines.ts';
import type { Case } from './edit-case.ts';
import type { SheetEditRecord } from './edit-kinds.ts';

/**
 * Fills M1:O5, beside the small list in A1:C4. The days are serial numbers for 2023-03-15,
 * 2023-06-23, 2024-04-18 and 2024-07-27. East occurs twice, so that there is something to add up:
 * 10 + 2 = 12.
 */
const sales: SheetEditRecord = {
  op: 'set_cells',
  at: 'M1',
  values: [
    ['Region', 'Day', 'Amount'],
    ['East', 45_000, 10],
    ['West', 45_100, 4],
    ['North', 45_400, 1],
    ['East', 45_500, 2],
  ],
};
/**
 * Without a date format the days would be plain numbers. It comes before the report, so the
 * report's source already holds dates when timelines and date conditions ask for them.
 */
const dated: SheetEditRecord = { op: 'format_cells', at: 'N2:N5', numberFormat: 'yyyy-mm-dd' };
/**
 * A function because some cases put a second report on the same source, at I3.
 */
const reportAt = (at: string): SheetEditRecord => ({
  op: 'create_pivot',
  at,
  source: 'M1:O5',
  fields: { rows: ['Region'], columns: [], filters: [], values: [{ field: 'Amount' }] },
});
/** Rows from F4 on: East 12, North 1, West 4, and the total 17. */
const report: readonly SheetEditRecord[] = [sales, dated, reportAt('F3')];
/**
 * Both lists extend `report`, since a slicer or timeline needs the PivotTable at F3 to exist
 * first.
 */
const sliced: readonly SheetEditRecord[] = [...report, { op: 'insert_slicer', at: 'F3', field: 'Region' }];
const timed: readonly SheetEditRecord[] = [...report, { op: 'insert_timeline', at: 'F3', field: 'Day' }];

/**
 * One group of three sparklines, one for each row of B2:C4.
 */
const small: SheetEditRecord = { op: 'insert_sparklines', at: 'E2:E4', kind: 'line', source: 'B2:C4' };
/** How many sparklines each group has. */
const groups = (book: Workbook) =>
  sparklineGroups(book, book.sheets[0]!)
    .map(({ sparklines }) => sparklines.length)
    .join();

/**
 * Puts 50 into B2, so the doubling formula in C2 has to give 100 when the scenario is shown.
 */
const best: SheetEditRecord = { op: 'save_scenario', name: 'Best', cells: 'B2,B4', values: ['50', '1/2'] };
/**
 * Joins the names in stored order, so the checks below cover both which scenarios are left and how
 * they are ordered.
 */
const scenarioNames = (book: Workbook, sheet = 0) =>
  readScenarios(book, book.sheets[sheet]!)
    .scenarios.map(({ name }) => name)
    .join();

/**
 * Lists a slicer's labels in the order shown, the unchosen ones in parentheses:
 * `East,(North),West`. Without such a slicer it gives `undefined`, which equals none of the
 * expected texts.
 */
const chosen = (book: Workbook, name: string) => {
  const slicer = slicerNamed(book, book.sheets[0]!, name);
  return (
    slicer &&
    slicerItems(book, slicer)
      .map(({ label, isChosen }) => (isChosen ? label : `(${label})`))
      .join()
  );
};
const frame = ({ package: source }: Workbook, part: string) => descendants(source.xml(part), 'slicer')[0];

/**
 * The mapped type below asks for a case under each of these names, so a name added here without a
 * case doesn't compile.
 */
type AnalysisOp =
  | 'field_pivot'
  | 'clear_pivot'
  | 'move_pivot'
  | 'group_pivot_items'
  | 'save_scenario'
  | 'delete_scenario'
  | 'show_scenario'
  | 'merge_scenarios'
  | 'consolidate'
  | 'change_sparklines'
  | 'group_sparklines'
  | 'ungroup_sparklines'
  | 'point_sparklines'
  | 'clear_pivot_filters'
  | 'option_pivot'
  | 'condition_pivot'
  | 'calculate_pivot_item'
  | 'order_pivot_items'
  | 'insert_slicer'
  | 'insert_timeline'
  | 'choose_slicer'
  | 'choose_timeline'
  | 'change_slicer'
  | 'change_timeline'
  | 'connect_reports';

/**
 * Expected numbers rest on the list in A1:C4, with pear 5, apple 7.25 and pear 5 and their doubles
 * in C, and on `report` where a case starts from it.
 */
export const analysisCases: { readonly [Name in AnalysisOp]: Case<Name> | readonly Case<Name>[] } = {
  save_scenario: {
    after: [best],
    edit: { name: 'Worst', cells: '$B$3', values: ['0.5'], replaces: 'best', comment: 'rain' },
    // `replaces` finds "Best" although it is written in lower case, and the old scenario doesn't
    // stay beside the new one.
    holds: book => scenarioNames(book) === 'Worst',
  },
  delete_scenario: {
    after: [best, { ...best, name: 'Other' }],
    edit: { name: 'best' },
    // The name is matched without regard to case, and the other scenario has to survive.
    holds: book => scenarioNames(book) === 'Other',
  },
  show_scenario: { after: [best], edit: { name: 'Best' }, cells: { B2: 50, C2: 100 } },
  merge_scenarios: {
    after: [best, { ...best, sheet: 'Two', name: 'BEST' }],
    edit: { from: 'Two' },
    // "BEST" from the other sheet clashes with "Best" despite the different case, so it gets a
    // number instead of replacing it.
    holds: book => scenarioNames(book) === 'Best,BEST 2',
  },
  consolidate: [
    {
      after: [
        {
          op: 'set_cells',
          sheet: 'Two',
          at: 'A1',
          values: [
            ['Name', 'Double'],
            ['plum', 1],
            ['Pear', 2],
          ],
        },
      ],
      edit: { at: 'F1', sources: ['A1:C4', 'Two!$A$1:$B$3'], topRow: true, leftColumn: true },
      // The first of two rows with one label in a source counts, and so do all sources.
      cells: { G1: 'Count', H1: 'Double', F2: 'pear', G2: 10, H2: 22, F4: 'plum', G4: null, H4: 1 },
    },
    {
      edit: { at: 'F1', sources: ['B2:B3', 'B3:B4'], summary: 'max', links: true },
      cells: { F1: '=One!$B$2', F3: '=MAX(F1:F2)', F6: '=MAX(F4:F5)' },
      // With links, every result stands below the cells it sums up: F1 and F2 lead to F3, F4 and
      // F5 to F6. Row 2 is therefore detail in the outline, and row 3 is not.
      holds: ({ sheets: [sheet] }) => sheet!.rowOutline.has(2) && !sheet!.rowOutline.has(3),
    },
  ],
  change_sparklines: {
    after: [small],
    edit: {
      at: 'E3',
      high: true,
      colors: { high: '#00AA00' },
      least: 'custom',
      ownLeast: -2,
      emptyCells: 'span',
    },
    holds: book => {
      // The edit names E3 alone, yet these settings belong to the group, so they are looked for
      // there.
      const [group] = sparklineGroups(book, book.sheets[0]!);
      return group?.colors.high === '#00AA00' && group.ownLeast === -2 && group.emptyCells === 'span';
    },
  },
  group_sparklines: {
    after: [small, { op: 'insert_sparklines', at: 'F2:F4', kind: 'column', source: 'B2:C4' }],
    edit: { at: 'E2:F2' },
    // Two groups of three have to become one group of six.
    holds: book => groups(book) === '6',
  },
  ungroup_sparklines: { after: [small], edit: { at: 'E2:E9' }, holds: book => groups(book) === '1,1,1' },
  point_sparklines: {
    after: [small],
    edit: { at: 'E3', location: 'F2:G2', source: 'B2:C4' },
    // Two cells for a source of two columns and three rows means one sparkline per column: F2 gets
    // B2:B4 and G2, the second, gets C2:C4.
    holds: book => sparklineGroups(book, book.sheets[0]!)[0]?.sparklines[1]?.source.endsWith('!C2:C4'),
  },
  condition_pivot: [
    {
      after: report,
      edit: { at: 'F3', field: 'Region', about: 'label', comparison: 'endsWith', values: ['st'] },
      cells: { F4: 'East', F5: 'West', G6: 16 },
    },
    {
      after: report,
      edit: {
        at: 'F3',
        field: 'Region',
        about: 'value',
        by: 'Sum of Amount',
        comparison: 'between',
        values: ['2', '11'],
      },
      cells: { F4: 'West', G5: 4 },
    },
    {
      after: report,
      edit: { at: 'F3', field: 'Day', about: 'date', comparison: 'lessThan', values: ['2023-05-01'] },
      cells: { F4: 'East', G4: 10, F5: 'Grand Total' },
    },
  ],
  clear_pivot_filters: {
    after: [
      ...timed,
      { op: 'choose_timeline', timeline: 'Day', from: '2023-03-01', to: '2023-12-31' },
      {
        op: 'condition_pivot',
        at: 'F3',
        field: 'Region',
        about: 'label',
        comparison: 'equal',
        values: ['West'],
      },
    ],
    edit: { at: 'F3' },
    cells: { F4: 'East', G7: 17 },
    // The cells alone wouldn't tell whether the timeline still shows a chosen period, so its
    // selection is checked too.
    holds: book => timelineNamed(book, book.sheets[0]!, 'Day')?.selection === undefined,
  },
  group_pivot_items: [
    {
      after: report,
      edit: { at: 'F3', field: 'Region', items: ['East', 'West'] },
      cells: { F4: 'Group1', G4: 16, F7: 'North', G8: 1 },
    },
    {
      after: [...report, { op: 'group_pivot_items', at: 'F3', field: 'Region', items: ['East', 'West'] }],
      edit: { at: 'F3', field: 'Region', items: ['West', 'North'] },
      cells: { F4: 'Group1', G4: 12, F6: 'Group2', G6: 5 },
    },
  ],
  field_pivot: {
    after: [...report, { op: 'change_pivot', at: 'F3', form: 'tabular' }],
    edit: { at: 'F3', field: 'Region', caption: 'Where' },
    cells: { F3: 'Where', G4: 12 },
  },
  clear_pivot: { after: report, edit: { at: 'F3' }, cells: { F4: null, G7: null } },
  move_pivot: {
    after: [...sliced, { op: 'choose_slicer', slicer: 'Region', items: ['West'] }],
    edit: { at: 'F3', to: 'Two!B3' },
    cells: { F4: null },
    // Row 4, column 3 is C4, beside the label West in B4, and holds West's 4. The slicer stays on
    // the first sheet and must keep its choice although its report has moved.
    holds: book =>
      book.sheets[1]!.cells.valueAt(4, 3) === 4 && chosen(book, 'Region') === '(East),(North),West',
  },
  option_pivot: [
    {
      after: [
        ...report,
        {
          op: 'arrange_pivot',
          at: 'F3',
          rows: ['Region'],
          columns: ['Day'],
          filters: [],
          values: [{ field: 'Amount' }],
        },
      ],
      edit: { at: 'F3', emptyCells: 'none', fieldCaptions: false, refreshOnOpen: true },
      cells: { F4: null, G6: 'none', G5: 10 },
      // North sold nothing on the first day, hence the "none" in G6. Refreshing on opening shows
      // in no cell, so it is read from the cache definition.
      holds: ({ package: source }) =>
        attr(source.xml('xl/pivotCache/pivotCacheDefinition1.xml'), 'refreshOnLoad') === '1',
    },
    {
      after: [
        ...report,
        {
          op: 'arrange_pivot',
          at: 'F3',
          rows: ['Region', 'Day'],
          columns: [],
          filters: [],
          values: [{ field: 'Amount' }],
        },
        { op: 'change_pivot', at: 'F3', form: 'tabular' },
      ],
      edit: { at: 'F3', mergeLabels: true },
      // In tabular form East has two days, in rows 4 and 5, so its label has to be merged over
      // F4:F5.
      holds: ({ sheets: [sheet] }) =>
        sheet!.merges.some(({ top, bottom, left }) => top === 4 && bottom === 5 && left === 6),
    },
  ],
  calculate_pivot_item: {
    after: [
      ...report,
      { op: 'filter_pivot', at: 'F3', field: 'Region', items: ['East', 'North'] },
      { op: 'calculate_pivot_item', at: 'F3', field: 'Region', name: 'Coast', formula: '=East+West' },
    ],
    // Hidden items count in what is calculated from them, and all that shows counts in the total.
    edit: { at: 'F3', field: 'Region', name: 'Coast', formula: "=East-'West'" },
    cells: { F6: 'Coast', G6: 8, G7: 21 },
  },
  order_pivot_items: {
    after: [
      ...report,
      { op: 'calculate_pivot_item', at: 'F3', field: 'Region', name: 'Coast', formula: '=East+West' },
      { op: 'calculate_pivot_item', at: 'F3', field: 'Region', name: 'Less', formula: '=East-West' },
    ],
    edit: { at: 'F3', from: 1, to: 0 },
    // "Less" was added second. Moving index 1 to 0 must put its formula first in the cache
    // definition.
    holds: ({ package: source }) =>
      attr(
        descendants(source.xml('xl/pivotCache/pivotCacheDefinition1.xml'), 'calculatedItem')[0],
        'formula',
      ) === 'East-West',
  },
  insert_slicer: [
    {
      after: [{ op: 'create_table', at: 'A1:C4', hasHeaders: true }],
      edit: { at: 'A1', field: 'Name' },
      // The two rows with pear give a single item, and items come sorted rather than in row order.
      holds: book => chosen(book, 'Name') === 'apple,pear',
    },
    {
      after: report,
      edit: { at: 'F3', field: 'Region' },
      // A new slicer filters nothing, so no label is in parentheses.
      holds: book => chosen(book, 'Region') === 'East,North,West',
    },
  ],
  choose_slicer: [
    {
      after: [
        ...sliced,
        reportAt('I3'),
        { op: 'connect_reports', slicer: 'Region', reports: ['PivotTable1', 'PivotTable2'] },
      ],
      edit: { slicer: 'Region', items: ['East', 'West'] },
      cells: { F5: 'West', G6: 16, I5: 'West', J6: 16 },
      // The slicer is connected to both reports, so each one drops North and totals 12 + 4 = 16.
      holds: book => chosen(book, 'Region') === 'East,(North),West',
    },
    {
      after: [
        { op: 'create_table', at: 'A1:C4', hasHeaders: true },
        { op: 'insert_slicer', at: 'A1', field: 'Name' },
      ],
      edit: { slicer: 'Name', items: ['apple'] },
      // A table's slicer hides rows of the sheet: pear in row 2 goes, apple in row 3 stays.
      holds: ({ sheets: [sheet] }) => sheet!.hiddenRows.has(2) && !sheet!.hiddenRows.has(3),
    },
  ],
  change_slicer: {
    after: sliced,
    edit: { slicer: 'Region', columns: 2, descending: true, style: 'SlicerStyleDark2', emptyItems: 'hidden' },
    // The order is visible in the items, but the number of columns is a matter of the slicer's own
    // part and is read there.
    holds: book =>
      chosen(book, 'Region') === 'West,North,East' &&
      attr(frame(book, 'xl/slicers/slicer1.xml'), 'columnCount') === '2',
  },
  connect_reports: {
    after: [...sliced, { op: 'choose_slicer', slicer: 'Region', items: ['North'] }, reportAt('I3')],
    edit: { slicer: 'Region', reports: ['PivotTable2'] },
    cells: { F5: 'North', G7: 17, I4: 'North', J5: 1 },
  },
  insert_timeline: {
    after: report,
    edit: { at: 'F3', field: 'Day' },
    // The days end in July 2024, yet the bounds run to the end of that year, given as the start of
    // 2025.
    holds: book => timelineNamed(book, book.sheets[0]!, 'Day')?.bounds.end === Date.UTC(2025, 0),
  },
  choose_timeline: {
    after: [...timed, { op: 'choose_timeline', timeline: 'Day', from: '2023-06-01' }],
    edit: { timeline: 'Day', from: '2024-02-01', to: '2024-07-31', level: 'quarters' },
    cells: { F4: 'East', G4: 2, F5: 'North', G6: 3 },
    // The second choice has to replace the first one's filter. The new period leaves North's 1 and
    // East's later 2, a total of 3.
    holds: ({ package: source }) =>
      descendants(source.xml('xl/pivotTables/pivotTable1.xml'), 'filter').length === 1,
  },
  change_timeline: {
    after: timed,
    edit: { timeline: 'Day', level: 'years', caption: 'When', showsScrollBar: false },
    holds: book => {
      const timeline = timelineNamed(book, book.sheets[0]!, 'Day');
      // `shows.scrollBar` is negated because the edit switches the bar off; a missing timeline
      // fails at the first comparison.
      return timeline?.level === 'years' && timeline.caption === 'When' && !timeline.shows.scrollBar;
    },
  },
};
