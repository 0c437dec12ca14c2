// What is done with PivotTables, from the ribbon, the cell's menu and keys.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import type { ReportOptions } from '#xlsx/edit/pivots/report-options.ts';
import { openGrouping, openPivotSource } from './more-dialogs.ts';
import { openInsertPivot, openItemFilter, openValueSettings } from './pivot-dialogs.tsx';
import { filterMenu } from './question-commands.ts';

const forms = [
  ['compact', tr('Compact Form')],
  ['outline', tr('Outline Form')],
  ['tabular', tr('Tabular Form')],
] as const;

const subtotals = [
  ['none', tr('Do Not Show Subtotals')],
  ['bottom', tr('Show Subtotals at Bottom of Group')],
  ['top', tr('Show Subtotals at Top of Group')],
] as const;

export const pivotCommands: CommandArea = (view, { pivot }) => {
  const { client } = view;
  const enabled = pivot !== undefined && pivot.limit === undefined && !view.readOnly;
  const change = (options: ReportOptions) => client.run('editPivot', { op: 'change_pivot', ...options });
  const toggle = (id: string, label: string, option: keyof ReportOptions, checked = false) =>
    command(`pivot.${id}`, label, () => change({ [option]: !checked }), { checked, enabled });
  const { here, look, arrangement } = pivot ?? {};
  const valueAt = arrangement?.values.findIndex(({ name }) => name === here) ?? -1;
  const fieldHere = pivot?.fields.find(({ name }) => name === here);
  const isItem = enabled && here !== undefined && valueAt < 0;
  const expand = (open: boolean) => client.run('editPivot', { op: 'expand_pivot', field: here!, open });
  const sort = (descending: boolean) =>
    client.run('editPivot', { op: 'sort_pivot', field: here!, descending });
  return [
    command('pivot.create', tr('PivotTable…'), () => openInsertPivot(view), {
      icon: 'TableCalculator',
      enabled: !view.readOnly,
    }),
    command('pivot.refresh', tr('Refresh'), () => client.run('editPivot', { op: 'refresh_pivot' }), {
      icon: 'ArrowSync',
      enabled,
    }),
    command('pivot.name', tr('PivotTable Name'), name => (name ? change({ name }) : undefined), {
      value: pivot?.name ?? '',
      enabled,
    }),
    command('pivot.filter', tr('Filter Items…'), () => openItemFilter(view, here!), {
      icon: 'Filter',
      enabled: isItem,
    }),
    command('pivot.ascending', tr('Sort A to Z'), () => sort(false), {
      icon: 'TextSortAscending',
      enabled: isItem,
    }),
    command('pivot.descending', tr('Sort Z to A'), () => sort(true), {
      icon: 'TextSortDescending',
      enabled: isItem,
    }),
    command('pivot.expand', tr('Expand Field'), () => expand(true), { icon: 'AddSquare', enabled: isItem }),
    command('pivot.collapse', tr('Collapse Field'), () => expand(false), {
      icon: 'SubtractSquare',
      enabled: isItem,
    }),
    command(
      'pivot.value',
      tr('Value Field Settings…'),
      () => openValueSettings(view, arrangement!, valueAt),
      {
        icon: 'Settings',
        enabled: enabled && valueAt >= 0,
      },
    ),
    command('pivot.group', tr('Group Field…'), () => openGrouping(view, here!, fieldHere?.isDate === true), {
      icon: 'GroupList',
      enabled: isItem && fieldHere !== undefined && !fieldHere.isGrouped,
    }),
    command(
      'pivot.ungroup',
      tr('Ungroup'),
      () => client.run('editPivot', { op: 'ungroup_pivot', field: here! }),
      {
        icon: 'Group',
        enabled: isItem && fieldHere?.isGrouped === true,
      },
    ),
    command('pivot.source', tr('Change Data Source…'), () => openPivotSource(view, pivot!), {
      icon: 'TableSettings',
      enabled,
    }),
    command('pivot.style', tr('PivotTable Styles'), (style = '') => change({ style }), {
      value: look?.name ?? '',
      enabled: pivot !== undefined && !view.readOnly,
    }),
    ...forms.map(([form, label]) =>
      command(`pivot.${form}`, label, () => change({ form }), { checked: pivot?.form === form, enabled }),
    ),
    ...subtotals.map(([where, label]) =>
      command(`pivot.subtotals.${where}`, label, () => change({ subtotals: where }), { enabled }),
    ),
    toggle('totalRow', tr('Grand Total Row'), 'totalRow', pivot?.totalRow),
    toggle('totalColumn', tr('Grand Total Column'), 'totalColumn', pivot?.totalColumn),
    toggle('rowHeaders', tr('Row Headers'), 'rowHeaders', look?.rowHeaders),
    toggle('columnHeaders', tr('Column Headers'), 'columnHeaders', look?.columnHeaders),
    toggle('rowStripes', tr('Banded Rows'), 'rowStripes', look?.rowStripes),
    toggle('columnStripes', tr('Banded Columns'), 'columnStripes', look?.columnStripes),
    command('pivot.repeat', tr('Repeat All Item Labels'), () => change({ repeatLabels: true }), { enabled }),
    command('pivot.once', tr('Do Not Repeat Item Labels'), () => change({ repeatLabels: false }), {
      enabled,
    }),
    command('pivot.blankRows', tr('Insert Blank Line After Each Item'), () => change({ blankRows: true }), {
      enabled,
    }),
    command(
      'pivot.noBlankRows',
      tr('Remove Blank Line After Each Item'),
      () => change({ blankRows: false }),
      { enabled },
    ),
  ];
};

/** For the menu of a cell in a PivotTable. */
export const pivotMenu: readonly string[] = [
  'pivot.refresh',
  '',
  'pivot.ascending',
  'pivot.descending',
  ...filterMenu,
  '',
  'pivot.group',
  'pivot.ungroup',
  'pivot.expand',
  'pivot.collapse',
  'pivot.value',
  'pane.pivot',
  'pivot.options',
  '',
];
