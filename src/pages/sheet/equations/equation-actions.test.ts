/*
 * Checks where new equations land when several are inserted at one and the same place.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { newDrawnEquation } from '#pages/shared/equations/drawn-equation.ts';
import { objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { insertEquation } from './equation-actions.ts';

test('equations that are put into the middle of the view one after the other lie below each other', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  const markup = newDrawnEquation('a', true, { size: 11 });
  // Each is asked for at y 50 and is 15 points high. With the gap of 6, the next free places are
  // 50 + 21 = 71 and 71 + 21 = 92.
  for (const _ of Array(3)) insertEquation(session, markup, { x: 100, y: 50, width: 60, height: 15 });
  const places = objectsOf(session).map(({ box }) => [box.x, box.y].map(Math.round));
  assert.deepEqual(places, [
    [100, 50],
    [100, 71],
    [100, 92],
  ]);
});
