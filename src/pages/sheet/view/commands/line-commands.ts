// Rows, columns and sheets.
import { command } from '#pages/shared/commands/command.ts';
import { askNumber } from '#pages/sheet/view/dialogs/number-dialog.tsx';
import {
  openDeleteCells,
  openInsertCells,
  openInsertCopied,
} from '#pages/sheet/view/dialogs/shift-cells.tsx';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const lineCommands: CommandArea = (view, sheet) => {
  const { client, tabs } = view;
  const hidden = sheet.tabs.find(tab => tab.state === 'hidden');
  const whole = sheet.wholeColumns ? 'column' : sheet.wholeRows ? 'row' : undefined;
  const insert = () => {
    if (sheet.copying === 'cells') return openInsertCopied(view);
    if (sheet.copying) return client.run('insertCopied', 'down');
    return whole ? client.edit({ op: 'insert_lines', axis: whole }) : openInsertCells(view);
  };
  const size = (axis: 'row' | 'column', label: string, most: number) => () =>
    askNumber(view, label, most, value => client.edit({ op: 'size_lines', axis, size: value }));
  return [
    command('rows.insert', tr('Insert Rows'), () => client.edit({ op: 'insert_lines', axis: 'row' }), {
      icon: 'TableInsertRow',
    }),
    command(
      'columns.insert',
      tr('Insert Columns'),
      () => client.edit({ op: 'insert_lines', axis: 'column' }),
      {
        icon: 'TableInsertColumn',
      },
    ),
    command('rows.delete', tr('Delete Rows'), () => client.edit({ op: 'delete_lines', axis: 'row' }), {
      icon: 'TableDeleteRow',
    }),
    command(
      'columns.delete',
      tr('Delete Columns'),
      () => client.edit({ op: 'delete_lines', axis: 'column' }),
      {
        icon: 'TableDeleteColumn',
      },
    ),
    command('lines.insert', tr('Insert…'), insert, {
      shortcut: 'Mod+Shift+Plus Mod+Plus',
    }),
    command(
      'lines.delete',
      tr('Delete…'),
      () => (whole ? client.edit({ op: 'delete_lines', axis: whole }) : openDeleteCells(view)),
      {
        shortcut: 'Mod+-',
      },
    ),
    command('rows.size', tr('Row Height…'), size('row', tr('Row height in points'), 409)),
    command('columns.size', tr('Column Width…'), size('column', tr('Column width in characters'), 255)),
    command('rows.fit', tr('AutoFit Row Height'), () => client.run('fit', 'row')),
    command('columns.fit', tr('AutoFit Column Width'), () => client.run('fit', 'column')),
    command(
      'rows.hide',
      tr('Hide Rows'),
      () => client.edit({ op: 'hide_lines', axis: 'row', hidden: true }),
      { shortcut: 'Mod+9' },
    ),
    command(
      'columns.hide',
      tr('Hide Columns'),
      () => client.edit({ op: 'hide_lines', axis: 'column', hidden: true }),
      {
        shortcut: 'Mod+0',
      },
    ),
    command(
      'rows.show',
      tr('Unhide Rows'),
      () => client.edit({ op: 'hide_lines', axis: 'row', hidden: false }),
      {
        shortcut: 'Mod+Shift+9',
      },
    ),
    command(
      'columns.show',
      tr('Unhide Columns'),
      () => client.edit({ op: 'hide_lines', axis: 'column', hidden: false }),
      {
        shortcut: 'Mod+Shift+0',
      },
    ),
    command('sheet.add', tr('New Sheet'), () => client.run('addSheet'), {
      shortcut: 'Shift+F11',
      icon: 'TableAdd',
    }),
    command('sheet.rename', tr('Rename Sheet'), () => tabs.rename(sheet.front)),
    command('sheet.delete', tr('Delete Sheet'), () => client.run('removeSheet', sheet.front), {
      enabled: sheet.tabs.filter(tab => tab.state === 'visible').length > 1,
    }),
    command('sheet.hide', tr('Hide Sheet'), () => client.run('hideSheet', sheet.front)),
    command('sheet.unhide', tr('Unhide Sheet'), () => view.unhideSheet(), {
      enabled: hidden !== undefined,
    }),
    command('sheet.color', tr('Tab Color'), color =>
      client.run('colorSheet', sheet.front, color ?? '#2F6CB8'),
    ),
    command('sheet.noColor', tr('No Tab Color'), () => client.run('colorSheet', sheet.front, undefined), {
      enabled: sheet.tabs.some(tab => tab.id === sheet.front && tab.color !== undefined),
    }),
  ];
};
