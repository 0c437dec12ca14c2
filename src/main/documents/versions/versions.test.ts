import assert from 'node:assert/strict';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { OfficePackage } from '#core/package/office-package.ts';
import { textContent } from '#core/xml/node.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { wordFile } from '#test-support/office-file.ts';

const { page, documents, dialogs, folder, data, remove } = documentsRoom();
after(remove);

const written = (text: string) => wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`);
const textIn = (file: string) =>
  textContent(new OfficePackage(new Uint8Array(readFileSync(file))).xml('word/document.xml'));
const versions = () => {
  const [own] = readdirSync(join(data, 'versions'));
  const files = own ? readdirSync(join(data, 'versions', own)).sort() : [];
  return files.filter(name => name !== 'kept.json').map(name => join(data, 'versions', own!, name));
};

test('each save keeps what it replaced; a version opens beside the document or becomes its file again', async () => {
  const path = join(folder, 'Report.docx');
  writeFileSync(path, written('first'));
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const save = async (editGeneration: number, text: string, automatic = false) => {
    await page.ask(IPC.edited, { docId, editGeneration, unsaved: true });
    await page.ask(IPC.saveBytes, { docId, editGeneration, bytes: written(text), automatic });
  };
  await save(1, 'second');
  await save(2, 'third');
  await save(3, 'fourth', true);
  const kept = versions();
  assert.equal(kept.length, 2, 'AutoSave keeps none right after another version');
  assert.deepEqual(kept.map(textIn).sort(), ['first', 'second']);

  dialogs.opened.push([kept[0]!]);
  dialogs.buttons.push('Open');
  await page.ask(IPC.browseVersions, { docId });
  const opened = page.events(IPC.documentEvent).at(-1);
  assert.ok(opened?.event === 'created' && opened.document.name.startsWith('Report 20'));

  await page.ask(IPC.edited, { docId, editGeneration: 4, unsaved: true });
  dialogs.opened.push([kept[0]!]);
  dialogs.buttons.push('Restore');
  await page.ask(IPC.browseVersions, { docId });
  const restored = page.events(IPC.documentEvent).at(-1);
  assert.ok(restored?.event === 'reloaded' && restored.discarded === 4);
  assert.deepEqual(restored.document.bytes, new Uint8Array(readFileSync(path)));
  assert.deepEqual(restored.document.bytes, new Uint8Array(readFileSync(kept[0]!)));
  assert.ok(versions().map(textIn).includes('fourth'));
});

test('a document with the longest name that disks take keeps its versions, and takes them to a new name', async () => {
  const path = join(folder, `${'報'.repeat(83)}.docx`);
  writeFileSync(path, written('first'));
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  assert.ok(await page.ask(IPC.autoRecover, { docId, editGeneration: 1, bytes: written('typed') }));
  await page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: written('second') });
  await page.ask(IPC.renameDocument, { docId, name: 'Short' });
  dialogs.opened.push([]);
  await page.ask(IPC.browseVersions, { docId });
  const chooser = dialogs.asked.at(-1);
  assert.ok(chooser && 'folder' in chooser);
  assert.equal(readdirSync(chooser.folder!).filter(name => name.endsWith('.docx')).length, 1);
});

test('Save All saves what an editor holds, once, and names the rest', async () => {
  const made = await Promise.all(['docx', 'docx'].map(() => page.ask(IPC.newDocument, { kind: 'docx' })));
  const [first, second] = made.map(answer => ('document' in answer ? answer.document : assert.fail()));
  for (const { docId } of [first!, second!])
    await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  const asked = () => page.events(IPC.menuSave).map(({ docId }) => docId);
  const open = documents.registry.all().filter(doc => doc.dirty);

  dialogs.buttons.push('OK');
  const running = Promise.all([documents.saveAll(), page.ask(IPC.saveAll, undefined)]);
  for (const doc of open) {
    while (!asked().includes(doc.docId)) await sleep(1);
    if (doc.docId === first!.docId) {
      dialogs.saved.push(join(folder, 'First.docx'));
      await page.ask(IPC.saveBytes, { docId: doc.docId, editGeneration: 1, bytes: first!.bytes! });
    } else page.tell(IPC.menuSaved, { docId: doc.docId, answer: 'no-editor' });
  }
  await running;
  assert.equal(asked().length, open.length);
  const told = dialogs.asked.at(-1);
  assert.ok(told && 'message' in told && told.message.includes(`"${second!.name}"`), JSON.stringify(told));
  assert.ok(!told.message.includes('First'));

  // A window that closes can't answer any more, and nobody goes on waiting for it.
  const unanswered = documents.saveAll();
  while (asked().length === open.length) await sleep(1);
  documents.windowClosed(
    1,
    open.map(({ docId }) => docId),
  );
  await unanswered;
});
