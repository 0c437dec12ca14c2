/*
 * Drives a save against a file whose reads never finish, from the first wait to the rescue under
 * another name. The file gives way to a pipe, and mocked timers let the patience run out without
 * real seconds passing. The events sent to the page and the answers to its save requests are then
 * checked in order. Each step builds on the state before it, so their order matters.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { mock, test } from 'node:test';
import { IPC } from '#shared/channels.ts';
import { filesAtRest } from '#test-support/at-rest.ts';
import { documentsRoom } from '#test-support/documents-room.ts';
import { patienceMs } from './slow-saves.ts';

/** A pipe that nobody writes to keeps whoever reads it waiting, as a drive does that went away. */
function takeAway(path: string): void {
  // The name has to be free first, since mkfifo refuses a path that exists.
  rmSync(path);
  execFileSync('mkfifo', [path]);
}

/** Time goes by for those who wait, until they have said so. */
async function losePatience(hasTold: () => boolean): Promise<void> {
  // One tick isn't enough: the timer exists only once the save has reached a step on the drive.
  // Real file work goes on between ticks, as setImmediate isn't mocked.
  while (!hasTold()) {
    await new Promise(setImmediate);
    mock.timers.tick(patienceMs);
  }
  mock.timers.reset();
}

const skip = process.platform === 'win32';

test('a save whose drive doesn’t answer is told, and given up for another place', { skip }, async () => {
  const here = documentsRoom();
  const [path, other] = ['away.txt', 'here.txt'].map(name => join(here.folder, name)) as [string, string];
  writeFileSync(path, 'old');
  await here.documents.openGiven([path], 1);
  const answer = await here.page.ask(IPC.openDocument, { path });
  assert.ok('document' in answer);
  const { docId } = answer.document;
  const save = (text: string, saveAs = false) =>
    here.page.ask(IPC.saveBytes, { docId, editGeneration: 1, saveAs, bytes: Buffer.from(text) });
  const told = () => here.page.events(IPC.documentEvent).map(({ event }) => event);

  takeAway(path);
  await here.page.ask(IPC.edited, { docId, editGeneration: 1, unsaved: true });
  // Must come before the save starts, or its timer would be a real one and no tick would reach it.
  mock.timers.enable({ apis: ['setTimeout'] });
  const waiting = save('new');
  await losePatience(() => told().length > 0);
  assert.deepEqual(told(), ['save-waits']);

  here.page.tell(IPC.giveUpSave, { docId });
  assert.deepEqual(await waiting, { cancelled: true });
  assert.deepEqual(told(), ['save-waits', 'save-goes-on']);
  here.dialogs.saved.push(other);
  assert.ok('document' in (await save('newer', true)));
  assert.ok('document' in (await save('newest')));
  assert.equal(readFileSync(other, 'utf8'), 'newest');

  // The drive is back: what was given up is never written.
  writeFileSync(path, 'theirs');
  // The write above went into the pipe and woke its reader. The pipe has to go before a plain file
  // can stand here again.
  rmSync(path);
  writeFileSync(path, 'old');
  await filesAtRest();
  assert.equal(readFileSync(path, 'utf8'), 'old');
  assert.equal(here.documents.registry.get(docId)?.filePath, other);
  here.remove();
});
