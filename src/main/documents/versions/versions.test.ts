/*
 * Acts as a window that opens, edits and saves Word documents through IPC requests, then reads the
 * versions folder on disk, the events sent back and the dialogs shown. The tests share one room
 * with its folders, registry and dialog queues, so they use different file names, and later ones
 * may meet documents that earlier ones left open. Answers to dialogs are pushed before the request
 * that shows them, because the request takes them while it runs.
 */
import assert from 'node:assert/strict';
import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { textContent } from '#core/xml/node.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom, giveCopies } from '#test-support/documents-room.ts';
import { eventually, waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';

const { page, documents, happened, dialogs, folder, data, remove } = documentsRoom();
after(remove);

const written = (text: string) => wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`);
const textIn = (file: string) =>
  textContent(new OfficePackage(new Uint8Array(readFileSync(file))).xml('word/document.xml'));
/**
 * A folder of versions is named by the file's stem, a space and a hash of its path, so the stem
 * and the space find it without the hash. A document without such a folder gives an empty list.
 */
const versionsOf = (name: string) => {
  const own = readdirSync(join(data, 'versions')).find(each => each.startsWith(`${name} `));
  const files = own ? readdirSync(join(data, 'versions', own)).sort() : [];
  return files.filter(file => file !== 'kept.json').map(file => join(data, 'versions', own!, file));
};
const versions = () => versionsOf('Report');

test('each save keeps what it replaced; a version opens beside the document or becomes its file again', async () => {
  const path = join(folder, 'Report.docx');
  // As file managers make new ones.
  writeFileSync(path, '');
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const save = async (editGeneration: number, text: string, automatic = false) => {
    await page.ask(IPC.edited, { docId, editGeneration, unsaved: true });
    await page.ask(IPC.saveBytes, { docId, editGeneration, bytes: written(text), automatic });
  };
  // The first save replaces an empty file, and `keep` skips files of size zero. The second keeps
  // "first", the third keeps "second". The automatic fourth would keep "third", but the newest
  // version is then less than ten minutes old, so two remain.
  await save(0, 'first');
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
  giveCopies(page, () => written('fifth, unsaved'));
  dialogs.opened.push([kept[0]!]);
  dialogs.buttons.push('Restore');
  await page.ask(IPC.browseVersions, { docId });
  const restored = page.events(IPC.documentEvent).at(-1);
  assert.ok(restored?.event === 'reloaded' && restored.discarded === 4);
  assert.deepEqual(restored.document.bytes, new Uint8Array(readFileSync(path)));
  assert.deepEqual(restored.document.bytes, new Uint8Array(readFileSync(kept[0]!)));
  // The restore replaced both the file's "fourth" and the window's unsaved text, so both must be
  // among the versions, however recent the last one is.
  for (const text of ['fourth', 'fifth, unsaved']) assert.ok(versions().map(textIn).includes(text), text);

  // Also of a file that nobody can open any longer.
  const other = join(folder, 'Other.docx');
  const has = (file: string) => page.ask(IPC.hasVersions, { path: file });
  assert.deepEqual([await has(path), await has(other)], [true, false]);
  dialogs.opened.push([kept[0]!]);
  await page.ask(IPC.openVersion, { path });
  const made = page.events(IPC.documentEvent).at(-1);
  assert.ok(made?.event === 'created' && made.document.filePath === null);
});

test('what another program replaced stays among the versions, and the person can look at it', async () => {
  const path = join(folder, 'Shared.docx');
  writeFileSync(path, written('opened'));
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const save = async (editGeneration: number, text: string) => {
    await page.ask(IPC.edited, { docId, editGeneration, unsaved: true });
    await page.ask(IPC.saveBytes, { docId, editGeneration, bytes: written(text) });
  };
  const reloads = () =>
    page
      .events(IPC.documentEvent)
      .flatMap(each =>
        each.event === 'reloaded' && each.document.docId === docId ? [each.hasOwnVersion] : [],
      );
  // The count is taken before the write, and the wait ends at one reload more. Without the wait,
  // two quick writes could be noticed as a single change.
  const replace = async (text: string) => {
    const before = reloads().length;
    writeFileSync(path, written(text));
    await eventually(() => reloads().length, before + 1);
  };
  const kept = () => versionsOf('Shared').map(textIn).sort();

  // Saving "typed" keeps "opened", which it replaced. Then "theirs" replaces "typed" from outside,
  // so "typed" is kept as well. The next two writes replace content that came from outside
  // already, which adds no version: hence true, false, false.
  await save(1, 'typed');
  await replace('theirs');
  assert.deepEqual(kept(), ['opened', 'typed']);
  for (const text of ['again', 'and again']) await replace(text);
  assert.deepEqual(kept(), ['opened', 'typed'], 'what others write pushes nothing out');
  assert.deepEqual(reloads(), [true, false, false]);

  await page.ask(IPC.showOwnVersion, { docId });
  const opened = page.events(IPC.documentEvent).at(-1);
  assert.ok(opened?.event === 'created');
  assert.equal(textContent(new OfficePackage(opened.document.bytes!).xml('word/document.xml')), 'typed');

  await page.ask(IPC.setOpenPassword, { docId, password: 'secret' });
  await save(2, 'locked');
  await replace('open again');
  // The version must stay as locked as the file was. A plain package is a ZIP and starts with
  // "PK", so the single version that starts otherwise is the locked one; `textIn` could not read
  // it.
  const locked = versionsOf('Shared').filter(file => readFileSync(file).toString('latin1', 0, 2) !== 'PK');
  assert.equal(locked.length, 1);
});

test('a document that takes the name of a deleted one keeps its own versions', async () => {
  const ids = new Map<string, string>();
  for (const name of ['Old', 'New']) {
    const path = join(folder, `${name}.docx`);
    writeFileSync(path, written(`${name} first`));
    await documents.openGiven([path], 1);
    const answer = await page.ask(IPC.openDocument, { path });
    assert.ok('document' in answer);
    const { docId } = answer.document;
    ids.set(name, docId);
    await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
    await page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: written(`${name} second`) });
  }
  // "Old" leaves its versions behind, and the renamed document takes the same path and thus the
  // same folder name. `moved` puts the earlier folder aside under a number before it moves the
  // other one in.
  await page.ask(IPC.closeDocument, { docId: ids.get('Old')! });
  rmSync(join(folder, 'Old.docx'));
  await page.ask(IPC.renameDocument, { docId: ids.get('New')!, name: 'Old' });
  // Nothing chosen, as if the person cancelled: the test needs just the folder that the chooser
  // was given.
  dialogs.opened.push([]);
  await page.ask(IPC.browseVersions, { docId: ids.get('New')! });
  const chooser = dialogs.asked.at(-1);
  assert.ok(chooser && 'folder' in chooser);
  const offered = readdirSync(chooser.folder!).filter(name => name.endsWith('.docx'));
  assert.deepEqual(
    offered.map(name => textIn(join(chooser.folder!, name))),
    ['New first'],
  );
});

test('a document with the longest name that disks take keeps its versions, and takes them to a new name', async () => {
  // The character takes three bytes in UTF-8, so 83 × 3 + 5 for ".docx" makes 254, one below the
  // 255 that common file systems allow. A version's name adds a time and its folder adds a hash,
  // so `fittingName` must shorten the stem first.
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
  // Unsaved documents of earlier tests are in this list too, and each gets its answer in the loop
  // below.
  const open = documents.registry.all().filter(doc => doc.dirty);

  dialogs.buttons.push('OK');
  // Two runs start at once, one from the application and one from the page; the count below shows
  // that no document was asked about twice.
  const running = Promise.all([documents.saveAll(), page.ask(IPC.saveAll, undefined)]);
  for (const doc of open) {
    await waitFor(() => asked().includes(doc.docId), 'the window is asked for its work');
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
  // The first round asked exactly `open.length` times, so one request more proves that the second
  // round is waiting before the window closes.
  await waitFor(() => asked().length > open.length, 'the window is asked again');
  happened.windowClosed.emit({ window: 1, documents: open.map(({ docId }) => docId) });
  await unanswered;
});
