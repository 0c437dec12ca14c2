/*
 * Runs old .xls files through the recipient chooser and the agent's file reader, and checks that
 * both give back bytes that parseXlsx can read. The files are written into the folder of a shared
 * room, which is removed once the tests are over.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { double, oldWorkbookFile, place, record } from '#test-support/documents/old-workbook.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const room = documentsRoom();
after(() => room.remove());

// The two picks are queued in the order of the two asks, so swapping them would break both checks.
// Three stray bytes make no workbook: that ask must answer with an error, not throw.
test('old files are taken wherever documents are: as a list of recipients, and by the agent', async () => {
  const list = join(room.folder, 'List.xls');
  writeFileSync(list, oldWorkbookFile({ sheets: { People: [record(0x203, place(0, 0), double(4))] } }));
  const damaged = join(room.folder, 'Damaged.xls');
  writeFileSync(damaged, Uint8Array.of(1, 2, 3));
  room.dialogs.opened.push([list], [damaged]);
  const chosen = await room.page.ask(IPC.chooseRecipients, { docId: '' });
  assert.ok(chosen && 'bytes' in chosen);
  assert.equal(parseXlsx(chosen.bytes).sheets[0]!.name, 'People');
  const refused = await room.page.ask(IPC.chooseRecipients, { docId: '' });
  assert.ok(refused && 'error' in refused);
  assert.match(refused.error, /isn't an Excel 97-2003 workbook or it is damaged/);
  const read = await room.documents.agentFiles.readPackage(list);
  assert.equal(parseXlsx(read.bytes).sheets[0]!.name, 'People');
});
