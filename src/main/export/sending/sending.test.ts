/*
 * Sends copies through the real handlers and looks at what reaches the mail call of a test system
 * that records its calls. The first test goes the whole way from the page's side, the second calls
 * sendFile directly. Both share one room and one list of calls, so the first reads the first mail
 * and the second the last.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { after, test } from 'node:test';
import { sendCopy } from '#bridge/send.ts';
import type { Ask } from '#bridge/send-chunks.ts';
import { decryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { wordFile } from '#test-support/office-file.ts';
import { installSending } from './install-sending.ts';
import { sendFile } from './send-file.ts';

const here = documentsRoom();
after(() => here.remove());
const folder = join(here.data, 'sent');
const attached = () => here.system.calls.filter(([name]) => name === 'mail').map(([, mail]) => mail);

// applyDeckEdits is left out, as the host allows; no presentation is sent here.
installSending({
  messages: here.guarded,
  system: here.system,
  folder,
  uploads: here.documents.uploads,
  document: docId => here.documents.registry.get(docId),
  ownerOf: docId => here.workbench.ownerOf(docId),
});

test('a large copy of a protected document goes out whole, encrypted with its password', async () => {
  const path = join(here.folder, 'Letter.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  await here.documents.openGiven([path], 1);
  const opened = await here.page.ask(IPC.openDocument, { path });
  assert.ok('document' in opened);
  const { docId, name } = opened.document;
  // The password is set on the open document and isn't part of the later question, so the
  // encryption has to find it in the record.
  await here.page.ask(IPC.setOpenPassword, { docId, password: 'secret' });

  // These bytes are no Word package: sending goes by name and size, and encryption takes what it
  // is given.
  const bytes = new Uint8Array(5_000_000).fill(7);
  const ask: Ask = (channel, question) => here.page.ask(channel, question);
  assert.deepEqual(await sendCopy(ask, { docId, name, via: 'mail', bytes }), { ok: true });
  const [{ subject, attachments }] = attached() as { subject: string; attachments: string[] }[];
  assert.deepEqual([subject, attachments.map(file => basename(file))], ['Letter.docx', ['Letter.docx']]);
  assert.deepEqual(await decryptPackageWithPassword(readFileSync(attachments[0]), 'secret'), bytes);

  // An id that isn't open is refused before a copy is written.
  const gone = await sendCopy(ask, { docId: 'other', name, via: 'mail', bytes: new Uint8Array(1) });
  assert.deepEqual(gone, { ok: false, error: 'The document is no longer open.' });
});

test('only documents are sent, and never to a path of the name’s choosing', async () => {
  const desktop = { system: here.system, folder };
  const bytes = new Uint8Array([1]);
  // Each case trips another check. The last name is one character over the limit of 1024, and its
  // missing extension doesn't matter because length is checked first.
  for (const [name, via, expected] of [
    ['run.sh', 'mail', /Only Office documents/],
    ['a.docx', 'share', /Sharing isn’t available/],
    ['x'.repeat(1025), 'mail', /can’t be sent/],
  ] as const) {
    const answer = await sendFile(desktop, { name, via, bytes });
    assert.match('error' in answer ? answer.error : '', expected);
  }
  // Only the part after the last slash of either kind remains, and its colon becomes an
  // underscore.
  await sendFile(desktop, { name: '../../..\\etc/Re:port.pdf', via: 'mail', bytes });
  const [file] = (attached().at(-1) as { attachments: string[] }).attachments;
  assert.ok(file.startsWith(folder) && basename(file) === 'Re_port.pdf', file);
});
