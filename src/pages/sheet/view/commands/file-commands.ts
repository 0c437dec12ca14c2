// What a workbook says of itself.
import { kestro } from '#bridge/kestro.ts';
import { tellSaved } from '#pages/output/tell-saved.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openDocumentProperties } from '#pages/shared/dialogs/document-properties.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { type SheetNow, sheetNow } from './command-list.ts';

/**
 * The properties come from the session, while the number of sheets comes from the page's state and
 * counts hidden tabs too. Changes return as one edit.
 */
async function openProperties({ view, client, sheet }: SheetNow): Promise<void> {
  const properties = await client.run('documentProperties');
  openDocumentProperties(view, properties, [[tr('Sheets'), String(sheet.tabs.length)]], change =>
    client.edit({ op: 'set_properties', ...change }),
  );
}

async function saveWebPage({ view, client }: SheetNow): Promise<void> {
  const { docId, fileName: name } = view;
  const target = await kestro().request(IPC.chooseWebPage, { docId, suggestedName: name });
  // The place is chosen before the page is built, so giving up costs no work. The session gets the
  // file's name, the writer the token. A target that isn't ok is passed on as the result itself.
  const saving = target.ok
    ? client
        .run('workbookAsWebPage', target.name)
        .then(page => kestro().request(IPC.writeWebPage, { token: target.token, ...page }))
    : Promise.resolve(target);
  // Gets the promise, not its outcome, so success, refusal and failure all end in one place.
  await tellSaved(view.host, saving);
}

export const fileCommands = commandTable(sheetNow, [
  { id: 'file.properties', label: tr('Properties…'), icon: 'Info', run: openProperties },
  { id: 'file.saveWebPage', label: tr('Save as Web Page…'), icon: 'GlobeDesktop', run: saveWebPage },
]);
