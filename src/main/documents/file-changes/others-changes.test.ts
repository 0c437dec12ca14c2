import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { unboundedAdmission } from '#main/documents/opening/admission.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom, giveCopies } from '#test-support/documents-room.ts';
import { waitFor } from '#test-support/eventually.ts';

/**
 * A room goes in here as soon as it is made, so that its folder is removed at the end even when
 * its test fails halfway.
 */
const rooms: ReturnType<typeof documentsRoom>[] = [];
after(() => rooms.forEach(room => void room.remove()));

const text = (bytes: Uint8Array | undefined) => new TextDecoder().decode(bytes);
const bytesOf = (content: string) => new TextEncoder().encode(content);

/** A clean text file in its window, with the events that its page has heard. */
async function openNotes(content = 'one', options: Parameters<typeof documentsRoom>[0] = {}, below = '') {
  const room = documentsRoom(options);
  rooms.push(room);
  const path = join(room.folder, below, 'notes.txt');
  mkdirSync(join(room.folder, below), { recursive: true });
  writeFileSync(path, content);
  await room.documents.openGiven([path], 1);
  const answer = await room.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const events = () => room.page.events(IPC.documentEvent);
  // Looks at everything heard so far, so an earlier event of the same name satisfies it at once. A
  // test that waits for a second `reloaded` has to count instead.
  const heard = (event: string) => waitFor(() => events().some(each => each.event === event), event);
  // Without a `revision` the key is left out altogether, rather than sent as undefined.
  const edit = (editGeneration: number, revision?: number) =>
    room.page.ask(IPC.edited, {
      docId,
      editGeneration,
      unsaved: true,
      ...(revision === undefined ? {} : { revision }),
    });
  // Looked up anew at each call, so it shows the registry's present state; once the document is
  // closed there may be no record to give.
  const record = () => room.documents.registry.get(docId)!;
  return { ...room, path, docId, events, heard, edit, record };
}

test('a clean document takes what another program wrote; an unsaved one is told of the conflict', async () => {
  const here = await openNotes();
  writeFileSync(here.path, 'two');
  await here.heard('reloaded');
  const [reloaded] = here.events();
  assert.ok(reloaded && 'document' in reloaded);
  assert.equal(text(reloaded.document.bytes), 'two');

  // The reload raised the revision from 0 to 1, so this edit counts as made on 'two' and is no
  // conflict by itself.
  await here.edit(1, 1);
  writeFileSync(here.path, 'three');
  await here.heard('conflict');
  // A conflict leaves the content in memory alone: 'three' is on disk, while the record still
  // holds what the window shows.
  assert.equal(text(wholeOf(here.record().bytes)), 'two');
  // What was typed is taken back, yet the file still lacks the chosen text.
  const undone = { docId: here.docId, editGeneration: 0, unsaved: false };
  await here.page.ask(IPC.edited, undone);
  await here.page.ask(IPC.resolveConflict, { docId: here.docId, keep: 'mine' });
  await here.page.ask(IPC.edited, undone);
  // Choosing 'mine' marked the document dirty although no edit was left. The page's repeated word
  // that nothing is unsaved must not clear that mark, or the chosen text would never replace
  // 'three'.
  assert.equal(here.record().dirty, true);
  const save = { docId: here.docId, editGeneration: 1, bytes: bytesOf('mine'), automatic: true };
  // No version can be kept, and what the other program wrote is nowhere else.
  rmSync(join(here.data, 'versions'), { recursive: true });
  // A plain file now bears the folder's name, so no version can be written below it.
  writeFileSync(join(here.data, 'versions'), '');
  assert.ok('document' in (await here.page.ask(IPC.saveBytes, save)));
  assert.equal(readFileSync(here.path, 'utf8'), 'mine');
  // With no version possible, the save first puts the other program's text into a file beside the
  // document and then goes over the original.
  const beside = readdirSync(here.folder).filter(name => name.startsWith('notes (before saving'));
  assert.deepEqual(
    beside.map(name => readFileSync(join(here.folder, name), 'utf8')),
    ['three'],
  );
  // The person hears of it, and once.
  assert.ok('document' in (await here.page.ask(IPC.saveBytes, save)));
  // Counts over both saves: the second one runs into the same missing versions folder and adds no
  // further event.
  assert.equal(here.events().filter(({ event }) => event === 'version-lost').length, 1);
});

test('a letter typed while a reload was under way is kept, and the reload becomes a conflict', async () => {
  const here = await openNotes();
  writeFileSync(here.path, 'theirs');
  await here.heard('reloaded');
  // The page still showed the old content when this was typed.
  await here.edit(1, 0);
  await here.heard('conflict');
  // The record goes back from revision 1 to 0, the content that the letter was typed into, so that
  // the later save and the edit speak of the same text.
  assert.deepEqual([here.record().dirty, here.record().revision], [true, 0]);
  const save = { docId: here.docId, editGeneration: 1, revision: 0, bytes: bytesOf('mine') };
  // The conflict has not been answered, so a save by itself may not decide it: the file keeps
  // 'theirs'.
  const automatic = await here.page.ask(IPC.saveBytes, { ...save, automatic: true });
  assert.ok('error' in automatic);
  assert.equal(readFileSync(here.path, 'utf8'), 'theirs');

  // This text differs from the 'mine' of the refused save, which shows further down that the kept
  // version comes from the page's present content and not from an older save.
  giveCopies(here.page, () => bytesOf('mine, with more'));
  const takeTheirs = () => here.page.ask(IPC.resolveConflict, { docId: here.docId, keep: 'theirs' });
  const versions = join(here.data, 'versions');
  renameSync(versions, `${versions} aside`);
  writeFileSync(versions, 'no folder can be made here');
  // The unsaved work is kept before the file's content is loaded. When keeping fails, the reload
  // never starts, and the document stays dirty with its text intact.
  await assert.rejects(takeTheirs(), /couldn’t be kept. Save a copy/);
  assert.equal(here.record().dirty, true);
  rmSync(versions);
  renameSync(`${versions} aside`, versions);
  await takeTheirs();
  // One `reloaded` was already heard at the start of the test, so the second is awaited by count.
  await waitFor(
    () => here.events().filter(({ event }) => event === 'reloaded').length === 2,
    'their content',
  );
  await here.page.ask(IPC.showOwnVersion, { docId: here.docId });
  const own = here.events().at(-1);
  assert.equal(own && 'document' in own && text(own.document.bytes), 'mine, with more');
  // This save still names revision 0, but the window has moved on to their content. Accepting it
  // would write the old text over the file.
  const late = await here.page.ask(IPC.saveBytes, save);
  assert.match('error' in late ? late.error : '', /changed while saving/);
});

test('an editor that was made while a colleague saved twice shows the last save, or keeps what was typed into it', async () => {
  const here = await openNotes();
  const reloads = (count: number) =>
    waitFor(
      () => here.events().filter(({ event }) => event === 'reloaded').length === count,
      `${count} reloads`,
    );
  writeFileSync(here.path, 'theirs');
  // Waiting here keeps the two writes apart. Within the watcher's quiet time of 250 ms they could
  // be told as a single reload, and the record would end at revision 1 instead of 2.
  await reloads(1);
  writeFileSync(here.path, 'theirs again');
  await reloads(2);
  // The editor reports that it was built from revision 0 while the record is at 2, so the present
  // content is told a third time without any new change on disk.
  here.page.tell(IPC.modelReady, { docId: here.docId, revision: 0 });
  await reloads(3);
  const last = here.events().at(-1);
  assert.equal(last && 'document' in last && text(last.document.bytes), 'theirs again');

  // It tells of the first one that it showed.
  await here.page.ask(IPC.edited, { docId: here.docId, editGeneration: 1, unsaved: false, revision: 1 });
  // A report without unsaved work may name an older revision, here 1, and doesn't pull the record
  // back. The next edit does hold unsaved work on revision 0, and so it becomes a conflict.
  assert.equal(here.record().revision, 2);
  await here.edit(2, 0);
  await here.heard('conflict');
  await here.page.ask(IPC.resolveConflict, { docId: here.docId, keep: 'mine' });
  const save = { docId: here.docId, editGeneration: 2, revision: 0, bytes: bytesOf('mine') };
  // Revision 0 is accepted here because the conflict on it was settled in favour of the window's
  // text.
  assert.ok('document' in (await here.page.ask(IPC.saveBytes, save)));
  assert.equal(readFileSync(here.path, 'utf8'), 'mine');
});

test('a save of a document that was not worked on takes the newer file instead of writing over it', async () => {
  const here = await openNotes();
  writeFileSync(here.path, 'newer');
  const save = { docId: here.docId, editGeneration: 0, revision: 0, bytes: bytesOf('one') };
  // Sent right after the write, so the save can't count on the folder watcher having told
  // anything: its own check before writing has to find 'newer'. With nothing unsaved the outcome
  // is a reload and not a conflict.
  const answer = await here.page.ask(IPC.saveBytes, save);
  assert.match('error' in answer ? answer.error : '', /changed while saving. Review the document/);
  assert.deepEqual(
    here.events().map(({ event }) => event),
    ['reloaded'],
  );
  assert.equal(readFileSync(here.path, 'utf8'), 'newer');
});

test('our own saves are no change, and a touched file is none', async () => {
  const here = await openNotes();
  for (let edit = 1; edit <= 3; edit++) {
    await here.edit(edit);
    await here.page.ask(IPC.saveBytes, {
      docId: here.docId,
      editGeneration: edit,
      bytes: bytesOf(`${edit}`),
    });
  }
  // The last save wrote '3' as well, so the file is written anew with the same bytes.
  writeFileSync(here.path, '3');
  // Longer than the watcher's quiet time of 250 ms, so its check has been started by then. The
  // focus event below sets off another one, and neither may tell the page anything.
  await sleep(400);
  here.happened.windowFocused.emit();
  await sleep(50);
  assert.deepEqual(here.events(), []);
});

test('a renamed file is followed, a deleted one missed and greeted again', async () => {
  const here = await openNotes();
  const moved = join(here.folder, 'renamed.txt');
  renameSync(here.path, moved);
  await here.heard('moved');
  assert.deepEqual([here.record().filePath, here.record().name], [moved, 'renamed.txt']);
  rmSync(moved);
  await here.heard('deleted');
  // Nothing is unsaved, but the tab may hold the last copy.
  here.dialogs.buttons.push('Cancel');
  assert.deepEqual(await here.page.ask(IPC.closeDocument, { docId: here.docId }), { closed: false });
  // The bytes are those the document already holds, so there is nothing to reload; the window
  // hears `found` because it was told `deleted` before.
  writeFileSync(moved, 'one');
  await here.heard('found');
});

test('a document whose file another program damaged is kept, and may replace it', async () => {
  const here = await openNotes();
  const { docId, path } = here;
  // The zero byte makes this content one that isn't taken as text, so the window is told
  // `unreadable` and keeps what it had.
  writeFileSync(path, 'da\0maged');
  await here.heard('unreadable');
  here.dialogs.buttons.push('Cancel');
  assert.deepEqual(await here.page.ask(IPC.closeDocument, { docId }), { closed: false });
  const save = { docId, editGeneration: 0, bytes: bytesOf('one') };
  // No button is queued for this save: an automatic one ends in an error, while the one asked for
  // by hand may replace the file after a question.
  assert.ok('error' in (await here.page.ask(IPC.saveBytes, { ...save, automatic: true })));
  here.dialogs.buttons.push('Replace');
  assert.ok('document' in (await here.page.ask(IPC.saveBytes, save)));
  assert.equal(readFileSync(path, 'utf8'), 'one');
  assert.ok(here.events().some(({ event }) => event === 'found'));
  assert.deepEqual(await here.page.ask(IPC.closeDocument, { docId }), { closed: true });
});

test('nothing is saved into the empty folder where a drive was', async () => {
  const here = await openNotes();
  const save = { docId: here.docId, editGeneration: 0, bytes: bytesOf('one') };
  // The folder now counts to another device than at the start.
  here.record().drive! += 1n;
  rmSync(here.path);
  const answer = await here.page.ask(IPC.saveBytes, save);
  assert.match('error' in answer ? answer.error : '', /disconnected/);
  assert.equal(existsSync(here.path), false);
  here.dialogs.saved.push(here.path);
  assert.ok('document' in (await here.page.ask(IPC.saveBytes, { ...save, saveAs: true })), 'unless asked to');
});

test('a document whose file is gone is no longer missed once it is saved in another folder', async () => {
  const here = await openNotes();
  rmSync(here.path);
  await here.heard('deleted');
  const other = join(here.folder, 'Kept');
  mkdirSync(other);
  here.dialogs.saved.push(join(other, 'notes.txt'));
  const save = { docId: here.docId, editGeneration: 0, saveAs: true, bytes: bytesOf('one') };
  assert.ok('document' in (await here.page.ask(IPC.saveBytes, save)));
  // The save itself ends the state of being missed, though the file at the old path never came
  // back.
  assert.equal(here.events().at(-1)?.event, 'found');
});

test('a document of a project is followed into another folder, and to no other file', async () => {
  const here = await openNotes('one');
  here.documents.findMovedIn(async () => here.folder);
  const below = join(here.folder, 'Archive', '2026');
  mkdirSync(below, { recursive: true });
  // A decoy with the same name and the same bytes, nearer than the real file: matching by name or
  // content could pick it.
  writeFileSync(join(here.folder, 'Archive', 'notes.txt'), 'one');
  renameSync(here.path, join(below, 'notes.txt'));
  await here.heard('moved');
  assert.equal(here.record().filePath, join(below, 'notes.txt'));
  await here.edit(1);
  await here.page.ask(IPC.saveBytes, { docId: here.docId, editGeneration: 1, bytes: bytesOf('two') });
  assert.equal(readFileSync(join(below, 'notes.txt'), 'utf8'), 'two');
  // Hidden folders, such as that of deleted files, aren't looked at.
  mkdirSync(join(here.folder, '.trash'));
  renameSync(join(below, 'notes.txt'), join(here.folder, '.trash', 'notes.txt'));
  await here.heard('deleted');
});

test('a document without a project is followed into a folder near its own', async () => {
  const here = await openNotes('one');
  const done = join(here.folder, 'Done');
  mkdirSync(done);
  // The file changes its name together with its folder, so it can't be found again by name.
  renameSync(here.path, join(done, 'last.txt'));
  await here.heard('moved');
  assert.equal(here.record().name, 'last.txt');
});

test('a document is followed into its renamed folder', async () => {
  const here = await openNotes('one', {}, 'Offers');
  const renamed = join(here.folder, 'Offers 2026');
  // The folder being watched is itself renamed, while the file's name stays the same. The check
  // must be set off by a change to the folder, which reaches the documents inside it.
  renameSync(join(here.folder, 'Offers'), renamed);
  await here.heard('moved');
  assert.equal(here.record().filePath, join(renamed, 'notes.txt'));
});

test('renaming a document takes its file along and never replaces another', async () => {
  const here = await openNotes();
  const rename = (name: string) => here.page.ask(IPC.renameDocument, { docId: here.docId, name });
  writeFileSync(join(here.folder, 'taken.txt'), 'other');
  await assert.rejects(rename('taken'), /"taken.txt" already exists/);
  await assert.rejects(rename(' . '), /Enter a name/);
  const to = join(here.folder, 'plan v1.2.txt');
  // The '.2' is part of the name and not taken for an extension, so '.txt' is added: 'plan v1.2'
  // becomes 'plan v1.2.txt'.
  assert.deepEqual(await rename('plan v1.2'), { filePath: to });
  assert.ok(existsSync(to) && !existsSync(here.path));
  assert.equal(here.record().name, 'plan v1.2.txt');
});

test('two closes share one question, and an answer covers only what was there when it was asked', async () => {
  const here = await openNotes();
  await here.edit(1);
  // Each question stays open until the test calls its entry with a button's index, which makes
  // room for an edit while the question is showing.
  const pressed: ((button: number) => void)[] = [];
  here.dialogs.message = () => new Promise(press => pressed.push(press));
  const tab = here.page.ask(IPC.closeDocument, { docId: here.docId });
  const quit = here.documents.mayQuit();
  const [asked] = here.page.events(IPC.editsAsked);
  // Quitting first asks the page about its edits; sending the same message back answers that.
  here.page.tell(IPC.editsTold, asked!);
  await waitFor(() => pressed.length === 1, 'the question');
  await here.edit(2);
  // This answer was given for edit 1, but edit 2 has arrived since. It must not cover the later
  // edit, so a second question follows.
  pressed[0]!(1);
  await waitFor(() => pressed.length === 2, 'the question about the later edit');
  pressed[1]!(2);
  assert.deepEqual([await tab, await quit], [{ closed: false }, false]);
  // The tab and the quit both got their result from these two questions; had each asked for
  // itself, there would be more.
  assert.equal(pressed.length, 2);
  assert.ok(here.record().dirty);
});

test('a file that can’t be read for long keeps no other document from being looked at', async () => {
  const drive = Promise.withResolvers<never>();
  let isAway = false;
  const room = documentsRoom({
    admission: {
      ...unboundedAdmission,
      // Reads of `away.txt` hang only once `isAway` is set, since both files must first open
      // normally.
      readAdmittedFile: path =>
        isAway && path.endsWith('away.txt') ? drive.promise : unboundedAdmission.readAdmittedFile(path),
    },
  });
  rooms.push(room);
  const paths = ['away.txt', 'here.txt'].map(name => join(room.folder, name));
  for (const path of paths) {
    writeFileSync(path, 'one');
    await room.documents.openGiven([path], 1);
    await room.page.ask(IPC.openDocument, { path });
  }
  isAway = true;
  for (const path of paths) writeFileSync(path, 'two');
  const reloaded = () =>
    room.page.events(IPC.documentEvent).flatMap(each => ('document' in each ? [each.document.name] : []));
  // The check of `away.txt` can hold up the next document for up to two seconds before the loop
  // goes on, so this wait may take that long.
  await waitFor(() => reloaded().length > 0, 'the other file is shown as it is now');
  assert.deepEqual(reloaded(), ['here.txt']);
  // Ends the read that is still hanging, so that no check is left waiting after the test.
  drive.reject(new Error('The drive is gone'));
});
