/*
 * Draws small charts from XML texts and checks the primitives that come out by their geometry,
 * fills and texts. Marks are found by the accent color of their series, and their places are
 * compared with each other, so no test depends on fixed points. Scales and the percents of a pie
 * are checked as bare numbers. The theme test goes through `storedChart` and `chartOrFrame`
 * instead of `painted`, as it also covers damaged charts.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import {
  axesOf,
  axisIds,
  chartBox,
  chartMeasure,
  chartTheme,
  drawnChart,
  filledWith,
  seriesOf,
  textsOf,
} from '#test-support/documents/drawn-chart.ts';
import type { TextPrimitive } from '#types/scene.ts';
import { wholePercents } from './layout/shares.ts';
import { axisScale, ticksOf } from './scales/value-scale.ts';
import { chartOrFrame, storedChart } from './stored-chart.ts';

test('value axes end at a tick a little above their data, and begin at zero unless all data lie far from it', () => {
  // Each row has what the axis states, the lowest and highest value, and then the expected ends
  // and unit. Data that end on a tick still get room above: 95 ends at 100, but 100 goes on to 120
  // in steps of 20. A single value, 5 to 5, still gets a span, from 0 to 6.
  const scales: [
    stated: Parameters<typeof axisScale>[0],
    data: [number, number],
    from: number,
    to: number,
    unit: number,
  ][] = [
    [{}, [0, 95], 0, 100, 10],
    [{}, [0, 100], 0, 120, 20],
    [{}, [90, 100], 84, 102, 2],
    [{}, [-50, -10], -60, 0, 10],
    [{}, [-3, 8], -4, 10, 2],
    [{}, [5, 5], 0, 6, 1],
    [{ min: 0, majorUnit: 10 }, [12, 87], 0, 100, 10],
    [{ min: 0, majorUnit: 5 }, [12, 87], 0, 95, 5],
    [{ max: 120 }, [0, 87], 0, 120, 20],
    [{ logBase: 10 }, [3, 2500], 1, 10_000, 10],
  ];
  for (const [stated, data, min, max, majorUnit] of scales) {
    const { logBase: _, ...scale } = axisScale(stated, data, 200, 15);
    assert.deepEqual(scale, { min, max, majorUnit }, JSON.stringify([stated, data]));
  }
  // In floating point, 0.1 + 0.2 is 0.30000000000000004, so ticks that were merely summed up would
  // fail this exact comparison.
  assert.deepEqual(ticksOf({ min: 0.1, max: 0.7, majorUnit: 0.2 }), [0.1, 0.3, 0.5, 0.7]);
});

const painted = (plot: string, cells?: ReadCells, more = '') =>
  drawnChart(plot, { more, ...(cells && { cells }) }).primitives;

test('bars are as high as their values, beside each other or piled up', () => {
  const [first, second] = [chartTheme.colors.accent1, chartTheme.colors.accent2];
  const data = seriesOf(0, [10, -5]) + seriesOf(1, [20, 30]);
  const beside = painted(`<barChart><barDir val="col"/>${data}${axisIds}</barChart>${axesOf()}`);
  const [ten, below] = filledWith(beside, first);
  const [twenty, thirty] = filledWith(beside, second);
  assert.ok(
    Math.abs(twenty.height - 2 * ten.height) < 1e-6 && Math.abs(thirty.height - 3 * ten.height) < 1e-6,
  );
  // Y grows downwards, so the lower edge of the 10 is the zero line, where the -5 has to begin.
  assert.ok(Math.abs(below.y - (ten.y + ten.height)) < 1e-6, 'below zero, bars hang down');
  assert.ok(Math.abs(twenty.x - (ten.x + ten.width)) < 1e-6, 'they stand side by side');
  const piled = painted(
    `<barChart><barDir val="col"/><grouping val="stacked"/>${data}${axisIds}</barChart>${axesOf()}`,
  );
  const [lower] = filledWith(piled, first);
  const [upper] = filledWith(piled, second);
  assert.ok(Math.abs(upper.y + upper.height - lower.y) < 1e-6 && upper.x === lower.x);
});

test('bars rise and fall from where the axis of their names stands', () => {
  const chart = (crosses: string) =>
    `<barChart><barDir val="col"/>${seriesOf(0, [10, 20, 30])}${axisIds}</barChart>${axesOf(crosses)}`;
  const bars = (crosses: string) => filledWith(painted(chart(crosses)), chartTheme.colors.accent1);
  // With the axis at 20, the bar of 10 hangs down by 10, that of 20 has no height, and that of 30
  // rises by 10, so its foot meets the top of the first.
  const [ten, twenty, thirty] = bars('<crossesAt val="20"/>');
  assert.ok(twenty!.height < 1e-6 && Math.abs(ten!.height - thirty!.height) < 1e-6);
  assert.ok(Math.abs(thirty!.y + thirty!.height - ten!.y) < 1e-6);
  const [low, , high] = bars('<crosses val="max"/>');
  assert.ok(low!.height > high!.height && low!.y === high!.y, 'they hang from the top');
});

test('a blank cell breaks a line, and cells count more than what the file kept', () => {
  // The blank third value leaves 1 to 2 and 4 to 5, hence two strokes.
  const line = `<lineChart>${seriesOf(0, [1, 2, '', 4, 5])}${axisIds}</lineChart>${axesOf()}`;
  const strokes = (cells?: ReadCells) =>
    painted(line, cells).filter(each => each.kind === 'path' && !each.fill && each.commands.length > 1);
  assert.equal(strokes().length, 2);
  // These cells answer every reference with three numbers and no hole, so a single stroke shows
  // that the blank kept in the XML was not used.
  const live: ReadCells = () => [1, 2, 3].map(value => ({ value, text: `${value}`, format: 'General' }));
  assert.equal(strokes(live).length, 1);
});

test('slices take their share, and labels tell it', () => {
  const labels = '<dLbls><showCatName val="0"/><showPercent val="1"/></dLbls>';
  const pie = painted(`<pieChart>${seriesOf(0, [1, 1, 2])}${labels}</pieChart>`, undefined, '<legend/>');
  // Of a sum of 4, the slices take 25, 25 and 50 percent. The plain numbers are the names in the
  // legend, since the labels show no categories.
  assert.deepEqual(textsOf(pie).toSorted(), ['1', '2', '25%', '25%', '3', '50%']);
});

test('a chart without series, without axes or without room harms nothing', () => {
  assert.equal(painted('').length, 1);
  assert.ok(painted(`<barChart>${seriesOf(0, [1])}${axisIds}</barChart>`).length > 0);
  assert.ok(painted(`<pieChart>${seriesOf(0, [0, 0])}</pieChart>`).length > 0);
  assert.ok(painted(`<lineChart>${seriesOf(0, [])}${axisIds}</lineChart>${axesOf()}`).length > 0);
  const pivot = drawnChart('<barChart/>', { around: '<pivotSource/>' }).primitives;
  assert.match(textsOf(pivot).join(' '), /PivotChart/, 'an empty PivotChart tells how to fill it');
});

test('a web has no other axes around it', () => {
  // `axesOf` brings the usual two axes along. The zero has to appear once, on the web itself; a
  // second one would belong to an axis drawn around it.
  const web = painted(`<radarChart>${seriesOf(0, [1, 2, 3])}${axisIds}</radarChart>${axesOf()}`);
  assert.deepEqual(
    textsOf(web).filter(text => text === '0'),
    ['0'],
  );
});

test('a web runs the other way round where an axis is reversed', () => {
  const categories = `<cat><strLit><ptCount val="4"/>${['N', 'E', 'S', 'W'].map((name, at) => `<pt idx="${at}"><v>${name}</v></pt>`).join('')}</strLit></cat>`;
  const reversed = '<scaling><orientation val="maxMin"/></scaling>';
  const places = (across: string, values: string) => {
    const web = painted(
      `<radarChart>${seriesOf(0, [1, 2, 3, 4], categories)}${axisIds}</radarChart>${axesOf(across, values)}`,
    );
    const textAt = (text: string) =>
      web.find((each): each is TextPrimitive => each.kind === 'text' && each.text === text)!;
    // Both differences are above zero in the usual web: E stands right of W, and 0 lies below 4,
    // as y grows downwards. Reversing one axis has to turn the sign of its own difference.
    return { east: textAt('E').x - textAt('W').x, zero: textAt('0').y - textAt('4').y };
  };
  const [usual, names, numbers] = [places('', ''), places(reversed, ''), places('', reversed)];
  assert.ok(usual.east > 0 && names.east < 0, 'names');
  assert.ok(usual.zero > 0 && numbers.zero < 0, 'numbers');
});

test('highlighted letters of a title stand on their color', () => {
  const title =
    '<title><tx><rich><p><r><rPr sz="2000"><highlight><srgbClr val="FFFF00"/></highlight></rPr><t>Now</t></r></p></rich></tx></title>';
  const primitives = painted(`<barChart>${seriesOf(0, [1])}${axisIds}</barChart>${axesOf(title)}`);
  const at = primitives.findIndex(each => each.kind === 'rect' && each.fill === '#ffff00');
  // The box has to come right before its letters, or it would be painted over them. Without a box,
  // `at` is -1 and `behind` is undefined, which fails the next check.
  const [behind, letters] = [primitives[at], primitives[at + 1]];
  assert.ok(behind?.kind === 'rect' && letters?.kind === 'text' && letters.text === 'Now');
  assert.ok(behind.x === letters.x && behind.y < letters.y && behind.y + behind.height > letters.y);
});

test('charts of slides and pages take the theme that they brought along, and damaged ones leave a frame', () => {
  const source = { part: 'chart' };
  const drawn = (chart: string, override?: string) => {
    // The XML is parsed when `storedChart` asks for it, so a text that breaks off causes its
    // trouble in there and not before the call.
    const parts = () => ({
      root: parseXmlText(chart),
      ...(override && { themeOverride: parseXmlText(override) }),
    });
    const stored = storedChart(parts, { theme: chartTheme, colors: {} });
    return chartOrFrame(stored, 'Sales', chartBox, {
      measure: chartMeasure,
      colors: chartTheme.colors,
      source,
    });
  };
  const space = (plot: string) => `<chartSpace><chart><plotArea>${plot}</plotArea></chart></chartSpace>`;
  const bars = space(`<barChart>${seriesOf(0, [1, 2])}${axisIds}</barChart>${axesOf()}`);
  const red = '<override><clrScheme><accent1><srgbClr val="FF0000"/></accent1></clrScheme></override>';
  assert.equal(filledWith(drawn(bars), chartTheme.colors.accent1).length, 2);
  assert.equal(filledWith(drawn(bars, red), '#FF0000').length, 2);
  const letters =
    '<override><fontScheme><minorFont><latin typeface="Georgia"/></minorFont></fontScheme></override>';
  assert.match(JSON.stringify(drawn(bars, letters)), /Georgia/);
  for (const damaged of ['<chartSpace><chart>', '<other/>', space(''), space('<mapChart/>')]) {
    assert.deepEqual(textsOf(drawn(damaged)), ['Sales'], damaged);
  }
  // `Number` reads 1e999 as Infinity, and -2.5 can't be the length of a list; something still has
  // to be drawn.
  const odd = bars.replace('ptCount val="2"', 'ptCount val="-2.5"').replace('<v>1<', '<v>1e999<');
  assert.ok(drawn(odd).length > 0);
  const chart = storedChart(() => ({ root: parseXmlText(bars) }), { theme: chartTheme, colors: {} });
  // JSON drops undefined members and functions and turns Infinity into null, so a record that
  // holds any of these would differ after the round trip.
  assert.deepEqual(chart, JSON.parse(JSON.stringify(chart)), 'plain records can travel to a window');
});

test('shares of a pie are full percents that add up to a hundred', () => {
  // Three equal parts round to 33 each, which makes 99, and the percent that is left goes to the
  // last one. A sum of zero gives undefined instead of a list.
  const cases: [values: number[], shares: number[] | undefined][] = [
    [
      [1, 1, 1],
      [0.33, 0.33, 0.34],
    ],
    [
      [2, 1],
      [0.67, 0.33],
    ],
    [
      [0, 5],
      [0, 1],
    ],
    [[0, 0], undefined],
  ];
  for (const [values, shares] of cases) assert.deepEqual(wholePercents(values), shares, String(values));
});
