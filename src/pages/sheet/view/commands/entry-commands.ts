// Short ways to what is often typed: today's date, the time, and what stands in the cell above.

import { commandTable } from '#pages/shared/commands/command-table.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { tr } from '#types/tr.ts';
import { type SheetNow, sheetNow } from './command-list.ts';

/** The time without its seconds. */
const timeOfDay = { hour: 'numeric', minute: '2-digit' } as const;

/**
 * Makes the run of both commands that copy from above. The session's answer comes later, so
 * typing.answered takes the promise and inserts the text once it is there.
 */
const copiesAbove =
  (what: 'input' | 'value') =>
  ({ view: { typing }, client }: SheetNow): Promise<void> =>
    typing.answered(client.run('textAbove', what), text => typing.insert(text));

export const entryCommands = commandTable(sheetNow, [
  {
    id: 'entry.date',
    label: tr('Insert Date'),
    shortcut: tr('Mod+; ¦keys'),
    // The text is made when the command runs and goes in as typed text, not as a formula, so it
    // stays as it is on later days.
    run: ({ view }) => view.typing.insert(new Date().toLocaleDateString(region())),
  },
  {
    id: 'entry.time',
    label: tr('Insert Time'),
    shortcut: tr('Mod+Shift+: Mod+Shift+; ¦keys'),
    // Written as the region does: five past two in the afternoon is 2:05 PM for en-US.
    run: ({ view }) => view.typing.insert(new Date().toLocaleTimeString(region(), timeOfDay)),
  },
  {
    id: 'entry.above',
    label: tr('Copy From Cell Above'),
    shortcut: tr("Mod+' ¦keys"),
    run: copiesAbove('input'),
  },
  {
    id: 'entry.valueAbove',
    label: tr('Copy Value From Cell Above'),
    shortcut: tr('Mod+Shift+" ¦keys'),
    run: copiesAbove('value'),
  },
]);
