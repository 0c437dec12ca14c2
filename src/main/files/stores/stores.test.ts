import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { fileSize } from './file-size.ts';
import { isTextList, readJsonState } from './json-state.ts';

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

test('sizes are told as people say them', () => {
  const cases: [bytes: number, locale: string, text: string][] = [
    [1023, 'en', '1,023 bytes'],
    [1536, 'en', '2 KB'],
    [1.44 * 2 ** 30, 'en', '1.4 GB'],
    [1.44 * 2 ** 30, 'de', '1,4 GB'],
    [150 * 2 ** 30, 'en', '150 GB'],
  ];
  for (const [bytes, locale, text] of cases) assert.equal(fileSize(bytes, locale), text);
});
