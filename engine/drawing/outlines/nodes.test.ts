/*
 * Turns presets and drawn points into node paths, edits them, and judges the result mostly by its
 * area, which shows a changed outline without comparing coordinates. Smoothness and node counts
 * cover what an area can't tell. Edits return new paths, so the same square and circle serve
 * several checks.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { polygonOf } from './inside.ts';
import { signedArea } from './merge-outlines.ts';
import {
  bentNode,
  isSmooth,
  movedNode,
  type NodePath,
  nodesOf,
  pathOf,
  simplified,
  smoothPath,
  turnedNode,
  withNodeNear,
  withoutNode,
} from './nodes.ts';
import { type FreeformPath, freeformPaths, type OutlineSegment } from './outline.ts';

const preset = (name: string) =>
  freeformPaths(new SizedShape(presetShape(name)!, 1000, 1000).paths()).map(nodesOf);

function area({ start, segments }: FreeformPath): number {
  // Path segments hold only where they go, so the start of each is carried over from the one
  // before.
  let from = start;
  const loop = segments.map(segment => {
    const whole = { ...segment, from } as OutlineSegment;
    from = segment.to;
    return whole;
  });
  // The added line closes the loop; where the path already ends at its start, it adds no area. In
  // thousands, the square of 1000 by 1000 gives 1000.
  return Math.round(signedArea(polygonOf([...loop, { kind: 'line', from, to: start }])) / 1000);
}

test('presets become points and come back as they were', () => {
  const [square] = preset('rect');
  const [circle] = preset('ellipse');
  assert.deepEqual([square!.nodes.length, circle!.nodes.length], [4, 4]);
  assert.ok(circle!.nodes.every(isSmooth));
  assert.deepEqual(
    [square!, circle!].map(path => area(pathOf(path))),
    [1000, 786],
  );
});

test('points are moved, bent, added and deleted', () => {
  const square = preset('rect');
  const corner = { path: 0, node: 2 };
  const areaOf = ([path]: readonly NodePath[]) => area(pathOf(path!));
  // Pulling the corner 1000 outward adds a triangle of 500; deleting it below leaves half the
  // square.
  assert.equal(areaOf(movedNode(square, corner, { x: 2000, y: 1000 })), 1500);
  assert.equal(areaOf(withoutNode(square, corner)), 500);
  const circle = preset('ellipse');
  const more = withNodeNear(circle, { x: 900, y: 900 })!;
  assert.deepEqual([more.paths[0]!.nodes.length, areaOf(more.paths)], [5, 786]);
  const bent = bentNode(circle, { path: 0, node: 0 }, 'after', { x: -100, y: 200 });
  assert.ok(isSmooth(bent[0]!.nodes[0]!));
  // The last argument keeps the opposite handle where it is, so a corner appears.
  const broken = bentNode(circle, { path: 0, node: 0 }, 'after', { x: -100, y: 200 }, true);
  assert.ok(!isSmooth(broken[0]!.nodes[0]!));
  const round = turnedNode(square, corner);
  assert.ok(isSmooth(round[0]!.nodes[2]!));
  assert.deepEqual(turnedNode(round, corner), square);
  // Four nodes become three; a closed path can't live on two, so the second call drops it, and the
  // third finds nothing to delete.
  assert.deepEqual(
    [0, 0, 0].reduce(paths => withoutNode(paths, { path: 0, node: 0 }), square as readonly NodePath[]),
    [],
  );
});

test('a drawn line keeps the points that matter, and a curve goes through all of them', () => {
  const points = Array.from({ length: 101 }, (_, x) => ({ x, y: x <= 50 ? x : 100 - x }));
  const kept = simplified(points, 1);
  // The peak lies 50 from the line between the ends, far over the slack of 1; both sides of it are
  // straight and keep only their ends.
  assert.deepEqual(kept, [points[0], points[50], points[100]]);
  const { nodes } = smoothPath(kept, false);
  assert.ok(isSmooth(nodes[1]!) && !nodes[0]!.before && !nodes[2]!.after);
});
