// What is done with tables, from the ribbon, the cell's menu and keys.
import { boxed, commandTable } from '#pages/shared/commands/command-table.ts';
import type { TablePart, TableStyleSource } from '#pages/shared/commands/table-commands.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { edit, editable, type SheetNow } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';
import type { TableChange } from '#xlsx/edit/tables/table-kinds.ts';
import { convertToRange, openCreateTable, openResizeTable, openTableText } from './table-dialogs.ts';
import type { TableState } from './table-state.ts';

/**
 * Leads from the names that the shared ribbon group uses to those of the table. One name serves
 * for reading the state and for writing the change, which the type checks; only the two banded
 * parts are called differently on the two sides.
 */
const storedParts = {
  headerRow: 'headerRow',
  totalRow: 'totalRow',
  bandedRows: 'rowStripes',
  firstColumn: 'firstColumn',
  lastColumn: 'lastColumn',
  bandedColumns: 'columnStripes',
} as const satisfies Readonly<Record<TablePart, keyof TableState & keyof TableChange>>;

export function tableStyleSource({ sheet, client, readOnly }: SheetRooms): TableStyleSource | undefined {
  const { table } = sheet ?? {};
  if (!table) return undefined;
  // A part that the state leaves out counts as switched off.
  const shown = Object.entries(storedParts).map(([part, stored]) => [part, table[stored] === true]);
  return {
    enabled: !readOnly,
    parts: Object.fromEntries(shown) as Record<TablePart, boolean>,
    // Sends just the one part, under its stored name: bandedRows switched on becomes rowStripes:
    // true.
    showPart: (part, on) => client.edit({ op: 'change_table', [storedParts[part]]: on }),
  };
}

/** The table that the active cell lies in. */
function tableFacts(view: SheetRooms) {
  const now = editable(view);
  // Gives undefined both when nothing can be edited and when the active cell lies in no table;
  // otherwise the table is there for certain, and the commands below need not ask for it.
  return now?.sheet.table && { ...now, table: now.sheet.table };
}

/**
 * The table isn't named in the operation, so what is sent concerns the one at the active cell.
 */
const change = ({ client }: Pick<SheetNow, 'client'>, changed: TableChange) =>
  client.edit({ op: 'change_table', ...changed });

/**
 * These two build on editable instead of tableFacts, as they must also work where there is no
 * table yet.
 */
export const newTableCommands = commandTable(editable, [
  {
    id: 'table.create',
    label: tr('Table…'),
    icon: 'Table',
    shortcut: 'Mod+T Mod+L',
    // Tables can't overlap, so inside of one no other can be made.
    now: ({ enabled, sheet }) => ({ enabled: enabled && sheet.table === undefined }),
    run: ({ view }) => openCreateTable(view),
  },
  {
    id: 'table.style',
    label: tr('Format as Table'),
    icon: 'TableLightning',
    // In a table the command shows its present style and is called differently, since it then
    // changes the style instead of making a table.
    now: ({ sheet: { table } }) => ({
      value: table?.style ?? '',
      ...(table && { label: tr('Table Styles') }),
    }),
    // Outside a table the chosen style goes to the dialog. An empty style is still a choice,
    // “None”, and differs from the missing style that table.create passes, which leads to the
    // usual one.
    run: (now, style = '') => (now.sheet.table ? change(now, { style }) : openCreateTable(now.view, style)),
  },
]);

/**
 * All of these need a table at the active cell; tableFacts hands it to them along with the view
 * and the client.
 */
export const tableCommands = commandTable(tableFacts, [
  {
    id: 'table.name',
    label: tr('Table Name'),
    now: ({ table }) => ({ value: table.name }),
    // An emptied field changes nothing, because a table can't be without a name.
    run: (now, name) => (name ? change(now, { name }) : undefined),
  },
  {
    id: 'table.resize',
    label: tr('Resize Table…'),
    icon: 'TableResizeColumn',
    run: ({ view, table }) => openResizeTable(view, table),
  },
  {
    id: 'table.convert',
    label: tr('Convert to Range'),
    icon: 'TableDismiss',
    run: ({ view }) => convertToRange(view),
  },
  {
    id: 'table.text',
    label: tr('Alternative Text…'),
    icon: 'ImageAltText',
    run: ({ view, table }) => openTableText(view, table),
  },
  {
    id: 'table.filterButtons',
    label: tr('Filter Button'),
    now: ({ table }) => boxed(table.filterButtons === true),
    // Turns over what the state says; a missing value counts as off and so switches the buttons
    // on.
    run: now => change(now, { filterButtons: !now.table.filterButtons }),
  },
  {
    id: 'table.insertRows',
    label: tr('Insert Table Rows Above'),
    run: edit({ op: 'insert_table_lines', axis: 'row' }),
  },
  {
    id: 'table.insertColumns',
    label: tr('Insert Table Columns to the Left'),
    run: edit({ op: 'insert_table_lines', axis: 'column' }),
  },
  {
    id: 'table.deleteRows',
    label: tr('Delete Table Rows'),
    run: edit({ op: 'delete_table_lines', axis: 'row' }),
  },
  {
    id: 'table.deleteColumns',
    label: tr('Delete Table Columns'),
    run: edit({ op: 'delete_table_lines', axis: 'column' }),
  },
]);

/** For the menu of a cell in a table. */
export const tableMenu: readonly string[] = [
  'table.insertRows',
  'table.insertColumns',
  'table.deleteRows',
  'table.deleteColumns',
  '',
];
