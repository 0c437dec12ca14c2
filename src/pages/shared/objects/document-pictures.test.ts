/*
 * Tests `reworkPictures` and `sourcesBeside` on plain objects, without an editor. The first test
 * swaps the document's list while the rework is still running, to show that results are matched by
 * place and content, not by position.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { FormatChange } from '#shapes/format/object-format.ts';
import {
  type DocumentPicture,
  type DocumentPictures,
  reworkPictures,
  sourcesBeside,
} from './document-pictures.ts';

const picture = (place: string, source: string, width = 10): DocumentPicture => ({
  place,
  source,
  object: {
    id: place,
    name: '',
    kind: 'picture',
    frame: { x: 0, y: 0, width, height: 10, rotation: 0 },
    format: {},
  },
  isSelected: false,
  read: async () => undefined,
});

test('pictures are made anew in one step, and what the person changed meanwhile stays', async () => {
  let all = [picture('a', 'one'), picture('b', 'one'), picture('c', 'two'), picture('d', 'three')];
  const steps: (readonly [string, FormatChange])[][] = [];
  const pictures: DocumentPictures = {
    // Reads the variable at each call, so the second look by `reworkPictures` sees the list as
    // replaced below.
    all: () => all,
    change: (_, changes) => void steps.push(changes.map(([{ place }, change]) => [place, change])),
  };
  const made: string[] = [];
  const count = await reworkPictures(pictures, 'Smaller', all.slice(0, 3), async same => {
    made.push(same.map(({ place }) => place).join());
    // Meanwhile one gets another picture, and slides change their order.
    all = [picture('d', 'three'), picture('c', 'new'), picture('b', 'one'), picture('a', 'one')];
    return ({ source }) => ({ name: source });
  });
  // Two places with one source are reworked together, hence two calls for three pictures.
  assert.deepEqual(made, ['a,b', 'c']);
  // The order follows the new list. 'c' drops out because its source changed, and 'd' was never
  // chosen.
  assert.deepEqual(steps, [
    [
      ['b', { name: 'one' }],
      ['a', { name: 'one' }],
    ],
  ]);
  assert.equal(count, 2);
});

test('a file is kept for the pictures that are left out', () => {
  const [first, copy, other] = [picture('a', 'one'), picture('b', 'one'), picture('c', 'two')];
  assert.deepEqual([...sourcesBeside([first, other], [first, copy, other])], ['one']);
  assert.deepEqual([...sourcesBeside([first, copy], [first, copy])], []);
});
