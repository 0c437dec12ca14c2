// Sheets that are edited together.
import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const groupCommands: CommandArea = ({ client }, { grouped, front, tabs }) => [
  grouped.length > 0
    ? command('sheet.group', tr('Ungroup Sheets'), () => client.run('ungroup'))
    : command('sheet.group', tr('Select All Sheets'), () => client.run('groupAll'), {
        enabled: tabs.some(
          ({ id, kind, state }) => id !== front && kind === 'worksheet' && state === 'visible',
        ),
      }),
];
