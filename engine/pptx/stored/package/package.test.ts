/*
 * Checks how packages are read, mended, measured and saved, on small files built in memory. Two
 * tests go full circle: a file is opened in a `LazyPartMap`, written with `writePackage` and read
 * again with `readPackage`, so that the outcome can be compared part by part. Damage is made by
 * overwriting bytes, either in arrays handed to `checkedPart` or in the built zip itself, and is
 * asked for with `damageOfPart`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateSync } from 'fflate';
import { crc32 } from '#core/bytes/codecs.ts';
import { inStrictEdition } from '#core/package/edition.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { damageOfPart } from '#pptx/stored/package/damage-marks.ts';
import { inspectPackageEntries } from '#pptx/stored/package/inspect.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { canonicalPartPath, getPartXml, setPartXml } from '#pptx/stored/package/part-map.ts';
import { readPackage } from '#pptx/stored/package/read-package.ts';
import { checkedPart, newRepairBudget } from '#pptx/stored/package/repair-entry.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';
import { packageOf, slideFile, slideNamespaces } from '#test-support/office-file.ts';

const slide = '/ppt/slides/slide1.xml';

test('part names compare in one form', () => {
  const forms = {
    'ppt//slides/./slide1.xml': slide,
    '/ppt/slides/../media/image%31.png': '/ppt/media/image1.png',
  };
  // In the second form `%31` becomes "1", a plain character, and ".." takes "slides" away again.
  for (const [path, expected] of Object.entries(forms)) assert.equal(canonicalPartPath(path), expected);
  // A ".." at the root has nothing to remove and is dropped. `%2f` stays an escape, only in
  // capitals, since decoding it would split one segment into two.
  assert.equal(canonicalPartPath('/../a/%2fb'), '/a/%2Fb');
});

test('a lazy map reads what is asked for, and a save copies the rest as it lay in the file', () => {
  const file = slideFile(['', '']);
  const parts = new LazyPartMap(file);
  assert.equal(parts.isUnread(slide), true);
  // Reading the slide inflates it, and the edit puts a new array in its place. `isUnchanged`
  // compares arrays by identity, so it turns false for this part alone.
  setPartXml(parts, slide, `${getPartXml(parts, slide)}<!-- edited -->`);
  assert.deepEqual([parts.isUnchanged(slide), parts.isUnread('/ppt/presentation.xml')], [false, true]);
  const saved = writePackage(parts);
  // Saving must not inflate a part that it can copy.
  assert.equal(parts.isUnread('/ppt/presentation.xml'), true);
  // `data` is compared as stored, so a part that was inflated and compressed anew could show up
  // here. Names in the zip have no leading slash, unlike those in the map.
  const before = new Map(readZipDirectory(file).map(entry => [entry.name, entry.data]));
  for (const { name, data } of readZipDirectory(saved)) {
    if (`/${name}` !== slide) assert.deepEqual(data, before.get(name), name);
  }
  // Copying goes through the map's own iterator, which inflates every part that is still pending.
  // That is why the presentation part has something to release afterwards.
  assert.deepEqual(readPackage(saved), new Map(parts));
  parts.releaseRead('/ppt/presentation.xml');
  assert.equal(parts.isUnread('/ppt/presentation.xml'), true);
});

test('a presentation of the strict edition is read and saved in the usual one', () => {
  // An inch is 914400 units and a centimetre 360000, so -2.5cm gives -900000. Percentages are
  // counted in thousandths, but whole in charts, and `spc` in hundredths of a point. `lang`,
  // `strVal` and plain text aren't measures and keep what looks like one.
  const values = [
    ['<a:off x="1in" y="-2.5cm"/>', '<a:off x="914400" y="-900000"/>'],
    ['<a:alpha val="50%"/>', '<a:alpha val="50000"/>'],
    ['<a:rPr spc="1.5pt" lang="10%"/>', '<a:rPr spc="150" lang="10%"/>'],
    ['<c:gapWidth val="150%"/>', '<c:gapWidth val="150"/>'],
    ['<p:strVal val="50%"/><a:t>"5cm"</a:t>', '<p:strVal val="50%"/><a:t>"5cm"</a:t>'],
  ] as const;
  const root = (inside: string) => `<p:sld ${slideNamespaces}>${inside}</p:sld>`;
  const strict = readPackage(slideFile(['']));
  // Replacing the value of a key that exists doesn't disturb the loop: no part is visited twice.
  for (const [name, bytes] of strict)
    strict.set(name, new TextEncoder().encode(inStrictEdition(new TextDecoder().decode(bytes))));
  setPartXml(strict, slide, inStrictEdition(root(values.map(([given]) => given).join(''))));
  const parts = new LazyPartMap(writePackage(strict));
  // The copy takes over that the file is strict. Neither map has read the slide by then, so it
  // must be translated during the save.
  const saved = readPackage(writePackage(new LazyPartMap(parts)));
  assert.equal(getPartXml(saved, slide), root(values.map(([, expected]) => expected).join('')));
  for (const [name, bytes] of saved) assert.doesNotMatch(new TextDecoder().decode(bytes), /purl/, name);
});

test('one wrong byte or bit is mended, more are told', () => {
  // Values wrap at 256: index 9 gives 279, stored as 23.
  const part = Uint8Array.from({ length: 300 }, (_, index) => index * 31);
  // The checksum and size are those of the sound part, whatever `data` holds.
  const entry = (method: number, data: Uint8Array) => ({ method, data, size: part.length, crc: crc32(part) });
  const flip = (data: Uint8Array, ...places: number[]) =>
    data.map((byte, at) => (places.includes(at) ? byte ^ 4 : byte));
  // One changed byte can be found by trying until the checksum fits, at either end of the part
  // too. Two changed bytes are beyond that search.
  const cases: [Uint8Array, 'recovered' | 'damaged' | undefined][] = [
    [part, undefined],
    [flip(part, 0), 'recovered'],
    [flip(part, part.length - 1), 'recovered'],
    [flip(part, 3, 200), 'damaged'],
  ];
  for (const [data, damage] of cases) {
    const kept = checkedPart(data, entry(0, data), newRepairBudget());
    assert.equal(damageOfPart(kept), damage);
    // Damaged bytes are kept as they were found, only marked, so they differ from `part`.
    if (damage !== 'damaged') assert.deepEqual(kept, part);
  }
  const deflated = flip(deflateSync(part), 40);
  // Stands for a failed inflation: its checksum is wrong, so mending has to search the deflated
  // data.
  const wrong = new Uint8Array(part.length);
  // This call must leave no trace for the next one. A failed search is remembered only if the
  // budget covers the entry's size, and 10 is less than 300, so the full budget below searches
  // again.
  assert.equal(damageOfPart(checkedPart(wrong, entry(8, deflated), { inflatedBytes: 10 })), 'damaged');
  assert.deepEqual(checkedPart(wrong, entry(8, deflated), newRepairBudget()), part);
});

test('a lost picture is left out; a lost slide stays in its place, marked as damaged', () => {
  const broken = (name: string) => {
    const file = packageOf({ [name]: 'text '.repeat(5000), 'b.xml': '<b/>' });
    const { data } = readZipDirectory(file)[0]!;
    // Writes into `file` through `data`, which is a view of it. Twenty wrong bytes are too many to
    // mend.
    data.fill(0xff, 0, 20);
    return file;
  };
  assert.deepEqual([...readPackage(broken('ppt/media/image1.png')).keys()], ['/b.xml']);
  const slide = readPackage(broken('ppt/slides/slide1.xml')).get('/ppt/slides/slide1.xml');
  // A missing slide would give `undefined` here and fail as well.
  assert.equal(slide && damageOfPart(slide), 'damaged');
});

test('a package is measured before it is read', () => {
  const file = packageOf({ 'a.xml': 'x'.repeat(100_000), 'b.xml': 'y' });
  // The limit itself is still allowed: 100,000 and 1 make exactly 100,001. One byte less makes the
  // same file fail.
  const stats = inspectPackageEntries(file, { maxUncompressedBytes: 100_001 });
  assert.deepEqual([stats.partCount, stats.uncompressedBytes, stats.largestPartBytes], [2, 100_001, 100_000]);
  assert.throws(() => inspectPackageEntries(file, { maxUncompressedBytes: 100_000 }), { limit: 100_000 });
  const lying = file.slice();
  // The zip ends with a record of 22 bytes, preceded by two directory headers of 46 bytes, each
  // with a name of 5. This is where the first header starts.
  const directory = lying.length - 22 - (46 + 5) * 2;
  // Offset 24 of a header holds the inflated size, little-endian. The sizes now claim 10 + 1
  // bytes, far below the limit of 1000, so the error has to come from what the entry really
  // inflates to.
  new DataView(lying.buffer).setUint32(directory + 24, 10, true);
  assert.throws(() => inspectPackageEntries(lying, { maxUncompressedBytes: 1000 }), {
    name: 'PackageSizeLimitError',
  });
});
