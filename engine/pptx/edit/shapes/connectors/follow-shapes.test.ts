import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { routeConnector } from '#shapes/place/connector-route.ts';
import { pointOnSlide } from '#shapes/place/placed-points.ts';
import { slideFile } from '#test-support/office-file.ts';

test('a connector reaches from shape to shape wherever they go', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const at = { slideIndex: 0 };
  const box = (shapeId: string, left: number): DeckOperation => ({
    type: 'shape.insert',
    ...at,
    shapeId,
    shape: { left, top: 0, width: 100, height: 50 },
  });
  const ends = () => {
    const { left, top, width, height, flipH, flipV } = parsePptx(builder.parts).slides[0]!.shapes[2]!;
    const [x, y] = [
      [left, left + width],
      [top, top + height],
    ].map(side => side.map(Math.round)) as [number[], number[]];
    return [flipH ? x.reverse() : x, flipV ? y.reverse() : y].flat();
  };
  // Of a rectangle's sites 3 lies on the right and 1 on the left.
  runBatch(builder, [
    box('a', 0),
    box('b', 300),
    {
      type: 'shape.insert',
      ...at,
      shapeId: 'line',
      shape: {
        autoShapeType: 'straightConnector1',
        connectorStart: { shapeId: 'a', site: 3 },
        connectorEnd: { shapeId: 'b', site: 1 },
      },
    },
  ]);
  assert.deepEqual(ends(), [100, 300, 25, 25]);
  runBatch(builder, [
    { type: 'shape.update', ...at, shapeId: '3', updates: { left: 20, top: 200, flipH: true } },
  ]);
  assert.deepEqual(ends(), [100, 120, 25, 225]);
  // An oval has twice as many sites.
  for (const autoShapeType of ['ellipse', 'diamond'] as const) {
    runBatch(builder, [{ type: 'shape.update', ...at, shapeId: '2', updates: { autoShapeType } }]);
    assert.deepEqual(ends(), [100, 120, 25, 225], autoShapeType);
  }
});

test('an elbow leaves and enters its shapes at right angles, wherever they stand', () => {
  const right = { x: 100, y: 50, angle: 0 };
  const form = { preset: 'bentConnector3', adjustments: { adj1: 30_000 } };
  const routeTo = (x: number, y: number, angle: number) => routeConnector(form, right, { x, y, angle }, 1);
  /** The corners on the slide, as the preset's outline has them. */
  const corners = (route: ReturnType<typeof routeTo>) => {
    const { box, preset, adjustments } = route;
    const [path] = new SizedShape(
      presetShape(preset)!,
      box.cx,
      box.cy,
      adjustments ?? form.adjustments,
    ).paths();
    return path!.commands.map(command => {
      const [x = 0, y = 0] = command.slice(1) as number[];
      return pointOnSlide(box, [x, y]).map(Math.round).join();
    });
  };
  const cases: readonly (readonly [to: readonly [number, number, number], expected: string])[] = [
    // Into the left side of a shape ahead: a bend that somebody chose stays.
    [[300, 150, 180], '100,50 160,50 160,150 300,150'],
    // Into one on the same level: straight on.
    [[300, 50, 180], '100,50 160,50 160,50 300,50'],
    // Into its top.
    [[300, 150, 270], '100,50 300,50 300,150'],
    // Into the top of one whose top is a hair above the line's start: over it.
    [[300, 49.9, 270], '100,49 200,49 200,31 300,31 300,50'],
    // Into its right side: around it.
    [[300, 150, 0], '100,50 318,50 318,150 300,150'],
    // Into its bottom.
    [[300, 150, 90], '100,50 200,50 200,168 300,168 300,150'],
    // Into the left side of a shape that lies behind, above.
    [[0, -50, 180], '100,50 118,50 118,0 -18,0 -18,-50 0,-50'],
  ];
  for (const [to, expected] of cases) assert.equal(corners(routeTo(...to)).join(' '), expected);
});
