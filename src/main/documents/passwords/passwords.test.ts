/*
 * Checks that a password to open holds through opening, saving, reading for the agent's tools and
 * inserting, and that a prompt takes its answer from one window alone. The first two tests share
 * one room and act through its page, each on a file of its own name; the room is removed after all
 * tests. The last test needs no room and drives the prompts with a sender made by hand.
 */
import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as sleep } from 'node:timers/promises';
import { encryptPackageWithPassword, isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { IPC } from '#shared/channels.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { waitFor } from '#test-support/eventually.ts';
import { wordFile } from '#test-support/office-file.ts';
import { readOfficePackage } from './open-password.ts';
import { PasswordPrompts } from './password-prompts.ts';

const room = documentsRoom();
after(() => room.remove());
const { page, documents, folder } = room;
const plain = wordFile('<w:p/>');

test('an encrypted file opens with its password, and every save and copy of it is encrypted again', async () => {
  const path = join(folder, 'Secret.docx');
  writeFileSync(path, await encryptPackageWithPassword(plain, 'right'));
  await documents.openGiven([path], 1);
  const open = (password?: string) => page.ask(IPC.openDocument, { path, ...(password ? { password } : {}) });
  assert.deepEqual(await open(), { passwordNeeded: 'Secret.docx is password-protected.' });
  const wrong = await open('wrong');
  assert.ok('passwordNeeded' in wrong && wrong.incorrect);
  // Neither failed attempt may leave a document registered for this path: the message would then
  // ask to open it again instead.
  await assert.rejects(readOfficePackage(documents, path), /Ask the user to open it in kestro/);
  const answer = await open('right');
  assert.ok('document' in answer);
  const { docId, bytes, hasOpenPassword } = answer.document;
  assert.deepEqual([bytes, hasOpenPassword], [plain, true]);
  assert.ok(isEncryptedPackage(await documents.fileWith({ docId, bytes: plain }, 1)));
  // The document was opened in window 1, so window 2 gets no file for it.
  await assert.rejects(documents.fileWith({ docId, bytes: plain }, 2), /no longer open in this window/);

  await page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  await page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: plain });
  assert.ok(isEncryptedPackage(new Uint8Array(readFileSync(path))));
  // No password is passed here; it comes from the open document's record.
  assert.deepEqual((await readOfficePackage(documents, path)).bytes, plain);
  room.happened.windowFocused.emit();
  // An event that must not come can't be waited for, so a late one gets this long to show up.
  await sleep(100);
  assert.deepEqual(page.events(IPC.documentEvent), [], 'our own encrypted save is no change');

  await assert.rejects(page.ask(IPC.setOpenPassword, { docId, password: 'x'.repeat(256) }), /up to 255/);
  // Empty text counts as a password and clears the one held. That alone makes the document
  // unsaved, with no new edit, so the save below repeats edit count 1.
  await page.ask(IPC.setOpenPassword, { docId, password: '' });
  assert.ok(documents.hasUnsaved());
  await page.ask(IPC.saveBytes, { docId, editGeneration: 1, bytes: plain });
  assert.deepEqual(new Uint8Array(readFileSync(path)), plain);
  assert.ok(!documents.hasUnsaved());
});

test('a protected file whose text is inserted asks for its password', async () => {
  const path = join(folder, 'Inserted.docx');
  writeFileSync(path, await encryptPackageWithPassword(plain, 'right'));
  room.dialogs.opened.push([path]);
  // Not awaited yet: it settles only once the prompts below are answered.
  const inserted = page.ask(IPC.chooseInsertFile, undefined);
  for (const password of ['wrong', 'right']) {
    // The first prompt comes with false and gets 'wrong'; the second comes with true and gets
    // 'right'. The flag tells them apart.
    const incorrect = password === 'right';
    const asked = () => page.events(IPC.passwordPromptRequest).find(each => each.incorrect === incorrect);
    await waitFor(() => asked() !== undefined, 'the window is asked for the password');
    page.tell(IPC.passwordPromptReply, { requestId: asked()!.requestId, password });
  }
  assert.deepEqual(await inserted, { name: 'Inserted.docx', bytes: plain });
});

test('only the window that was asked answers for a password', async () => {
  const asked: string[] = [];
  const prompts = new PasswordPrompts({
    sendTo: (window, _channel, message) => {
      asked.push((message as { requestId: string }).requestId);
      // Null says that the window couldn't be asked, so no request is left pending.
      return window === 9 ? null : window;
    },
  });
  assert.deepEqual(await prompts.askPasswordAnswer('a', false, 9), { status: 'unavailable' });
  const cases = [
    ['x'.repeat(255), 'answered'],
    ['x'.repeat(256), 'cancelled'],
    [null, 'cancelled'],
  ] as const;
  for (const [password, status] of cases) {
    const answer = prompts.askPasswordAnswer('a', false, 1);
    // Were this answer taken, the cases with 256 characters and null would end as 'answered'. It
    // must also leave the request pending for window 1.
    prompts.receivePassword(asked.at(-1)!, 'stolen', 2);
    prompts.receivePassword(asked.at(-1)!, password, 1);
    assert.equal((await answer).status, status);
  }
  const ended = prompts.askPasswordAnswer('a', false, 1);
  prompts.cancelPasswordPrompts(1);
  assert.deepEqual(await ended, { status: 'cancelled' });
});
