/*
 * Checks that closing a window and quitting wait for what the page still has to tell. A test page
 * plays the window: it answers editsAsked by hand in the first test and through a handler in the
 * second, while queued button names answer the dialogs. Both tests share one room, so the document
 * that the first leaves open has to be clean again before the second quits.
 */
import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { eventually } from '#test-support/eventually.ts';

const here = documentsRoom();
after(() => here.remove());

test('a window that closes right behind a command asks about the work that its page tells of only then', async () => {
  const { page, folder, documents } = here;
  const path = join(folder, 'notes.txt');
  writeFileSync(path, 'one');
  await documents.openGiven([path], 1);
  const answer = await page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  here.dialogs.buttons.push('Cancel', 'Cancel');
  // The index counts the questions so far: round 0 waits for one and reports generation 1, round 1
  // waits for two and reports generation 2. A close that didn't wait would find the document clean
  // and answer true.
  for (const [asked, close] of [() => documents.mayCloseWindow(1), () => documents.mayQuit()].entries()) {
    const closing = close();
    await eventually(() => page.events(IPC.editsAsked).length, asked + 1);
    const { docId } = answer.document;
    await page.ask(IPC.edited, { docId, editGeneration: asked + 1, unsaved: true });
    page.tell(IPC.editsTold, page.events(IPC.editsAsked).at(-1)!);
    assert.equal(await closing, false);
    await page.ask(IPC.edited, { docId, editGeneration: asked + 1, unsaved: false });
  }
});

test('the application ends after a save only once the window has heard of it, and keeps the tab', async () => {
  const { page, folder, documents } = here;
  const made = await page.ask(IPC.newDocument, { kind: 'text' });
  assert.ok('document' in made);
  const { docId } = made.document;
  await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  let save: Promise<unknown> | undefined;
  let keepsTab = false;
  page.on(IPC.menuSave, () => {
    save = page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: new TextEncoder().encode('typed') });
  });
  page.on(IPC.editsAsked, async question => {
    // The question before the dialog finds no save yet and gives false; only a second one, after
    // the save, can turn this true.
    keepsTab = (await save) !== undefined;
    page.tell(IPC.editsTold, question);
  });
  here.dialogs.buttons.push('Save');
  here.dialogs.saved.push(join(folder, 'first.txt'));
  assert.ok(await documents.mayQuit());
  assert.ok(keepsTab);
});
