/*
 * Checks the newer chart kinds mostly from end to end: small markup is read into a chart, drawn
 * with fixed measures, and judged by the boxes and texts that come out. Sizes are compared with
 * each other rather than with fixed coordinates, so the tests hold when margins change. The test
 * of hidden series edits one lossless tree and reads it again after the edits, so its steps depend
 * on their order. Quartiles and bins are also called directly, where exact numbers matter.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { applyChartEdit } from '#charts/edit/apply-edit.ts';
import { drawChart } from '#charts/paint-chart.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { storedChart } from '#charts/stored-chart.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { boxOf, chartBox, chartMeasure, chartTheme, textsOf } from '#test-support/documents/drawn-chart.ts';
import { binsOf } from './bins.ts';
import { quartile, spreadOf } from './quartiles.ts';

/**
 * An empty text still makes a point, so the count and the indexes of the others stay as they are.
 */
const level = (points: readonly (number | string)[]) =>
  `<lvl ptCount="${points.length}">${points.map((text, at) => `<pt idx="${at}">${text}</pt>`).join('')}</lvl>`;

/**
 * Puts one series into a whole chart and draws it. Each list in names is one level of categories,
 * the innermost first; inside is markup added to the series.
 */
function drawn(
  layout: string,
  values: readonly (number | '')[],
  names: readonly string[][] = [],
  inside = '',
) {
  const texts = names.length > 0 ? `<strDim type="cat">${names.map(level).join('')}</strDim>` : '';
  const data = `<chartData><data id="0">${texts}<numDim type="val">${level(values)}</numDim></data></chartData>`;
  const series = `<series layoutId="${layout}"><dataLabels><visibility value="1"/></dataLabels><dataId val="0"/>${inside}</series>`;
  // The Pareto line is a series of its own that points to its owner by index, so it is added only
  // where the columns are aggregated.
  const pareto = inside.includes('aggregation') ? '<series layoutId="paretoLine" ownerIdx="0"/>' : '';
  // The third axis is there for the percentages of a Pareto line.
  const axes =
    '<axis id="0"><catScaling gapWidth="0.5"/><title><tx><txData><v>Months</v></txData></tx></title><tickLabels/></axis><axis id="1"><valScaling/><tickLabels/></axis><axis id="2"><valScaling/><tickLabels/></axis>';
  const xml = `<chartSpace>${data}<chart><plotArea><plotAreaRegion>${series}${pareto}</plotAreaRegion>${axes}</plotArea><legend pos="t"/></chart></chartSpace>`;
  const chart = storedChart(() => ({ root: parseXmlText(xml) }), { theme: chartTheme, colors: {} });
  const host = { measure: chartMeasure, colors: chartTheme.colors, source: { part: 'chart' } };
  // A kind that can't be read gives no chart, and that undefined is passed on for tests to check.
  return chart && drawChart(chart, chartBox, host);
}

test('a waterfall goes on where the last bar ended, and totals stand on the ground', () => {
  // The index counts from 0, so the third point is the total.
  const totals = '<layoutPr><subtotals><idx val="2"/></subtotals></layoutPr>';
  const { primitives, places } = drawn('waterfall', [10, -4, 6], [], totals)!;
  const [up, down, total] = [0, 1, 2].map(index => boxOf(places, `series:0/point:${index}`));
  // As y grows downwards, equal tops mean that the second bar hangs from 10, where the first
  // ended; its foot at 6 is the top of the total.
  assert.ok(Math.abs(up!.y - down!.y) < 1e-6 && Math.abs(down!.y + down!.height - total!.y) < 1e-6);
  // The total and the first bar share their foot, which is zero.
  assert.ok(Math.abs(total!.y + total!.height - up!.y - up!.height) < 1e-6);
  assert.deepEqual(textsOf(primitives, 'legend/entry:1'), ['Decrease']);
  assert.deepEqual(textsOf(primitives, 'axis:0/title'), ['Months']);
  // An empty total tells the sum.
  const empty = drawn('waterfall', [10, -4, ''], [], totals)!;
  // 10 and -4 leave 6, so the box must equal that of the total stated as 6 above.
  assert.deepEqual(boxOf(empty.places, 'series:0/point:2'), total);
  assert.deepEqual(textsOf(empty.primitives, 'series:0/point:2/label'), ['6']);
});

test('histograms count, Pareto charts sort and add up, funnels stand in the middle', () => {
  // Bins of 5 from the least number, closed at the right: 1, 3 and 6 fall into the first, 8 and 11
  // into the second. The first also includes its lower end, or 1 would be lost.
  const bins = '<layoutPr><binning intervalClosed="r"><binSize val="5"/></binning></layoutPr>';
  const counted = drawn('clusteredColumn', [1, 3, 6, 8, 11], [], bins)!;
  assert.deepEqual(textsOf(counted.primitives, 'axis:0'), ['[1, 6]', '(6, 11]']);
  assert.deepEqual(textsOf(counted.primitives, 'series:0/point:0/label'), ['3']);
  // The two values of a add up to 4, less than the 5 of b, so b comes first although a is named
  // first.
  const sums = drawn('clusteredColumn', [1, 5, 3], [['a', 'b', 'a']], '<layoutPr><aggregation/></layoutPr>')!;
  assert.deepEqual(textsOf(sums.primitives, 'axis:0'), ['b', 'a']);
  assert.equal(textsOf(sums.primitives, 'axis:2').at(-1), '100%');
  const { places, primitives } = drawn('funnel', [8, 0.01], [['all', 'few']])!;
  const colors = primitives.flatMap(each =>
    each.kind === 'text' && each.source?.element?.endsWith('/label') ? each.font.color : [],
  );
  assert.deepEqual(colors, ['#FFFFFF', '#404040'], 'what doesn’t fit in its bar stays dark');
  // 8 is 800 times 0.01, and the widths must keep that ratio without a least width for tiny
  // values.
  const [wide, narrow] = [0, 1].map(index => boxOf(places, `series:0/point:${index}`));
  assert.ok(Math.abs(wide!.width - 800 * narrow!.width) < 1e-6 && narrow!.y > wide!.y);
  assert.ok(Math.abs(wide!.x + wide!.width / 2 - narrow!.x - narrow!.width / 2) < 1e-6);
});

test('a series of a younger kind is hidden, and the others keep the names by which they are changed', () => {
  const series = ['North', 'South'].map(
    (name, at) =>
      `<series layoutId="waterfall"><tx><txData><v>${name}</v></txData></tx><dataId val="${at}"/></series>`,
  );
  const data = [0, 1].map(id => `<data id="${id}"><numDim type="val">${level([1, 2])}</numDim></data>`);
  const xml = `<chartSpace><chartData>${data.join('')}</chartData><chart><plotArea><plotAreaRegion>${series.join('')}</plotAreaRegion></plotArea></chart></chartSpace>`;
  const root = parseElement(xml);
  // Writes the tree out and parses it again, so that only what an edit left in the markup counts.
  const shown = () => {
    const tree = parseXmlText(serialize(root));
    const chart = storedChart(() => ({ root: tree }), { theme: chartTheme, colors: {} })!;
    return chart.groups.flatMap(group => group.series.map(({ name, position }) => [name, position]));
  };
  const cells = () => undefined;
  applyChartEdit(root, { filter: { series: 0, shows: false } }, { cells });
  // South keeps position 1 while it is the only one shown; a new count from 0 would make later
  // edits reach the wrong series.
  assert.deepEqual(shown(), [['South', 1]]);
  // The last series that is shown can't be hidden. The count of two at the end also proves that
  // the refused edit left South as it was.
  assert.throws(
    () => applyChartEdit(root, { filter: { series: 1, shows: false } }, { cells }),
    ChartEditError,
  );
  applyChartEdit(root, { filter: { series: 0, shows: true } }, { cells });
  assert.equal(shown().length, 2);
});

test('boxes tell quartiles, and numbers far away stand alone', () => {
  // Four numbers have three steps between them, so a quarter lies 0.75 of a step after 1.
  assert.deepEqual(
    [0.25, 0.5].map(share => quartile([1, 2, 3, 4], share, false)),
    [1.75, 2.5],
  );
  // With the last argument set, the quartiles of two numbers are the numbers themselves; by the
  // even steps above they would be 1.25 and 1.75.
  assert.deepEqual(
    [0.25, 0.75].map(share => quartile([1, 2], share, true)),
    [1, 2],
  );
  assert.deepEqual(spreadOf([1, 2, 3, 4, 50], false)!.outliers, [50]);
  // Six points under two names make two boxes, and the axis shows each name once.
  const { primitives } = drawn('boxWhisker', [1, 2, 3, 9, 8, 7], [['a', 'a', 'a', 'b', 'b', 'b']])!;
  assert.deepEqual(textsOf(primitives, 'axis:0'), ['a', 'b']);
});

test('branches of a treemap are as large as their numbers, and unknown kinds leave a frame', () => {
  // Leaves come first, then the branch of each leaf: x and y belong to A, z to B.
  const names = [
    ['x', 'y', 'z'],
    ['A', 'A', 'B'],
  ];
  const { primitives, places } = drawn('treemap', [2, 1, 3], names)!;
  const areas = [0, 1, 2]
    .map(index => boxOf(places, `series:0/point:${index}`))
    .map(box => box.width * box.height);
  // Areas follow 2, 1 and 3 across branches too, not only within one.
  assert.ok(
    Math.abs(areas[0]! - 2 * areas[1]!) < 1e-6 * areas[0]! && Math.abs(areas[2]! - 3 * areas[1]!) < 1,
  );
  // The legend names branches, not leaves.
  assert.deepEqual(textsOf(primitives, 'legend/entry:0'), ['A']);
  assert.ok(drawn('sunburst', [2, 1, 3], names)!.places.length > 0);
  const red = '<dataPt idx="1"><spPr><solidFill><srgbClr val="FF0000"/></solidFill></spPr></dataPt>';
  // Searches each whole primitive for the color, wherever it is kept. With one level of names a
  // leaf has its own legend entry, so the stated color must show in both places.
  const reds = drawn('treemap', [2, 1], [['x', 'y']], red)!.primitives.flatMap(each =>
    JSON.stringify(each).match(/#FF0000/i) ? each.source?.element : [],
  );
  assert.deepEqual(reds, ['series:0/point:1', 'legend/entry:1']);
  assert.equal(drawn('heatMap', [1], [['Peru']]), undefined);
});

test('bins cover all numbers, whatever their ends', () => {
  // Bins are closed at the right unless a rule says otherwise, and each result reads as its range
  // and its count.
  const count = (rules: Partial<Parameters<typeof binsOf>[1]>) =>
    binsOf([0, 5, 10, 15, 20], { isLeftClosed: false, ...rules }, String).map(
      ({ text, count }) => `${text}: ${count}`,
    );
  // 10 lies on the border and goes to the bin that is closed there: the first here, the second in
  // the next check. The outermost bins still take in 0 and 20.
  assert.deepEqual(count({ count: 2 }), ['[0, 10]: 3', '(10, 20]: 2']);
  assert.deepEqual(count({ count: 2, isLeftClosed: true }), ['[0, 10): 2', '[10, 20]: 3']);
  // 5 belongs to the lower end bin, but 15 stays in the bin before the upper one, which begins
  // above it.
  assert.deepEqual(count({ width: 5, underflow: 5, overflow: 15 }), [
    '≤ 5: 2',
    '(5, 10]: 1',
    '(10, 15]: 1',
    '> 15: 1',
  ]);
  assert.deepEqual(binsOf([], { isLeftClosed: false }, String), []);
  // The ends are 19.682946 and 21.982946, so the texts are rounded to two decimals, and 21.97
  // still falls within the last bin.
  const measured = binsOf([17.382946, 21.97], { isLeftClosed: false, width: 2.3 }, String);
  assert.deepEqual(
    measured.map(({ text }) => text),
    ['[17.38, 19.68]', '(19.68, 21.98]'],
  );
});
