/*
 * Checks `isCutPng` on a small encoded PNG, whole and shortened.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { encodePng } from '#painting/metafiles/png.ts';
import { isCutPng } from './cut-picture.ts';

test('a PNG is told from one that stops anywhere before its end', () => {
  const whole = encodePng({ width: 2, height: 2, rgba: new Uint8Array(16).fill(200) });
  assert.equal(isCutPng(whole), false);
  // 8 bytes are the signature alone; without the last 12, just the IEND chunk is gone.
  for (const length of [8, 30, whole.length - 20, whole.length - 12]) {
    assert.equal(isCutPng(whole.subarray(0, length)), true, `${length} bytes`);
  }
});
