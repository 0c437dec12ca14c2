// The clipboard, going to places, clearing and filling; and what a sheet answers to the commands that all editors have.

import { copyPicture } from '#pages/output/pictures/copy-picture.ts';
import { always, commandTable } from '#pages/shared/commands/command-table.ts';
import type { EditSource, PainterSource } from '#pages/shared/commands/edit-commands.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { openGoTo } from '#pages/sheet/view/dialogs/go-to.tsx';
import { openInsertCopied } from '#pages/sheet/view/dialogs/shift-cells.tsx';
import { tr } from '#types/tr.ts';
import type { PastedPart } from '#xlsx/edit/data/pasting/paste-special.ts';
import { cellsNow, does, edit, editable, type SheetNow } from './command-list.ts';

/**
 * Fits the sheet to the commands that all editors share. Changing depends on readOnly, copying
 * does not, so a workbook that can't be changed can still be copied from. The names for undo and
 * redo are undefined while there is no sheet.
 */
export const editSource = ({ client, clipboard, find, sheet, readOnly, typing }: SheetRooms): EditSource => ({
  enabled: !readOnly,
  canCopy: true,
  undoName: sheet?.undo,
  redoName: sheet?.redo,
  // Whoever is typing takes back that first: its cell may go with the step before.
  undo: () => (typing.active ? typing.cancel() : clipboard.step('undo')),
  // Goes through the clipboard like undo, so that both directions take the same path; only undo
  // looks at typing first.
  redo: () => clipboard.step('redo'),
  repeat: () => client.run('repeat'),
  copy: cut => clipboard.copy(cut),
  paste: () => clipboard.paste(),
  selectAll: () => client.run('selectAll'),
  find: replace => find.open(replace),
  findNext: () => find.next(),
});

/**
 * Joins two painters into one button: the session's for cells, seen in sheet.painting, and the one
 * for objects. Either makes the button look pressed.
 */
export function painterSource({ client, sheet, objects, readOnly }: SheetRooms): PainterSource {
  const { painter } = objects;
  return {
    enabled: !readOnly,
    isPainting: sheet?.painting === true || painter.isPainting,
    // A running object painter is asked about before the selection, so it can be switched off even
    // when no object is selected any more. With neither, the session takes the formats of the
    // cells.
    togglePainter: () =>
      painter.isPainting || objects.selected().length > 0 ? painter.toggle() : client.run('takeFormats'),
  };
}

/**
 * Builds a row that pastes one part without a dialog: 'values' becomes the id `paste.values`.
 * Nothing is computed with the cells below and blanks aren't skipped; only the transposed row
 * swaps rows and columns.
 */
const pastes = (id: string, label: string, part: PastedPart, transpose = false) => ({
  id: `paste.${id}`,
  label,
  run: ({ view }: SheetNow) =>
    view.clipboard.pastePart({ part, operation: 'none', skipBlanks: false, transpose }),
});

export const pasteCommands = commandTable(editable, [
  {
    id: 'edit.copyPicture',
    label: tr('Copy as Picture'),
    icon: 'ImageCopy',
    now: always,
    // The session has to draw the selection first; copyPicture gets the finished answer.
    run: async ({ client }) => copyPicture(await client.run('selectionAsPicture')),
  },
  { ...pastes('values', tr('Paste Values'), 'values'), shortcut: 'Mod+Shift+V' },
  pastes('formulas', tr('Paste Formulas'), 'formulas'),
  pastes('formats', tr('Paste Formats'), 'formats'),
  pastes('transposed', tr('Paste Transposed'), 'all', true),
  pastes('links', tr('Paste Link'), 'links'),
  pastes('notes', tr('Paste Comments and Notes'), 'notes'),
  {
    id: 'paste.insert',
    label: tr('Insert Cut or Copied Cells…'),
    // The command is absent, not just disabled, until something has been marked by cutting or
    // copying.
    now: ({ view }) => ({ absent: !view.clipboard.marked }),
    // Marked cells can push others in more than one direction, so a dialog asks. Anything else
    // that is marked is inserted with 'down' at once.
    run: ({ view: { clipboard }, view }) =>
      clipboard.marked === 'cells' ? openInsertCopied(view) : clipboard.insert('down'),
  },
]);

/**
 * These change cells, so cellsNow turns them off while an object is selected or a chart is in use.
 * Going to a place changes nothing and uses `always` instead.
 */
export const clearCommands = commandTable(cellsNow, [
  {
    id: 'edit.goTo',
    label: tr('Go To…'),
    icon: 'ArrowRight',
    shortcut: 'F5 Mod+G',
    now: always,
    run: ({ view }) => openGoTo(view),
  },
  {
    id: 'clear.contents',
    label: tr('Clear Contents'),
    icon: 'Eraser',
    run: edit({ op: 'clear_cells', what: 'contents' }),
  },
  { id: 'clear.formats', label: tr('Clear Formats'), run: edit({ op: 'clear_cells', what: 'formats' }) },
  { id: 'clear.all', label: tr('Clear All'), run: edit({ op: 'clear_cells', what: 'all' }) },
  {
    id: 'fill.down',
    label: tr('Fill Down'),
    icon: 'ArrowDown',
    shortcut: 'Mod+D',
    run: edit({ op: 'fill_cells', to: 'down' }),
  },
  {
    id: 'fill.right',
    label: tr('Fill Right'),
    icon: 'ArrowRight',
    shortcut: 'Mod+R',
    run: edit({ op: 'fill_cells', to: 'right' }),
  },
  { id: 'fill.up', label: tr('Fill Up'), icon: 'ArrowUp', run: edit({ op: 'fill_cells', to: 'up' }) },
  {
    id: 'fill.left',
    label: tr('Fill Left'),
    icon: 'ArrowLeft',
    run: edit({ op: 'fill_cells', to: 'left' }),
  },
  { id: 'fill.justify', label: tr('Justify'), run: does('justify') },
]);
