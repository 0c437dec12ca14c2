/*
 * Parts two groups one after the other and asks which members are found again from one of them.
 * Objects and selection are plain variables behind a stub editor, which stays the same object
 * throughout because groups are remembered for each editor.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { formerGroup, rememberGroup } from './former-groups.ts';

const object = (id: string, group?: string) =>
  ({ id, name: `Shape ${id}`, ...(group && { group }) }) as DrawnObject;

test('one member of a parted group finds the others, the newest group first', () => {
  let all = ['1', '2', '3', '4'].map(id => object(id));
  let chosen: readonly string[] = [];
  const editor = { objects: () => all, selected: () => all.filter(({ id }) => chosen.includes(id)) };
  const found = (...ids: readonly string[]) => {
    chosen = ids;
    return formerGroup(editor).map(({ id }) => id);
  };
  assert.deepEqual(found('1'), []);
  for (const members of [
    ['1', '2', '3'],
    ['2', '4'],
  ]) {
    chosen = members;
    rememberGroup(editor);
  }
  assert.deepEqual([found('1'), found('2'), found()], [['1', '2', '3'], ['2', '4'], []]);
  // Object 2 has joined another group and 4 is gone, so of the first group only 1 and 3 are left
  // to find.
  all = [object('1'), object('2', '9'), object('3')];
  assert.deepEqual(found('3'), ['1', '3']);
});
