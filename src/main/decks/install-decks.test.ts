/*
 * Runs installDecks against an in-memory shell and real worker threads, and checks the cache
 * headers of served pictures, the bytes of unedited saves and the facts that a save writes.
 * openDecks builds a registry and an installation of its own for each test; its openDeck registers
 * a document and asks for the deck as a page would. From there a test calls the captured scheme
 * handler, applyEdits or the page's channels. The data folder and the list of started threads are
 * shared by the whole run.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Worker } from 'node:worker_threads';
import { strFromU8, unzipSync } from 'fflate';
import { wholeOf } from '#core/zip/pieced-file.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { Happened } from '#main/windows/happened.ts';
import { deckChannels } from '#shared/channels/documents/decks.ts';
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';
import { memoryShell } from '#test-support/memory-shell.ts';
import { slideFile, withPart } from '#test-support/office-file.ts';
import { installDecks } from './install-decks.ts';

const dataFolder = mkdtempSync(join(tmpdir(), 'kestro-decks-'));
const threads: Worker[] = [];
// The installation hands out none of its threads, so they are caught as the process starts them;
// the newest is last.
process.on('worker', started => threads.push(started));
after(async () => {
  // Threads go before the folder, since they are given paths inside it.
  await Promise.all(threads.map(thread => thread.terminate()));
  rmSync(dataFolder, { recursive: true });
});

function openDecks() {
  let serve: ((request: SchemeRequest) => SchemeAnswer | Promise<SchemeAnswer>) | undefined;
  const { messages, page } = memoryShell();
  const registry = new DocumentRegistry();
  const happened = new Happened();
  const { applyEdits } = installDecks({
    shell: {
      dialogs: { open: () => assert.fail() },
      schemes: {
        // Called while installDecks runs, so `serve` is set by the time openDecks returns it.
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
  const openDeck = async (bytes: Uint8Array, docId: string, openPassword?: string) => {
    const record = { docId, kind: 'pptx', name: 'a.pptx', revision: 0, dirty: false, bytes };
    const doc = { ...record, filePath: null, openPassword } as DocumentRecord;
    // Must come before the question, which is refused for a document that the registry doesn't
    // know.
    registry.add(doc);
    return { doc, media: (await page.ask(deckChannels.openDeck, { docId, revision: 0 })).media };
  };
  return { openDeck, applyEdits, happened, page, serve: serve! };
}

test('the browser keeps pictures on disk, but for those of presentations with a password', async () => {
  const { openDeck, happened, serve } = openDecks();
  const bytes = slideFile([''], { 'ppt/media/image1.svg': '<svg/>' });
  const keptFor = async (openPassword?: string) => {
    // A password doubles as the document's id, so `secret` and `next` are both documents with one.
    const { media } = await openDeck(bytes, openPassword ?? 'open', openPassword);
    const answer = await serve({ url: `${media}/ppt/media/image1.svg`, method: 'GET', headers: {} });
    assert.equal(answer.status, 200);
    return answer.headers?.['Cache-Control'];
  };
  assert.match((await keptFor()) ?? '', /^max-age/);
  assert.equal(await keptFor('secret'), 'no-store');
  // Listens before the signal, or the exit could be missed.
  const ended = once(threads.at(-1)!, 'exit');
  happened.cameToRest.emit();
  await ended;
  assert.match((await keptFor('next')) ?? '', /^no-store/, 'another thread takes its place');
});

test('a presentation that nobody edited is saved as it is, unless its theme keeps other programs from reading it', async () => {
  const { openDeck, applyEdits } = openDecks();
  const bytes = slideFile(['']);
  assert.equal((await openDeck(bytes, 'sound').then(({ doc }) => applyEdits(doc, []))).length, bytes.length);
  const theme = 'ppt/theme/theme1.xml';
  const broken = withPart(bytes, theme, text =>
    text.replace('<a:fmtScheme', '<a:fmtScheme xmlns:a="undefined"'),
  );
  const { doc } = await openDeck(broken, 'broken');
  assert.doesNotMatch(strFromU8(unzipSync(wholeOf(await applyEdits(doc, [])))[theme]!), /undefined/);
});

test('each save counts on from the one before, and tells who made it', async () => {
  const { openDeck, applyEdits, page } = openDecks();
  const { doc } = await openDeck(slideFile(['']), 'counted');
  const edit = { type: 'slide.hidden', slideIndex: 0, hidden: true };
  const facts = () => page.ask(deckChannels.lastSave, { docId: 'counted', revision: 0 });
  assert.deepEqual(await facts(), { revision: 0, lastModifiedBy: '' });
  for (const revision of [1, 2]) {
    // The same edit is applied to the deck as it was opened, while the count is read from
    // `doc.bytes`: storing the result there takes it from 0 to 1, then to 2.
    doc.bytes = await applyEdits(doc, [edit]);
    // Compared in part, because a save may also report when it was made.
    assert.partialDeepStrictEqual(await facts(), { revision, lastModifiedBy: 'Ann' });
  }
});
