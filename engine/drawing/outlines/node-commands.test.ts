/*
 * Runs the node commands on preset shapes drawn 1000 by 1000 and turned into node paths. Commands
 * return new paths, so each result can be compared with the untouched input or fed to the next
 * command. The first test counts line points that have come away from the filled paths, which
 * shows whether paths lying on each other are changed together. The second checks node counts and
 * kinds, undoes some changes to get the input back, and expects undefined where a command has
 * nothing to do.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SizedShape } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { closedPath, nodeKind, openedAt, withLineKind, withNodeKind, withoutLine } from './node-commands.ts';
import { movedNode, type NodePath, nodesAt, nodesOf, withNodeNear, withoutNode } from './nodes.ts';
import { freeformPaths } from './outline.ts';

const preset = (name: string) =>
  freeformPaths(new SizedShape(presetShape(name)!, 1000, 1000).paths()).map(nodesOf);

/** Where the points of the line lie that aren't on a filled path. */
const looseEnds = (paths: readonly NodePath[]) => {
  // A path without a `fill` value counts as filled too.
  const filled = paths
    .filter(({ fill }) => fill !== 'none')
    .flatMap(({ nodes }) => nodes.map(({ at }) => at));
  return paths
    .filter(({ fill, unstroked }) => fill === 'none' && !unstroked)
    .flatMap(({ nodes }) => nodes.map(({ at }) => at))
    .filter(({ x, y }) => !filled.some(other => Math.hypot(other.x - x, other.y - y) < 0.1)).length;
};

test('what lies on each other in a can or cube stays together, and nothing else goes', () => {
  for (const name of ['can', 'cube']) {
    const before = preset(name);
    const loose = looseEnds(before);
    const path = before.findIndex(({ fill }) => fill === 'none');
    const place = { path, node: 1 };
    // Without a second node at this place, the checks below would prove nothing about moving nodes
    // together.
    assert.ok(nodesAt(before, place).length > 1, name);
    assert.equal(looseEnds(movedNode(before, place, { x: -80, y: 900 })), loose, name);
    const near = withNodeNear(before, { x: 0, y: 500 })!;
    assert.ok(near && looseEnds(near.paths) === loose, name);
    assert.equal(withoutNode(before, place).length, before.length);
  }
  const smile = preset('smileyFace');
  assert.equal(movedNode(smile, { path: 0, node: 0 }, { x: -50, y: 500 }).length, smile.length);
});

test('the commands for points and lines change what they name, and say when that would be nothing', () => {
  const square = preset('rect');
  const place = { path: 0, node: 1 };
  // The opened path begins at node 1 and ends in a copy of it shifted by 8 both ways, hence five
  // nodes. These ends are about 11.3 apart, within the limit of 12, so closing makes them one
  // again.
  const open = openedAt(square, place)!;
  assert.deepEqual([open[0]!.closed, open[0]!.nodes.length], [false, 5]);
  assert.deepEqual(closedPath(open, 0)![0]!.nodes.length, 4);
  assert.equal(openedAt(open, place), undefined);
  assert.equal(closedPath(square, 0), undefined);

  const three = withoutLine(square, place)!;
  assert.deepEqual([three[0]!.closed, three[0]!.nodes.length], [false, 4]);
  // The first removal only opened the square; this one cuts an open path after its second node,
  // leaving two and two.
  const apart = withoutLine(three, place)!;
  assert.deepEqual(
    apart.map(({ nodes }) => nodes.length),
    [2, 2],
  );
  // Taking the only line leaves two single nodes, which are dropped, so no path remains.
  assert.equal(withoutLine([apart[0]!], { path: 0, node: 0 }), undefined);

  assert.equal(withLineKind(square, place, 'straight'), undefined);
  const curved = withLineKind(square, place, 'curved')!;
  assert.deepEqual(withLineKind(curved, place, 'straight'), square);

  // Smoothing a corner gives handles of equal length; for `straight` the one ahead is made half as
  // long again, or the node would read as `smooth`.
  for (const kind of ['smooth', 'straight'] as const) {
    const changed = withNodeKind(square, place, kind)!;
    assert.equal(nodeKind(changed[0]!.nodes[1]!), kind);
    assert.equal(withNodeKind(changed, place, kind), undefined);
    assert.deepEqual(withNodeKind(changed, place, 'corner'), square);
  }
  assert.equal(withNodeKind(square, place, 'corner'), undefined);
});
