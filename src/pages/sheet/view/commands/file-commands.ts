// What a workbook says of itself.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openDocumentProperties } from '#pages/shared/dialogs/document-properties.ts';
import { tr } from '#types/tr.ts';
import { type SheetNow, sheetNow } from './command-list.ts';

async function openProperties({ view, client, sheet }: SheetNow): Promise<void> {
  const properties = await client.run('documentProperties');
  openDocumentProperties(view, properties, [[tr('Sheets'), String(sheet.tabs.length)]], change =>
    client.edit({ op: 'set_properties', ...change }),
  );
}

export const fileCommands = commandTable(sheetNow, [
  { id: 'file.properties', label: tr('Properties…'), icon: 'Info', run: openProperties },
]);
