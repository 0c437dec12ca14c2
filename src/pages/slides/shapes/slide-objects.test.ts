/*
 * Checks that a group's locks reach shapes nested below it: group 2 is locked, 3 lies in 2 and 4
 * in 3, so only shape 5 is left to move.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SlideObjects } from './slide-objects.ts';

test('what is in a locked group stays where it is, as the group does', () => {
  const shapes = [
    { id: 2, shapeType: 'GROUP', locks: { move: true, resize: true, turn: true } },
    { id: 3, shapeType: 'GROUP', parentGroupId: 2 },
    { id: 4, parentGroupId: 3 },
    { id: 5 },
  ];
  const view = { slide: { shapes } };
  const moving = new SlideObjects(view as never).objects().filter(({ locks }) => !locks?.move);
  assert.deepEqual(
    moving.map(({ id }) => id),
    ['5'],
  );
});
