/*
 * Checks that a document can be opened, changed and saved while its pictures lie elsewhere.
 * `opened` cuts their data out of one shared file and gives the package gaps, whose reader logs
 * the addresses it is asked for. The tests compare that log and the resulting bytes with the
 * undivided file, and show that pieces that don't fit are refused.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { packageOf, wordFile } from '#test-support/office-file.ts';
import { readZipDirectory } from './directory.ts';
import { fileWithGaps, type PartialFile, partialFile, putTogether, wholeFile } from './distant-data.ts';

const photo = (seed: number) => new Uint8Array(5000).map((_, at) => (at * at * seed) >> 7);
const parts = { 'word/media/a.png': photo(3), 'word/media/b.png': photo(5) };
const whole = wordFile('<w:p/>', parts);

/** The file without its pictures, opened where they are elsewhere. */
function opened() {
  const entries = readZipDirectory(whole).filter(({ name }) => name.includes('media'));
  // The data has to be a view into the buffer of `whole`, and `whole` has to start at its
  // beginning: otherwise the offset is no place in the file.
  const places = entries.map(
    ({ name, data }) => [data.byteOffset, { address: name, length: data.length }] as const,
  );
  const sent = partialFile({ bytes: whole, gaps: new Map(places) });
  const asked: string[] = [];
  // Runs when `DistantData.bytes` finds no copy still held, so an address may be logged again once
  // its bytes were collected.
  const file = fileWithGaps(sent, ({ at, length, address }) => {
    asked.push(address);
    return whole.slice(at, at + length);
  });
  return {
    sent,
    asked,
    file,
    pkg: new OfficePackage(file.bytes, undefined, { keepBytes: true, gaps: file.gaps }),
  };
}

test('pictures come when somebody reads them, and not for a save', async () => {
  const { sent, asked, pkg } = opened();
  assert.equal(sent.rest.length < whole.length - 2000, true);
  assert.match(new TextDecoder().decode(pkg.bytes('word/document.xml')), /<w:body>/);
  assert.equal(pkg.partLength('word/media/a.png'), 5000);
  assert.deepEqual(partialFile(await pkg.toFile()), sent, 'an unchanged file');

  pkg.replacePart('word/document.xml', new TextEncoder().encode('<w:document/>'));
  pkg.replacePart('word/media/a.png', undefined);
  const saved = await pkg.toFile();
  assert.deepEqual(
    [...saved.gaps.values()].map(({ address }) => address),
    ['word/media/b.png'],
  );
  // Has to stand before the reads below, which add to the log: neither opening nor either save
  // fetched a picture.
  assert.deepEqual(asked, []);

  assert.deepEqual(pkg.bytes('word/media/b.png'), parts['word/media/b.png']);
  const again = new OfficePackage(wholeFile(saved));
  assert.deepEqual(again.bytes('word/media/b.png'), parts['word/media/b.png']);
  assert.equal((await pkg.toFile()).gaps.size, 1, 'what was read stays elsewhere all the same');
});

test('who asks for all bytes gets them', () => {
  assert.deepEqual(opened().pkg.toBytesView(), whole);
  const { pkg } = opened();
  pkg.replacePart('word/document.xml', new TextEncoder().encode('<w:document/>'));
  const changed = new OfficePackage(whole);
  changed.replacePart('word/document.xml', new TextEncoder().encode('<w:document/>'));
  assert.deepEqual(pkg.toBytesView(), changed.toBytesView());
});

test('a file whose pieces do not fit is refused', () => {
  const { sent } = opened();
  const [first, second] = sent.gaps;
  // With gaps of 5 at 10 and 30 in a file of 40, the rest is 30 long. Without the second gap the
  // pieces are 10 and 25, so 35 bytes are expected; swapped, the gap at 10 comes after place 35
  // was reached.
  const wrong: readonly Partial<PartialFile>[] = [
    { rest: sent.rest.subarray(1) },
    { length: sent.length + 1 },
    { gaps: [first!] },
    { gaps: [second!, first!] },
    { gaps: [{ ...first!, length: -1 }, second!] },
  ];
  for (const change of wrong)
    assert.throws(() => putTogether({ ...sent, ...change }, () => undefined), /do not belong/);
  assert.throws(() => putTogether(sent, () => new Uint8Array(3)), /do not belong/);
  // This succeeds, since the gaps are left as zeros; the wrong length shows once `wholeFile` reads
  // the first one.
  const file = fileWithGaps(sent, () => new Uint8Array(3));
  assert.throws(() => wholeFile(file), /could not be read whole/);
  assert.throws(
    () => new OfficePackage(packageOf({ 'a.xml': '' }), undefined, { gaps: file.gaps }),
    /Not an OOXML package/,
  );
});
