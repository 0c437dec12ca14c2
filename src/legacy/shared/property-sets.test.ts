/*
 * Packs one set with a sound text, a text whose length runs past the end, a date and a number, and
 * checks that just the second is missing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { propertyStream } from '#test-support/documents/property-stream.ts';
import { readPropertySets } from './property-sets.ts';

test('texts follow the code page that the set names, and damage costs only the property that it hits', () => {
  const text = (...letters: readonly number[]) => [...long(letters.length + 1), ...letters, 0];
  // The date's bytes make 116444736000000000 ticks, which is midnight at the start of 1970.
  const [set] = readPropertySets(
    propertyStream([
      [1, 2, ...word(1251)],
      [2, 30, ...text(0xe0)],
      [3, 30, ...long(9999)],
      [12, 64, 0x00, 0x80, 0x3e, 0xd5, 0xde, 0xb1, 0x9d, 0x01],
      [14, 3, ...long(7)],
    ]),
  );
  // 0xe0 is the Cyrillic letter in code page 1251, but "à" in 1252.
  assert.deepEqual([set!.get(2), set!.has(3), set!.get(12), set!.get(14)], ['а', false, new Date(0), 7]);
  assert.deepEqual(readPropertySets(new Uint8Array(10)), []);
});
