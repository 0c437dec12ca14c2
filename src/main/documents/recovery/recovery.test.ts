import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { filesAtRest } from '#test-support/at-rest.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { wordFile } from '#test-support/office-file.ts';

const data = mkdtempSync(join(tmpdir(), 'recovery-'));
const rooms: ReturnType<typeof documentsRoom>[] = [];
after(() => {
  for (const room of rooms) room.remove();
  rmSync(data, { recursive: true, force: true });
});

/** Another start of the application on the same folder. */
function launch() {
  const room = documentsRoom({ data });
  rooms.push(room);
  return room;
}
const copies = () => readdirSync(join(data, 'AutoRecover')).sort();

test('unsaved work comes back after a crash, until it is saved', async () => {
  const first = launch();
  const path = join(first.folder, 'Letter.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  await first.documents.openGiven([path], 1);
  const answer = await first.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const work = wordFile('<w:p><w:r><w:t>typed</w:t></w:r></w:p>');
  await first.page.ask(IPC.edited, { docId, editGeneration: 3, unsaved: true });
  assert.ok(await first.page.ask(IPC.autoRecover, { docId, editGeneration: 3, bytes: work }));

  const second = launch();
  await second.page.ask(IPC.recoverLeftovers, undefined);
  const [created] = second.page.events(IPC.documentEvent);
  assert.ok(created?.event === 'created');
  const { document } = created;
  assert.deepEqual(
    [document.name, document.dirty, document.filePath],
    ['Letter (Recovered).docx', true, null],
  );
  assert.deepEqual(document.bytes, work);
  assert.deepEqual(second.page.events(IPC.documentRecovery).at(-1), [
    { docId: document.docId, name: document.name, source: path },
  ]);
  await second.page.ask(IPC.recoverLeftovers, undefined);
  assert.equal(second.page.events(IPC.documentEvent).length, 1);
  const undone = { docId: document.docId, editGeneration: 2, unsaved: false };
  await second.page.ask(IPC.edited, undone);
  assert.ok(second.documents.hasUnsaved(), 'undoing every edit leaves the recovered work unsaved');

  second.dialogs.saved.push(join(second.folder, 'Saved.docx'));
  await second.page.ask(IPC.saveBytes, { docId: document.docId, editGeneration: 2, bytes: work });
  while (copies().length > 0) await new Promise(turn => setImmediate(turn));
  await second.page.ask(IPC.closeDocument, { docId: document.docId });
  assert.deepEqual(second.page.events(IPC.documentRecovery).at(-1), [], 'the pane lists only what is open');
});

test('a copy with later work than the save stays; a meant end leaves none', async () => {
  const room = launch();
  const answer = await room.page.ask(IPC.newDocument, { kind: 'docx' });
  assert.ok('document' in answer);
  const { docId, bytes } = answer.document;
  const edit = (editGeneration: number) =>
    room.page.ask(IPC.edited, { docId, editGeneration, unsaved: true });
  await edit(1);
  room.dialogs.saved.push(join(room.folder, 'New.docx'));
  const saving = room.page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: bytes! });
  await edit(2);
  await room.page.ask(IPC.autoRecover, { docId, editGeneration: 2, bytes: bytes! });
  await saving;
  await filesAtRest();
  assert.ok(copies().some(name => /AutoRecover [0-9a-f]{8}\)\.docx$/.test(name)));
  room.documents.ended();
  assert.deepEqual(copies(), []);
});

test('a page that loads again finds the work that it lost', async () => {
  const room = launch();
  const answer = await room.page.ask(IPC.newDocument, { kind: 'docx' });
  assert.ok('document' in answer);
  const { docId, bytes } = answer.document;
  await room.page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  await room.page.ask(IPC.autoRecover, { docId, editGeneration: 1, bytes: bytes! });
  room.happened.pageLeft.emit(1);
  const lost: string[] = [];
  room.happened.pageCrashed.emit({ window: 1, lost });
  assert.match(lost.join(), /^Unsaved changes to "Document1.docx" may be available/);
  assert.equal(room.documents.hasUnsaved(), false);
  await room.page.ask(IPC.recoverLeftovers, undefined);
  const created = room.page.events(IPC.documentEvent).at(-1);
  assert.ok(created?.event === 'created' && created.document.name === 'Document1 (Recovered).docx');
  room.documents.ended();
});
