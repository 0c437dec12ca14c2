import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { FormatChange, ObjectFormat } from '#shapes/format/object-format.ts';
import type { ObjectEditor } from './object-editor.ts';
import { ObjectPainter } from './object-painter.ts';

test('the look of an object goes to the next one that is selected, without what is its own', () => {
  const formats: Readonly<Record<string, ObjectFormat>> = {
    a: {
      autoShapeType: 'rect',
      fill: { type: 'solid', color: '#ff0000' },
      outline: { color: '#00ff00', widthPt: 2, tailEnd: { type: 'triangle' } },
      softEdgeRadiusPt: 3,
    },
    b: {},
    c: {},
  };
  // The editor's functions read this at each call, so a new value is a new selection.
  let selected = ['a'];
  const painted: (readonly [readonly string[], FormatChange])[] = [];
  const told = (id: string) => ({ id, name: id, kind: 'shape', format: formats[id]! });
  const painter = new ObjectPainter({
    objects: () => Object.keys(formats).map(told),
    selected: () => selected.map(told),
    changed: () => {},
    format: (_: string, ids: readonly string[], change: FormatChange) => painted.push([ids, change]),
  } as unknown as ObjectEditor);
  painter.toggle();
  // The selection is still the one the brush was taken from, so this must paint nothing.
  painter.paint();
  assert.equal(painted.length, 0);
  // Painting b uses the brush up, so c gets nothing.
  for (const id of ['b', 'c']) {
    selected = [id];
    painter.paint();
  }
  const [[ids, change], ...more] = painted as [(typeof painted)[number]];
  assert.deepEqual([ids, more.length, painter.isPainting], [['b'], 0, false]);
  // The first object has no shadow, and null has the painted one lose its own.
  assert.deepEqual([change.fill, change.softEdgeRadiusPt, change.shadow], [formats.a!.fill, 3, null]);
  assert.equal(change.outline?.widthPt, 2);
  assert.ok(!('tailEnd' in change.outline!) && !('autoShapeType' in change));
  // Taken twice, the brush stays until it is put back.
  painter.toggle();
  // Follows within the time of a double click, so it keeps the brush instead of putting it back.
  painter.toggle();
  for (const id of ['a', 'b']) {
    selected = [id];
    painter.paint();
  }
  // One call from before and two from now.
  assert.equal(painted.length, 3);
  assert.ok(painter.stop() && !painter.isPainting);
});
