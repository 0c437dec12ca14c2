/*
 * Plays the page against the main process: the tests send requests over the IPC channels, then
 * look at the answers, the files on disk and the events that came back. What the person would
 * choose is queued beforehand in `dialogs.saved` and `dialogs.buttons` and used up in order, so
 * the pushes have to stand before the request that asks. `opened` turns an answer into its
 * document and fails on an error or a cancelled save. Each test works in a room of its own, and
 * the rooms are removed together at the end.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { editDocumentProperties } from '#core/document-properties/package-properties.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import type { OpenAnswer, SaveAnswer } from '#shared/channels/documents/documents.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenBox, SaveBox } from '#shared/dialogs.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { waitFor } from '#test-support/eventually.ts';
import { sheetFile, slideFile, wordFile } from '#test-support/office-file.ts';
import { losesMacros } from './package-format.ts';

const rooms: ReturnType<typeof documentsRoom>[] = [];
after(() => rooms.forEach(room => void room.remove()));

/**
 * Noted in `rooms` at once, so that the room is removed even when its test fails halfway.
 */
function room(): ReturnType<typeof documentsRoom> {
  const made = documentsRoom();
  rooms.push(made);
  return made;
}

/**
 * The whole answer goes into the failure message, which shows the error or the cancelling that
 * came instead of a document.
 */
function opened(answer: OpenAnswer | SaveAnswer): OpenedDocument {
  assert.ok('document' in answer, JSON.stringify(answer));
  return answer.document;
}

const bytesOf = (text: string) => new TextEncoder().encode(text);

/** What the last choice of a file proposed. */
function proposed({ dialogs }: ReturnType<typeof documentsRoom>): string | undefined {
  // The last question may have been a save box or an open box, hence the double cast. A proposed
  // path counts before a mere folder.
  const { path, folder } = dialogs.asked.at(-1) as SaveBox & OpenBox;
  return path ?? folder;
}

/** A text file that the person gave, open in the page. */
async function openText(here: ReturnType<typeof documentsRoom>, content = 'one') {
  const path = join(here.folder, 'notes.txt');
  writeFileSync(path, content);
  // Counts the path as given by the person. Without this step the page's request would first raise
  // a question, as the test of a path that only a page names shows.
  await here.documents.openGiven([path], 1);
  return { path, document: opened(await here.page.ask(IPC.openDocument, { path })) };
}

test('each kind opens with its content, and once', async () => {
  const here = room();
  const files = {
    'a.docx': wordFile('<w:p/>'),
    'b.xlsx': sheetFile({ One: '<sheetData/>' }),
    'c.pptx': slideFile(['']),
    'd.txt': bytesOf('text'),
    'e.png': new Uint8Array([137, 80, 78, 71]),
  };
  for (const [name, bytes] of Object.entries(files)) {
    const path = join(here.folder, name);
    writeFileSync(path, bytes);
    await here.documents.openGiven([path], 1);
    const document = opened(await here.page.ask(IPC.openDocument, { path }));
    assert.deepEqual([document.name, document.filePath, document.dirty], [name, path, false]);
    // What is only shown is read from its file.
    if (name.endsWith('.png')) assert.match(document.address ?? '', new RegExp(document.docId));
    // Presentations are read beside the page.
    else assert.deepEqual(document.bytes, name.endsWith('.pptx') ? undefined : bytes);
    // Asking again for an open file answers the document that is there, not a second one with an
    // id of its own.
    assert.equal(opened(await here.page.ask(IPC.openDocument, { path })).docId, document.docId);
  }
  const recent = await here.page.ask(IPC.recentDocuments, undefined);
  // The latest comes first. The text file and the picture were opened last and still aren't
  // listed.
  assert.deepEqual(
    recent.map(({ name }) => name),
    ['c.pptx', 'b.xlsx', 'a.docx'],
  );
});

test('a path that only a page names opens when the person agrees', async () => {
  const here = room();
  const path = join(here.folder, 'secret.txt');
  writeFileSync(path, 'secret');
  // There is no `openGiven` here, so each request needs an answer: Cancel goes to the first and
  // Open to the second. A refusal doesn't keep the same path from being asked about again.
  here.dialogs.buttons.push('Cancel', 'Open');
  assert.deepEqual(await here.page.ask(IPC.openDocument, { path }), { error: '' });
  opened(await here.page.ask(IPC.openDocument, { path }));
});

test('a new document whose folder is settled is saved there without a question', async () => {
  const here = room();
  const document = opened(await here.page.ask(IPC.newDocument, { kind: 'docx' }));
  const { docId } = document;
  // Set directly on the main process's record; the page has no part in it.
  here.documents.registry.get(docId)!.settledFolder = here.folder;
  // Takes the name that the new document would get, so the save has to find a free one instead of
  // replacing this file.
  writeFileSync(join(here.folder, 'Document1.docx'), 'another file');
  const save = { docId, editGeneration: 1, bytes: document.bytes! };
  const saved = opened(await here.page.ask(IPC.saveBytes, save));
  assert.equal(saved.filePath, join(here.folder, 'Document1 2.docx'));
});

test('new documents take a name at their first save, which other tabs keep to themselves', async () => {
  const here = room();
  const other = await openText(here);
  const document = opened(await here.page.ask(IPC.newDocument, { kind: 'docx' }));
  assert.equal(document.name, 'Document1.docx');
  const path = join(here.folder, 'Letter.docx');
  const save = { docId: document.docId, editGeneration: 1, bytes: document.bytes! };

  // No path is queued, so the Save dialog counts as cancelled. The document stays without a file,
  // and the next save asks again.
  assert.deepEqual(await here.page.ask(IPC.saveBytes, save), { cancelled: true });
  assert.equal(proposed(here), 'Document1.docx', 'where the last file was chosen');
  const blank = new OfficePackage(document.bytes!);
  const titled = new StagedParts(blank);
  // The proposed name comes from the title inside the bytes being saved. The colon and the slash
  // can't stay in a file name: "Plans: May/June" becomes "Plans May June".
  editDocumentProperties(titled, { core: { title: 'Plans: May/June' } });
  await here.page.ask(IPC.saveBytes, { ...save, bytes: writtenPackage(blank, titled).toBytesView() });
  assert.equal(proposed(here), 'Plans May June.docx');
  // This file is open in another tab. Choosing it ends the save as cancelled, and its content has
  // to stay as it was.
  here.dialogs.saved.push(other.path);
  here.dialogs.buttons.push('OK');
  assert.deepEqual(await here.page.ask(IPC.saveBytes, save), { cancelled: true });
  assert.equal(readFileSync(other.path, 'utf8'), 'one');

  // The first name is longer than common file systems allow for one entry, and the second lies in
  // a folder that doesn't exist. Both come back as an error in the answer, and the document can
  // still be saved elsewhere afterwards.
  const impossible: [string, RegExp][] = [
    ['n'.repeat(300), /name or its folder path is too long.*choose another location/],
    [join('gone', 'Letter'), /The folder “.*gone” can't be found/],
  ];
  for (const [name, reason] of impossible) {
    here.dialogs.saved.push(join(here.folder, `${name}.docx`));
    const answer = await here.page.ask(IPC.saveBytes, save);
    assert.match('error' in answer ? answer.error : '', reason);
  }

  here.dialogs.saved.push(path);
  const saved = opened(await here.page.ask(IPC.saveBytes, save));
  assert.deepEqual([saved.name, saved.filePath, saved.dirty], ['Letter.docx', path, false]);
  // Strict equality also compares prototypes, so the Buffer is copied into a plain Uint8Array
  // first.
  assert.deepEqual(new Uint8Array(readFileSync(path)), document.bytes);

  // The dialog is left without an answer, as just its proposal matters: with a file of its own,
  // the document proposes its full path.
  await here.page.ask(IPC.saveBytes, { ...save, saveAs: true });
  assert.equal(proposed(here), path);
  await here.page.ask(IPC.chooseFiles, { beside: document.docId });
  assert.equal(proposed(here), here.folder);
});

test('typing while a save runs stays unsaved, and closing asks about it', async () => {
  const here = room();
  const { path, document } = await openText(here);
  const { docId } = document;
  await here.page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  // Not awaited yet: edit 2 has to be counted while the save of edit 1 is under way. The file then
  // holds "two", but the document stays dirty because the save covers count 1 alone.
  const saving = here.page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: bytesOf('two') });
  await here.page.ask(IPC.edited, { docId, editGeneration: 2, unsaved: true });
  assert.equal(opened(await saving).dirty, true);
  assert.equal(readFileSync(path, 'utf8'), 'two');

  here.dialogs.buttons.push('Cancel');
  assert.deepEqual(await here.page.ask(IPC.closeDocument, { docId }), { closed: false });
  here.dialogs.buttons.push('Save');
  // Closing waits for a save that the page has to send, since the newest text is there. Awaiting
  // `closing` before the save below would hang the test.
  const closing = here.page.ask(IPC.closeDocument, { docId });
  await waitFor(() => here.page.events(IPC.menuSave).length > 0, 'the window is asked to save');
  await here.page.ask(IPC.saveBytes, { docId, editGeneration: 2, bytes: bytesOf('three') });
  assert.deepEqual(await closing, { closed: true });
  assert.equal(readFileSync(path, 'utf8'), 'three');
});

test('a document renamed outside to another kind’s ending asks for a name, and AutoSave leaves it alone', async () => {
  const here = room();
  const path = join(here.folder, 'Letter.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  await here.documents.openGiven([path], 1);
  const { docId } = opened(await here.page.ask(IPC.openDocument, { path }));
  const renamed = join(here.folder, 'Letter.txt');
  renameSync(path, renamed);
  // The file is moved on disk first and the documents are told afterwards. The document is still a
  // docx, though its path now ends in .txt.
  await here.documents.followMoved(path, renamed);
  const edited = { docId, editGeneration: 1, bytes: wordFile('<w:p/><w:p/>') };
  await here.page.ask(IPC.edited, { ...edited, unsaved: true });
  // An automatic save may not ask, so it ends as cancelled. The save by hand does ask, and
  // proposes the name with the ending that fits the kind: Letter.docx.
  assert.deepEqual(await here.page.ask(IPC.saveBytes, { ...edited, automatic: true }), { cancelled: true });
  here.dialogs.saved.push(path);
  assert.equal(opened(await here.page.ask(IPC.saveBytes, edited)).filePath, path);
  assert.equal(proposed(here), path);
});

test('another program’s version is never written over unasked', async () => {
  const here = room();
  const { path, document } = await openText(here);
  const { docId } = document;
  await here.page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  // Written behind the document's back while it has unsaved work, so neither side can simply give
  // way.
  writeFileSync(path, 'theirs');
  const save = { docId, editGeneration: 1, bytes: bytesOf('mine') };

  const automatic = await here.page.ask(IPC.saveBytes, { ...save, automatic: true });
  assert.match(
    'error' in automatic ? automatic.error : '',
    /was changed by another app. Choose which version/,
  );
  here.dialogs.buttons.push('Cancel');
  assert.deepEqual(await here.page.ask(IPC.saveBytes, save), { cancelled: true });
  assert.equal(readFileSync(path, 'utf8'), 'theirs');
  // The choice allows this save to go over the other content; afterwards nothing is left unsaved.
  here.dialogs.buttons.push('Replace');
  assert.equal(opened(await here.page.ask(IPC.saveBytes, save)).dirty, false);
  assert.equal(readFileSync(path, 'utf8'), 'mine');

  // Another file settles it, too: nothing more has to be chosen.
  writeFileSync(path, 'theirs');
  await here.page.ask(IPC.edited, { docId, editGeneration: 2, unsaved: true });
  await here.page.ask(IPC.saveBytes, { ...save, editGeneration: 2, automatic: true });
  here.dialogs.saved.push(join(here.folder, 'copy.txt'));
  await here.page.ask(IPC.saveBytes, { ...save, editGeneration: 2, saveAs: true });
  const events = here.page.events(IPC.documentEvent).map(({ event }) => event);
  // The failed automatic save announced the conflict, and moving on to copy.txt ended it. The
  // first file keeps the other program's text.
  assert.deepEqual(events.slice(-2), ['conflict', 'conflict-resolved']);
  assert.equal(readFileSync(path, 'utf8'), 'theirs');
});

test('macros go with the format only when the person agrees', async () => {
  const here = room();
  const [path, other] = ['Sums.xlsm', 'Sums.xlsx'].map(name => join(here.folder, name)) as [string, string];
  const bytes = sheetFile({ One: '<sheetData/>' }, { 'xl/vbaProject.bin': 'macros' });
  writeFileSync(path, bytes);
  await here.documents.openGiven([path], 1);
  const { docId } = opened(await here.page.ask(IPC.openDocument, { path }));
  const saveAs = () => here.page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes, saveAs: true });
  // Both attempts ask for a path, so it is queued twice. The question about macros comes on top:
  // No leaves no file behind, Yes writes it.
  here.dialogs.saved.push(other, other);
  here.dialogs.buttons.push('No', 'Yes');
  assert.deepEqual(await saveAs(), { cancelled: true });
  assert.equal(existsSync(other), false);
  assert.equal(opened(await saveAs()).name, 'Sums.xlsx');
  // The editor still has them, and they were given up.
  await here.page.ask(IPC.saveBytes, { docId, editGeneration: 2, bytes });
  // The bytes just sent still held the macro part. That the file has nothing to lose shows that
  // the save left it out again.
  assert.equal(losesMacros(readFileSync(other), 'xlsx'), false);
});

test('macros stay in a file that held them under a plain name', async () => {
  const here = room();
  const vba = { 'word/vbaProject.bin': 'macros' };
  for (const [name, bytes] of [
    ['Sums.xlsx', sheetFile({ One: '<sheetData/>' }, { 'xl/vbaProject.bin': 'macros' })],
    ['Letter.docx', wordFile('<w:p/>', vba)],
  ] as const) {
    const path = join(here.folder, name);
    writeFileSync(path, bytes);
    await here.documents.openGiven([path], 1);
    const { docId } = opened(await here.page.ask(IPC.openDocument, { path }));
    opened(await here.page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes }));
    // Here the answer must be true: the part is still in the file. Its format didn't change, so a
    // plain save has no reason to drop anything.
    assert.ok(losesMacros(readFileSync(path), name.split('.')[1]!), name);
  }
});
