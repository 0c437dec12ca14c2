// Short ways to what is often typed: today's date, the time, and what stands in the cell above.
import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const entryCommands: CommandArea = ({ client, typing }) => {
  const copyAbove = (what: 'input' | 'value') => async () => {
    const text = await client.run('textAbove', what);
    if (text) typing.insert(text);
  };
  return [
    command('entry.date', tr('Insert Date'), () => typing.insert(new Date().toLocaleDateString()), {
      shortcut: 'Mod+;',
    }),
    command(
      'entry.time',
      tr('Insert Time'),
      () => typing.insert(new Date().toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' })),
      { shortcut: 'Mod+Shift+: Mod+Shift+;' },
    ),
    command('entry.above', tr('Copy From Cell Above'), copyAbove('input'), { shortcut: "Mod+'" }),
    command('entry.valueAbove', tr('Copy Value From Cell Above'), copyAbove('value'), {
      shortcut: 'Mod+Shift+"',
    }),
  ];
};
