// What is done with PivotTables, from the ribbon, the cell's menu and keys.
import { boxed, type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { does, editable } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import { valuesName } from '#xlsx/edit/pivots/report/arrange.ts';
import type { ReportOptions } from '#xlsx/edit/pivots/report/report-options.ts';
import { openGrouping, openPivotSource } from './more-dialogs.ts';
import { openInsertPivot, openItemFilter } from './pivot-dialogs.tsx';
import { filterMenu } from './question-commands.ts';
import { openValueSettings } from './value-settings.ts';

/**
 * The first of each pair is used three ways: as the end of the command's id, as the form asked
 * for, and as what the tick compares with pivot.form. Changing one therefore changes the id that
 * ribbon and menus have to name.
 */
const forms = [
  ['compact', tr('Compact Form')],
  ['outline', tr('Outline Form')],
  ['tabular', tr('Tabular Form')],
] as const;

/**
 * The first of each pair ends the id, as in pivot.subtotals.top, and is sent unchanged as the
 * subtotals option.
 */
const subtotals = [
  ['none', tr('Do Not Show Subtotals')],
  ['bottom', tr('Show Subtotals at Bottom of Group')],
  ['top', tr('Show Subtotals at Top of Group')],
] as const;

export const newPivotCommands = commandTable(editable, [
  {
    id: 'pivot.create',
    label: tr('PivotTable…'),
    icon: 'TableCalculator',
    // Without a second argument the dialog makes the PivotTable alone and adds no chart.
    run: ({ view }) => openInsertPivot(view),
  },
  {
    id: 'pivot.chart',
    label: tr('PivotChart'),
    icon: 'DataBarVertical',
    // Inside a PivotTable the chart is inserted at once. Elsewhere there is nothing to draw yet,
    // so the dialog comes first and adds the chart itself once the PivotTable stands.
    run: ({ view }) => (view.sheet?.pivot ? view.charts.host.insert('column') : openInsertPivot(view, true)),
  },
]);

/** The PivotTable that the active cell lies in, and what stands in that cell. */
function pivotFacts(view: SheetEditor) {
  // The sheet may be missing, and the empty object turns that into the same undefined as a cell
  // outside any PivotTable.
  const { pivot } = view.sheet ?? {};
  if (!pivot) return undefined;
  const { here = '', arrangement } = pivot;
  // The index into arrangement.values, or -1 when the cell doesn't hold the name of a value. Both
  // pivot.value and isItem rest on that -1.
  const valueAt = arrangement.values.findIndex(({ name }) => name === here);
  // A PivotTable with a limit can be looked at but not changed, just as in a view that is
  // read-only.
  const enabled = pivot.limit === undefined && !view.readOnly;
  // Here is a caption, so the field is looked up by caption and not by name. It stays undefined
  // where the cell belongs to a value or to no field, which is why the rows below read it with a
  // question mark.
  return {
    view,
    client: view.client,
    pivot,
    here,
    valueAt,
    field: pivot.fields.find(({ caption }) => caption === here),
    isItem: enabled && here !== '' && valueAt < 0,
    enabled,
  };
}

type Facts = NonNullable<ReturnType<typeof pivotFacts>>;
type Row = CommandRow<Facts>;

/** By the active cell: items by themselves, or those of the innermost field by the values beside them. */
export async function sortPivot(view: SheetEditor, descending: boolean): Promise<void> {
  // Callers must have made sure that the active cell lies in a PivotTable: without one this
  // throws.
  const { here = '', arrangement } = view.sheet!.pivot!;
  const isValue = arrangement.values.some(({ name }) => name === here);
  // Columns go before rows so that the last entry is the innermost row field, or the innermost
  // column field where there are no rows. With columns Year and the values' placeholder, and rows
  // Region and City, the list is Year, Region, City, and a value sorts City. The placeholder is
  // taken out because it has no items to sort.
  const fields = [arrangement.columns, arrangement.rows].flat().filter(name => name !== valuesName);
  const field = isValue ? fields.at(-1) : here;
  // Nothing is sent when the cell belongs to no field, or when it holds a value but the report has
  // no field on either side.
  if (!field) return;
  // The key by is left out altogether when items are sorted by themselves.
  await view.client.run('editPivot', {
    op: 'sort_pivot',
    field,
    descending,
    ...(isValue && { by: here }),
  });
}

const ofItem = ({ isItem }: Facts) => ({ enabled: isItem });
/**
 * Wider than ofItem: a value counts too, since sortPivot can order the innermost field by it.
 */
const ofCell = ({ enabled, here }: Facts) => ({ enabled: enabled && here !== '' });

/**
 * One operation takes all the options, and only those given are sent along.
 */
const change = async ({ client }: Facts, options: ReportOptions): Promise<void> => {
  await client.run('editPivot', { op: 'change_pivot', ...options });
};

/**
 * Asks for fixed options whatever the report has now, so running it twice asks for the same thing
 * again.
 */
const changes = (id: string, label: string, options: ReportOptions): Row => ({
  id: `pivot.${id}`,
  label,
  run: facts => change(facts, options),
});

/**
 * The option's key is also the end of the id, so the two can't drift apart. For a report where
 * isOn gives undefined, the switch shows as off and running it asks for true.
 */
const switches = (
  option: keyof ReportOptions & string,
  label: string,
  isOn: (pivot: Facts['pivot']) => boolean | undefined,
): Row => ({
  id: `pivot.${option}`,
  label,
  now: ({ pivot }) => ({ checked: isOn(pivot) === true }),
  run: facts => change(facts, { [option]: !isOn(facts.pivot) }),
});

/** What the report's style makes look different. */
const dresses = (
  part: 'rowHeaders' | 'columnHeaders' | 'rowStripes' | 'columnStripes',
  label: string,
): Row => ({
  ...switches(part, label, ({ look }) => look[part]),
  // This comes after the spread and so replaces the now of switches, while its id and run stay.
  now: ({ pivot }) => boxed(pivot.look[part] === true),
});

/**
 * The rows work on what pivotFacts returned, typed without undefined, so they read the pivot
 * without checking for it.
 */
export const pivotCommands = commandTable(pivotFacts, [
  {
    id: 'pivot.refresh',
    label: tr('Refresh'),
    icon: 'ArrowSync',
    run: does('editPivot', { op: 'refresh_pivot' }),
  },
  {
    id: 'pivot.name',
    label: tr('PivotTable Name'),
    now: ({ pivot }) => ({ value: pivot.name }),
    // An emptied name sends nothing, so the PivotTable keeps the one it has.
    run: (facts, name) => (name ? change(facts, { name }) : undefined),
  },
  {
    id: 'pivot.filter',
    label: tr('Filter Items…'),
    icon: 'Filter',
    now: ofItem,
    run: ({ view, here }) => openItemFilter(view, here),
  },
  {
    id: 'pivot.ascending',
    label: tr('Sort A to Z'),
    icon: 'TextSortAscending',
    now: ofCell,
    run: ({ view }) => sortPivot(view, false),
  },
  {
    id: 'pivot.descending',
    label: tr('Sort Z to A'),
    icon: 'TextSortDescending',
    now: ofCell,
    run: ({ view }) => sortPivot(view, true),
  },
  {
    id: 'pivot.expand',
    label: tr('Expand Field'),
    icon: 'AddSquare',
    now: ofItem,
    // What is sent as field is the caption in here, not the object that the facts call field.
    run: ({ client, here: field }) => client.run('editPivot', { op: 'expand_pivot', field, open: true }),
  },
  {
    id: 'pivot.collapse',
    label: tr('Collapse Field'),
    icon: 'SubtractSquare',
    now: ofItem,
    run: ({ client, here: field }) => client.run('editPivot', { op: 'expand_pivot', field, open: false }),
  },
  {
    id: 'pivot.value',
    label: tr('Value Field Settings…'),
    icon: 'Settings',
    // The first value has index 0, so the test has to be for at least 0 and not for a truthy
    // index.
    now: ({ enabled, valueAt }) => ({ enabled: enabled && valueAt >= 0 }),
    run: ({ view, pivot, valueAt }) => openValueSettings(view, pivot.arrangement, valueAt),
  },
  {
    id: 'pivot.group',
    label: tr('Group Field…'),
    icon: 'GroupList',
    // The field's own state decides about grouping. A field that is grouped already can pass both
    // this test and the one of pivot.ungroup.
    now: ({ isItem, field }) => ({ enabled: isItem && field?.canBeGrouped === true }),
    run: ({ view, here }) => openGrouping(view, here),
  },
  {
    id: 'pivot.ungroup',
    label: tr('Ungroup'),
    icon: 'Group',
    now: ({ isItem, field }) => ({ enabled: isItem && field?.isGrouped === true }),
    run: ({ client, here: field }) => client.run('editPivot', { op: 'ungroup_pivot', field }),
  },
  {
    id: 'pivot.details',
    label: tr('Show Details'),
    icon: 'TableSearch',
    // This asks for readOnly alone and not for enabled, so a PivotTable with a limit can still
    // list the records behind a value.
    now: ({ view, pivot }) => ({ enabled: pivot.hasDetails && !view.readOnly }),
    run: does('editPivot', { op: 'detail_pivot' }),
  },
  {
    id: 'pivot.source',
    label: tr('Change Data Source…'),
    icon: 'TableSettings',
    run: ({ view, pivot }) => openPivotSource(view, pivot),
  },
  {
    id: 'pivot.style',
    label: tr('PivotTable Styles'),
    // The value is empty where the look has no name.
    now: ({ view, pivot }) => ({ enabled: !view.readOnly, value: pivot.look.name ?? '' }),
    run: (facts, style = '') => change(facts, { style }),
  },
  ...forms.map(
    ([form, label]): Row => ({
      ...changes(form, label, { form }),
      // The spread gives id, label and run, and this adds the tick. Just one of the forms can be
      // ticked, as pivot.form is a single value.
      now: ({ pivot }) => ({ checked: pivot.form === form }),
    }),
  ),
  ...subtotals.map(([where, label]) => changes(`subtotals.${where}`, label, { subtotals: where })),
  switches('totalRow', tr('Grand Total Row'), ({ totalRow }) => totalRow),
  switches('totalColumn', tr('Grand Total Column'), ({ totalColumn }) => totalColumn),
  dresses('rowHeaders', tr('Row Headers')),
  dresses('columnHeaders', tr('Column Headers')),
  dresses('rowStripes', tr('Banded Rows')),
  dresses('columnStripes', tr('Banded Columns')),
  changes('repeat', tr('Repeat All Item Labels'), { repeatLabels: true }),
  changes('once', tr('Do Not Repeat Item Labels'), { repeatLabels: false }),
  changes('blankRows', tr('Insert Blank Line After Each Item'), { blankRows: true }),
  changes('noBlankRows', tr('Remove Blank Line After Each Item'), { blankRows: false }),
]);

/** What the arrow of a field opens. */
export const pivotFieldMenu = ['pivot.ascending', 'pivot.descending', '', ...filterMenu];

/** For the menu of a cell in a PivotTable. */
export const pivotMenu: readonly string[] = [
  'pivot.refresh',
  '',
  'pivot.ascending',
  'pivot.descending',
  ...filterMenu,
  '',
  'pivot.groupItems',
  'pivot.group',
  'pivot.ungroup',
  'pivot.expand',
  'pivot.collapse',
  'pivot.field',
  'pivot.value',
  'pivot.details',
  'pane.pivot',
  'pivot.options',
  '',
];
