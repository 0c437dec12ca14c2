/*
 * Works one picture shown at two places through both steps: the cut they share, then each crop as
 * a share of what is left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cropOfRest, sharedCut } from './shared-part.ts';

test('two places that show parts of one picture show the same parts of what both need', () => {
  const upper = { left: 0.2, top: 0, right: 0.3, bottom: 0.6 };
  const lower = { left: 0.4, top: 0.5, right: 0.2, bottom: 0.1 };
  const cut = sharedCut([upper, lower])!;
  assert.deepEqual(cut, { left: 0.2, top: 0, right: 0.2, bottom: 0.1 });
  const rounded = (crop: ReturnType<typeof cropOfRest>) =>
    crop && Object.values(crop).map(side => Number(side.toFixed(4)));
  // The cut leaves 0.6 across and 0.9 down, so (0.3 - 0.2) / 0.6 = 0.1667 and (0.6 - 0.1) / 0.9 =
  // 0.5556.
  assert.deepEqual(rounded(cropOfRest(upper, cut)), [0, 0, 0.1667, 0.5556]);
  assert.deepEqual(rounded(cropOfRest(lower, cut)), [0.3333, 0.5556, 0, 0]);
  assert.equal(cropOfRest(cut, cut), null);
  // A picture that shows whole somewhere, or with a margin around it, is needed whole.
  assert.equal(sharedCut([upper, undefined]), undefined);
  // A margin grows too: -0.2 / 0.8.
  assert.deepEqual(cropOfRest({ ...upper, left: -0.2 }, { ...cut, left: 0 })!.left, -0.25);
});
