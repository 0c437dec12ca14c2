import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Worker } from 'node:worker_threads';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { Happened } from '#main/windows/happened.ts';
import { deckChannels } from '#shared/channels/decks.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { slideFile } from '#test-support/office-file.ts';
import { installDecks } from './install-decks.ts';

const dataFolder = mkdtempSync(join(tmpdir(), 'kestro-decks-'));
let thread: Worker | undefined;
process.on('worker', started => {
  thread = started;
});
after(async () => {
  await thread?.terminate();
  rmSync(dataFolder, { recursive: true });
});

test('the browser keeps pictures on disk, but for those of presentations with a password', async () => {
  let serve: ((request: SchemeRequest) => SchemeAnswer | Promise<SchemeAnswer>) | undefined;
  const { messages, page } = memoryShell();
  const registry = new DocumentRegistry();
  const happened = new Happened();
  installDecks({
    shell: {
      dialogs: { open: () => assert.fail() },
      schemes: {
        handle: (_, handler) => {
          serve = handler;
        },
        file: () => assert.fail(),
        pageAddress: url => url,
      },
    },
    messages,
    senders: { send() {}, sendTo: () => null, sendDocumentEvent() {} },
    happened,
    registry,
    dataFolder,
    userName: () => 'Ann',
    budgets: () => ({ bitmapCacheMb: 512 }) as DeviceBudgets,
    releaseMemory: async () => {},
  });
  const bytes = slideFile([''], { 'ppt/media/image1.svg': '<svg/>' });
  const keptFor = async (openPassword?: string) => {
    const docId = openPassword ?? 'open';
    const record = { docId, kind: 'pptx', name: 'a.pptx', revision: 0, dirty: false, bytes };
    registry.add({ ...record, filePath: null, openPassword } as DocumentRecord);
    const { media } = await page.ask(deckChannels.openDeck, { docId, revision: 0 });
    const answer = await serve!({ url: `${media}/ppt/media/image1.svg`, method: 'GET', headers: {} });
    assert.equal(answer.status, 200);
    return answer.headers?.['Cache-Control'];
  };
  assert.match((await keptFor()) ?? '', /^max-age/);
  assert.equal(await keptFor('secret'), 'no-store');
  const ended = once(thread!, 'exit');
  happened.cameToRest.emit();
  await ended;
  assert.match((await keptFor('next')) ?? '', /^no-store/, 'another thread takes its place');
});
