// Notes and comments on cells: the Review tab, the cell's menu and the keys.

import { type Command, command } from '#pages/shared/commands/command.ts';
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows } from '#pages/shared/commands/ribbon-controls.ts';
import { commentCommands, commentGroup } from '#pages/shared/comments/comment-commands.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { tr } from '#types/tr.ts';

export function noteCommands(view: SheetView, { notes }: SheetState): readonly Command[] {
  const { client } = view;
  const { here, shown, any, plain } = notes;
  const hasNote = here !== undefined && !here.threaded;
  const mayWrite = !view.readOnly;
  return [
    ...commentCommands(view.comments, 'Mod+Shift+F2'),
    command('note.edit', hasNote ? tr('Edit Note') : tr('New Note'), () => view.noteField.open(), {
      icon: 'NoteAdd',
      shortcut: 'Shift+F2',
      enabled: mayWrite && !here?.threaded,
    }),
    command('note.delete', tr('Delete Note'), () => client.edit({ op: 'delete_notes', what: 'notes' }), {
      enabled: mayWrite && hasNote,
    }),
    command(
      'note.show',
      shown ? tr('Hide Note') : tr('Show Note'),
      () => client.edit({ op: 'show_notes', shown: !shown }),
      { enabled: mayWrite && hasNote },
    ),
    command('note.previous', tr('Previous Note'), () => client.run('goToNote', -1), { enabled: any }),
    command('note.next', tr('Next Note'), () => client.run('goToNote', 1), { enabled: any }),
    command('note.convert', tr('Convert to Comments'), () => client.edit({ op: 'notes_to_comments' }), {
      enabled: mayWrite && plain,
    }),
    command(
      'clear.notes',
      tr('Clear Comments and Notes'),
      () => client.edit({ op: 'delete_notes', what: 'all' }),
      { enabled: mayWrite && any },
    ),
  ];
}

export const noteGroups: readonly RibbonGroup[] = [
  commentGroup(),
  {
    label: tr('Notes'),
    controls: [
      large('note.edit'),
      menu(tr('Notes'), 'Note', ['note.delete', 'note.show', 'view.notes', 'note.convert'], true),
      button('note.previous', true),
      rows,
      button('note.next', true),
    ],
  },
];

/** For the menu of a cell. */
export const noteMenu = ['comment.new', 'note.edit', 'note.delete', 'note.show'];
