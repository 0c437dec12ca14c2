/*
 * Draws small charts from markup and checks how their parts lie to each other rather than
 * comparing whole pictures. The tests read either the primitives, which come in the order of
 * painting, or the places, which give the box of a named element. Names such as series:0/point:3
 * and axis:0 tie both to the parts of the chart. On the page y grows downwards, so signs in the
 * comparisons follow from that, and small tolerances absorb rounding.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inside, type Polygon } from '#drawing/outlines/inside.ts';
import {
  axisIds,
  boxOf,
  chartBox,
  chartMeasure,
  drawnChart,
  seriesOf,
  textsOf,
} from '#test-support/documents/drawn-chart.ts';
import type { PathPrimitive, TextPrimitive } from '#types/scene.ts';

const names = ['0–4', '5–9', '10–14', '15–19'];
const categories = `<cat><strRef><strCache><ptCount val="4"/>${names.map((name, at) => `<pt idx="${at}"><v>${name}</v></pt>`).join('')}</strCache></strRef></cat>`;

/**
 * Offsets count from the path's own x and y, and a command without any gives no corner. Just the
 * first pair of a command is taken, so this suits straight outlines, not curves.
 */
const cornersOf = ({ x, y, commands }: PathPrimitive): Polygon =>
  commands.flatMap(([, right, down]) =>
    right === undefined ? [] : [{ x: x + right, y: y + (down as number) }],
  );

test('names of solid charts stand as far from their axis as it says', () => {
  const nameAt = (distance: number) => {
    const { primitives } = drawnChart(
      `<bar3DChart><barDir val="col"/>${seriesOf(0, [3, 5, 7, 4], categories)}${axisIds}</bar3DChart><catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/><lblOffset val="${distance}"/></catAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/></valAx>`,
    );
    const floor = Math.max(...primitives.flatMap(each => (each.kind === 'line' ? [each.y1, each.y2] : [])));
    const name = primitives.find(each => each.kind === 'text' && each.text === names[0]);
    return (name as TextPrimitive).y - floor;
  };
  // The offset is a percentage of the usual distance, so 400 has to move the name down clearly, by
  // more than rounding could.
  assert.ok(nameAt(400) > nameAt(100) + 5);
});

test('from wherever one looks at solid bars, no text of an axis lies on them or on another', () => {
  // Two groupings by seven views make 14 charts. The turns go round to the back, where cameraOf
  // folds 200 to -160 and 300 to -60, and the last view is from below.
  for (const grouping of ['clustered', 'standard'])
    for (const [tilt, turn] of [
      [15, 0],
      [15, 20],
      [15, 60],
      [15, 120],
      [15, 200],
      [15, 300],
      [-20, 20],
    ]) {
      const series = [
        [3, 5, 7, 4],
        [2, 6, 3, 8],
      ].map((values, at) => seriesOf(at, values, categories));
      const { primitives } = drawnChart(
        `<bar3DChart><barDir val="col"/><grouping val="${grouping}"/>${series.join('')}${axisIds}<axId val="3"/></bar3DChart><catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></catAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/></valAx><serAx><axId val="3"/><crossAx val="1"/></serAx>`,
        {
          more: `<view3D><rotX val="${tilt}"/><rotY val="${turn}"/><rAngAx val="0"/><perspective val="30"/></view3D>`,
        },
      );
      const bars = primitives
        .filter((each): each is PathPrimitive => each.kind === 'path')
        .filter(({ source }) => source?.element?.startsWith('series:'))
        .map(cornersOf);
      const texts = primitives.filter((each): each is TextPrimitive => each.kind === 'text');
      // The y of a text is its baseline. The height of the letters is taken as 0.7 of the font
      // size, so at size 10 and y 50 the box runs from 43 to 50.
      const boxes = texts.map(({ x, y, text, font }) => ({
        text,
        left: x,
        right: x + chartMeasure.measure(text, font),
        top: y - font.size * 0.7,
        bottom: y,
      }));
      for (const [at, one] of boxes.entries()) {
        const where = `${one.text} at ${tilt}, ${turn} (${grouping})`;
        // The middle alone is tested against the bars, so a text may still touch one with its rim.
        const middle = { x: (one.left + one.right) / 2, y: (one.top + one.bottom) / 2 };
        assert.ok(!bars.some(bar => inside(middle, [bar])), `${where} lies on a bar`);
        // Looks at later texts alone, so that a pair is compared once. Boxes that merely touch
        // pass, as the comparisons are strict.
        const other = boxes
          .slice(at + 1)
          .find(
            each =>
              one.left < each.right &&
              each.left < one.right &&
              one.top < each.bottom &&
              each.top < one.bottom,
          );
        assert.equal(other, undefined, `${where} lies on ${other?.text}`);
      }
    }
});

test('long names of a turned solid chart stay within it', () => {
  const ends = (at: 0 | 3) => names.map((name, each) => (each === at ? 'Scandinavian countries' : name));
  for (const [at, turns] of [
    [0, [50, 70, 110]],
    [3, [60, 110, 230]],
  ] as const) {
    const cat = `<cat><strRef><strCache><ptCount val="4"/>${ends(at)
      .map((name, idx) => `<pt idx="${idx}"><v>${name}</v></pt>`)
      .join('')}</strCache></strRef></cat>`;
    const series = [0, 1, 2].map(position => seriesOf(position, [3, 5, 7, 4], cat)).join('');
    for (const turn of turns) {
      const { places } = drawnChart(
        `<bar3DChart><barDir val="col"/><grouping val="standard"/>${series}${axisIds}</bar3DChart><catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></catAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/></valAx>`,
        {
          more: `<view3D><rotX val="5"/><rotY val="${turn}"/><rAngAx val="0"/><perspective val="30"/></view3D>`,
        },
      );
      const { x, width } = boxOf(places, 'axis:0')!;
      assert.ok(x >= -2 && x + width <= chartBox.width + 2, `from ${x} to ${x + width} at ${turn}`);
    }
  }
});

test('names stand above solid columns that hang down, with those that span several, on a logarithmic scale', () => {
  // An empty text gets no point but still uses up its index, so First has 0 and Second has 2, and
  // both span two quarters.
  const level = (texts: readonly string[]) =>
    `<lvl>${texts.map((text, at) => (text ? `<pt idx="${at}"><v>${text}</v></pt>` : '')).join('')}</lvl>`;
  const cat = `<cat><multiLvlStrRef><multiLvlStrCache><ptCount val="4"/>${level(['Q1', 'Q2', 'Q3', 'Q4'])}${level(['First', '', 'Second', ''])}</multiLvlStrCache></multiLvlStrRef></cat>`;
  const drawn = (scaling: string) =>
    drawnChart(
      `<bar3DChart><barDir val="col"/><grouping val="clustered"/>${seriesOf(0, [1, 10, 100, 1000], cat)}${axisIds}</bar3DChart><catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></catAx><valAx><axId val="2"/><scaling><logBase val="10"/>${scaling}</scaling><axPos val="l"/><crossAx val="1"/></valAx>`,
      { more: '<view3D><rAngAx val="1"/></view3D>' },
    );
  // The second number turns the signs of the comparisons: 1 expects the names below the bars, -1
  // above them, where the reversed scale makes the bars hang down.
  for (const [scaling, way] of [
    ['', 1],
    ['<orientation val="maxMin"/>', -1],
  ] as const) {
    const { primitives, places } = drawn(scaling);
    const textAt = (text: string) =>
      primitives.find((each): each is TextPrimitive => each.kind === 'text' && each.text === text)!;
    const bar = (at: number) => places.find(({ element }) => element === `series:0/point:${at}`)!.box;
    const middle = bar(3).y + bar(3).height / 2;
    // Going away from the bars, Q4 has to come after the middle of the tallest one, and Second,
    // which spans two quarters, after Q4.
    assert.ok(way * (textAt('Q4').y - middle) > 0 && way * (textAt('Second').y - textAt('Q4').y) > 0);
    // The values 10, 100 and 1000 are a decade apart, so the bars must grow by the same height
    // twice. The first bar, of 1, is left out.
    const steps = [1, 2].map(at => bar(at + 1).height - bar(at).height);
    assert.ok(Math.abs(steps[0]! - steps[1]!) < 1, 'each decade is as high as the others');
  }
});

test('contours lie flat, and wires run along the cells and between the heights', () => {
  // The last category rises from 20 through 60 to 100. Seen from above in perspective, such
  // heights would pull the outline of the surface away from that of the floor if they still
  // counted.
  const series = [0, 1, 2].map(at => seriesOf(at, [10, 30, 50, 20 + at * 40], categories));
  const drawn = (wireframe: 0 | 1) =>
    drawnChart(
      `<surfaceChart><wireframe val="${wireframe}"/>${series.join('')}${axisIds}<axId val="3"/></surfaceChart><catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></catAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/></valAx><serAx><axId val="3"/><crossAx val="1"/></serAx>`,
      {
        more: '<view3D><rotX val="90"/><rotY val="0"/><rAngAx val="0"/><perspective val="60"/></view3D><floor><spPr><solidFill><srgbClr val="EEEEEE"/></solidFill></spPr></floor>',
      },
    );
  const filled = drawn(0);
  const [surface, floor] = ['group:0', 'floor'].map(name => boxOf(filled.places, name));
  for (const side of ['x', 'y', 'width', 'height'] as const)
    assert.ok(Math.abs(surface![side] - floor![side]) < 1.5, side);
  const wires = drawn(1).primitives.filter(
    (each): each is PathPrimitive => each.kind === 'path' && each.source?.element === 'group:0',
  );
  // Corners are taken in pairs, 0 with 1 and 2 with 3, which needs wires that are drawn as
  // separate lines with two ends.
  const lines = wires.flatMap(wire => {
    const corners = cornersOf(wire);
    return corners.flatMap((end, at) => (at % 2 ? [[corners[at - 1]!, end] as const] : []));
  });
  // Four categories and three series give 3 by 2 cells.
  const cell = { width: floor!.width / 3, height: floor!.height / 2 };
  const isDiagonal = ([from, to]: (typeof lines)[number]) =>
    Math.abs(Math.abs(to.x - from.x) - cell.width) < 1 && Math.abs(Math.abs(to.y - from.y) - cell.height) < 1;
  // The edges of the cells come to 3 × 3 + 4 × 2 = 17 lines, so a larger number shows that there
  // are lines between the heights too. One as wide and as high as a cell would cut it from corner
  // to corner.
  assert.ok(lines.length > 17 && !lines.some(isDiagonal));
});

test('solid lines and areas have the labels that they are given, and lying bars their form', () => {
  const labels = '<dLbls><showVal val="1"/></dLbls>';
  const axes = `<catAx><axId val="1"/><axPos val="b"/></catAx><valAx><axId val="2"/><axPos val="l"/></valAx>`;
  for (const kind of ['line3DChart', 'area3DChart']) {
    const series = seriesOf(0, [3, 5, 7], labels);
    const { primitives } = drawnChart(
      `<${kind}><grouping val="standard"/>${series}${axisIds}</${kind}>${axes}`,
    );
    // Joined, so that a missing label gives an empty text and a doubled one a text with a comma.
    const texts = [0, 1, 2].map(index => textsOf(primitives, `series:0/point:${index}/label`).join());
    assert.deepEqual(texts, ['3', '5', '7'], kind);
  }
  // Counts the commands of each path of the bar. The round end of a cylinder takes far more of
  // them than the four-sided faces of a box, so the largest count tells the shapes apart.
  const sides = (shape: string) =>
    drawnChart(
      `<bar3DChart><barDir val="bar"/>${seriesOf(0, [4])}<shape val="${shape}"/>${axisIds}</bar3DChart>${axes}`,
    )
      .primitives.filter(({ source }) => source?.element === 'series:0/point:0')
      .map(each => (each.kind === 'path' ? each.commands.length : 0));
  assert.ok(Math.max(...sides('cylinder')) > 10 && Math.max(...sides('box')) < 10);
});

test('the last series stands in front where its axis is turned round, and is painted last', () => {
  const series = seriesOf(0, [9]) + seriesOf(1, [3]);
  const order = (orientation: string) => {
    const depth = `<serAx><axId val="3"/><scaling><orientation val="${orientation}"/></scaling></serAx>`;
    const { primitives } = drawnChart(
      `<bar3DChart><barDir val="col"/><grouping val="standard"/>${series}${axisIds}<axId val="3"/></bar3DChart><catAx><axId val="1"/><axPos val="b"/></catAx><valAx><axId val="2"/><axPos val="l"/></valAx>${depth}`,
    );
    const painted = primitives
      .map(({ source }) => source?.element)
      .filter(name => name?.endsWith('/point:0'));
    // A bar can consist of several faces. The set leaves one name for each bar, in the order in
    // which they first appear.
    return [...new Set(painted)];
  };
  const [first, last] = ['series:0/point:0', 'series:1/point:0'];
  // What is painted last stands in front: the first series as usual, the last one where the axis
  // is turned round.
  assert.deepEqual(
    [order('minMax'), order('maxMin')],
    [
      [last, first],
      [first, last],
    ],
  );
});
