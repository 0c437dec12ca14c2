// Sheets that are edited together.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { tr } from '#types/tr.ts';
import { sheetNow } from './command-list.ts';

/**
 * One command both groups and ungroups: while `grouped` isn't empty it is named for ungrouping and
 * runs 'ungroup'; otherwise it runs 'groupAll', which needs a visible worksheet besides the front
 * one.
 */
export const groupCommands = commandTable(sheetNow, [
  {
    id: 'sheet.group',
    label: tr('Select All Sheets'),
    now({ sheet: { grouped, front, tabs } }) {
      if (grouped.length > 0) return { label: tr('Ungroup Sheets') };
      const isOther = ({ id, kind, state }: (typeof tabs)[number]) =>
        id !== front && kind === 'worksheet' && state === 'visible';
      return { enabled: tabs.some(isOther) };
    },
    run: ({ client, sheet }) => client.run(sheet.grouped.length > 0 ? 'ungroup' : 'groupAll'),
  },
]);
