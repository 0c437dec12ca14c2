/*
 * Checks which widening is reported for families measured with their substitute's line heights.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { missingFace } from './missing-faces.ts';
import { substituteOf } from './twins.ts';

test('narrow families that are missing take less room than what shows them', () => {
  const widening = (family: string, isThere = false) => {
    const { ascent, descent } = substituteOf(family).lines;
    // At size 10 this matches the substitute's lines exactly; one more unit of ascent plays a face
    // that is there, which gets no widening.
    const box = { ascent: ascent * 10 + (isThere ? 1 : 0), descent: descent * 10 };
    return missingFace({ family, size: 10, color: '#000000' }, box)?.widens;
  };
  assert.deepEqual(
    [
      widening('DIN Condensed'),
      widening('Univers Condensed'),
      widening('Univers'),
      widening('Marsh Narrow', true),
    ],
    [0.64, 0.8, undefined, undefined],
  );
});
