/*
 * Checks the photo file beside a recovery copy by driving `AutoRecover` and `withPhotos` over a
 * real folder. A series of writes goes to one document, and after each the test reads the two
 * files back and compares photos and sizes. The steps build on each other: what is already beside
 * the copy, and what the same `copies` object remembers of it, decides how much the next write
 * adds.
 */
import assert from 'node:assert/strict';
import {
  appendFileSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { partialFile } from '#core/zip/distant-data.ts';
import { PiecedFile } from '#core/zip/pieced-file.ts';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { wordFile } from '#test-support/office-file.ts';
import { AutoRecover } from './auto-recover.ts';
import { withPhotos } from './photos-beside.ts';

const root = mkdtempSync(join(tmpdir(), 'photos-beside-'));
const folder = join(root, 'AutoRecover');
after(() => rmSync(root, { recursive: true }));

const random = seededRandom(5);
/**
 * Random bytes, so a photo read from a wrong place can't match by chance; the fixed seed gives the
 * same ones in each run.
 */
const photos = [1, 2].map(() => new Uint8Array(300_000).map(() => random() * 256));

/** What a save of a document with these photos gives. */
function contentOf(text: string, shown: readonly Uint8Array[]): PiecedFile {
  const parts = Object.fromEntries(shown.map((photo, at) => [`word/media/${at}.jpeg`, photo]));
  const texts = new OfficePackage(wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`)).partVersions();
  const bytes = OfficePackage.fromParts({ ...texts, ...parts }).toBytesView();
  const large = readZipDirectory(bytes).filter(({ name }) => name.includes('media'));
  const gaps = large.map(
    ({ at, data }, index) => [at, { address: String(index), length: data.length }] as const,
  );
  // The gap hands back the very array from `shown`. Photos are known again by their place in
  // memory, so two contents with the same arrays count as having the same photos.
  return new PiecedFile(
    partialFile({ bytes, gaps: new Map(gaps) }),
    ({ address }) => shown[Number(address)]!,
  );
}

const textOf = (file: Uint8Array) =>
  new TextDecoder().decode(new OfficePackage(file).bytes('word/document.xml'));
const files = () => readdirSync(folder).sort();

test('photos are written once for all copies, come back with them, and go with them', async () => {
  const copies = new AutoRecover(folder);
  const write = (text: string, shown: readonly Uint8Array[]) =>
    copies.write({
      docId: 'd',
      name: 'Trip.docx',
      content: contentOf(text, shown),
      editGeneration: 1,
      source: null,
    });
  const written = () => {
    // Sorting puts the copy first: its name is the beginning of the other's.
    const [copy, beside] = files().map(name => join(folder, name));
    return { copy: copy!, beside: beside!, sizes: [copy!, beside!].map(path => statSync(path).size) };
  };
  const recovered = async (text: string, shown: readonly Uint8Array[]) => {
    const { copy, sizes } = written();
    assert.ok(sizes[0]! < 5000, 'the copy itself');
    const { bytes: whole, lost } = await withPhotos(copy, new Uint8Array(readFileSync(copy)));
    assert.equal(lost, 0);
    assert.match(textOf(whole), new RegExp(`>${text}<`));
    for (const [at, photo] of shown.entries())
      assert.equal(Buffer.compare(new OfficePackage(whole).bytes(`word/media/${at}.jpeg`), photo), 0, text);
    return sizes[1]!;
  };

  for (const text of ['one', 'two']) {
    await write(text, photos.slice(0, 1));
    // Still 300,000 after 'two': the photo lies where it lay in memory, so nothing is appended.
    assert.equal(await recovered(text, photos.slice(0, 1)), 300_000);
  }
  // Only the second photo is new and goes behind the first, which makes 600,000. The order in the
  // document is the reverse of that in the file.
  await write('three', photos.toReversed());
  assert.equal(await recovered('three', photos.toReversed()), 600_000);

  const { copy, beside } = written();
  const saved = join(root, 'Trip.docx');
  writeFileSync(saved, contentOf('two', photos.slice(1)).whole());
  // The file holds `photos[0]` from 0 and `photos[1]` from 300,000. The cut at 400,000 leaves the
  // second too short; the append gives it its length back, but not its checksum.
  const damage: readonly (readonly [number, () => void])[] = [
    [1, () => truncateSync(beside, 400_000)],
    // Other photos came behind the cut.
    [1, () => appendFileSync(beside, photos[0]!)],
    [2, () => rmSync(beside)],
  ];
  for (const [lost, harm] of damage) {
    harm();
    const left = await withPhotos(copy, new Uint8Array(readFileSync(copy)));
    assert.match(textOf(left.bytes), />three</);
    assert.equal(left.lost, lost);
    // The saved file still has one of them.
    const mended = await withPhotos(copy, new Uint8Array(readFileSync(copy)), saved);
    // `saved` holds `photos[1]` only, so the losses 1, 1 and 2 become 0, 0 and 1.
    assert.equal(mended.lost, lost - 1);
  }
  // The file is gone, shorter than what was remembered of it, so both photos are written again.
  await write('four', photos);
  assert.equal(await recovered('four', photos), 600_000);

  // Encrypted since: the photos must not stay readable.
  await copies.write({
    docId: 'd',
    name: 'Trip.docx',
    content: new Uint8Array(9),
    editGeneration: 2,
    source: null,
  });
  assert.equal(files().length, 1);
  await write('five', photos);
  assert.equal(await recovered('five', photos), 600_000);

  // A save gave each photo another place in memory, again and again.
  let most = 0;
  for (const text of ['a', 'b', 'c', 'd']) {
    await write(
      text,
      photos.map(photo => photo.slice()),
    );
    const all = files().map(name => join(folder, name));
    most = Math.max(
      most,
      all.reduce((sum, path) => sum + statSync(path).size, 0),
    );
    const whole = await withPhotos(all[0]!, new Uint8Array(readFileSync(all[0]!)));
    assert.equal(Buffer.compare(new OfficePackage(whole.bytes).bytes('word/media/1.jpeg'), photos[1]!), 0);
  }
  // From 600,000, 'a' and 'b' append up to 1,800,000, just the limit of three times. 'c' would
  // pass it, so its copy holds the photos itself, and 'd' starts anew.
  assert.ok(most < 2_000_000, `${most}`);

  await copies.discard('d');
  assert.deepEqual(files(), []);
  // Photos without their copy are of no use to anybody, and the next launch removes them.
  writeFileSync(beside, 'left by a kill');
  await new AutoRecover(folder).leftovers();
  assert.deepEqual(files(), []);
});
