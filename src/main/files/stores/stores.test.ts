import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { isTextList, readJsonState } from './json-state.ts';
import { readBytes } from './read-bytes.ts';
import { browseMasterSources, readMasterSources, writeMasterSources } from './source-lists.ts';
import { readWordAutoText, saveWordAutoText } from './word-autotext.ts';

const folder = mkdtempSync(join(tmpdir(), 'stores-'));
after(() => rmSync(folder, { recursive: true, force: true }));

test('a damaged state file is set aside, a missing one is not', async () => {
  const path = join(folder, 'a.b.json');
  assert.equal(await readJsonState(path, isTextList), null);
  writeFileSync(path, '["one"]');
  assert.deepEqual(await readJsonState(path, isTextList), ['one']);
  for (const [time, text] of [
    [1, '['],
    [2, '{"one":1}'],
  ] as const) {
    writeFileSync(path, text);
    assert.equal(await readJsonState(path, isTextList, time), null);
  }
  assert.deepEqual(readdirSync(folder).sort(), ['a.b.invalid-1.json', 'a.b.invalid-2.json']);
});

test('AutoText entries and sources are kept only when they are what they should be', async () => {
  const store = mkdtempSync(join(folder, 'word-'));
  const entries = '[{"name":"Signature","kind":"text","document":"UEs="}]';
  await saveWordAutoText(entries, store);
  for (const text of ['{"name":"a"}', '[1]', '[', 7])
    await assert.rejects(saveWordAutoText(text, store), /Not an AutoText entry list/);
  assert.deepEqual(await readWordAutoText(store), JSON.parse(entries));

  const list = (name: string) =>
    `<b:Sources xmlns:b="http://schemas.openxmlformats.org/officeDocument/2006/bibliography"><b:Source><b:Tag>${name}</b:Tag></b:Source></b:Sources>`;
  assert.deepEqual(await readMasterSources(store), { name: 'Sources.xml' });
  await writeMasterSources(list('own'), store);
  await assert.rejects(writeMasterSources('<Sources/>', store), /Not a source list/);
  const [picked, other] = [join(store, 'Mine.xml'), join(store, 'other.xml')];
  writeFileSync(picked, list('mine'));
  writeFileSync(other, '<other/>');
  assert.equal((await browseMasterSources(async () => picked, store))?.name, 'Mine.xml');
  await assert.rejects(
    browseMasterSources(async () => other, store),
    /other.xml is not a source list/,
  );
  await writeMasterSources(list('changed'), store);
  assert.deepEqual(await readMasterSources(store), { name: 'Mine.xml', xml: list('changed') });
  writeFileSync(
    picked,
    Buffer.from(`\uFEFF<?xml version="1.0" encoding="UTF-16"?>${list('wide')}`, 'utf16le'),
  );
  const wide = (await readMasterSources(store)).xml!;
  await writeMasterSources(wide.replace('wide', 'new'), store);
  assert.match(readFileSync(picked, 'utf8'), /encoding="UTF-8"\?>.*>new</);
  // Half of a list may be all that is left of it.
  const half = list('own').slice(0, 120);
  writeFileSync(picked, half);
  await assert.rejects(writeMasterSources(list('one'), store), /Mine.xml is not a source list/);
  assert.equal(readFileSync(picked, 'utf8'), half);
  rmSync(picked);
  assert.deepEqual(await readMasterSources(store), { name: 'Sources.xml', xml: list('own') });
});

test('files of any size are read whole; packages that threads read lie in shared memory', async () => {
  const path = join(folder, 'large');
  for (const [size, begin, isShared] of [
    [3, 'PK', false],
    [33 * 1024 * 1024 + 1, 'PK', true],
    [33 * 1024 * 1024 + 1, 'other', false],
  ] as const) {
    const bytes = new Uint8Array(size).map((_, at) => (at * at) >> 10);
    bytes.set(new TextEncoder().encode(begin.slice(0, size)));
    writeFileSync(path, bytes);
    const read = await readBytes(path, true);
    assert.equal(Buffer.compare(read, bytes), 0);
    assert.equal(read.buffer instanceof SharedArrayBuffer, isShared);
  }
});
