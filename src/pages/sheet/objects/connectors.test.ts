/*
 * Checks on an in-memory session that a connector stays attached to two shapes through moving,
 * changing their form, copying and removing, and lets go when it is moved away itself. The steps
 * build on each other: each one starts from the places and attachments that the one before has
 * left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { insertPulled } from './insert-pulled.ts';
import {
  boxOfObject,
  changeObjects,
  duplicateObjects,
  insertNew,
  lineConnections,
  objectsOf,
  placeObjects,
  removeObjects,
  selectedObjects,
} from './object-actions.ts';

test('a connector that is drawn between two shapes of a sheet follows them, and lets go when it is moved away', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  session.size = { width: 1200, height: 800, scale: 1 };
  const boxAt = (x: number) => {
    const size = { width: 60, height: 40 };
    insertNew(session, 'Insert Shape', { kind: 'shape', label: 'Shape', preset: 'rect' }, size);
    // A new object is the selected one, which is how its id is found.
    const [{ id }] = selectedObjects(session);
    placeObjects(session, 'Move', [[id, { x, y: 40, ...size, rotation: 0 }]]);
    return id;
  };
  const [left, right] = [boxAt(20), boxAt(300)];
  const seen = (x: number, y: number) => {
    const box = boxOfObject(session.window(), { x, y, width: 0, height: 0 });
    // The points are a few pixels off the sites on purpose: the ends must still attach and land
    // exactly on them.
    return { x: box.x + 3, y: box.y - 4 };
  };
  const line = { kind: 'line', label: 'Line', preset: 'bentConnector3' } as const;
  insertPulled(session, 'Insert Shape', line, { from: seen(80, 60), to: seen(300, 60), toGrid: false });
  const [{ id }] = selectedObjects(session);
  const ends = () => {
    const { start, end } = lineConnections(session, id);
    const { box, flipV } = objectsOf(session).find(each => each.id === id)!;
    const places = [box.x, box.y, box.x + box.width, box.y + box.height].map(Math.round);
    return { attached: [start?.id, end?.id], places, flipV };
  };
  // The left shape spans x 20 to 80 and y 40 to 80, so the middle of its right side is 80, 60; the
  // middle of the other's left side is 300, 60.
  assert.deepEqual(ends(), { attached: [left, right], places: [80, 60, 300, 60], flipV: false });

  placeObjects(session, 'Move', [[right, { x: 300, y: 0, width: 60, height: 40, rotation: 0 }]]);
  // The right shape's middle is now at y 20, so the line runs upwards from 60 to 20, which its box
  // can only tell by flipV.
  assert.deepEqual(ends(), { attached: [left, right], places: [80, 20, 300, 60], flipV: true });

  // An oval has twice as many sites.
  for (const autoShapeType of ['ellipse', 'rect']) {
    changeObjects(session, 'Change Shape', [left], { autoShapeType });
    assert.deepEqual(ends().places, [80, 20, 300, 60], autoShapeType);
  }

  session.objects.select(session.sheet, [left, right, id]);
  duplicateObjects(session, { x: 0, y: 200 });
  const copies = selectedObjects(session).map(each => each.id);
  // The copied line is attached to the copied shapes, not to the originals. It leaves by site 3 of
  // the first and arrives at site 1 of the second.
  assert.deepEqual(Object.values(lineConnections(session, copies[2])).slice(1), [
    { id: copies[0], site: 3 },
    { id: copies[1], site: 1 },
  ]);

  session.objects.select(session.sheet, [left]);
  removeObjects(session);
  // Removing a shape frees only the end that was attached to it.
  assert.deepEqual(ends().attached, [undefined, right]);
  placeObjects(session, 'Move', [[id, { x: 80, y: 120, width: 220, height: 40, rotation: 0 }]]);
  assert.deepEqual(ends().attached, [undefined, undefined]);
});
