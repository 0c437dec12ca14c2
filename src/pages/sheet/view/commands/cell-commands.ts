// Cells that come and go by themselves, while their rows and columns stay; copies of sheets; links.
import { command } from '#pages/shared/commands/command.ts';
import { openLinkDialog } from '#pages/sheet/view/dialogs/link-dialog.ts';
import { openMoveSheet } from '#pages/sheet/view/dialogs/move-sheet.tsx';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const cellCommands: CommandArea = (view, sheet) => {
  const { client } = view;
  return [
    command('cells.insertDown', tr('Insert Cells, Shift Down'), () =>
      client.edit({ op: 'insert_cells', move: 'down' }),
    ),
    command('cells.insertRight', tr('Insert Cells, Shift Right'), () =>
      client.edit({ op: 'insert_cells', move: 'right' }),
    ),
    command('cells.deleteUp', tr('Delete Cells, Shift Up'), () =>
      client.edit({ op: 'delete_cells', move: 'up' }),
    ),
    command('cells.deleteLeft', tr('Delete Cells, Shift Left'), () =>
      client.edit({ op: 'delete_cells', move: 'left' }),
    ),
    command('sheet.copy', tr('Duplicate Sheet'), () => client.run('duplicateSheet', sheet.front)),
    command('sheet.move', tr('Move or Copy…'), () => openMoveSheet(view)),
    command('link.insert', sheet.linked ? tr('Edit Link…') : tr('Link…'), () => openLinkDialog(view), {
      shortcut: 'Mod+K',
      icon: 'Link',
    }),
    ...(sheet.linked
      ? [
          command('link.open', tr('Open Link'), () => view.followLink(), { icon: 'Open' }),
          command('link.remove', tr('Remove Link'), () =>
            client.edit({ op: 'remove_links', withLook: true }),
          ),
        ]
      : []),
    command('cells.checkbox', tr('Checkbox'), () => client.edit({ op: 'insert_checkboxes' }), {
      icon: 'CheckboxChecked',
    }),
    command('clear.links', tr('Clear Links, Keep Their Look'), () =>
      client.edit({ op: 'remove_links', withLook: false }),
    ),
    command('clear.linksAndLook', tr('Remove Links'), () =>
      client.edit({ op: 'remove_links', withLook: true }),
    ),
  ];
};
