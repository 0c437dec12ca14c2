/*
 * Checks the geometry of transitions in space by the corners of their faces, without painting, and
 * then that the frames of other effects differ from a fade. Kinds and ways come from the catalog,
 * so a new entry is covered without a change here.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { transitionCatalog, wholeOptions } from './catalog.ts';
import { facesOf } from './faces.ts';
import { cornersOf } from './paint-faces.ts';
import type { Face } from './space.ts';
import { transitionFrame } from './transition-frame.ts';

/** How much of the screen a face covers, and whether nothing of it lies elsewhere. */
const fills = (face: Face | undefined): boolean =>
  face !== undefined &&
  (face.opacity ?? 1) === 1 &&
  cornersOf(face).every(([x, y]) =>
    [x, y].every(place => Math.abs(place) < 0.001 || Math.abs(place - 1) < 0.001),
  );

const width = (face: Face) => {
  // The first corner belongs to the starting edge and the last to the ending one, so their
  // distance is the face's extent. cornersOf swaps x and y for a lying face, hence the other
  // index.
  const places = cornersOf(face).map(corner => corner[face.isUpright ? 0 : 1]);
  return places.at(-1)! - places[0]!;
};

test('transitions in space begin with the old slide on the whole screen and end with the new one', () => {
  const ways = transitionCatalog().flatMap(({ kind, ways: own }) =>
    own.map(({ options, label }) => ({ kind, label, options: wholeOptions(kind, options) })),
  );
  const spatial = ways.filter(({ kind, options }) => facesOf(kind, options, 0.5));
  // Keeps the loop below from passing with nothing to check.
  assert.ok(spatial.length > 20);
  for (const { kind, label, options } of spatial) {
    for (const [at, of] of [
      [0, 'old'],
      [1, 'next'],
    ] as const) {
      const faces = facesOf(kind, options, at)!.filter(({ opacity = 1 }) => opacity > 0);
      const own = faces.filter(face => face.of === of);
      // Half a slide can't fill the screen alone, so the widths of such parts must add up to 1
      // instead.
      const halves = own.filter(({ part }) => part);
      const isWhole =
        halves.length > 0
          ? Math.abs(halves.reduce((all, each) => all + width(each), 0) - 1) < 0.001
          : own.some(fills);
      assert.ok(isWhole, `${kind} ${label} at ${at}`);
    }
  }
});

test('no other transition looks like a fade', () => {
  const halfWay = (kind: string) => transitionFrame({ kind, options: {}, advanceOnClick: true }, 0.4);
  const others = transitionCatalog().filter(({ kind }) => !/^(?:none|fade|morph|random)$/.test(kind));
  for (const { kind } of others) assert.notDeepEqual(halfWay(kind), halfWay('fade'), kind);
});
