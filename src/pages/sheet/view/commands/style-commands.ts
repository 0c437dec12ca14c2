// Looks that come as a whole: cell styles, the format painter, and number formats by their usual keys.
import { command } from '#pages/shared/commands/command.ts';
import { openFormatCells } from '#pages/sheet/view/dialogs/format-cells.tsx';
import { askText } from '#pages/sheet/view/dialogs/text-dialog.tsx';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

const numberKeys = [
  ['general', tr('General Format'), 'General', 'Mod+Shift+` Mod+Shift+~'],
  ['number', tr('Number Format With Thousands'), '#,##0.00', 'Mod+Shift+1'],
  ['time', tr('Time Format'), 'h:mm AM/PM', 'Mod+Shift+2'],
  ['date', tr('Date Format'), 'd-mmm-yy', 'Mod+Shift+3'],
  ['money', tr('Currency Format'), '$#,##0.00_);[Red]\\($#,##0.00\\)', 'Mod+Shift+4'],
  ['power', tr('Scientific Format'), '0.00E+00', 'Mod+Shift+6'],
] as const;

export const styleCommands: CommandArea = (view, { painting }) => {
  const { client } = view;
  return [
    command('format.painter', tr('Format Painter'), () => client.run('takeFormats'), {
      icon: 'PaintBrush',
      checked: painting,
    }),
    command(
      'cell.style',
      tr('Cell Styles'),
      name => client.edit({ op: 'apply_cell_style', style: name ?? 'Normal' }),
      {
        icon: 'Color',
        value: '',
      },
    ),
    command('cell.newStyle', tr('New Cell Style…'), () =>
      askText(view, { title: tr('New Cell Style'), label: tr('Style name') }, name =>
        client.edit({ op: 'create_cell_style', name }),
      ),
    ),
    ...numberKeys.map(([id, label, numberFormat, shortcut]) =>
      command(`number.${id}`, label, () => client.edit({ op: 'format_cells', numberFormat }), { shortcut }),
    ),
    command('border.frame', tr('Outline'), () => client.edit({ op: 'draw_borders', preset: 'outside' }), {
      shortcut: 'Mod+Shift+7 Mod+Shift+&',
    }),
    command('border.clear', tr('Remove Borders'), () => client.edit({ op: 'draw_borders', preset: 'none' }), {
      shortcut: 'Mod+Shift+_ Mod+Shift+-',
    }),
    command('cell.font', tr('Font…'), () => openFormatCells(view, 'font'), { shortcut: 'Mod+Shift+F' }),
  ];
};
