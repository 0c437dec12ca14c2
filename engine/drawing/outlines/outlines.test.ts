/*
 * Checks path parsing and outline merging in two ways. Small squares are compared with exact loop
 * areas. Preset shapes are compared with a grid of sample points: each point's membership in the
 * source shapes predicts how many results must cover it, so gaps and overlaps both show. The early
 * tests pass outlines straight to mergeOutlines and normalize the loops afterwards, while the
 * later ones give framed shapes to mergeShapeLoops and measure what it returns. The grid and the
 * table of expected coverage are shared and never changed.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SizedShape, svgPath } from '#drawing/geometry/outline-paths.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import { boundaryDistance, inside, type Polygon, polygonOf } from './inside.ts';
import {
  type MergeMode,
  mergeModes,
  mergeOutlines,
  normalizeMergedLoops,
  signedArea,
} from './merge-outlines.ts';
import { type MergeInput, mergeShapeLoops, slideOutline } from './merge-shapes.ts';
import { mapSegment, type Outline, type Point, parseOutlinePath } from './outline.ts';

const outlineOf = (path: string): Outline => ({ loops: parseOutlinePath(path) });

const square = (x: number, y: number, size: number) =>
  `M${x} ${y} L${x + size} ${y} L${x + size} ${y + size} L${x} ${y + size} Z`;

/** Signed areas of the loops of each result. */
const areas = (one: string, other: string, mode: MergeMode) =>
  mergeOutlines([outlineOf(one), outlineOf(other)], mode).map(loops =>
    normalizeMergedLoops(loops).map(loop => signedArea(polygonOf(loop))),
  );

test('path data becomes closed loops', () => {
  // The second item lists where the segments begin, so a closing line shows up as one more corner:
  // the first path has two L commands but yields three. A line of no length is dropped, a path
  // without M begins at 0,0, and the bare pair 20 0 after a finished L is skipped, not read as
  // another line.
  const cases: readonly (readonly [string, readonly string[]])[] = [
    ['M0 0 L100 0 L100 100', ['0,0 100,0 100,100']],
    ['M0 0 L0 0 L10 0 Z', ['0,0 10,0']],
    ['m 10 10 l 20 0 z', ['10,10 20,0']],
    ['M0 0 L10 0 20 0 Z', ['0,0 10,0']],
    ['M5 5 Z', []],
    ['L10 0', ['0,0 10,0']],
  ];
  for (const [path, corners] of cases)
    assert.deepEqual(
      parseOutlinePath(path).map(loop => loop.map(({ from: { x, y } }) => `${x},${y}`).join(' ')),
      corners,
      path,
    );
});

test('squares are united, cut and divided, with holes and common edges', () => {
  const [left, right, apart, small] = [
    square(0, 0, 100),
    square(50, 50, 100),
    square(300, 0, 100),
    square(20, 20, 50),
  ];
  // The outer array holds results and the inner one the loops of a result. Combine gives one
  // result with two loops of 7500, fragment three results. The union is 10,000 + 10,000 - 2500 =
  // 17,500. A hole counts as negative, as in 10,000 and -2500, and an empty intersection is still
  // one result, with no loops.
  const cases: readonly (readonly [string, string, MergeMode, number[][]])[] = [
    [left, right, 'union', [[17_500]]],
    [left, right, 'intersect', [[2500]]],
    [left, right, 'subtract', [[7500]]],
    [left, right, 'combine', [[7500, 7500]]],
    [left, right, 'fragment', [[7500], [7500], [2500]]],
    [left, apart, 'union', [[10_000, 10_000]]],
    [left, apart, 'intersect', [[]]],
    [left, apart, 'fragment', [[10_000], [10_000]]],
    [left, small, 'subtract', [[10_000, -2500]]],
    [left, square(100, 0, 100), 'union', [[20_000]]],
    [left, square(100, 0, 100), 'intersect', [[]]],
    [left, left, 'union', [[10_000]]],
    [left, left, 'subtract', [[]]],
  ];
  // The comparison is deep and ordered, so a change in the order of results or loops fails here
  // even when the areas are right.
  for (const [one, other, mode, expected] of cases)
    assert.deepEqual(areas(one, other, mode), expected, `${one} ${mode} ${other}`);
});

const size = 1_000_000;

/** A preset shape, turned and moved on its slide. */
function placed(preset: string, degrees: number, dx: number, dy: number): Outline {
  // Paths without a fill enclose nothing to merge, so they are left out.
  const paths = new SizedShape(presetShape(preset)!, size, size)
    .paths()
    .filter(({ fill }) => fill !== 'none');
  const turn = (degrees / 180) * Math.PI;
  // Turns about the middle of the shape, size / 2 in both directions, and moves it afterwards. As
  // y runs downward, positive degrees turn clockwise on the slide.
  const place = ({ x, y }: Point): Point => {
    const [across, down] = [x - size / 2, y - size / 2];
    return {
      x: across * Math.cos(turn) - down * Math.sin(turn) + size / 2 + dx,
      y: across * Math.sin(turn) + down * Math.cos(turn) + size / 2 + dy,
    };
  };
  const loops = paths.flatMap(({ commands }) => parseOutlinePath(svgPath(commands)));
  // Control points go through the same turn and move as end points, which carries a curve over
  // exactly.
  return { loops: loops.map(loop => loop.map(segment => mapSegment(segment, place))) };
}

const side = 60;
/**
 * A grid of 60 by 60 points from -499,993 up to about 1,466,674, a step of some 33,333 apart. The
 * added 7 keeps points off round coordinates where edges tend to lie: column 15 falls on x = 7,
 * not on 0.
 */
const points = Array.from({ length: side * side }, (_, at) => ({
  x: ((at % side) / side) * 2 * size - size / 2 + 7,
  y: (Math.floor(at / side) / side) * 2 * size - size / 2 + 7,
}));

/**
 * Fragment expects the same cover as union, because its pieces together fill what either shape
 * filled. That they don't overlap follows from the count of exactly one.
 */
const wanted: Readonly<Record<MergeMode, (a: boolean, b: boolean) => boolean>> = {
  union: (a, b) => a || b,
  intersect: (a, b) => a && b,
  subtract: (a, b) => a && !b,
  combine: (a, b) => a !== b,
  fragment: (a, b) => a || b,
};

test('merged shapes cover what a count of points says, also turned and curved ones', () => {
  const presets = ['ellipse', 'star5', 'donut', 'heart', 'roundRect', 'plus', 'cloud', 'triangle'];
  for (const [at, one] of presets.entries())
    for (const [index, other] of presets.entries()) {
      // The two angles differ even when a preset meets itself, so these pairs cross instead of
      // coinciding. The shift is well below the size of 1,000,000, which leaves the frames
      // overlapping.
      const [a, b] = [placed(one, at * 13, 0, 0), placed(other, index * 29 + 5, 310_000, 170_000)];
      // Worked out once per pair and used for all modes. The loops of a shape are tested together,
      // so that the hole of a donut counts as outside.
      const [inA, inB] = [a, b].map(({ loops }) => {
        const polygons = loops.map(polygonOf);
        return points.map(point => inside(point, polygons));
      }) as [boolean[], boolean[]];
      for (const mode of mergeModes) {
        const results = mergeOutlines([a, b], mode).map(loops => normalizeMergedLoops(loops).map(polygonOf));
        // The second parameter is the point's index in the grid, which inA and inB share.
        const wrong = points.filter((point, place) => {
          const covering = results.filter(polygons => inside(point, polygons)).length;
          return covering !== (wanted[mode](inA[place]!, inB[place]!) ? 1 : 0);
        });
        assert.ok(wrong.length <= 1, `${one} ${mode} ${other}: ${wrong.length} of ${points.length} points`);
      }
    }
});

test('fragments of many shapes cover each place that one of them covered, once', () => {
  const presets = ['ellipse', 'star5', 'donut', 'roundRect', 'plus', 'cloud', 'triangle'];
  for (const [at, first] of presets.entries()) {
    // The offsets 0, 2, 3 and 5 differ modulo 7, the number of presets, so the four names are
    // distinct. The first round takes ellipse, donut, roundRect and cloud.
    const names = [first, presets[(at + 2) % 7]!, presets[(at + 3) % 7]!, presets[(at + 5) % 7]!];
    const shapes = names.map((name, place) =>
      placed(name, at * 13 + place * 29, place * 190_000, place * 90_000),
    );
    const polygons = shapes.map(({ loops }) => loops.map(polygonOf));
    const results = mergeOutlines(shapes, 'fragment').map(loops =>
      normalizeMergedLoops(loops).map(polygonOf),
    );
    const wrong = points.filter(point => {
      const covering = results.filter(piece => inside(point, piece)).length;
      return covering !== (polygons.some(shape => inside(point, shape)) ? 1 : 0);
    });
    assert.ok(wrong.length <= 1, `${names}: ${wrong.length} of ${points.length} points`);
    // Coverage alone would also accept one piece for the whole union; more pieces than shapes
    // shows that the overlaps were divided.
    assert.ok(results.length > names.length, `${names}: ${results.length} pieces`);
  }
});

type Frame = readonly [preset: string, x: number, y: number, cx: number, cy: number];

/** The shape on its slide, as Merge Shapes takes it. */
const shapeAt = ([preset, x, y, cx, cy]: Frame): MergeInput => ({
  frame: { x, y, cx, cy, rotation: 0, flipH: false, flipV: false },
  paths: new SizedShape(presetShape(preset)!, cx, cy)
    .paths()
    .filter(({ fill }) => fill !== 'none')
    .map(({ commands }) => svgPath(commands)),
});

test('shapes whose edges nearly coincide are merged as if they did', () => {
  const pairs: readonly (readonly [Frame, Frame])[] = [
    [
      ['rect', 0, 0, 2_500_000, 3_000_000],
      ['hexagon', 0, 0, 2_000_000, 1_500_000],
    ],
    [
      ['roundRect', 1_500_000, 1_000_000, 1_500_000, 1_500_000],
      ['rightArrow', 500_000, 1_000_000, 2_500_000, 3_000_000],
    ],
    [
      ['flowChartMerge', 2_000_000, 500_000, 1_500_000, 2_500_000],
      ['curvedUpArrow', 1_000_000, 1_000_000, 3_000_000, 2_000_000],
    ],
    // Corners of the same circle that begin elsewhere.
    [
      ['roundRect', 0, 0, 1_500_000, 1_500_000],
      ['roundRect', 0, 0, 1_500_000, 2_500_000],
    ],
    ...['heart', 'ribbon', 'cloud', 'verticalScroll', 'gear9', 'bracePair'].map((preset): [Frame, Frame] => {
      // Both places hold the same object, which the check for scraps below recognizes by identity.
      const frame: Frame = [preset, 1_000_000, 1_000_000, 1_500_000, 2_000_000];
      return [frame, frame];
    }),
  ];
  for (const [one, other] of pairs) {
    const inputs = [shapeAt(one), shapeAt(other)];
    const [a, b] = inputs.map(input => slideOutline(input).loops.map(polygonOf)) as [Polygon[], Polygon[]];
    // Stretches the grid to run from 14 to about 3,933,347, as these frames reach 4,000,000.
    // Points within 1000 of either outline are dropped, since joining nearly equal edges may move
    // them slightly; for the rest no error is allowed.
    const clear = points
      .map(({ x, y }) => ({ x: 2 * x + size, y: 2 * y + size }))
      .filter(point => boundaryDistance(point, [...a, ...b]) > 1000);
    for (const mode of mergeModes) {
      const results = mergeShapeLoops(inputs, mode);
      const polygons = results.map(loops => loops.map(polygonOf));
      const wrong = clear.filter(point => {
        const covering = polygons.filter(each => inside(point, each)).length;
        return covering !== (wanted[mode](inside(point, a), inside(point, b)) ? 1 : 0);
      });
      assert.equal(wrong.length, 0, `${one[0]} ${mode} ${other[0]}`);
      // A shape merged with itself leaves either itself or nothing, so no mode may give more loops
      // than it had.
      if (one === other) assert.ok(results.flat().length <= a.length, `${one[0]} leaves no scraps: ${mode}`);
    }
  }
});

test('merged curves stay curves with few points', () => {
  const inputs = [
    shapeAt(['ellipse', 0, 0, 2_000_000, 2_000_000]),
    shapeAt(['rect', 1_000_000, 0, 2_000_000, 2_000_000]),
  ];
  const [union] = mergeShapeLoops(inputs, 'union');
  // The rectangle's left side passes through the middle of the ellipse, so the union keeps the
  // left half as two curves and the rectangle's other three sides. Sorting makes the check
  // independent of where the loop begins.
  assert.deepEqual(
    union!.map(loop => loop.map(({ kind }) => kind).toSorted()),
    [['cubic', 'cubic', 'line', 'line', 'line']],
  );
});
