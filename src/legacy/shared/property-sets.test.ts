import assert from 'node:assert/strict';
import { test } from 'node:test';
import { long, word } from '#test-support/documents/old-word-file.ts';
import { readPropertySets } from './property-sets.ts';

type Value = readonly [id: number, type: number, ...value: readonly number[]];

/** A stream with one set of these properties. */
function stream(values: readonly Value[]): Uint8Array {
  const heads: number[] = [];
  const data: number[] = [];
  for (const [id, type, ...value] of values) {
    heads.push(...long(id), ...long(8 + values.length * 8 + data.length));
    data.push(...long(type), ...value);
  }
  const section = [...long(8 + heads.length + data.length), ...long(values.length), ...heads, ...data];
  return Uint8Array.from([...Array(24).fill(0), ...long(1), ...Array(16).fill(0), ...long(48), ...section]);
}

test('texts follow the code page that the set names, and damage costs only the property that it hits', () => {
  const text = (...letters: readonly number[]) => [...long(letters.length + 1), ...letters, 0];
  const [set] = readPropertySets(
    stream([
      [1, 2, ...word(1251)],
      [2, 30, ...text(0xe0)],
      [3, 30, ...long(9999)],
      [12, 64, 0x00, 0x80, 0x3e, 0xd5, 0xde, 0xb1, 0x9d, 0x01],
      [14, 3, ...long(7)],
    ]),
  );
  assert.deepEqual([set!.get(2), set!.has(3), set!.get(12), set!.get(14)], ['а', false, new Date(0), 7]);
  assert.deepEqual(readPropertySets(new Uint8Array(10)), []);
});
