import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { outlineOf, reshapedObject } from './object-outline.ts';

test('an outline that goes back as it came leaves a turned object in its place', () => {
  const frame = { x: 133.33333333, y: 50.1, width: 138.7, height: 69.3, rotation: 30 };
  const object: DrawnObject = {
    id: '1',
    name: '',
    kind: 'shape',
    frame,
    format: { autoShapeType: 'rect', flipH: true },
  };
  const next = reshapedObject(object, outlineOf(object)!);
  for (const key of ['x', 'y', 'width', 'height', 'rotation'] as const)
    assert.ok(Math.abs(next.frame[key] - frame[key]) < 0.01, key);
  assert.doesNotMatch(next.geometryPaths[0]!, /e/);
  const again = { ...object, frame: next.frame, format: { flipH: true, geometryPaths: next.geometryPaths } };
  assert.equal(outlineOf(again)![0]!.segments.length, 3);
});
