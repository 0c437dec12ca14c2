import assert from 'node:assert/strict';
import test from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { PathPrimitive, Primitive, TextPrimitive } from '#types/scene.ts';
import { wholePercents } from './layout/shares.ts';
import { chartPrimitives } from './paint-chart.ts';
import type { ReadCells } from './read/chart-data.ts';
import { readChart } from './read/read-chart.ts';
import { axisScale, ticksOf } from './scales/value-scale.ts';
import { chartOrFrame, storedChart } from './stored-chart.ts';

test('value axes end at a tick a little above their data, and begin at zero unless all data lie far from it', () => {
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
    [{ min: 0, majorUnit: 10 }, [12, 87], 0, 100, 10],
    [{ min: 0, majorUnit: 5 }, [12, 87], 0, 95, 5],
    [{ max: 120 }, [0, 87], 0, 120, 20],
    [{ logBase: 10 }, [3, 2500], 1, 10_000, 10],
  ];
  for (const [stated, data, min, max, majorUnit] of scales) {
    const { logBase: _, ...scale } = axisScale(stated, data, 200, 15);
    assert.deepEqual(scale, { min, max, majorUnit }, JSON.stringify([stated, data]));
  }
  assert.deepEqual(ticksOf({ min: 0.1, max: 0.7, majorUnit: 0.2 }), [0.1, 0.3, 0.5, 0.7]);
});

const theme = readThemeScheme(undefined);
const box = { x: 0, y: 0, width: 400, height: 300 };
const measure = {
  measure: (text: string, font: { size: number }) => text.length * font.size * 0.5,
  fontMetrics: () => undefined,
};

function painted(plot: string, cells?: ReadCells, more = ''): readonly Primitive[] {
  const xml = `<chartSpace><chart><autoTitleDeleted val="1"/><plotArea>${plot}</plotArea>${more}</chart></chartSpace>`;
  const chart = readChart(parseXmlText(xml), { theme, colors: {}, ...(cells && { cells }) })!;
  return chartPrimitives(chart, box, { measure, colors: theme.colors, source: { part: 'chart' } });
}

const series = (index: number, values: readonly (number | '')[]) =>
  `<ser><idx val="${index}"/><order val="${index}"/><tx><v>S${index}</v></tx><val><numRef><f>A${index}</f><numCache><ptCount val="${values.length}"/>${values
    .map((value, at) => (value === '' ? '' : `<pt idx="${at}"><v>${value}</v></pt>`))
    .join('')}</numCache></numRef></val></ser>`;

const axes = `<axId val="1"/><axId val="2"/>`;
const axisParts = `<catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></catAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/></valAx>`;

const filled = (primitives: readonly Primitive[], color: string | undefined) =>
  primitives.filter((each): each is PathPrimitive => each.kind === 'path' && each.fill === color);
const texts = (primitives: readonly Primitive[]) =>
  primitives.filter((each): each is TextPrimitive => each.kind === 'text').map(each => each.text);

test('bars are as high as their values, beside each other or piled up', () => {
  const [first, second] = [theme.colors.accent1, theme.colors.accent2];
  const data = series(0, [10, -5]) + series(1, [20, 30]);
  const beside = painted(`<barChart><barDir val="col"/>${data}${axes}</barChart>${axisParts}`);
  const [ten, below] = filled(beside, first);
  const [twenty, thirty] = filled(beside, second);
  assert.ok(
    Math.abs(twenty.height - 2 * ten.height) < 1e-6 && Math.abs(thirty.height - 3 * ten.height) < 1e-6,
  );
  assert.ok(Math.abs(below.y - (ten.y + ten.height)) < 1e-6, 'below zero, bars hang down');
  assert.ok(Math.abs(twenty.x - (ten.x + ten.width)) < 1e-6, 'they stand side by side');
  const piled = painted(
    `<barChart><barDir val="col"/><grouping val="stacked"/>${data}${axes}</barChart>${axisParts}`,
  );
  const [lower] = filled(piled, first);
  const [upper] = filled(piled, second);
  assert.ok(Math.abs(upper.y + upper.height - lower.y) < 1e-6 && upper.x === lower.x);
});

test('a blank cell breaks a line, and cells count more than what the file kept', () => {
  const line = `<lineChart>${series(0, [1, 2, '', 4, 5])}${axes}</lineChart>${axisParts}`;
  const strokes = (cells?: ReadCells) =>
    painted(line, cells).filter(each => each.kind === 'path' && !each.fill && each.commands.length > 1);
  assert.equal(strokes().length, 2);
  const live: ReadCells = () => [1, 2, 3].map(value => ({ value, text: `${value}`, format: 'General' }));
  assert.equal(strokes(live).length, 1);
});

test('slices take their share, and labels tell it', () => {
  const labels = '<dLbls><showCatName val="0"/><showPercent val="1"/></dLbls>';
  const pie = painted(`<pieChart>${series(0, [1, 1, 2])}${labels}</pieChart>`, undefined, '<legend/>');
  assert.deepEqual(texts(pie).toSorted(), ['1', '2', '25%', '25%', '3', '50%']);
});

test('a chart without series, without axes or without room harms nothing', () => {
  assert.equal(painted('').length, 1);
  assert.ok(painted(`<barChart>${series(0, [1])}${axes}</barChart>`).length > 0);
  assert.ok(painted(`<pieChart>${series(0, [0, 0])}</pieChart>`).length > 0);
  assert.ok(painted(`<lineChart>${series(0, [])}${axes}</lineChart>${axisParts}`).length > 0);
});

test('a web has no other axes around it', () => {
  const web = painted(`<radarChart>${series(0, [1, 2, 3])}${axes}</radarChart>${axisParts}`);
  assert.deepEqual(
    texts(web).filter(text => text === '0'),
    ['0'],
  );
});

test('charts of slides and pages take the theme that they brought along, and damaged ones leave a frame', () => {
  const source = { part: 'chart' };
  const drawn = (chart: string, override?: string) => {
    const parts = () => ({
      root: parseXmlText(chart),
      ...(override && { themeOverride: parseXmlText(override) }),
    });
    const stored = storedChart(parts, { theme, colors: {} });
    return chartOrFrame(stored, 'Sales', box, { measure, colors: theme.colors, source });
  };
  const space = (plot: string) => `<chartSpace><chart><plotArea>${plot}</plotArea></chart></chartSpace>`;
  const bars = space(`<barChart>${series(0, [1, 2])}${axes}</barChart>${axisParts}`);
  const red = '<override><clrScheme><accent1><srgbClr val="FF0000"/></accent1></clrScheme></override>';
  assert.equal(filled(drawn(bars), theme.colors.accent1).length, 2);
  assert.equal(filled(drawn(bars, red), '#FF0000').length, 2);
  for (const damaged of ['<chartSpace><chart>', '<other/>', space(''), space('<mapChart/>')]) {
    assert.deepEqual(texts(drawn(damaged)), ['Sales'], damaged);
  }
  const odd = bars.replace('ptCount val="2"', 'ptCount val="-2.5"').replace('<v>1<', '<v>1e999<');
  assert.ok(drawn(odd).length > 0);
  const chart = storedChart(() => ({ root: parseXmlText(bars) }), { theme, colors: {} });
  assert.deepEqual(chart, JSON.parse(JSON.stringify(chart)), 'plain records can travel to a window');
});

test('shares of a pie are full percents that add up to a hundred', () => {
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
