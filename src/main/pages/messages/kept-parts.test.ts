/*
 * Runs uploads and saves against the real stores, with the shell's channels and schemes replaced
 * by plain functions. `openDocument` gives a page that got its document without the photos; the
 * tests edit its parts, save them back and look at the content that the main process then has.
 * Each save replaces that content and makes the kept parts follow it, so the next save builds on
 * the last.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { saveDocument } from '#bridge/save.ts';
import type { Ask } from '#bridge/send-chunks.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { fileWithGaps, partialFile } from '#core/zip/distant-data.ts';
import { type FileContent, piecesOf } from '#core/zip/pieced-file.ts';
import { IPC } from '#shared/channels.ts';
import type { SchemeAnswer, SchemeRequest } from '#shell/shell.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { wordFile } from '#test-support/office-file.ts';
import { inScopeOf } from './asking-window.ts';
import { answerUploads, takeSavedContent } from './upload-stores.ts';

function photo(seed: number): Uint8Array {
  const random = seededRandom(seed);
  // Two photos come to 4,400,000 bytes, just over the 4 MiB (4,194,304) below which a document
  // travels whole. Random bytes keep compression from taking them under it.
  return new Uint8Array(2_200_000).map(() => random() * 256);
}
const photos = { 'word/media/a.jpeg': photo(3), 'word/media/b.jpeg': photo(5) };

/** A document with photos in the main process, and its page. */
function openDocument() {
  let content: FileContent = wordFile('<w:p/>', photos);
  const handlers = new Map<string, (question: never) => unknown>();
  let serve: (request: SchemeRequest) => SchemeAnswer | Promise<SchemeAnswer>;
  const stores = answerUploads(
    { answer: (channel, handler) => void handlers.set(channel.name, handler as never) },
    { handle: (_, handler) => (serve = handler), pageAddress: url => url },
    () => 1,
    () => content,
  );
  // Plays the main process after a save: the assembled file becomes the content, then the kept
  // parts move to it, without which they would hold on to the memory of the one before.
  handlers.set(IPC.saveBytes.name, request => {
    content = takeSavedContent(stores, request).bytes!;
    stores.parts.follow('d', content);
    return { cancelled: true };
  });
  const ask: Ask = async (channel, question) =>
    inScopeOf(1, () => handlers.get(channel.name)!(question as never)) as never;
  const fetched = async (address: string) => serve({ url: address, method: 'GET', headers: {} });
  const sent = stores.parts.withoutPhotos('d', content)!;
  // Given as the way to get a missing photo, so a page that asks for one in an edit or a save
  // fails the test.
  const never = () => assert.fail('nobody needs a photo');
  const { bytes, gaps } = fileWithGaps(sent, never);
  return {
    sent,
    fetched,
    parts: stores.parts,
    page: new OfficePackage(bytes, undefined, { keepBytes: true, gaps }),
    content: () => new OfficePackage(content),
    memory: () => new Set(piecesOf(content).map(({ buffer }) => buffer)),
    async save(pkg: OfficePackage) {
      await saveDocument(ask, { docId: 'd', editGeneration: 1, file: partialFile(await pkg.toFile()) });
    },
  };
}

test('photos stay in the main process, through edits, saves and Undo', async () => {
  const here = openDocument();
  assert.equal(here.sent.rest.length < 10_000, true);
  const versions = here.page.partVersions();
  const { 'word/media/a.jpeg': _, ...without } = versions;
  const added = { 'word/media/c.jpeg': photo(7) };
  // The last round is an Undo: `here.page` still names a.jpeg by its address after two saves
  // without it, so its bytes must have stayed.
  for (const [edited, names] of [
    [OfficePackage.fromParts(without), ['b']],
    [OfficePackage.fromParts({ ...without, ...added }), ['b', 'c']],
    [here.page, ['a', 'b']],
  ] as const) {
    await here.save(edited);
    const saved = here.content();
    assert.deepEqual(
      saved.partNames().filter(name => name.includes('media')),
      names.map(name => `word/media/${name}.jpeg`),
    );
    for (const name of names) {
      const part = `word/media/${name}.jpeg`;
      assert.equal(Buffer.compare(saved.bytes(part), { ...photos, ...added }[part]!), 0, part);
    }
  }
});

test('photos are held once through all saves, and what was written beside them isn’t held for their sake', async () => {
  const here = openDocument();
  const [opened] = here.memory();
  let edited = here.page;
  for (const name of ['c', 'd', 'e']) {
    const text = new Uint8Array(6_000_000).map((_, at) => (at * at) >> (name.charCodeAt(0) % 7));
    // a.bin is replaced in each round while the photos add up, so only its latest bytes may still
    // be held.
    const added = { [`word/media/${name}.jpeg`]: photo(name.charCodeAt(0)), 'word/embeddings/a.bin': text };
    edited = OfficePackage.fromParts({ ...edited.partVersions(), ...added });
    await here.save(edited);
    // The buffer of the file as opened is still in use: its photos were carried over, not copied.
    assert.ok(here.memory().has(opened!), name);
  }
  const photos = here
    .content()
    .partNames()
    .filter(name => name.includes('media'));
  assert.equal(photos.length, 5);
  const held = Array.from(here.memory()).reduce((sum, { byteLength }) => sum + byteLength, 0);
  // The limit is 17,250,000 bytes: five photos of 2,200,000 with 50,000 to spare for each, and one
  // a.bin of at most 6,000,000.
  assert.ok(held < 5 * 2_250_000 + 6_000_000, String(held));
});

test('a page gets a photo by its address as long as its document is open', async () => {
  const { sent, parts, fetched } = openDocument();
  const { address, length } = sent.gaps[1]!;
  const { status, body } = await fetched(address);
  assert.deepEqual([status, (body as Uint8Array).length], [200, length]);
  // The address serves the bytes as they lie in the file, which may be deflated, so only their
  // length is compared above; `content` inflates them.
  assert.equal(Buffer.compare((await parts.content(address))!, photos['word/media/b.jpeg']), 0);
  assert.equal((await fetched(`${address}0`)).status, 404);
  parts.drop('d');
  assert.equal((await fetched(address)).status, 404);
});
