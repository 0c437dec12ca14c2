/*
 * Drives held worksheets through the questions and messages that pages exchange with the documents
 * code. A presentation is made, a worksheet is opened with it as holder, and saves of the
 * worksheet go out as a message that the presentation's page has to answer before they finish. The
 * tests share one room whose event lists keep growing, so they look at the latest events or wait
 * for more than there were before.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { waitFor } from '#test-support/eventually.ts';
import { sheetFile } from '#test-support/office-file.ts';

const here = documentsRoom();
after(() => here.remove());
const { page } = here;
const workbook = sheetFile({ One: '<sheetData/>' });

/** The presentation's page takes the next save over, or says why it can't. */
async function answerNext(error?: string): Promise<void> {
  // Earlier saves stay in the list, so the count is taken before waiting. Callers start this
  // together with the save: the save stays unanswered until the page replies, and awaiting it
  // first would hang.
  const before = page.events(IPC.heldSaved).length;
  await waitFor(() => page.events(IPC.heldSaved).length > before, 'the save is told');
  const { requestId } = page.events(IPC.heldSaved).at(-1)!;
  // Without an error the field is left out, which `giveBack` takes as success.
  page.tell(IPC.heldTaken, { requestId, ...(error && { error }) });
}

test('a worksheet on a slide is saved into its presentation as long as that takes it', async () => {
  const deck = await page.ask(IPC.newDocument, { kind: 'pptx' });
  assert.ok('document' in deck);
  // The document and the object together identify the tab; a second opening with the same pair
  // finds the first one.
  const holder = { docId: deck.document.docId, object: 'slide1 5' };
  await page.ask(IPC.openHeld, { holder, name: 'Sheet', bytes: workbook });
  await page.ask(IPC.openHeld, { holder, name: 'Sheet', bytes: workbook });
  const created = page.events(IPC.documentEvent).filter(({ event }) => event === 'created');
  assert.equal(created.length, 1, 'one tab for one worksheet');
  const [event] = created;
  assert.ok(event && 'document' in event);
  assert.equal(event.document.dirty, false);
  // The second opening made no tab but had the existing one shown.
  assert.deepEqual(page.events(IPC.showDocument), [{ docId: event.document.docId }]);

  // After an undo in the presentation the tab would show what isn't there any more.
  await page.ask(IPC.openHeld, { holder, name: 'Sheet', bytes: workbook, isOther: true });
  // The tab has no unsaved work, so `isOther` closes it and a new one is made, with an id of its
  // own.
  const [closed, again] = page.events(IPC.documentEvent).slice(-2);
  assert.deepEqual(closed, { event: 'closed', docId: event.document.docId });
  assert.ok(again?.event === 'created');
  const { docId } = again.document;

  const save = { docId, editGeneration: 1, bytes: workbook };
  // Marks the worksheet unsaved, so that the save below has something to clear.
  await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  const [saved] = await Promise.all([page.ask(IPC.saveBytes, save), answerNext()]);
  assert.ok('document' in saved);
  // The path stays null because the bytes went to the presentation and not to a file.
  assert.deepEqual([saved.document.dirty, saved.document.filePath], [false, null]);
  assert.deepEqual(page.events(IPC.heldSaved).at(-1)!.bytes, workbook);

  const [refused] = await Promise.all([page.ask(IPC.saveBytes, save), answerNext('It is gone.')]);
  assert.deepEqual(refused, { error: 'It is gone.' });

  // Saving it changes the presentation, which therefore comes after it.
  for (const edited of [holder.docId, docId])
    await page.ask(IPC.edited, { docId: edited, editGeneration: 2, unsaved: true });
  // Not awaited yet: the run needs the answer that is told below.
  const savesAll = page.ask(IPC.saveAll, undefined);
  await waitFor(() => page.events(IPC.menuSave).length > 0, 'the window is asked to save');
  // The presentation was marked as edited first, yet the worksheet is the one asked about.
  assert.deepEqual(page.events(IPC.menuSave), [{ docId }]);
  page.tell(IPC.menuSaved, { docId, answer: 'not-saved' });
  await savesAll;

  // Without its presentation it becomes a file like others.
  here.dialogs.buttons.push("Don't Save");
  await page.ask(IPC.closeDocument, { docId: holder.docId });
  const path = join(here.folder, 'Sheet.xlsx');
  here.dialogs.saved.push(path);
  // The holder has left the registry, so `isHeld` is false and the save takes the path queued for
  // the dialog.
  await page.ask(IPC.saveBytes, { ...save, editGeneration: 2 });
  assert.deepEqual(new Uint8Array(readFileSync(path)), workbook);
});

test('a worksheet in another window is saved into its document, and closes with it', async () => {
  const deck = await page.ask(IPC.newDocument, { kind: 'pptx' });
  assert.ok('document' in deck);
  const holder = deck.document.docId;
  await page.ask(IPC.openHeld, {
    holder: { docId: holder, object: 'slide1 5' },
    name: 'Sheet',
    bytes: workbook,
  });
  const created = page.events(IPC.documentEvent).at(-1);
  assert.ok(created?.event === 'created');
  const { docId } = created.document;
  here.workbench.add(2, 2);
  const other = here.openPage(2);
  await page.ask(IPC.moveDocument, { docId, edits: null });
  // Unsaved work in the other window is what taking the held objects has to wait for.
  await other.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });

  const taken = page.ask(IPC.takeHeld, { docId: holder });
  await waitFor(() => other.events(IPC.editsAsked).length > 0, 'its window is asked for the last edits');
  other.tell(IPC.editsTold, other.events(IPC.editsAsked)[0]);
  await waitFor(() => other.events(IPC.menuSave).length > 0, 'its window is asked to save');
  // The worksheet is saved from the second window, but the request to take it over reaches the
  // first, which shows the presentation.
  await Promise.all([other.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: workbook }), answerNext()]);
  assert.deepEqual(await taken, ['slide1 5']);

  here.dialogs.buttons.push("Don't Save");
  await page.ask(IPC.closeDocument, { docId: holder });
  assert.deepEqual(other.events(IPC.documentEvent).at(-1), { event: 'closed', docId });
});
