// Rows and columns.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { askNumber } from '#pages/sheet/view/dialogs/number-dialog.tsx';
import {
  openDeleteCells,
  openInsertCells,
  openInsertCopied,
} from '#pages/sheet/view/dialogs/shift-cells.tsx';
import { tr } from '#types/tr.ts';
import { does, edit, editable, type SheetNow } from './command-list.ts';

/**
 * Inserts, deletes, sizes, hides and shows rows and columns. Most entries of the table send one
 * fixed edit, but the general insert and delete first ask the client what applies at the
 * selection. The answer 'cells' opens a dialog, and for inserting 'copied' opens another; any
 * other answer that isn't empty leads to whole rows, after somebody has agreed. An empty answer
 * ends the command without a change. The size commands go through a number dialog, which gets the
 * present size and sends the edit once a number is taken.
 */
async function insertHere({ view, client }: SheetNow): Promise<void> {
  const asked = await client.run('insertHere');
  if (asked === 'cells') openInsertCells(view);
  else if (asked === 'copied') openInsertCopied(view);
  else if (asked && (await agreesToRows(view, tr('Insert Rows'))))
    await client.edit({ op: 'insert_lines', axis: 'row' });
}

async function deleteHere({ view, client }: SheetNow): Promise<void> {
  // This must be awaited before anything is opened or edited, since the answer alone decides
  // between the dialog, the question and doing nothing.
  const asked = await client.run('deleteHere');
  if (asked === 'cells') openDeleteCells(view);
  else if (asked && (await agreesToRows(view, tr('Delete Rows'))))
    await client.edit({ op: 'delete_lines', axis: 'row' });
}

async function agreesToRows({ host }: SheetNow['view'], action: string): Promise<boolean> {
  // The action's name is passed in so that the first button says what will happen, inserting or
  // deleting.
  const chosen = await host.ask({
    message: tr('In a filtered list, only whole rows can be inserted and deleted.'),
    buttons: [action, tr('Cancel')],
    isExpected: true,
  });
  // The answer is the position of the button in the list above, so the action has to stay first.
  // Any other result leaves the rows as they are.
  return chosen === 0;
}

/**
 * Row heights and column widths differ only in axis, wording, unit and upper limit, so one builder
 * makes both: at most 409 points for a row, 255 characters for a column.
 */
const sizes = (id: string, label: string, axis: 'row' | 'column', question: string, most: number) => ({
  id,
  label,
  // `now` is handed over as a promise and not awaited here; the dialog itself deals with the size
  // arriving later.
  run: ({ view, client }: SheetNow) =>
    askNumber(view, {
      label: question,
      most,
      now: client.run('lineSize', axis),
      take: size => client.edit({ op: 'size_lines', axis, size }),
    }),
});

const askDefaultWidth = ({ view, client }: SheetNow) =>
  askNumber(view, {
    label: tr('Default column width in characters'),
    most: 255,
    now: client.run('usualWidth'),
    // No axis and no lines are named: this sets the width kept for the sheet as a default, unlike
    // 'size_lines' above.
    take: size => client.edit({ op: 'default_width', size }),
  });

export const lineCommands = commandTable(editable, [
  {
    id: 'rows.insert',
    label: tr('Insert Rows'),
    icon: 'TableInsertRow',
    run: edit({ op: 'insert_lines', axis: 'row' }),
  },
  {
    id: 'columns.insert',
    label: tr('Insert Columns'),
    icon: 'TableInsertColumn',
    run: edit({ op: 'insert_lines', axis: 'column' }),
  },
  {
    id: 'rows.delete',
    label: tr('Delete Rows'),
    icon: 'TableDeleteRow',
    run: edit({ op: 'delete_lines', axis: 'row' }),
  },
  {
    id: 'columns.delete',
    label: tr('Delete Columns'),
    icon: 'TableDeleteColumn',
    run: edit({ op: 'delete_lines', axis: 'column' }),
  },
  {
    id: 'lines.insert',
    label: tr('Insert…'),
    shortcut: 'Mod+Shift+Plus Mod+Plus',
    run: insertHere,
  },
  { id: 'lines.delete', label: tr('Delete…'), shortcut: 'Mod+-', run: deleteHere },
  sizes('rows.size', tr('Row Height…'), 'row', tr('Row height in points'), 409),
  sizes('columns.size', tr('Column Width…'), 'column', tr('Column width in characters'), 255),
  { id: 'columns.defaultSize', label: tr('Default Width…'), run: askDefaultWidth },
  { id: 'rows.fit', label: tr('AutoFit Row Height'), run: does('fit', 'row') },
  { id: 'columns.fit', label: tr('AutoFit Column Width'), run: does('fit', 'column') },
  {
    id: 'rows.hide',
    label: tr('Hide Rows'),
    shortcut: 'Mod+9',
    run: edit({ op: 'hide_lines', axis: 'row', hidden: true }),
  },
  {
    id: 'columns.hide',
    label: tr('Hide Columns'),
    shortcut: 'Mod+0',
    run: edit({ op: 'hide_lines', axis: 'column', hidden: true }),
  },
  {
    id: 'rows.show',
    label: tr('Unhide Rows'),
    shortcut: 'Mod+Shift+9',
    run: edit({ op: 'hide_lines', axis: 'row', hidden: false }),
  },
  {
    id: 'columns.show',
    label: tr('Unhide Columns'),
    shortcut: 'Mod+Shift+0',
    run: edit({ op: 'hide_lines', axis: 'column', hidden: false }),
  },
]);
