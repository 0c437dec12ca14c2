// Cells that come and go by themselves, while their rows and columns stay; links.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openLinkDialog } from '#pages/sheet/view/dialogs/link-dialog.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import { edit, sheetNow } from './command-list.ts';

export const cellCommands = commandTable(sheetNow, [
  {
    id: 'cells.insertDown',
    label: tr('Insert Cells, Shift Down'),
    run: edit({ op: 'insert_cells', move: 'down' }),
  },
  {
    id: 'cells.insertRight',
    label: tr('Insert Cells, Shift Right'),
    run: edit({ op: 'insert_cells', move: 'right' }),
  },
  {
    id: 'cells.deleteUp',
    label: tr('Delete Cells, Shift Up'),
    run: edit({ op: 'delete_cells', move: 'up' }),
  },
  {
    id: 'cells.deleteLeft',
    label: tr('Delete Cells, Shift Left'),
    run: edit({ op: 'delete_cells', move: 'left' }),
  },
  {
    id: 'cells.checkbox',
    label: tr('Checkbox'),
    icon: 'CheckboxChecked',
    run: edit({ op: 'insert_checkboxes' }),
  },
  {
    id: 'insert.link',
    label: tr('Link…'),
    icon: 'Link',
    shortcut: 'Mod+K',
    now: ({ sheet }) => (sheet.linked ? { label: tr('Edit Link…') } : {}),
    run: ({ view }) => openLinkDialog(view),
  },
  {
    id: 'clear.links',
    label: tr('Clear Links, Keep Their Look'),
    run: edit({ op: 'remove_links', withLook: false }),
  },
  {
    id: 'clear.linksAndLook',
    label: tr('Remove Links'),
    run: edit({ op: 'remove_links', withLook: true }),
  },
]);

export const linkCommands = commandTable(
  (view: SheetView) => (view.sheet?.linked ? sheetNow(view) : undefined),
  [
    { id: 'link.open', label: tr('Open Link'), icon: 'Open', run: ({ view }) => view.followLink() },
    {
      id: 'link.remove',
      label: tr('Remove Link'),
      icon: 'LinkDismiss',
      run: edit({ op: 'remove_links', withLook: true }),
    },
  ],
);
