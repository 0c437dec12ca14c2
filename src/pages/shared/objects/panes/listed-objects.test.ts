/*
 * Checks that `listedObjects` turns back-to-front input around level by level and keeps each group
 * ahead of its nested members, whether these come before or after it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { listedObjects } from './listed-objects.ts';

test('a group is listed before its members, and whatever lies in front before both', () => {
  // In both input orders this lies behind 'inner', so it is listed after it.
  const member = { id: 'icon 1', group: 'icon' };
  const inner = [
    { id: 'inner', group: 'icon' },
    { id: 'dot', group: 'inner' },
  ];
  const back = { id: 'ground' };
  // Some editors tell members before their group.
  for (const objects of [
    [back, { id: 'icon' }, member, ...inner, { id: 'text' }],
    [back, member, ...inner.toReversed(), { id: 'icon' }, { id: 'text' }],
  ])
    assert.deepEqual(
      listedObjects(objects).map(({ object, depth }) => `${depth} ${object.id}`),
      ['0 text', '0 icon', '1 inner', '2 dot', '1 icon 1', '0 ground'],
    );
});
