// Notes and comments on cells: the Review tab, the cell's menu and the keys.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { commentGroup } from '#pages/shared/comments/comment-commands.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Without a sheet there is nothing to act on. Otherwise the fields of the sheet's `notes` are
 * spread in, so `here`, `shown`, `any` and `plain` below follow its newest state.
 */
export const noteCommands = commandTable(
  (view: SheetEditor) =>
    view.sheet && { view, client: view.client, ...view.sheet.notes, enabled: !view.readOnly },
  [
    {
      id: 'note.edit',
      label: tr('New Note'),
      icon: 'NoteAdd',
      shortcut: 'Shift+F2',
      // An empty cell has no `here` and keeps the label New Note; a plain note changes it to Edit
      // Note; a threaded comment turns the command off.
      now: ({ enabled, here }) => ({
        enabled: enabled && !here?.threaded,
        ...(here && !here.threaded && { label: tr('Edit Note') }),
      }),
      // Only opens the field, which checks again whether it may edit. The workbook changes when
      // the field loses focus.
      run: ({ view }) => view.noteField.open(),
    },
    {
      id: 'note.delete',
      label: tr('Delete Note'),
      // Compared with `false` on purpose: on a cell without a note `threaded` is undefined, and
      // `!` would enable the command there.
      now: ({ enabled, here }) => ({ enabled: enabled && here?.threaded === false }),
      // The record names no cells, so the edit applies to the selected ones.
      run: ({ client }) => client.edit({ op: 'delete_notes', what: 'notes' }),
    },
    {
      id: 'note.show',
      label: tr('Show Note'),
      now: ({ enabled, here, shown }) => ({
        enabled: enabled && here?.threaded === false,
        ...(shown && { label: tr('Hide Note') }),
      }),
      run: ({ client, shown }) => client.edit({ op: 'show_notes', shown: !shown }),
    },
    {
      id: 'note.previous',
      label: tr('Previous Note'),
      // Leaves out `enabled`, since moving to a note changes nothing and works in a read-only
      // workbook too.
      now: ({ any }) => ({ enabled: any }),
      run: ({ client }) => client.run('goToNote', -1),
    },
    {
      id: 'note.next',
      label: tr('Next Note'),
      now: ({ any }) => ({ enabled: any }),
      run: ({ client }) => client.run('goToNote', 1),
    },
    {
      id: 'note.convert',
      label: tr('Convert to Comments'),
      now: ({ enabled, plain }) => ({ enabled: enabled && plain }),
      run: ({ client }) => client.edit({ op: 'notes_to_comments' }),
    },
    {
      id: 'clear.notes',
      label: tr('Clear Comments and Notes'),
      // Asks for `any` rather than `plain`, because this one removes threaded comments along with
      // notes.
      now: ({ enabled, any }) => ({ enabled: enabled && any }),
      run: ({ client }) => client.edit({ op: 'delete_notes', what: 'all' }),
    },
  ],
);

export const noteGroups: readonly RibbonGroup[] = [
  commentGroup(),
  {
    label: tr('Notes'),
    controls: [
      large('note.edit'),
      menu(tr('Notes'), 'Note', ['note.delete', 'note.show', 'note.showAll', 'note.convert'], true),
      button('note.previous', true),
      rows,
      button('note.next', true),
    ],
  },
];

/** For the menu of a cell. */
export const noteMenu = ['comment.new', 'note.edit', 'note.delete', 'note.show'];
