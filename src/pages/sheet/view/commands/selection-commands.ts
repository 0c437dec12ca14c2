// What is selected, by the keys that people know.
import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const selectionCommands: CommandArea = ({ client }) => [
  command('select.region', tr('Current Region'), () => client.run('selectRegion'), {
    shortcut: 'Mod+Shift+8 Mod+*',
  }),
  command('select.extend', tr('Extend Selection'), () => client.run('toggleMode', 'extend'), {
    shortcut: 'F8',
  }),
  command('select.add', tr('Add to Selection'), () => client.run('toggleMode', 'add'), {
    shortcut: 'Shift+F8',
  }),
  command('select.corner', tr('Next Corner of Selection'), () => client.run('goToCorner'), {
    shortcut: 'Mod+.',
  }),
  command('select.active', tr('Active Cell Only'), () => client.run('selectActive'), {
    shortcut: 'Shift+Backspace',
  }),
  command('select.showActive', tr('Show Active Cell'), () => client.run('showActive'), {
    shortcut: 'Mod+Backspace',
  }),
];
