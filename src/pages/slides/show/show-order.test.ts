import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ShowOrder } from './show-order.ts';

test('a custom show that a link leads to plays its slides, then goes back to the link', () => {
  const whole = new ShowOrder(undefined, 4);
  assert.equal(whole.leave(), undefined);
  whole.enter([2, 5, 2], 4);
  whole.shown(2);
  const shown: (number | undefined)[] = [];
  for (let next = whole.next(1); next !== undefined; next = whole.next(1)) {
    whole.step(1);
    whole.shown(next);
    shown.push(next);
  }
  assert.deepEqual([shown, whole.leave(), whole.slides], [[5, 2], 4, undefined]);
});
