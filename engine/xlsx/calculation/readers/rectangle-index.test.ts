/*
 * Runs a seeded, repeatable mix of additions and removals against the index and, after each
 * addition, compares a search for one cell with a plain filter over the entries still held.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { seededRandom } from '#test-support/documents/large-files.ts';
import { type IndexedRectangle, RectangleIndex } from './rectangle-index.ts';

test('rectangles are found by where they lie, however many are equal, until they are taken away', () => {
  const random = seededRandom(7);
  const below = (end: number) => Math.floor(random() * end);
  const index = new RectangleIndex<number>();
  const held: IndexedRectangle<number>[] = [];
  for (let item = 0; item < 2000; item++) {
    // Removal needs the very object that was added, as the index looks for it by identity among
    // equal rectangles.
    if (held.length > 50 && below(4) === 0) index.remove(held.splice(below(held.length), 1)[0]);
    const [top, left] = [1 + below(40), 1 + below(5)];
    // About a third span all rows; with only five columns, many of these are equal and share a
    // group.
    const whole = below(3) === 0;
    const entry = {
      top: whole ? 1 : top,
      left,
      bottom: whole ? 1_048_576 : top + below(3),
      right: left,
      item,
    };
    index.add(entry);
    held.push(entry);
    const at = [1 + below(40), 1 + below(5)] as const;
    const found: number[] = [];
    index.search(at[0], at[1], at[0], at[1], each => found.push(each.item));
    const wanted = held.filter(each => each.left === at[1] && each.top <= at[0] && each.bottom >= at[0]);
    // Only the found items need sorting: a search goes level by level, while `held` stays in
    // ascending order because `splice` keeps it.
    assert.deepEqual(
      found.sort((one, other) => one - other),
      wanted.map(each => each.item),
    );
  }
});
