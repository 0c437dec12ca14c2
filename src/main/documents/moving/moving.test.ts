/*
 * Moves text documents between two windows by the messages their pages send, and checks what
 * arrives: the bytes, the place, the steps to take back and the right to save. Both tests share
 * one room, so windows and documents of the first are still there in the second. Window 2 is added
 * to the workbench in the first test alone, though both open a page for it, so their order
 * matters.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { eventually } from '#test-support/eventually.ts';

const here = documentsRoom();
after(() => here.remove());

const bytesOf = (text: string) => new TextEncoder().encode(text);

test('a tab goes to another window with its unsaved work, and only from the window that shows it', async () => {
  const { page, folder, documents, workbench } = here;
  const path = join(folder, 'notes.txt');
  writeFileSync(path, 'one');
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  await page.ask(IPC.edited, { docId, editGeneration: 7, unsaved: true });
  workbench.add(2, 2);
  const other = here.openPage(2);

  const edits = { bytes: bytesOf('one two') };
  // The refusal must leave the document in window 1, since the move further down starts from
  // there.
  await assert.rejects(page.ask(IPC.moveDocument, { docId, edits, savedMeanwhile: true }), /being saved/);
  const place = {
    kind: 'xlsx',
    sheet: 'One',
    activeCell: 'B2',
    selection: ['B2'],
    selectedObjects: [],
    visible: 'A1:F9',
  } as const;
  const before = (text: string) => ({ docId, bytes: bytesOf(text) });
  // The latest step comes first, and each holds the content from before it: Step 0 leads back to
  // "one t", Step 1 to "one".
  const steps = ['one t', 'one'].map((text, at) => ({ name: `Step ${at}`, copy: before(text) }));
  await page.ask(IPC.moveDocument, { docId, edits, place, steps });
  const [moved] = other.events(IPC.documentEvent);
  assert.ok(moved.event === 'created' && moved.document.dirty);
  assert.deepEqual([moved.document.bytes, moved.document.place], [edits.bytes, place]);
  // Passes on null where there is no step. Of the steps left, the answer names just the next one
  // each way.
  const take = async (direction: 'undo' | 'redo', now: string, undone?: typeof steps) => {
    const shown = await other.ask(IPC.takeStep, { direction, now: before(now), ...(undone && { undone }) });
    return shown && [new TextDecoder().decode(shown.bytes), shown.steps, shown.dirty];
  };
  assert.deepEqual(moved.document.steps, { undo: 'Step 0' });
  // The content sent as `now` becomes what the opposite direction leads to, so Step 0 moves over
  // to redo holding "one two".
  assert.deepEqual(await take('undo', 'one two'), ['one t', { undo: 'Step 1', redo: 'Step 0' }, true]);
  assert.deepEqual(await take('undo', 'one t'), ['one', { redo: 'Step 1' }, true]);
  // With nothing left to undo, the carried steps stay untouched, and the redo that follows still
  // finds Step 1.
  assert.equal(await take('undo', 'one'), null);
  assert.deepEqual(await take('redo', 'one'), ['one t', { undo: 'Step 1', redo: 'Step 0' }, true]);
  // Somebody typed there, and took that back before.
  const undone = [{ name: 'Typing', copy: before('one too') }];
  // Steps handed over as `undone` replace the carried redo steps. Step 0 is gone from here on, and
  // redo leads through Step 1 to "one t" and then through Typing to "one too".
  assert.deepEqual(await take('undo', 'one t', undone), ['one', { redo: 'Step 1' }, true]);
  assert.deepEqual(await take('redo', 'one'), ['one t', { undo: 'Step 1', redo: 'Typing' }, true]);
  assert.deepEqual(await take('redo', 'one t'), ['one too', { undo: 'Typing' }, true]);
  await assert.rejects(page.ask(IPC.moveDocument, { docId, edits: null }), /no longer open in this window/);

  // Window 1 gave the document away, so its late save is refused and "old" never reaches the file.
  const stale = await page.ask(IPC.saveBytes, { docId, editGeneration: 7, bytes: bytesOf('old') });
  assert.ok('error' in stale);

  // How a save went tells only the window that was asked for it.
  here.dialogs.buttons.push('Save', 'OK');
  const closing = other.ask(IPC.closeDocument, { docId });
  await eventually(() => other.events(IPC.menuSave), [{ docId }]);
  // Window 1 claims success first. If that counted, the document would close with its work
  // unsaved; the answer of window 2 decides, and the tab stays.
  page.tell(IPC.menuSaved, { docId, answer: 'saved' });
  other.tell(IPC.menuSaved, { docId, answer: 'no-editor' });
  assert.deepEqual(await closing, { closed: false });
  const told = here.dialogs.asked.at(-1)!;
  assert.match('message' in told ? told.message : '', /couldn't be saved/);

  // The move set the count of edits back to 0, so a save with 0 covers the document's present
  // state and leaves nothing unsaved.
  await other.ask(IPC.saveBytes, { docId, editGeneration: 0, bytes: edits.bytes });
  assert.equal(readFileSync(path, 'utf8'), 'one two');
  assert.equal(documents.hasUnsaved(), false);
});

test('steps that a document brought along lie before those of its next window', async () => {
  const { page, folder, documents } = here;
  const path = join(folder, 'far.txt');
  writeFileSync(path, 'one');
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const other = here.openPage(2);
  const copy = (text: string) => ({ docId, bytes: bytesOf(text) });
  const move = (from: typeof page, text: string, name: string, before: string) =>
    from.ask(IPC.moveDocument, { docId, edits: copy(text), steps: [{ name, copy: copy(before) }] });
  // The first move goes from window 1 to 2 and the second back again, which is why `take` asks the
  // page of window 1.
  await move(page, 'one two', 'First', 'one');
  await move(other, 'one two three', 'Second', 'one two');
  const take = async (now: string) => {
    const shown = await page.ask(IPC.takeStep, { direction: 'undo', now: copy(now) });
    return new TextDecoder().decode(shown?.bytes);
  };
  // Second was brought along last and is undone first; First, carried since the earlier move, lies
  // behind it.
  assert.equal(await take('one two three'), 'one two');
  assert.equal(await take('one two'), 'one');
});
