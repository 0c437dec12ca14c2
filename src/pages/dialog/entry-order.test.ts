/*
 * Holds the order of a folder's entries, the range between two of them and the text of the name
 * field to fixed answers, all on one small list. Range and text are read from that list as sorted
 * by name.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type EntryOrder, filesBetween, namesOf, ordered, reordered } from './entry-order.ts';

test('files stand by name, size or date, folders before them', () => {
  const entry = (name: string, size: number, changed: number, isFolder = false) => ({
    name,
    path: `/${name}`,
    size,
    changed,
    isFolder,
  });
  // "b 10" and "b 2" share a size, so the order by size has to settle them by name, with 2 before
  // 10.
  const entries = [entry('b 10', 5, 1), entry('b 2', 5, 3), entry('a', 9, 2), entry('z', 0, 0, true)];
  const byName: EntryOrder = { by: 'name', isDown: false };
  for (const [order, names] of [
    [byName, 'z a b 2 b 10'],
    [reordered(byName, 'name'), 'z b 10 b 2 a'],
    [reordered(byName, 'changed'), 'z b 2 a b 10'],
    [reordered(byName, 'size'), 'z a b 2 b 10'],
  ] as const)
    assert.equal(
      ordered(entries, order)
        .map(({ name }) => name)
        .join(' '),
      names,
    );
  const shown = ordered(entries, byName);
  assert.deepEqual(filesBetween(shown, '/b 10', '/z'), ['/a', '/b 2', '/b 10']);
  assert.deepEqual(
    [['/b 2', '/a'], ['/a'], ['/z'], []].map(paths => namesOf(shown, paths)),
    ['"a" "b 2"', 'a', '', ''],
  );
});
