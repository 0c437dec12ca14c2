// What is done with tables, from the ribbon, the cell's menu and keys.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import type { TableChange } from '#xlsx/edit/tables/table-kinds.ts';
import { convertToRange, openCreateTable, openResizeTable, openTableText } from './table-dialogs.ts';
import type { TableState } from './table-state.ts';

const options = [
  ['headerRow', tr('Header Row')],
  ['totalRow', tr('Total Row')],
  ['rowStripes', tr('Banded Rows')],
  ['firstColumn', tr('First Column')],
  ['lastColumn', tr('Last Column')],
  ['columnStripes', tr('Banded Columns')],
  ['filterButtons', tr('Filter Button')],
] as const satisfies readonly (readonly [keyof TableState & keyof TableChange, string])[];

export const tableCommands: CommandArea = (view, { table }) => {
  const { client } = view;
  const here = { enabled: table !== undefined && !view.readOnly };
  const change = (changed: TableChange) => client.edit({ op: 'change_table', ...changed });
  return [
    command('table.create', tr('Table…'), () => openCreateTable(view), {
      icon: 'Table',
      shortcut: 'Mod+T Mod+L',
      enabled: !view.readOnly && table === undefined,
    }),
    command(
      'table.style',
      table ? tr('Table Styles') : tr('Format as Table'),
      (style = '') => (table ? change({ style }) : openCreateTable(view, style)),
      { icon: 'TableLightning', value: table?.style ?? '', enabled: !view.readOnly },
    ),
    command('table.name', tr('Table Name'), name => (name ? change({ name }) : undefined), {
      value: table?.name ?? '',
      ...here,
    }),
    command('table.resize', tr('Resize Table…'), () => openResizeTable(view, table!), {
      icon: 'TableResizeColumn',
      ...here,
    }),
    command('table.convert', tr('Convert to Range'), () => convertToRange(view), {
      icon: 'TableDismiss',
      ...here,
    }),
    command('table.text', tr('Alternative Text…'), () => openTableText(view, table!), {
      icon: 'ImageAltText',
      ...here,
    }),
    ...options.map(([id, label]) =>
      command(`table.${id}`, label, () => change({ [id]: !table?.[id] }), {
        checked: table?.[id] === true,
        ...here,
        ...(id === 'totalRow' && { shortcut: 'Mod+Shift+T' }),
      }),
    ),
    command(
      'table.insertRows',
      tr('Insert Table Rows Above'),
      () => client.edit({ op: 'insert_table_lines', axis: 'row' }),
      here,
    ),
    command(
      'table.insertColumns',
      tr('Insert Table Columns to the Left'),
      () => client.edit({ op: 'insert_table_lines', axis: 'column' }),
      here,
    ),
    command(
      'table.deleteRows',
      tr('Delete Table Rows'),
      () => client.edit({ op: 'delete_table_lines', axis: 'row' }),
      here,
    ),
    command(
      'table.deleteColumns',
      tr('Delete Table Columns'),
      () => client.edit({ op: 'delete_table_lines', axis: 'column' }),
      here,
    ),
  ];
};

/** For the menu of a cell in a table. */
export const tableMenu: readonly string[] = [
  'table.insertRows',
  'table.insertColumns',
  'table.deleteRows',
  'table.deleteColumns',
  '',
];
