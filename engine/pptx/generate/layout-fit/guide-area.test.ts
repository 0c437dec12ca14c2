/*
 * Runs `withinGuides` over a table of guide sets on one slide and compares each resulting area in
 * full.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DeckGuide } from '#pptx/deck-model/guides.ts';
import { withinGuides } from './guide-area.ts';

test('content keeps to the margins that guides mark, and guides within it leave it alone', () => {
  const slide = { width: 960, height: 540 };
  const area = { left: 20, top: 100, width: 900, height: 400 };
  const guides = (orientation: DeckGuide['orientation'], ...places: number[]) =>
    places.map(position => ({ orientation, position }));
  // A single guide sets no margin, and 400 to 560 spans only 160, under half of 960; 60 to 900
  // spans 840, so it trims the area.
  for (const [given, expected] of [
    [[], area],
    [guides('vertical', 480), area],
    [guides('vertical', 400, 560), area],
    [guides('vertical', 60, 480, 900), { ...area, left: 60, width: 840 }],
    [
      [...guides('vertical', 60, 900), ...guides('horizontal', 120, 480)],
      { left: 60, top: 120, width: 840, height: 360 },
    ],
  ] as const)
    assert.deepEqual(withinGuides(area, given, slide), expected);
});
