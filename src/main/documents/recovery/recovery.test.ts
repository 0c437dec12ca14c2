/*
 * Plays crashes and restarts against real folders: a launch that is never told `ended` has
 * crashed, and the next `launch()` finds what it left. Pages are played by `page.ask` and
 * `page.tell`, and what the application sends back is read from `page.events`. Most of the
 * launches share one data folder, so a copy that one test leaves behind would be opened in the
 * next; that is why tests finish with a save or with `ended()`. Answers to dialogs are queued
 * before the request that brings the dialog up.
 */
import assert from 'node:assert/strict';
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import type { MessageBox } from '#shared/dialogs.ts';
import { filesAtRest } from '#test-support/at-rest.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { sheetFile, wordFile } from '#test-support/office-file.ts';
import { AutoRecover } from './auto-recover.ts';

/**
 * Outlives the single launch, as the user's data folder does.
 */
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
type Launch = ReturnType<typeof launch>;

/**
 * Names of the notes beside the copies are among these, too; whoever wants the copy itself looks
 * for its ending.
 */
const copies = () => readdirSync(join(data, 'AutoRecover')).sort();

/** Somebody edits a document, and its page hands over a copy. */
async function keepWork({ page }: Launch, docId: string, bytes: Uint8Array, editGeneration = 1) {
  // The edit has to come first: for a document without unsaved work `keep` answers true and writes
  // nothing.
  await page.ask(IPC.edited, { docId, editGeneration, unsaved: true });
  assert.ok(await page.ask(IPC.autoRecover, { docId, editGeneration, bytes }));
}

async function keepNewDocument(room: Launch) {
  const answer = await room.page.ask(IPC.newDocument, { kind: 'docx' });
  assert.ok('document' in answer);
  await keepWork(room, answer.document.docId, answer.document.bytes!);
}

test('unsaved work comes back after a crash, until it is saved', async () => {
  const first = launch();
  // 140 characters before the ending, more than the 95 that a recovered name keeps, so the cut is
  // tried as well.
  const path = join(first.folder, `${'Letter_'.repeat(20)}.docx`);
  writeFileSync(path, wordFile('<w:p/>'));
  await first.documents.openGiven([path], 1);
  const answer = await first.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const work = wordFile('<w:p><w:r><w:t>typed</w:t></w:r></w:p>');
  await keepWork(first, docId, work, 3);

  const copy = join(data, 'AutoRecover', copies().find(name => name.endsWith('.docx'))!);
  // 1000 seconds, read back below as 1,000,000 ms. A copy written again would have a new time.
  utimesSync(copy, 1000, 1000);

  const second = launch();
  await second.page.ask(IPC.recoverLeftovers, undefined);
  const [created] = second.page.events(IPC.documentEvent);
  assert.ok(created?.event === 'created');
  const { document } = created;
  // Generation 0 is the recovered work as it was opened, which the copy already holds.
  await second.page.ask(IPC.autoRecover, { docId: document.docId, editGeneration: 0, bytes: work });
  assert.equal(statSync(copy).mtimeMs, 1_000_000, 'the copy tells when its work was done');
  assert.match(document.name, /^Letter_.* \(Recovered\)\.docx$/, 'also behind a long name');
  // It has no file of its own yet, though it remembers where it came from: saving must not go
  // there unasked.
  assert.deepEqual([document.dirty, document.filePath], [true, null]);
  assert.deepEqual(document.bytes, work);
  writeFileSync(join(first.folder, 'data.xlsx'), sheetFile({}));
  const beside = { docId: document.docId, targets: ['data.xlsx'] };
  // The link is relative and the document has no path, so the folder of its source has to serve.
  assert.deepEqual(await second.page.ask(IPC.linkedFileStates, beside), ['there'], 'as seen from its file');
  const [entry] = second.page.events(IPC.documentRecovery).at(-1)!;
  assert.deepEqual([entry?.docId, entry?.name, entry?.source], [document.docId, document.name, path]);
  // The same page asks again, and the copy was taken up already: still one document.
  await second.page.ask(IPC.recoverLeftovers, undefined);
  assert.equal(second.page.events(IPC.documentEvent).length, 1);
  const undone = { docId: document.docId, editGeneration: 2, unsaved: false };
  await second.page.ask(IPC.edited, undone);
  assert.ok(second.documents.hasUnsaved(), 'undoing every edit leaves the recovered work unsaved');

  second.dialogs.buttons.push('Save As…');
  second.dialogs.saved.push(join(second.folder, 'Saved.docx'));
  await second.page.ask(IPC.saveBytes, { docId: document.docId, editGeneration: 2, bytes: work });
  // The copy is removed behind the answer to the save, so this gives the file work turns until the
  // folder is empty.
  while (copies().length > 0) await new Promise(turn => setImmediate(turn));
  await second.page.ask(IPC.closeDocument, { docId: document.docId });
  assert.deepEqual(second.page.events(IPC.documentRecovery).at(-1), [], 'the pane lists only what is open');
});

test('recovered work goes back into its file, and what a colleague saved there meanwhile is a version', async () => {
  const first = launch();
  const path = join(first.folder, 'Plan.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  await first.documents.openGiven([path], 1);
  const answer = await first.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const work = wordFile('<w:p><w:r><w:t>mine</w:t></w:r></w:p>');
  await keepWork(first, docId, work);

  const theirs = wordFile('<w:p><w:r><w:t>theirs</w:t></w:r></w:p>');
  // The copy was made from the file as it was before; now the two have parted.
  writeFileSync(path, theirs);
  const second = launch();
  // The file is open in this launch as well, next to the recovered work that is to replace it.
  await second.documents.openGiven([path], 1);
  const shown = await second.page.ask(IPC.openDocument, { path });
  assert.ok('document' in shown);
  await second.page.ask(IPC.recoverLeftovers, undefined);
  const created = second.page.events(IPC.documentEvent).at(-1);
  assert.ok(created?.event === 'created');
  const save = { docId: created.document.docId, editGeneration: 0, bytes: work };

  // Somebody works on the file that the launch opened: it stays.
  const edit = { docId: shown.document.docId, editGeneration: 1 };
  await second.page.ask(IPC.edited, { ...edit, unsaved: true });
  second.dialogs.saved.push(path);
  second.dialogs.buttons.push('OK');
  // With unsaved edits in the open document, the save is refused rather than throwing those edits
  // away.
  assert.deepEqual(await second.page.ask(IPC.saveBytes, save), { cancelled: true });
  await second.page.ask(IPC.edited, { ...edit, unsaved: false });

  second.dialogs.buttons.push('Replace');
  const saved = await second.page.ask(IPC.saveBytes, save);
  assert.match((second.dialogs.asked.at(-1) as MessageBox).message, /“Plan.docx” was changed/);
  assert.ok('document' in saved && saved.document.filePath === path);
  // Its document has nothing unsaved now, and its file holds other content: it gives way to the
  // recovered one.
  assert.deepEqual(second.page.events(IPC.documentEvent).at(-1), { event: 'closed', docId: edit.docId });
  assert.deepEqual(new Uint8Array(readFileSync(path)), work);
  const versions = readdirSync(join(data, 'versions'), { recursive: true, encoding: 'utf8' });
  const kept = versions.filter(name => name.endsWith('.docx')).map(name => join(data, 'versions', name));
  // The colleague's content was overwritten, but only after it had been put among the versions.
  assert.ok(kept.some(version => readFileSync(version).equals(theirs)));
  second.documents.ended();
});

// Each `AutoRecover` on the folder stands for one launch. The folder is this test's own, so no
// other copies get in between.
test('recovered work isn’t offered again when a second crash comes right behind its save', async () => {
  const folder = mkdtempSync(join(data, 'twice-'));
  const file = join(folder, 'Plan.docx');
  const content = wordFile('<w:p/>');
  const snapshot = { docId: 'before', name: 'Plan.docx', content, editGeneration: 1, source: file };
  await new AutoRecover(folder).write(snapshot);
  const copies = new AutoRecover(folder);
  const [copy] = await copies.leftovers();
  copies.adopt('after', copy!.path, undefined);
  // Announces the save before the file is written. A crash can come on either side of that write,
  // and the next launch has to tell which it was.
  await copies.saving('after', 0, file, content);
  // The file doesn't hold the work yet, so the copy is still offered.
  assert.equal((await new AutoRecover(folder).leftovers()).length, 1);
  writeFileSync(file, content);
  // Nobody discarded the copy, but the file now holds just what the save announced.
  assert.deepEqual(await new AutoRecover(folder).leftovers(), []);
});

test('a worksheet that was typed into goes back into its document after a crash', async () => {
  const first = launch();
  const path = join(first.folder, 'Report.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  const workbook = sheetFile({ One: '<sheetData/>' });
  const created = ({ page }: Launch) =>
    page.events(IPC.documentEvent).flatMap(event => (event.event === 'created' ? event.document : []));
  // Opens the report, or gives the id of the one that is open: asked again after a recovery, it
  // shows that the worksheet hangs on that very document.
  const report = async ({ page }: Launch) => {
    const answer = await page.ask(IPC.openDocument, { path });
    assert.ok('document' in answer);
    return answer.document.docId;
  };
  await first.documents.openGiven([path], 1);
  const object = '/word/document.xml rId5';
  const holder = { docId: await report(first), object };
  await first.page.ask(IPC.openHeld, { holder, name: 'Worksheet in Report', bytes: workbook });
  // Only the worksheet has unsaved work. The report has no copy, so the next launch must open it
  // from its file.
  await keepWork(first, created(first)[0]!.docId, workbook);

  const second = launch();
  await second.page.ask(IPC.recoverLeftovers, undefined);
  const [worksheet] = created(second);
  assert.deepEqual(second.page.events(IPC.openRequest), [{ path }], 'the report is shown, too');
  assert.deepEqual(
    [worksheet?.name, worksheet?.dirty, worksheet?.heldBy],
    ['Worksheet in Report.xlsx', true, { docId: await report(second), object }],
  );
  await keepWork(second, worksheet!.docId, workbook);
  // Now both have copies, and the worksheet has to find the recovered report, not the one on disk.
  await keepWork(second, await report(second), wordFile('<w:p/>'));

  const third = launch();
  await third.page.ask(IPC.recoverLeftovers, undefined);
  // The report comes first, whichever copy was taken up first: a worksheet waits for its holder.
  const [recovered, again] = created(third);
  assert.equal(recovered?.name, 'Report (Recovered).docx');
  assert.deepEqual(again?.heldBy, { docId: recovered.docId, object });
  // Without this the end would take them for documents that no editor could show, and keep their
  // copies as failed.
  for (const { docId } of created(third)) third.page.tell(IPC.modelReady, { docId, revision: 0 });
  third.documents.ended();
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
  // Not awaited: the next edit and its copy are to arrive while the save of generation 1 is under
  // way.
  const saving = room.page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: bytes! });
  await edit(2);
  await room.page.ask(IPC.autoRecover, { docId, editGeneration: 2, bytes: bytes! });
  await saving;
  await filesAtRest();
  // The save covered generation 1 only, so the copy with generation 2 has to outlast it.
  assert.ok(copies().some(name => /AutoRecover [0-9a-f]{8}\)\.docx$/.test(name)));
  room.documents.ended();
  // Looked at without waiting: when `ended` returns, the copies must be gone already, as the
  // process may stop right then.
  assert.deepEqual(copies(), []);
});

test('a recovered document that no editor could show is kept when the application ends', async () => {
  const first = launch();
  await keepNewDocument(first);
  for (const [isShown, left] of [
    [false, /\.docx\.failed$/],
    [true, /^$/],
  ] as const) {
    // The first round left the copy set aside as failed. Taking the 7 characters of `.failed` off
    // makes it a leftover again for the round in which an editor does show it.
    if (isShown)
      renameSync(
        join(data, 'AutoRecover', copies()[0]!),
        join(data, 'AutoRecover', copies()[0]!.slice(0, -7)),
      );
    const next = launch();
    await next.page.ask(IPC.recoverLeftovers, undefined);
    const created = next.page.events(IPC.documentEvent).at(-1);
    assert.ok(created?.event === 'created');
    if (isShown) next.page.tell(IPC.modelReady, { docId: created.document.docId, revision: 0 });
    next.documents.ended();
    // `/^$/` matches only the empty string, so the second round must leave no file at all.
    assert.match(copies().join(), left);
  }
});

test('a copy that can’t be read for a while is opened at the next launch', async () => {
  const first = launch();
  await keepNewDocument(first);
  const copy = join(data, 'AutoRecover', copies().find(name => name.endsWith('.docx'))!);
  renameSync(copy, `${copy}.held`);
  // A folder under the copy's name makes reading fail with an error of the system, as a file held
  // by another program would, and not as a damaged one.
  mkdirSync(copy);
  const second = launch();
  second.dialogs.buttons.push('OK');
  await second.page.ask(IPC.recoverLeftovers, undefined);
  // Comes after four attempts with three pauses of 250 ms between them.
  assert.match((second.dialogs.asked[0] as MessageBox).detail!, /opened the next time/);
  // A meant end, which otherwise removes copies, has to leave this one: its work was never shown.
  second.documents.ended();
  rmSync(copy, { recursive: true });
  renameSync(`${copy}.held`, copy);
  const third = launch();
  await third.page.ask(IPC.recoverLeftovers, undefined);
  const [created] = third.page.events(IPC.documentEvent);
  assert.ok(created?.event === 'created');
  third.page.tell(IPC.modelReady, { docId: created.document.docId, revision: 0 });
  third.documents.ended();
});

test('a page that loads again finds the work that it lost', async () => {
  const room = launch();
  await keepNewDocument(room);
  const path = join(room.folder, 'Report.docx');
  writeFileSync(path, wordFile('<w:p/>'));
  await room.documents.openGiven([path], 1);
  // Answers how many documents were created so far, so that two calls can be compared.
  const openWorksheet = async () => {
    const report = await room.page.ask(IPC.openDocument, { path });
    assert.ok('document' in report);
    const holder = { docId: report.document.docId, object: 'document.xml 5' };
    await room.page.ask(IPC.openHeld, { holder, name: 'Sheet', bytes: sheetFile({ One: '<sheetData/>' }) });
    return room.page.events(IPC.documentEvent).filter(({ event }) => event === 'created').length;
  };
  const opened = await openWorksheet();
  room.happened.pageLeft.emit(1);
  assert.equal(await openWorksheet(), opened + 1, 'the worksheet that was open has a tab again');
  const lost: string[] = [];
  // Listeners put their sentences into `lost`, which is how the crash message learns of the
  // documents.
  room.happened.pageCrashed.emit({ window: 1, lost });
  assert.match(lost.join(), /^Unsaved changes to "Document1.docx" may be available/);
  assert.equal(room.documents.hasUnsaved(), false);
  // The same launch asks, not a new one. The copy was released with its page, so it counts as a
  // leftover again.
  await room.page.ask(IPC.recoverLeftovers, undefined);
  const created = room.page.events(IPC.documentEvent).at(-1);
  assert.ok(created?.event === 'created' && created.document.name === 'Document1 (Recovered).docx');
  room.documents.ended();
});
