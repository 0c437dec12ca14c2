// What is done with pictures, shapes and charts beyond what all editors have for them.
import { command } from '#pages/shared/commands/command.ts';
import { objectCommands as usualCommands } from '#pages/shared/objects/object-commands.ts';
import { selectNext } from '#pages/shared/objects/object-keys.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const objectCommands: CommandArea = ({ objects, charts }) => [
  ...usualCommands(charts),
  command('object.next', tr('Select Next Object'), () => selectNext(objects, 1), { shortcut: 'Mod+Alt+5' }),
];

/** In the order of their menu. */
export const objectMenu: readonly string[] = [
  'edit.cut',
  'edit.copy',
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
  'pane.format',
];
