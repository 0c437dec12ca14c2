// All that can be done with drawn objects, for menu, ribbon and keys of every editor.
import { type CommandTable, commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import { arrangeTable, turnTable } from './commands/arrange-commands.ts';
import { bendTable } from './commands/bend-commands.ts';
import { moreFillTable } from './commands/fill-commands.ts';
import { lockTable } from './commands/lock-commands.ts';
import { lookTable } from './commands/look-commands.ts';
import { pictureColorTable } from './commands/picture-colors.ts';
import { pictureStyleTable } from './commands/picture-styles.ts';
import { sizeTable } from './commands/size-commands.ts';
import type { ObjectEditor } from './object-editor.ts';

/**
 * The first function works out what `now` and `run` are given: nothing is enabled while no object
 * is selected or the editor is read-only.
 */
const ownCommands = commandTable(
  (editor: ObjectEditor) => ({ editor, enabled: editor.selected().length > 0 && !editor.readOnly }),
  [
    {
      id: 'object.duplicate',
      label: tr('Duplicate'),
      icon: 'Copy',
      shortcut: 'Mod+D',
      // An editor may have no way to duplicate; the command is then off even with objects
      // selected.
      now: ({ editor, enabled }) => ({ enabled: enabled && editor.duplicate !== undefined }),
      run: ({ editor }) => editor.duplicate?.(),
    },
    { id: 'object.delete', label: tr('Delete'), icon: 'Delete', run: ({ editor }) => editor.remove() },
  ],
);

/**
 * The order counts for keys: pressObjectShortcut goes through the tables from first to last and
 * runs the first enabled command that has the shortcut, so an earlier table wins over a later one.
 */
export const objectTables: readonly CommandTable<ObjectEditor>[] = [
  arrangeTable,
  turnTable,
  lookTable,
  bendTable,
  moreFillTable,
  pictureStyleTable,
  pictureColorTable,
  sizeTable,
  lockTable,
  ownCommands,
];
