// Cells that come and go by themselves, while their rows and columns stay; links.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { openLinkDialog, openObjectLink } from '#pages/sheet/view/dialogs/link-dialog.ts';
import { tr } from '#types/tr.ts';
import { cellsNow, edit, sheetNow } from './command-list.ts';

/** Charts, tables and notes have no links. */
const canBeLinked = ({ objects, readOnly }: SheetRooms) =>
  !readOnly &&
  objects.selected().every(({ kind, locks }) => kind !== 'frame' && kind !== 'chart' && !locks?.turn);

/**
 * cellsNow gives these rows their facts: none without a sheet, and enabled only while the workbook
 * can be changed and the selection means cells, not an object or chart.
 */
export const cellCommands = commandTable(cellsNow, [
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
    // The enabled that comes in tells whether cells are meant. If so, the label goes by the
    // sheet's own link; if not, by the selected objects, and canBeLinked decides whether the
    // command is on.
    now({ view, sheet, enabled }) {
      // Anything but a plain true for the objects keeps the label "Link…".
      const isLinked = enabled ? sheet.linked : sheet.objects.linked === true;
      // Spreading false adds no key, so the label of the row stays unless there is a link to edit.
      return {
        ...(isLinked && { label: tr('Edit Link…') }),
        enabled: enabled || canBeLinked(view),
      };
    },
    // Branches on the same flag as now does, so the dialog that opens fits the label shown.
    run: ({ view, enabled }) => (enabled ? openLinkDialog(view) : openObjectLink(view)),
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

/**
 * Without a sheet, or with a selection that has no link, the source gives undefined and neither
 * command has facts to run on.
 */
export const linkCommands = commandTable(
  (view: SheetRooms) => (view.sheet?.linked ? sheetNow(view) : undefined),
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
