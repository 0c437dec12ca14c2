/*
 * The page's save code and the main process's upload stores run here in one process, joined by a
 * map of handlers by channel name. Each question a save asks passes the payload check, then
 * reaches its handler in the scope of a window, and what `takeSavedContent` puts together is kept
 * to be compared with what was saved. The last test drives `ByteUploads` alone, where the order of
 * the chunks decides the outcome.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { saveDocument } from '#bridge/save.ts';
import type { Ask } from '#bridge/send-chunks.ts';
import { zipParts } from '#core/part/write-archive.ts';
import { wholeOf } from '#core/zip/pieced-file.ts';
import type { RequestChannel } from '#shared/channels/channel.ts';
import { IPC } from '#shared/channels.ts';
import { MAX_UPLOAD_BYTES, SAVE_CHUNK_BYTES, type UploadChunk } from '#shared/payload.ts';
import { encodeFrame } from '#shared/wire.ts';
import type { Messages } from '#shell/shell.ts';
import { inScopeOf } from './asking-window.ts';
import { assertPayload } from './payload-check.ts';
import { answerUploads, type SavedContent, takeSavedContent } from './upload-stores.ts';
import { ByteUploads } from './uploads.ts';

const text = (value: string) => new TextEncoder().encode(value);

/** The page's save code and the main process's uploads, with the payload check between them. */
function savingWindow(window = 1, held?: Uint8Array) {
  type Handler = (question: never) => unknown;
  const handlers = new Map<string, Handler>();
  const sent: string[] = [];
  const answer = (channel: RequestChannel<never, unknown>, handler: Handler) =>
    void handlers.set(channel.name, handler);
  // Window 1 shows 'd' and nobody shows anything else, so a page made with window 2 is turned down
  // by `accepts`.
  const ownerOf = (docId: string) => (docId === 'd' ? 1 : undefined);
  const schemes = { handle() {}, pageAddress: (url: string) => url };
  const stores = answerUploads({ answer } as unknown as Messages, schemes, ownerOf, () => held);
  let saved: SavedContent = {};
  // `answerUploads` answers the chunks and the question for held parts, but not the save itself,
  // so its handler is added here.
  handlers.set(IPC.saveBytes.name, request => {
    saved = takeSavedContent(stores, request);
    return { cancelled: true };
  });
  let bytes = 0;
  const ask: Ask = async (channel, question) => {
    sent.push(channel.name);
    // Counts the questions as they would be framed, chunks included, but not the answers.
    bytes += encodeFrame({ kind: 'message', channel: '', value: question }).length;
    assertPayload([question]);
    // While the handler runs, `askingWindow()` gives this window, which the stores compare with
    // the document's owner.
    return inScopeOf(window, () => handlers.get(channel.name)!(question as never)) as never;
  };
  return { ask, sent, bytes: () => bytes, saved: () => saved, stores };
}

test('a save arrives whole, in one message or ahead of it', async () => {
  // Up to one chunk's size the bytes travel in the save itself. One byte more takes two chunks,
  // and 17 full ones are not followed by an empty one, which `isValidChunk` would refuse.
  for (const [size, chunks] of [
    [0, 0],
    [SAVE_CHUNK_BYTES, 0],
    [SAVE_CHUNK_BYTES + 1, 2],
    [SAVE_CHUNK_BYTES * 17, 17],
  ]) {
    const page = savingWindow();
    // The pattern repeats every 251 bytes, so swapped chunks show up unless their size is a
    // multiple of that.
    const bytes = new Uint8Array(size).map((_, index) => index % 251);
    await saveDocument(page.ask, { docId: 'd', editGeneration: 1, bytes });
    assert.equal(page.sent.filter(name => name === IPC.saveBytesChunk.name).length, chunks);
    assert.equal(Buffer.compare(wholeOf(page.saved().bytes!), bytes), 0);
  }
});

test('of a document with photos only what is new is sent', async () => {
  const photo = (seed: number) => new Uint8Array(3_000_000).map((_, at) => (at * seed) >> 3);
  const stored = { 'a.xml': text('one'), 'b.png': photo(3), 'c.png': photo(5), 'd.xml': text('two') };
  const opened = zipParts(stored);
  const { 'b.png': kept, 'c.png': moved, ...rest } = stored;
  // The kept photos change places and the first text grows, so both lie at other offsets than in
  // `opened` and have to be found by content.
  const edited = zipParts({
    'c.png': moved,
    ...rest,
    'a.xml': text('longer'),
    'new.png': photo(7),
    'b.png': kept,
  });
  // The question for held parts is answered from `opened`; in the other tests nothing is held and
  // an empty array is searched.
  const page = savingWindow(1, opened);
  await saveDocument(page.ask, { docId: 'd', editGeneration: 1, bytes: edited });
  assert.equal(Buffer.compare(wholeOf(page.saved().bytes!), edited), 0);
  // A photo has 3,000,000 bytes before zipping. The limit leaves 100,000 beyond the new one, too
  // little for a second photo sent as it is.
  assert.equal(page.bytes() < 3_100_000, true);
});

test('edits too large or too complex for one message arrive as they were', async () => {
  const paragraphs = Array.from({ length: 20_000 }, (_, index) => ({
    text: `Zeile ${index} ä😀`,
    runs: [1, null],
  }));
  const picture = new Uint8Array(30_000).fill(7);
  // Three ways to outgrow a message: 20,000 small objects with nulls and multi-byte characters,
  // 3500 pictures of 30,000 bytes, and single values of millions of characters or bytes.
  for (const operations of [
    [
      { type: 'text', paragraphs },
      { type: 'move', x: 1 },
    ],
    Array.from({ length: 3500 }, (_, index) => ({ type: 'picture', index, data: picture })),
    [
      { type: 'picture', data: 'a'.repeat(5_000_000) },
      { type: 'media', bytes: new Uint8Array(6_000_000) },
    ],
  ]) {
    const page = savingWindow();
    await saveDocument(page.ask, { docId: 'd', editGeneration: 1, operations });
    assert.deepEqual(page.saved().operations, operations);
    // The save itself is one of the names, so a second one shows that something travelled ahead.
    assert.ok(page.sent.length > 1);
  }
});

test('operations that the page wrote as JSON take their places', async () => {
  const page = savingWindow();
  // The index names the place of the `null` below, which the parsed JSON then fills.
  const operationsJson = [{ index: 1, json: '{"type":"b","list":[1]}' }];
  const save = { docId: 'd', editGeneration: 1, operations: [{ type: 'a' }, null], operationsJson };
  await saveDocument(page.ask, save);
  assert.deepEqual(page.saved().operations, [{ type: 'a' }, { type: 'b', list: [1] }]);
  // Place 0 holds an operation instead of `null`, and the save is rejected.
  const wrong = { ...save, operationsJson: [{ index: 0, json: '{}' }] };
  await assert.rejects(saveDocument(page.ask, wrong), /Invalid operations to save/);
});

test('a window that no longer shows the document can neither upload nor save it', async () => {
  const page = savingWindow(2);
  // One byte too many for a single message, so the bytes have to go through the upload.
  const bytes = new Uint8Array(SAVE_CHUNK_BYTES + 1);
  await assert.rejects(
    saveDocument(page.ask, { docId: 'd', editGeneration: 1, bytes }),
    /no longer open in this window/,
  );
});

test('a broken upload starts over at its beginning', () => {
  const uploads = new ByteUploads(() => true);
  // Two of six bytes, each with its own offset as its value: the chunks at 0, 2 and 4 make up 0 to
  // 5.
  const part = (offset: number, more: Partial<UploadChunk> = {}) => ({
    docId: 'd',
    upload: 'u',
    offset,
    total: 6,
    chunk: new Uint8Array([offset, offset + 1]),
    ...more,
  });
  // After two bytes came: a gap, another upload's id, and another total. Each ends the upload, so
  // taking it fails as well.
  for (const wrong of [part(4), part(0 + 2, { upload: 'other' }), part(2, { total: 7 })]) {
    uploads.chunk(part(0));
    assert.throws(() => uploads.chunk(wrong), /interrupted/);
    assert.throws(() => uploads.take('d', 'u'), /interrupted/);
  }
  // These are wrong in themselves: an id of 129 characters, a total above the limit, no bytes, and
  // a plain array. They too end the upload, so even the chunk that would have followed is refused.
  for (const wrong of [
    part(2, { upload: 'x'.repeat(129) }),
    part(2, { total: MAX_UPLOAD_BYTES + 1 }),
    part(2, { chunk: new Uint8Array() }),
    part(2, { chunk: [1, 2] as unknown as Uint8Array }),
  ]) {
    uploads.chunk(part(0));
    assert.throws(() => uploads.chunk(wrong), /Invalid save chunk/);
    assert.throws(() => uploads.chunk(part(2)), /interrupted/);
  }
  // Four of six bytes. Taking them fails and also forgets them, which is why the next round starts
  // at 0 again.
  for (const offset of [0, 2]) uploads.chunk(part(offset));
  assert.throws(() => uploads.take('d', 'u'), /interrupted/, 'not yet whole');
  for (const offset of [0, 2, 4]) uploads.chunk(part(offset));
  assert.deepEqual([...uploads.take('d', 'u')], [0, 1, 2, 3, 4, 5]);
});
