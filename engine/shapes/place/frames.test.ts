/*
 * Runs `paintedObjects` over a group nested in another, with a lone group beside them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paintedObjects } from './frames.ts';

test('a look goes to the members of groups, and to groups whose members nobody lists', () => {
  const object = (id: string, kind: string, group?: string) => ({ id, kind, ...(group && { group }) });
  const [outer, inner, shape, table, whole] = [
    object('1', 'group'),
    object('2', 'group', '1'),
    object('3', 'shape', '2'),
    object('4', 'frame', '1'),
    object('5', 'group'),
  ];
  // Object 1 leads through 2 to shape 3, while 4 drops out as a frame; 5 has no members and stays.
  const all = [outer, inner, shape, table, whole] as Parameters<typeof paintedObjects>[0];
  assert.deepEqual(paintedObjects(all, [all[0]!, all[4]!]), [shape, whole]);
});
