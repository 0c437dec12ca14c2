/*
 * Takes one document with a large photo through a chain of saves and checks text and photo
 * wherever a result is read back. The helpers play the page: they build a save from what an opened
 * document hands over, where the photo is only a gap. The steps depend on their order, since the
 * document's path, revision and edit count carry over from one to the next.
 */
import assert from 'node:assert/strict';
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { keepUnsavedWork, saveDocument } from '#bridge/save.ts';
import type { Ask } from '#bridge/send-chunks.ts';
import { decryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { fileWithGaps, partialFile } from '#core/zip/distant-data.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import type { SaveOrder } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';

const room = documentsRoom();
after(room.remove);
const { page, documents, folder } = room;
const ask: Ask = (channel, question) => page.ask(channel, question);

const random = seededRandom(5);
const photo = new Uint8Array(4_200_000).map(() => random() * 256);
const fileOf = (text: string) =>
  wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`, { 'word/media/a.jpeg': photo });

/** The document as its page saves it, with another text; the photo never comes here. */
async function written({ docId, revision, file }: OpenedDocument, text: string) {
  // The photo is a gap in these bytes, and the callback fails the test as soon as anything here
  // tries to read it; the main process has to fill it in.
  const { bytes, gaps } = fileWithGaps(file!, () => assert.fail('nobody needs the photo'));
  const pkg = new OfficePackage(bytes, undefined, { keepBytes: true, gaps });
  pkg.replacePart('word/document.xml', new OfficePackage(fileOf(text)).bytes('word/document.xml'));
  return { docId, revision, editGeneration: 1, file: partialFile(await pkg.toFile()) };
}

function assertHolds(file: Uint8Array, text: string): OfficePackage {
  const pkg = new OfficePackage(file);
  assert.match(new TextDecoder().decode(pkg.bytes('word/document.xml')), new RegExp(`>${text}<`));
  assert.equal(Buffer.compare(pkg.bytes('word/media/a.jpeg'), photo), 0, text);
  return pkg;
}

test('a document with photos is whole wherever it is saved, and after others changed it', async () => {
  const path = join(folder, 'Trip.docx');
  const onDisk = (name = path) => new Uint8Array(readFileSync(name));
  writeFileSync(path, fileOf('one'));
  await documents.openGiven([path], 1);
  const open = async () => {
    const answer = await page.ask(IPC.openDocument, { path });
    assert.ok('document' in answer);
    return answer.document;
  };
  let document = await open();
  const { docId } = document;
  const save = async (text: string, how: Partial<SaveOrder> = {}) => {
    await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
    const answer = await saveDocument(ask, { ...(await written(document, text)), ...how });
    assert.ok('document' in answer, JSON.stringify(answer));
  };

  // Both saves start from the same opening: the second still refers to the photo as the file held
  // it before 'two' replaced that file.
  for (const text of ['two', 'three']) {
    await save(text);
    assertHolds(onDisk(), text);
  }
  room.happened.windowFocused.emit();
  // Nothing signals that a check found no change, so the check set off by the focus gets 200 ms in
  // which a wrong event could arrive.
  await sleep(200);
  assert.deepEqual(page.events(IPC.documentEvent), [], 'our own save is no change');

  writeFileSync(path, fileOf('theirs'));
  await waitFor(() => page.events(IPC.documentEvent).length > 0, 'the change is told');
  // The outside write raised the revision to 1. A save made from the earlier opening would carry
  // the older revision and be turned down, so the page opens the document anew first.
  document = await open();
  assert.equal(document.revision, 1);
  await save('four');
  // The page loaded again.
  document = await open();
  await save('five');
  assertHolds(onDisk(), 'five');

  // Count 2 is above the 1 that the saves covered, so this is work that no save has put in the
  // file. `written` gives 1, hence the override in the next line.
  await page.ask(IPC.edited, { docId, editGeneration: 2, unsaved: true });
  assert.ok(await keepUnsavedWork(ask, { ...(await written(document, 'typed')), editGeneration: 2 }));
  // Somebody looks for lost work in the folder of copies.
  const [copy] = globSync(join(room.data, 'AutoRecover', '*.docx'));
  await documents.openGiven([copy!], 1);
  const found = await page.ask(IPC.openDocument, { path: copy! });
  assert.ok('document' in found);
  assertHolds(wholeOf(documents.registry.get(found.document.docId)!.bytes), 'typed');
  // A second room on the same data folder acts as the next launch: it finds the kept copy and
  // announces it as a created document.
  const next = documentsRoom({ data: room.data });
  await next.page.ask(IPC.recoverLeftovers, undefined);
  const [created] = next.page.events(IPC.documentEvent);
  next.remove();
  assert.ok(created?.event === 'created' && created.document.file);
  assertHolds(wholeOf(next.documents.registry.get(created.document.docId)!.bytes), 'typed');

  const macros = join(folder, 'Trip.docm');
  room.dialogs.saved.push(macros);
  await save('six', { saveAs: true });
  const types = assertHolds(onDisk(macros), 'six').bytes('[Content_Types].xml');
  assert.match(new TextDecoder().decode(types), /macroEnabled/);
  // Without `saveAs` this goes to the document's own path, which the save of 'six' moved to
  // Trip.docm.
  await save('seven');
  assertHolds(onDisk(macros), 'seven');

  await page.ask(IPC.setOpenPassword, { docId, password: 'right' });
  await save('eight');
  assertHolds(await decryptPackageWithPassword(onDisk(macros), 'right'), 'eight');
});
