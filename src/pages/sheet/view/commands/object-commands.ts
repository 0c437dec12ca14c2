// What is done with pictures, shapes and charts beyond what all editors have for them.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { selectNext } from '#pages/shared/objects/object-keys.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';

export const objectCommands = commandTable(
  ({ objects }: SheetEditor) => ({ objects }),
  [
    {
      id: 'object.next',
      label: tr('Select Next Object'),
      shortcut: 'Mod+Alt+5',
      run: ({ objects }) => selectNext(objects, 1),
    },
  ],
);

/** In the order of their menu. */
export const objectMenu: readonly string[] = [
  'edit.cut',
  'edit.copy',
  'edit.copyPicture',
  'edit.paste',
  '',
  'arrange.front',
  'arrange.forward',
  'arrange.backward',
  'arrange.back',
  '',
  'arrange.group',
  'arrange.ungroup',
  '',
  'rotate.right',
  'rotate.left',
  'flip.horizontal',
  'flip.vertical',
  '',
  'object.delete',
  'insert.link',
  'object.altText',
  'pane.format',
];
