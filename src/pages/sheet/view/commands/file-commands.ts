// What a workbook says of itself.
import { command } from '#pages/shared/commands/command.ts';
import { openDocumentProperties } from '#pages/shared/dialogs/document-properties.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const fileCommands: CommandArea = (view, { tabs }) => [
  command(
    'file.properties',
    tr('Properties…'),
    async () => {
      const properties = await view.client.run('documentProperties');
      openDocumentProperties(view, properties, [[tr('Sheets'), String(tabs.length)]], edit =>
        view.client.edit({ op: 'set_properties', ...edit }),
      );
    },
    { icon: 'Info' },
  ),
];
