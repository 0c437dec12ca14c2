// All that can be done with drawn objects, for menu, ribbon and keys of every editor.
import { type Command, command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import { arrangeCommands } from './commands/arrange-commands.ts';
import { moreFillCommands } from './commands/fill-commands.ts';
import { lookCommands } from './commands/look-commands.ts';
import { pictureStyleCommands } from './commands/picture-styles.ts';
import { sizeCommands } from './commands/size-commands.ts';
import type { ObjectEditor } from './object-editor.ts';

export function objectCommands(editor: ObjectEditor): readonly Command[] {
  const enabled = editor.selected().length > 0 && !editor.readOnly;
  return [
    ...arrangeCommands(editor),
    ...lookCommands(editor),
    ...moreFillCommands(editor),
    ...pictureStyleCommands(editor),
    ...sizeCommands(editor),
    command('object.duplicate', tr('Duplicate'), () => editor.duplicate?.(), {
      icon: 'Copy',
      shortcut: 'Mod+D',
      enabled: enabled && editor.duplicate !== undefined,
    }),
    command('object.delete', tr('Delete'), () => editor.remove(), { icon: 'Delete', enabled }),
  ];
}
