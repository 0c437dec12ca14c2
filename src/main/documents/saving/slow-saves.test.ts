import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, mock, test } from 'node:test';
import type { Desk } from '#main/documents/registry/desk.ts';
import type { DiskOutcome } from '#main/documents/registry/disk-checks.ts';
import { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import type { DocumentEvent } from '#shared/channels/documents.ts';
import { AnsweredDialogs } from '#test-support/memory-shell.ts';
import { Saving } from './saving.ts';
import { patienceMs } from './slow-saves.ts';

const folder = mkdtempSync(join(tmpdir(), 'slow-saves-'));
after(() => rmSync(folder, { recursive: true, force: true }));

test('a save whose drive doesn’t answer is told, and given up for another place it never writes again', async () => {
  const [path, other] = ['away.txt', 'here.txt'].map(name => join(folder, name)) as [string, string];
  writeFileSync(path, 'old');
  const registry = new DocumentRegistry();
  const doc = registry.add({
    docId: 'a',
    kind: 'text',
    name: 'away.txt',
    filePath: path,
    bytes: Buffer.from('old'),
    revision: 0,
    dirty: true,
  });
  const told: string[] = [];
  const dialogs = new AnsweredDialogs();
  const drive = Promise.withResolvers<DiskOutcome>();
  const saving = new Saving(
    {
      registry,
      dialogs,
      workbench: { ownerOf: () => 1, frontId: () => 1 },
      senders: { sendDocumentEvent: ({ event }: DocumentEvent) => told.push(event) },
      unsavedChanged: () => {},
    } as unknown as Desk,
    {
      checkDisk: () => drive.promise,
      keepVersion: async () => {},
      discardRecovery: () => {},
      addRecent: () => {},
      waitForRelease: () => {},
      stopWaiting: () => {},
    },
  );
  const save = (text: string, saveAs: boolean) =>
    saving.save({ docId: 'a', editGeneration: 1, saveAs }, () => ({ bytes: Buffer.from(text) }), 1);

  mock.timers.enable({ apis: ['setTimeout'] });
  const waiting = save('new', false);
  while (!saving.saving('a')) await Promise.resolve();
  for (let turn = 0; turn < 50; turn++) await Promise.resolve();
  mock.timers.tick(patienceMs);
  mock.timers.reset();
  assert.deepEqual(told, ['save-waits']);

  saving.giveUp('a');
  assert.deepEqual(await waiting, { cancelled: true });
  assert.deepEqual(told, ['save-waits', 'save-goes-on']);
  dialogs.saved.push(other);
  assert.ok('document' in (await save('newer', true)));
  assert.deepEqual([doc.filePath, readFileSync(other, 'utf8')], [other, 'newer']);

  drive.resolve(undefined);
  await new Promise(soon => setTimeout(soon, 50));
  assert.equal(readFileSync(path, 'utf8'), 'old');
  assert.equal(doc.filePath, other);
});
