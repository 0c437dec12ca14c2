/*
 * Takes preset shapes through outlineOf and reshapedObject with their outline unedited, then reads
 * the resulting geometryPaths as a shape of their own. The first test checks the frame and the
 * path text, the second the fill and stroke marks, up to the XML that writePaths makes of them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import type { DrawnObject } from '#pages/shared/objects/object-editor.ts';
import { writePaths } from '#shapes/format/write-geometry.ts';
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
  // Six decimals are kept, so a remainder such as 1e-7 is written as 0 and not with an exponent.
  assert.doesNotMatch(next.geometryPaths[0]!, /e/);
  const again = { ...object, frame: next.frame, format: { flipH: true, geometryPaths: next.geometryPaths } };
  // The closed flag supplies the fourth side; a fourth segment would mean that closing was stored
  // twice.
  assert.equal(outlineOf(again)![0]!.segments.length, 3);
});

test('the light and dark sides of a can stay so, also when its outline is read again', () => {
  const frame = { x: 10, y: 10, width: 100, height: 100, rotation: 0 };
  const can: DrawnObject = { id: '1', name: '', kind: 'shape', frame, format: { autoShapeType: 'can' } };
  const fills = (object: DrawnObject) =>
    outlineOf(object)!.map(({ fill = 'norm', unstroked = false }) => `${fill} ${unstroked}`);
  const { geometryPaths } = reshapedObject(can, outlineOf(can)!);
  assert.deepEqual(fills(can), ['norm true', 'lighten true', 'none false']);
  // Without autoShapeType the outline comes from geometryPaths, so the marks must survive as text.
  assert.deepEqual(fills({ ...can, format: { geometryPaths } }), fills(can));
  const properties = create('a:spPr');
  writePaths(properties, geometryPaths);
  assert.match(serialize(properties), /<a:path [^>]*fill="lighten" stroke="0"/);
});
