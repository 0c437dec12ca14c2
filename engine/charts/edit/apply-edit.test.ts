/*
 * Checks edits of charts from end to end: a chart is built from a small table in memory,
 * applyChartEdit changes its tree in place, and the tree is written as text, parsed again and read
 * as a model. The assertions look at that model, at the facts that panes get from it, or at the
 * text itself. Since an edit changes the root that it is given, many tests send one root through
 * several edits whose order matters, while others build a new chart for each case.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { areasOf, areaText } from '#charts/data/area.ts';
import { checkCaches } from '#charts/data/caches.ts';
import type { CheckedCache } from '#charts/data/checked-cache.ts';
import { rangeToPlot, sourcesOfRange } from '#charts/data/data-range.ts';
import { rangeText } from '#charts/data/parted-range.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { groupsOf, readSources, seriesOf } from '#charts/data/series-sources.ts';
import { formOf } from '#charts/design/change-form.ts';
import type { AxisType } from '#charts/design/date-axes.ts';
import { type ChartFormName, isNewerForm } from '#charts/design/forms.ts';
import { type ClassicFormName, classicFormNames, pointsOfForm } from '#charts/design/kinds.ts';
import { newChart } from '#charts/design/new-chart.ts';
import { newerChart } from '#charts/design/newer-chart.ts';
import { type ChartLook, chartStyles, styleEdit } from '#charts/edit/galleries/chart-styles.ts';
import { inTypedSeries } from '#charts/edit/series/typed-number.ts';
import type { Chart, ChartGroup } from '#charts/model/chart.ts';
import type { ChartSeries } from '#charts/model/series.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { ChartEditError } from '#charts/stored/refused.ts';
import { storedChart } from '#charts/stored-chart.ts';
import { SeriesLooks } from '#charts/styles/series-look.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { OuterShadow } from '#drawing/model/effects.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import { applyChartEdit } from './apply-edit.ts';
import type { ChartEdit } from './chart-edit.ts';
import { type AnyChange, lookKeys } from './element-change.ts';
import { chartFacts } from './facts/chart-facts.ts';

/**
 * The numbers are part of many expectations further down: the first row gives 5 of 5 + 3, a share
 * of 63%, and the sums of the columns are 18 and 17. The empty corner lets the first row and the
 * first column be taken as names.
 */
const table: readonly (readonly (string | number)[])[] = [
  ['', 'North', 'South'],
  ['Jan', 5, 3],
  ['Feb', 7, 6],
  ['Mar', 6, 8],
];

/** The table's cells by references such as 'Data'!$B$2:$B$4. */
const cells: ReadCells = reference => {
  // Only the end of the reference is matched, so the sheet is ignored, and columns have one letter
  // and rows one digit. $B$2:$B$4 gives B, 2, B and 4; for a single cell the right and the bottom
  // are those of its left and top. A text that doesn't match throws here, since null can't be
  // taken apart.
  const [, left, top, right = left, bottom = top] = /\$(\w)\$(\d)(?::\$(\w)\$(\d))?$/.exec(reference)!;
  const found: SourceCell[] = [];
  // Row by row, and from left to right within each, as the cells of an area are expected. The code
  // of A is 65, so that A becomes column 1.
  for (let row = Number(top); row <= Number(bottom); row++)
    for (let column = left!.charCodeAt(0) - 64; column <= right!.charCodeAt(0) - 64; column++) {
      // Rows and columns count from 1 and the table from 0; a cell outside the table is as empty
      // as its corner.
      const value = table[row - 1]?.[column - 1] ?? '';
      // An empty text becomes null, the value of an empty cell. A 0 would, too, so the table has
      // none.
      found.push({ value: value || null, text: String(value), format: 'General', row, column });
    }
  return found;
};

/** Of areas on this sheet, also of several at once. */
const unions: ReadCells = reference => {
  // Undefined, not an empty list, when the text is no reference or when one of its areas is on
  // another sheet. The refusals of a missing sheet and of a nonsense formula build on that.
  const areas = areasOf(reference);
  return areas?.every(({ sheet }) => sheet === 'Data')
    ? areas.flatMap(each => cells(areaText(each))!)
    : undefined;
};

/**
 * A1:C4, the whole table with its names.
 */
const area = { sheet: 'Data', top: 1, left: 1, bottom: 4, right: 3 };

/**
 * Every call gives a new tree, so a test can change one and compare it with another. The number of
 * points goes both to rangeToPlot and to sourcesOfRange, which have to divide the same area in the
 * same way.
 */
function madeChart(form: ChartFormName = 'column'): LosslessNode {
  if (isNewerForm(form)) return newerChart({ form, series: sourcesOfRange(rangeToPlot(area, cells)), cells });
  const points = pointsOfForm(form);
  const series = sourcesOfRange(rangeToPlot(area, cells, { points }), { points });
  return newChart({ form, series, cells, hasGround: false });
}

const theme = readThemeScheme(undefined);
/**
 * Goes through text on purpose: what an edit left only in the nodes, and not in what would be
 * stored, isn't seen by any assertion.
 */
const read = (root: LosslessNode): Chart =>
  storedChart(() => ({ root: parseXmlText(serialize(root)) }), {
    theme,
    formats: undefined as never,
    colors: {},
  })!;

/** The table has two series, which stocks can't be. */
const twoSeriesForms = classicFormNames.filter(name => !/stock/i.test(name));

/**
 * Facts need the colors of the theme, as series can be colored by a name such as theme:accent1.
 */
const factsOf = (chart: Chart) => chartFacts(chart, theme.colors);

/**
 * The default chart is made anew at each call. A root that is passed in stays changed afterwards,
 * so a later call with it goes on from there. References are always answered by the plain table
 * here; tests that need other cells call applyChartEdit themselves.
 */
const edited = (edit: ChartEdit, root = madeChart()): Chart => {
  applyChartEdit(root, edit, { cells });
  return read(root);
};

test('an edit of an element is read back, and touches nothing beside it', () => {
  const green = { type: 'solid', color: '#00ff00' } as const;
  // Each row has an edit, what to read from the model after it, and what that should be. The
  // second axis, axis:1, is the one of values. In #0f08 the last digit is the opacity: 8 stands
  // for 88, which is 136 of 255 or 0.5333. A gap in {1,,2} stays a gap and doesn't become 0.
  const cases: readonly [ChartEdit['elements'], (chart: Chart) => unknown, unknown][] = [
    [{ title: { text: 'R&D\n2026' } }, chart => chart.title?.text, 'R&D\n2026'],
    [{ title: null }, chart => chart.title, undefined],
    [{ legend: { position: 't' } }, chart => chart.legend?.position, 't'],
    [{ 'axis:1': { min: 2, max: 10 } }, ({ axes: [, axis] }) => [axis?.min, axis?.max], [2, 10]],
    [{ 'axis:0/title': { text: 'Month' } }, chart => chart.axes[0]?.title?.text, 'Month'],
    [{ 'axis:1/gridlines': null }, chart => chart.axes[1]?.gridlines, undefined],
    [
      { 'axis:1': { displayUnits: 'thousands' }, 'axis:1/unit': { text: 'in T€' } },
      chart => chart.axes[1]?.unitTitle?.text,
      'in T€',
    ],
    [
      { 'axis:1': { displayUnits: 'thousands', showsUnit: false } },
      ({ axes: [, axis] }) => [axis?.displayUnit, axis?.unitTitle],
      [1000, undefined],
    ],
    [{ 'legend/entry:0': null }, chart => chart.legend?.hidden, [0]],
    [{ 'series:1': { fill: green } }, chart => chart.groups[0]?.series[1]?.look.fill?.color, '#00ff00'],
    [
      { 'series:1': { fill: { type: 'solid', color: '#0f08' } } },
      chart => chart.groups[0]?.series[1]?.look.fill?.color,
      'rgba(0,255,0,0.5333)',
    ],
    [
      { 'series:0/point:2': { fill: green } },
      ({ groups: [group] }) => group?.series[0]?.points[2]?.look?.fill,
      green,
    ],
    [
      { 'series:0/labels': { showValue: true } },
      ({ groups: [group] }) => group?.series.map(each => each.labels?.value),
      [true, undefined],
    ],
    [
      { 'series:1/labels': { shape: 'wedgeRectCallout', leaderLines: true, cellTexts: '=Data!$A$2:$A$4' } },
      ({ groups: [group] }) =>
        group?.series.map(each => [each.labels?.shape, each.labels?.cell, each.cellTexts]),
      [
        [undefined, undefined, undefined],
        ['wedgeRectCallout', true, ['Jan', 'Feb', 'Mar']],
      ],
    ],
    [
      { 'series:0/trendline:0': { trend: 'poly', order: 3 } },
      ({ groups: [group] }) => group?.series[0]?.trendlines[0]?.order,
      3,
    ],
    [
      {
        'series:0/trendline:0': { showEquation: true },
        'series:0/trendline:0/label': { numberFormat: '0.0', place: { x: 0.1 }, text: '=Data!$B$1' },
      },
      ({ groups: [group] }) => {
        // The text is that of cell B1, so North is expected although the edit gives only a
        // reference.
        const { equation, format, place, text } = group!.series[0]!.trendlines[0]!.label!;
        return [equation, format, place?.x, text];
      },
      [true, '0.0', 0.1, 'North'],
    ],
    [
      { 'series:0/errorBars:y': { plus: '=Data!$C$2:$C$4', minus: '{1,,2}' } },
      ({ groups: [group] }) =>
        group?.series[0]?.errorBars.map(({ amount, plus, minus }) => [amount, plus, minus]),
      [['cust', [3, 6, 8], [1, undefined, 2]]],
    ],
    [
      { 'series:0/trendline:0': { intercept: 0, name: 'Plan' } },
      ({ groups: [group] }) => group?.series[0]?.trendlines.map(({ intercept, name }) => [intercept, name]),
      [[0, 'Plan']],
    ],
    [{ 'series:1': { secondAxis: true } }, chart => [chart.groups.length, chart.axes.length], [2, 4]],
    [{ 'series:1': { form: 'line' } }, chart => chart.groups.map(({ kind }) => kind), ['bar', 'line']],
  ];
  for (const [change, told, expected] of cases) {
    // Two equal charts, of which one is edited; the other shows what the plot area looked like
    // before.
    const [root, before] = [madeChart(), madeChart()];
    const chart = edited({ elements: change! }, root);
    assert.deepEqual(told(chart), expected, JSON.stringify(change));
    // Only titles of the chart are compared that way: they stand beside the plot area, while most
    // of the other edits change something within it.
    if (!Object.keys(change!)[0]!.startsWith('title')) continue;
    const plot = (tree: LosslessNode) => serialize(elements(elements(tree, 'chart')[0]!, 'plotArea')[0]!);
    assert.equal(plot(root), plot(before));
  }
});

test('a second axis has the number format of its own cells, and the first one that of those that stay', () => {
  // South, in the third column, is a percentage and everything else has two decimals, so each axis
  // shows by its format whose numbers it follows.
  const formatted: ReadCells = reference =>
    cells(reference)?.map(cell => ({ ...cell, format: cell.column === 3 ? '0%' : '0.00' }));
  const series = sourcesOfRange(rangeToPlot(area, formatted));
  // The main axis comes first in the plot. When North moves, South stays there with 0%, and the
  // second axis gets 0.00; when South moves, it is the other way round.
  for (const [moved, expected] of [
    [{ 'series:0': { secondAxis: true } }, ['0%', '0.00']],
    [{ 'series:1': { secondAxis: true } }, ['0.00', '0%']],
  ] as const) {
    // The chart is made with the formatted cells but edited with the plain ones, whose format is
    // General. The expected formats can therefore only come from what the chart itself has stored.
    const root = newChart({ form: 'column', series, cells: formatted, hasGround: false });
    edited({ elements: moved }, root);
    const axes = elements(first(first(root, 'chart'), 'plotArea')!, 'valAx');
    assert.deepEqual(
      axes.map(axis => attribute(first(axis, 'numFmt'), 'formatCode')),
      expected,
    );
  }
});

/**
 * Given to plots, gridlines, trendlines and error bars alike. Every field has to come back, also
 * those taken from evenShadow, as the comparison covers all that the change names.
 */
const shadow: OuterShadow = {
  ...evenShadow,
  color: '#000000',
  opacity: 0.4,
  blurPt: 4,
  distPt: 3,
  dirDeg: 45,
  alignment: 'tl',
};

// In neither form may the fill end up as the look of the line itself: with markers it is theirs,
// and without them it is nowhere.
test('the fill of a line is that of its markers, if it has any', () => {
  const fill = { type: 'solid', color: '#00ff00' } as const;
  for (const [form, expected] of [
    ['markedLine', fill],
    ['line', undefined],
  ] as const) {
    const [series] = edited({ elements: { 'series:0': { fill } } }, madeChart(form)).groups[0]!.series;
    assert.deepEqual([series?.marker?.look.fill, series?.look.fill], [expected, undefined], form);
  }
});

test('what panes offer of an element reads back as changed', () => {
  // A form, the name of an element in it, and a change that a pane could make. Some elements, such
  // as gridlines, error bars or a data table, aren't in a new chart and come with the change.
  const cases: readonly [form: ChartFormName, name: string, change: AnyChange][] = [
    ['waterfall', 'plot', { fill: { type: 'solid', color: '#00ff00' }, shadow }],
    ['waterfall', 'legend', { position: 'tr' }],
    ['waterfall', 'legend', { position: 'r' }],
    ['waterfall', 'axis:0', { labels: 'none' }],
    ['waterfall', 'axis:0', { labels: 'nextTo' }],
    ['waterfall', 'series:0', { gapWidth: 30 }],
    ['markedLine', 'series:0', { markerSize: 9 }],
    ['line', 'series:0', { marker: 'square', markerSize: 9 }],
    ['column', 'series:0', { secondAxis: true }],
    ['column', 'axis:1/gridlines', { shadow }],
    ['column', 'axis:1/minorGridlines', { shadow }],
    ['column', 'series:0/trendline:0', { shadow }],
    ['column', 'series:0/errorBars:y', { shadow }],
    ['waterfall', 'axis:1/gridlines', { shadow }],
    ['bar', 'series:0', { invertsNegative: true, negativeColor: '#ff0000' }],
    ['bar', 'series:0', { threeD: { bevelTop: { preset: 'circle', widthPt: 6, heightPt: 6 } } }],
    ['solidColumn', 'floor', { fill: { type: 'solid', color: '#ff0000' } }],
    ['solidColumn', 'series:0', { invertsNegative: true }],
    ['line', 'group:0/dropLines', { outline: { color: '#ff0000' } }],
    ['line', 'group:0/highLowLines', { outline: { color: '#ff0000' } }],
    ['line', 'group:0/downBars', { fill: { type: 'solid', color: '#ff0000' } }],
    ['stackedColumn', 'group:0/seriesLines', { outline: { color: '#ff0000' } }],
    ['column', 'title', { rotation: 10 }],
    ['column', 'axis:0', { rotation: 45 }],
    ['column', 'axis:1/title', { rotation: 0 }],
    ['column', 'series:0/labels', { showSeries: true, rotation: -30, separator: '; ' }],
    ['waterfall', 'axis:0', { rotation: 45 }],
    ['waterfall', 'title', { rotation: 10 }],
    ['column', 'axis:0', { labelStep: 2, tickStep: 3, labelDistance: 50, multiLevel: false }],
    ['line', 'axis:0', { between: false }],
    ['line', 'group:0/upBars', { gapWidth: 40 }],
    ['column', 'dataTable', { horizontalLines: false, verticalLines: false, frame: false }],
    ['markedLine', 'series:0', { markerOutline: { color: '#ff0000', widthPt: 3 } }],
    ['solidColumn', 'series:0', { barShape: 'cylinder', gapDepth: 20 }],
    ['bubble', 'series:0', { bubbleScale: 50, isSizeWidth: true, showsNegativeBubbles: true }],
    ['pieOfPie', 'series:0', { split: 'val', splitAt: 6, secondSize: 50 }],
    ['pieOfPie', 'series:0', { secondPoints: [0, 2] }],
  ];
  for (const [form, name, change] of cases) {
    const facts = factsOf(edited({ elements: { [name]: change } }, madeChart(form)));
    // A name that the facts don't list fails here at once, before any value is compared.
    const { now, format } = facts.elements.find(each => each.name === name)!;
    // What can be set wins over how the element is drawn where both have the same key.
    const told = { ...format, ...now };
    for (const [key, value] of Object.entries(change)) {
      const found = told[key as keyof typeof told];
      // What is read back may tell more than was asked for, such as the width of an outline of
      // which only the color was changed. So objects are compared by the keys of the change, and
      // plain values exactly.
      if (typeof value === 'object') assert.partialDeepStrictEqual(found, value, `${form}, ${name}: ${key}`);
      else assert.equal(found, value, `${form}, ${name}: ${key}`);
    }
  }
});

test('what an element can’t have is neither offered nor taken', () => {
  // These are kinds that lack the setting, or a kind whose neighbor has it: moveToAxes knows bars,
  // lines, areas and scatter, but neither pies nor bubbles, and shapes of bars need a chart in
  // three dimensions.
  const cases: readonly [form: ChartFormName, name: string, change: AnyChange][] = [
    ['treemap', 'series:0', { gapWidth: 30 }],
    ['sunburst', 'series:0', { gapWidth: 30 }],
    ['line', 'series:0', { markerSize: 9 }],
    ['line', 'series:0', { invertsNegative: true }],
    ['pie', 'series:0', { secondAxis: true }],
    ['bubble', 'series:0', { secondAxis: true }],
    ['column', 'series:0', { barShape: 'cone' }],
    ['column', 'axis:0', { baseUnit: 'months' }],
    ['column', 'axis:1', { labelStep: 2 }],
  ];
  for (const [form, name, change] of cases) {
    // Looked up in an unchanged chart, because an edit that throws leaves no facts to look at.
    const { now } = factsOf(read(madeChart(form))).elements.find(each => each.name === name)!;
    const label = `${form}, ${name}: ${Object.keys(change)}`;
    // The key itself has to be absent: one that is there with undefined would still count as
    // offered.
    for (const key of Object.keys(change)) assert.ok(!(key in now), label);
    assert.throws(() => edited({ elements: { [name]: change } }, madeChart(form)), ChartEditError, label);
  }
  // The same element can lose a choice when its chart changes. With South gone, North is the last
  // series on the main axes, which moveToAxes doesn't let go.
  const alone = madeChart();
  const { now } = factsOf(edited({ elements: { 'series:1': null } }, alone)).elements.at(-1)!;
  // The gap is still offered, which shows that the element found is a series of columns and that
  // only the second axis went.
  assert.ok('gapWidth' in now && !('secondAxis' in now));
  assert.throws(() => edited({ elements: { 'series:0': { secondAxis: true } } }, alone), ChartEditError);
  // Waterfalls take none and nextTo for the place of these labels, as shown further up, but no
  // other side.
  const highNames = { 'axis:0': { labels: 'high' } } as const;
  assert.throws(() => edited({ elements: highNames }, madeChart('waterfall')), ChartEditError);
});

test('trendlines are offered for the series that can have them', () => {
  for (const form of twoSeriesForms) {
    // The first series stands for its form. What its facts promise has to agree with what the edit
    // does, in both directions.
    const [series] = factsOf(read(madeChart(form))).series;
    // A function, so that the assertion makes the call and can catch what it throws; each call has
    // a chart of its own.
    const add = () => edited({ elements: { [`${series!.name}/trendline:0`]: {} } }, madeChart(form));
    if (series!.canHaveTrends) assert.doesNotThrow(add, form);
    else assert.throws(add, ChartEditError, form);
  }
});

test('a picture that fills an element is made darker, and stays as it is beside that', () => {
  const root = madeChart();
  const blip = '<a:blip r:embed="rId9"/><a:stretch><a:fillRect/></a:stretch>';
  // The lookahead finds the properties that close right before the end of the plot area, since
  // other elements have a noFill as well. The outline behind it is only looked at, not replaced.
  const own = serialize(root).replace(
    /<c:spPr><a:noFill\/>(?=<a:ln><a:noFill\/><\/a:ln><\/c:spPr><\/c:plotArea>)/,
    `<c:spPr><a:blipFill>${blip}</a:blipFill>`,
  );
  const filled = parseElement(own);
  applyChartEdit(
    filled,
    { elements: { plot: { imageLuminance: { brightness: -0.4, contrast: 0 } } } },
    { cells },
  );
  // Stored in thousandths of a percent, so -0.4 becomes -40000. The luminance has to go inside the
  // blip, and the reference to the picture and its stretch have to survive.
  assert.match(
    serialize(filled),
    /<a:blip r:embed="rId9"><a:lum bright="-40000"[^>]*\/><\/a:blip><a:stretch>/,
  );
  assert.equal(read(filled).plot.fill?.imageLuminance?.brightness, -0.4);
});

test('an element goes back to the look of the style, also without a picture', () => {
  const root = madeChart();
  applyChartEdit(root, { elements: { plot: { fill: { type: 'solid', color: '#0000ff' } } } }, { cells });
  // Null for every key of a look at once, among them those that this plot never had; they must do
  // no harm.
  const plain: AnyChange = Object.fromEntries(lookKeys.map(key => [key, null]));
  assert.equal(edited({ elements: { plot: plain } }, root).plot.fill, undefined);
});

test('a series that the file doesn’t number is changed by its place', () => {
  // Takes out the c:idx that directly follows the start of each series, so that the name series:1
  // can only mean the second place.
  const text = serialize(madeChart()).replace(/(<c:ser>)<c:idx val="\d"\/>/g, '$1');
  // The gap belongs to the group and the fill to the series, so both ways of finding it are used.
  const change = { 'series:1': { gapWidth: 30, fill: { type: 'solid', color: '#00ff00' } } } as const;
  const chart = edited({ elements: change }, parseElement(text));
  assert.deepEqual(
    chart.groups[0]!.series.map(({ look }) => look.fill?.color === '#00ff00'),
    [false, true],
  );
});

test('a series is hidden and comes back in its place, as it was', () => {
  const root = madeChart();
  // Compared as text at the end: a hidden series has to come back with every attribute and in the
  // same order.
  const before = serialize(root);
  const chart = edited({ filter: { series: 0, shows: false } }, root);
  assert.deepEqual(
    chart.groups[0]!.series.map(({ name }) => name),
    ['South'],
  );
  // The position is the number of the series, by which it is shown again, and not a place among
  // the hidden ones.
  assert.deepEqual(chart.filtered, [{ position: 0, name: 'North' }]);
  // South is still number 1 although it is the only one shown, and the last shown series can't be
  // hidden.
  assert.throws(() => edited({ filter: { series: 1, shows: false } }, root), ChartEditError);
  edited({ filter: { series: 0, shows: true } }, root);
  assert.equal(serialize(root), before);
});

test('a hidden series stays in its chart when that becomes another kind', () => {
  // The first two change the whole chart, the last one only the series that is shown; the hidden
  // one has to follow in each case.
  const changes: readonly ChartEdit[] = [
    { form: 'line' },
    { form: 'pie' },
    { elements: { 'series:1': { form: 'line' } } },
  ];
  for (const change of changes) {
    const root = madeChart();
    edited({ filter: { series: 0, shows: false } }, root);
    const chart = edited(change, root);
    assert.deepEqual(chart.filtered, [{ position: 0, name: 'North' }], JSON.stringify(change));
    const { groups } = edited({ filter: { series: 0, shows: true } }, root);
    // A group may be left with nothing but a hidden series, so the kind is taken from the first
    // one that shows something. Both series then have to stand together in a group of that kind.
    const [before] = chart.groups.filter(({ series }) => series.length > 0);
    assert.deepEqual(
      groups.map(({ kind, series }) => [kind, series.map(({ name }) => name)]),
      [[before!.kind, ['North', 'South']]],
    );
  }
});

test('series keep their looks when others come before them or leave', () => {
  const root = madeChart();
  // Changes the range of the shared root before it looks, so the three calls further down build on
  // each other.
  const isGreen = (name: string | undefined, range: string) => {
    applyChartEdit(root, { range }, { cells: unions });
    const series = read(root).groups.flatMap(group => group.series);
    return series.find(each => each.name === name)?.look.fill?.color === '#00ff00';
  };
  edited({ elements: { 'series:1': { fill: { type: 'solid', color: '#00ff00' } } } }, root);
  // North leaves first, which makes South the first series. Then North comes back before it, and
  // South has to be green at both places while North gets nothing of its color.
  assert.ok(isGreen('South', 'Data!A1:A4,Data!C1:C4'));
  assert.ok(isGreen('South', 'Data!A1:C4'));
  assert.ok(!isGreen('North', 'Data!A1:C4'));
});

test('a new series is of the kind of the one before it', () => {
  const root = madeChart();
  edited({ elements: { 'series:1': { form: 'line' } } }, root);
  const [north, south] = readSources(root);
  // The known series bring the place that they had, the new one has none. It stands between a
  // column and a line, and joins the column before it.
  const chart = edited({ series: [north!, { name: 'New', values: '={1,2,3}' }, south!] }, root);
  assert.deepEqual(
    chart.groups.map(({ series }) => series.map(({ name }) => name)),
    [['North', 'New'], ['South']],
  );
});

test('a hidden series follows the range of its chart, and is never there twice', () => {
  const namesOf = ({ groups: [group] }: Chart) => group!.series.map(({ name }) => name);
  const root = madeChart();
  edited({ filter: { series: 0, shows: false } }, root);
  // The range loses its last row while North is hidden; North must not appear through that, but
  // has to learn of it.
  assert.deepEqual(namesOf(edited({ range: 'Data!A1:C3' }, root)), ['South']);
  const both = edited({ filter: { series: 0, shows: true } }, root);
  assert.deepEqual(namesOf(both), ['North', 'South']);
  // Two values and not three: the hidden series was shortened along with the range.
  assert.equal(both.groups[0]!.series[0]!.values.length, 2);
  edited({ filter: { series: 1, shows: false } }, root);
  // The list names only what is shown, so South, which is hidden, is neither dropped nor taken for
  // the new series.
  edited(
    {
      series: [
        { from: 0, values: '{1,2}' },
        { name: 'New', values: '{1,2}' },
      ],
    },
    root,
  );
  edited({ filter: { series: 1, shows: true } }, root);
  const numbers = (name: string) => seriesOf(root).map(({ series }) => attribute(first(series, name), 'val'));
  // The order has no gaps or doubles after South came back. The numbers in idx need not be in a
  // row, but two equal ones would make edits by number ambiguous.
  assert.deepEqual(numbers('order'), ['0', '1', '2']);
  assert.equal(new Set(numbers('idx')).size, 3);
});

test('a hidden series comes back between the same ones after the others got other cells', () => {
  const root = madeChart();
  const typed = [0, 1].map(from => ({ from, values: '{1,2}', name: `Series ${from}` }));
  edited({ series: [...typed, { values: '{5}', name: 'Last' }] }, root);
  edited({ filter: { series: 1, shows: false } }, root);
  // Here from is a place among the shown series, so 1 is the one called Last, since Series 1 is
  // hidden. Its new cells must not make it a stranger, or the hidden series would lose the
  // neighbor that it stood before.
  edited({ series: [typed[0]!, { from: 1, values: '{6}', name: 'Last' }] }, root);
  const { groups } = edited({ filter: { series: 1, shows: true } }, root);
  assert.deepEqual(
    groups[0]!.series.map(({ name }) => name),
    ['Series 0', 'Series 1', 'Last'],
  );
});

test('series go back to the look of the style, and points stay apart', () => {
  const blue = { fill: { type: 'solid', color: '#0000ff' } } as const;
  const root = madeChart();
  applyChartEdit(root, { elements: { 'series:0': blue, 'series:1/point:1': blue } }, { cells });
  // Only the second series is reset, so the blue of the first one has to stay.
  const [one] = edited({ reset: [1] }, root).groups[0]!.series;
  assert.deepEqual(one!.look.fill, blue.fill);
  // Now both are named, and the color of the single point of South goes with the rest.
  const [first, second] = edited({ reset: [0, 1] }, root).groups[0]!.series;
  assert.deepEqual([first!.look.fill, second!.points], [undefined, {}]);
  // A scatter chart shows markers alone. Its reset look has to say that there is no line, as
  // programs would otherwise draw one between the points.
  const [points] = edited({ reset: [0, 1] }, madeChart('scatter')).groups[0]!.series;
  assert.equal(points!.look.line?.none, true);
});

test('points differ in color, or no more, whatever colors they had', () => {
  const root = madeChart();
  // With one series left, the color can differ from point to point.
  applyChartEdit(root, { elements: { 'series:1': null } }, { cells });
  // Counts the different colors of the three points as they are drawn, not as they are stored.
  // Both calls use the same root, so the second one has to undo what the first one wrote.
  const colorsWhen = (varied: boolean) => {
    const chart = edited({ elements: { 'series:0': { varied } } }, root);
    const looks = new SeriesLooks(chart, theme.colors);
    const [group] = chart.groups;
    return new Set([0, 1, 2].map(point => looks.filled(group!, group!.series[0]!, point).fill?.color)).size;
  };
  assert.deepEqual([colorsWhen(true), colorsWhen(false)], [3, 1]);
});

test('a new slice has a color that no other one has, also where the file colors the whole series', () => {
  // Row 3 as the last one gives two slices, row 4 gives three.
  const source = (last: number) => ({ from: 0, values: `=Data!$B$2:$B$${last}` });
  // The colors as drawn, with those that a slice takes from its series or its place.
  const slices = (root: LosslessNode) => {
    const { groups, style } = read(root);
    const looks = new SeriesLooks({ groups, style }, theme.colors);
    const [group] = groups as [ChartGroup];
    return group.series[0]!.values.map((_, at) => looks.filled(group, group.series[0]!, at).fill?.color);
  };
  const pie = madeChart('pie');
  applyChartEdit(pie, { series: [source(3)] }, { cells });
  // As older programs write it: the first slice has no color but that of the series.
  const elements = {
    'series:0/point:0': null,
    'series:0/point:2': null,
    'series:0': { fill: { type: 'solid', color: 'theme:accent1' } },
  } as const;
  applyChartEdit(pie, { elements }, { cells });
  const [one, other, ...more] = slices(pie);
  // Exactly two slices, although the edit before also named a third one.
  assert.deepEqual(more, []);
  applyChartEdit(pie, { series: [source(4)] }, { cells });
  // The slices that were there must not change, and the third must not fall back on the color of
  // the series, which is already that of the first slice.
  const [first, second, third] = slices(pie);
  assert.deepEqual([first, second], [one, other]);
  assert.ok(third !== one && third !== other);
});

test('trendlines take the new color of their series', () => {
  const root = madeChart('scatter');
  applyChartEdit(root, { elements: { 'series:0/trendline:0': {} } }, { cells });
  // A trendline has its color stored beside that of the series, so an edit of the colors has to
  // reach both.
  const [series] = edited({ colors: ['#808080'] }, root).groups[0]!.series;
  assert.equal(series!.trendlines[0]!.line?.color, '#808080');
});

test('a style can be followed by another one: series keep the colors by which they are known', () => {
  const root = madeChart();
  // One fixed color and one of the theme, as styles could treat these differently.
  applyChartEdit(root, { colors: ['#4F81BD', 'theme:accent2'] }, { cells });
  const shown = () => {
    const chart = read(root);
    return chart.groups[0]!.series.map(({ look }) => look.fill?.color);
  };
  const [flat, ...others] = chartStyles;
  // The edit is worked out from the chart as it is at that moment, so each style starts from what
  // the one before left behind.
  const give = (style: ChartLook) =>
    applyChartEdit(root, styleEdit(chartFacts(read(root), theme.colors), style), { cells });
  give(flat!);
  // Taken after the first style and not before it: the comparison is between two times of the same
  // style, with all others in between.
  const before = shown();
  for (const style of others) give(style);
  give(flat!);
  assert.deepEqual(shown(), before);
});

test('names that are dates get an axis for dates, as long as they are', () => {
  // Only the first column below its header becomes dates: row 2 gets 46002 with a format for days
  // and months. The header and the numbers stay as they are.
  const dated: ReadCells = reference =>
    cells(reference)?.map(cell =>
      cell.column === 1 && cell.row! > 1 ? { ...cell, value: 46_000 + cell.row!, format: 'd mmm' } : cell,
    );
  const series = sourcesOfRange(rangeToPlot(area, dated));
  const root = newChart({ form: 'line', series, cells: dated, hasGround: false });
  // Read from the tree, as the kind of axis shows in the name of its element.
  const axis = () => elements(elements(elements(root, 'chart')[0]!, 'plotArea')[0]!).map(({ name }) => name);
  assert.ok(axis().includes('c:dateAx'));
  // A radar has no axis for dates. The names are still dates, so the next kind that can have one
  // gets it back.
  applyChartEdit(root, { form: 'radar' }, { cells: dated });
  assert.ok(axis().includes('c:catAx'));
  applyChartEdit(root, { form: 'column' }, { cells: dated });
  assert.ok(axis().includes('c:dateAx'));
  const become = (axisType: AxisType) =>
    edited({ elements: { 'axis:0': { axisType } } }, root).axes[0]!.isDate;
  // The three run in this order on one root. The first two fix the choice; automatic takes it away
  // again, which reads as undefined and not as true.
  assert.deepEqual([become('names'), become('dates'), become('automatic')], [false, true, undefined]);
  const { baseUnit, majorStep } = edited(
    { elements: { 'axis:0': { baseUnit: 'months', majorTimeUnit: 'years' } } },
    root,
  ).axes[0]!;
  // A unit without a count means one of it.
  assert.deepEqual([baseUnit, majorStep], ['months', { count: 1, unit: 'years' }]);
  // North and South are the names after the switch, and they aren't dates.
  applyChartEdit(root, { switched: true }, { cells: dated });
  assert.ok(axis().includes('c:catAx'));
});

test('names give way to the first number below 0, and stand where a person puts them after that', () => {
  const root = madeChart();
  const labels = () => read(root).axes[0]?.labels;
  // Typed numbers take the place of the first series, and South leaves.
  const typed = (values: string) => applyChartEdit(root, { series: [{ from: 0, values }] }, { cells });
  assert.equal(labels(), 'nextTo');
  // The -2 is the first number below 0, so the names move from the axis to the lower edge, out of
  // the way of the bars.
  typed('{3,-2,4}');
  assert.equal(labels(), 'low');
  applyChartEdit(root, { elements: { 'axis:0': { labels: 'nextTo' } } }, { cells });
  // There was a number below 0 already, so another one is no reason to move the names, and the
  // place that was chosen stays.
  typed('{3,-2,-4}');
  assert.equal(labels(), 'nextTo');
  // A new chart with such a number starts with its names at the lower edge.
  const made = newChart({ form: 'bar', series: [{ values: '{1,-2}' }], cells, hasGround: false });
  assert.equal(read(made).axes[0]?.labels, 'low');
});

test('a second series brings the legend that one alone didn’t need', () => {
  const root = madeChart();
  const all = readSources(root);
  edited({ series: all.slice(0, 1), elements: { legend: null } }, root);
  // One series goes in and one comes out, so the legend that was taken away stays away.
  assert.equal(edited({ series: readSources(root) }, root).legend, undefined);
  // Without from both count as new. It has to go, as its 1 would point to a series that the chart
  // no longer has.
  assert.equal(edited({ series: all.map(({ from: _, ...source }) => source) }, root).legend?.position, 'b');
});

test('rows and columns change places and come back, with what one number of them looks like', () => {
  const root = madeChart();
  // South in March, the one number whose color and label are followed through both switches.
  const place = 'series:1/point:2';
  const fill = { type: 'solid', color: '#00ff00' } as const;
  edited({ elements: { [place]: { fill }, [`${place}/label`]: { text: 'Best' } } }, root);
  // Lists every point that has a look or a label of its own, with its series and its category. An
  // extra entry would show that something was left behind at the old place.
  const own = ({ groups: [group] }: Chart) =>
    group!.series.flatMap(({ name, categories, points, pointLabels }) =>
      categories.flatMap((category, at) =>
        points[at] || pointLabels[at]
          ? [[name, category, points[at]?.look?.fill?.color, pointLabels[at]?.text]]
          : [],
      ),
    );
  const before = readSources(root);
  const names = ({ groups: [group] }: Chart) => group!.series.map(({ name }) => name);
  const turned = edited({ switched: true }, root);
  assert.deepEqual(names(turned), ['Jan', 'Feb', 'Mar']);
  assert.deepEqual(turned.groups[0]!.series[0]!.categories, ['North', 'South']);
  // The same number is now in the series Mar at the category South: the two indexes have changed
  // places.
  assert.deepEqual(own(turned), [['Mar', 'South', '#00ff00', 'Best']]);
  const back = edited({ switched: true }, root);
  assert.deepEqual(names(back), ['North', 'South']);
  assert.deepEqual(own(back), [['South', 'Mar', '#00ff00', 'Best']]);
  assert.deepEqual(readSources(root), before);
});

test('series make a range in any order and with typed names, and change places with what they had', () => {
  // Without a name the key is left out altogether, so the source really has none instead of an
  // undefined one.
  const column = (letter: string, name?: string) => ({
    values: `=Data!$${letter}$2:$${letter}$4`,
    ...(name !== undefined && { name }),
  });
  const categories = '=Data!$A$2:$A$4';
  const months = { ...column('B', '=Data!$B$1'), categories };
  // Sources, the range that they make, and the chart after a switch, as its rows of numbers and
  // then its categories. Typed names aren't in the sheet, so the first range leaves out the
  // header. In the other two the range includes it, and the series come in the order of the sheet
  // even if they were given the other way round or one lacked its name.
  for (const [sources, range, expected] of [
    [[column('B', 'One'), column('C', 'Two')], '=Data!$B$2:$C$4', '5 3 / 7 6 / 6 8: One Two'],
    [
      [{ ...column('C', '=Data!$C$1'), categories }, months],
      '=Data!$A$1:$C$4',
      '5 3 / 7 6 / 6 8: North South',
    ],
    [[months, { ...column('C'), categories }], '=Data!$A$1:$C$4', '5 3 / 7 6 / 6 8: North South'],
  ] as const) {
    assert.equal(rangeText(sources), range);
    const root = madeChart();
    applyChartEdit(root, { series: sources }, { cells });
    applyChartEdit(root, { switched: true }, { cells });
    const { series } = read(root).groups[0]!;
    // After the switch each row of the table is a series: 5 3 is January, North before South.
    const numbers = series.map(({ values }) => values.join(' ')).join(' / ');
    assert.equal(`${numbers}: ${series[0]!.categories.join(' ')}`, expected);
  }
});

test('a number that was typed into a series is pulled there', () => {
  const root = madeChart();
  applyChartEdit(root, { series: [{ from: 0, values: '{1,,3.1}', name: 'Typed' }] }, { cells });
  // 3.1 and 0.86 make 3.96, which goes to the nearest step of 0.1, so 4 is expected. The gap at
  // the second point has to stay one.
  const number = { series: 0, point: 2, by: 0.86, step: 0.1 };
  const change = inTypedSeries(readSources(root), { number });
  assert.deepEqual(edited(change, root).groups[0]!.series[0]!.values, [1, undefined, 4]);
  // A series from cells isn't typed, so the change is passed on as the very same object, for the
  // cells to be changed instead.
  assert.equal(inTypedSeries(readSources(madeChart()), { number }).number, number);
});

test('typed series are taken as they are meant, or refused in words', () => {
  const [first] = readSources(madeChart());
  // Semicolons divide like commas, also between areas, and an equals sign or braces may be left
  // out. A quote within a text is written twice. Numbers among categories become texts, and areas
  // without a sheet get the one that the edit names.
  const taken: readonly [typed: Partial<SeriesSource>, stored: Partial<SeriesSource>][] = [
    [{ values: '{1,2;,4}' }, { values: '{1,2,,4}' }],
    [{ values: '1, 2.5' }, { values: '{1,2.5}' }],
    [{ values: '={3,4}' }, { values: '{3,4}' }],
    [{ categories: '{"Q1, early";"a ""b""",7}' }, { categories: '{"Q1, early","a ""b""","7"}' }],
    [{ name: '="Sales ""26"""' }, { name: 'Sales "26"' }],
    [{ name: '={"East"}' }, { name: 'East' }],
    [{ values: '=B2:B3' }, { values: '=Data!$B$2:$B$3' }],
    [{ values: '=(B2:B3;C4)' }, { values: '=(Data!$B$2:$B$3,Data!$C$4)' }],
  ];
  // What is typed replaces one part of North's source and leaves the rest valid, so a refusal can
  // only be about that part.
  const edit = (typed: Partial<SeriesSource>, root: LosslessNode) =>
    applyChartEdit(root, { series: [{ ...first!, ...typed }] }, { cells: unions, sheet: 'Data' });
  for (const [typed, stored] of taken) {
    const root = madeChart();
    edit(typed, root);
    assert.partialDeepStrictEqual(readSources(root)[0], stored, JSON.stringify(typed));
  }
  // A word among numbers, text after a closing quote, a sheet for which unions gives nothing, and
  // two names where one is needed.
  const refused: readonly [Partial<SeriesSource>, RegExp][] = [
    [{ values: '{1,x}' }, /must be numbers/],
    [{ categories: '{"a" b}' }, /array constant/],
    [{ values: '=Gone!B2:B3' }, /reference/],
    [{ name: '={1,2}' }, /reference/],
  ];
  for (const [typed, message] of refused) assert.throws(() => edit(typed, madeChart()), message);
});

test('series of the same cells keep their looks, whoever names them anew', () => {
  const root = madeChart();
  // Without from the series can be recognized by nothing but the cells that they read.
  const [north, south] = readSources(root).map(({ from: _, ...source }) => source);
  const green = { type: 'solid', color: '#00ff00' } as const;
  applyChartEdit(root, { elements: { 'series:1': { fill: green } } }, { cells });
  // The order is turned round and North gets another name, so neither the place nor the name could
  // lead the green to South.
  const { series } = edited({ series: [south!, { ...north!, name: 'Other' }] }, root).groups[0]!;
  assert.deepEqual(
    series.map(({ name }) => name),
    ['South', 'Other'],
  );
  assert.deepEqual(series[0]!.look.fill, green);
});

test('a title says what its cell does, in the letters that it had', () => {
  const root = madeChart();
  applyChartEdit(root, { elements: { title: { font: { fontSize: 21 } } } }, { cells });
  applyChartEdit(root, { elements: { title: { text: '=B1' } } }, { cells, sheet: 'Data' });
  const title = serialize(first(first(root, 'chart'), 'title')!);
  // Sizes are stored in hundredths of a point, so 21 becomes 2100. The reference has its sheet and
  // its dollar signs, and the text of the cell is stored beside it.
  assert.match(title, /<c:strRef><c:f>Data!\$B\$1<\/c:f><c:strCache>.*<c:v>North<.*sz="2100"/);
  // Typed text and a reference exclude each other, so nothing of the rich text may be left.
  assert.doesNotMatch(title, /rich/);
  // A pane shows the formula and not the text, so that it can be edited again.
  assert.equal(factsOf(read(root)).elements.find(({ name }) => name === 'title')?.now.text, '=Data!$B$1');
  // Asked of unions, which answers undefined for what is no reference; cells would fail on it with
  // an error of its own.
  assert.throws(
    () => applyChartEdit(root, { elements: { title: { text: '=nonsense' } } }, { cells: unions }),
    /reference/,
  );
});

test('labels that come to tell shares tell no numbers beside them', () => {
  // What the labels tell after a change: the number and the share.
  const told = (root: LosslessNode, change: AnyChange) => {
    const { labels } = edited({ elements: { 'series:0/labels': change } }, root).groups[0]!.series[0]!;
    return [labels?.value, labels?.percent];
  };
  const root = madeChart('pie');
  // The first labels of a pie tell what was asked for and nothing else. Numbers that are asked for
  // later join the shares, and labels that only get a place tell the number.
  assert.deepEqual(told(root, { showPercent: true }), [false, true]);
  assert.deepEqual(told(root, { showValue: true }), [true, true]);
  assert.deepEqual(told(madeChart('pie'), { position: 'ctr' }), [true, false]);
});

test('a single label says what its cell does', () => {
  const root = madeChart();
  const name = 'series:0/point:1/label';
  applyChartEdit(root, { elements: { [name]: { text: '=C1' } } }, { cells, sheet: 'Data' });
  const chart = read(root);
  assert.equal(chart.groups[0]!.series[0]!.pointLabels[1]?.text, 'South');
  assert.equal(factsOf(chart).points.find(each => each.name === name)?.now.text, '=Data!$C$1');
  const own = edited({ elements: { [name]: { text: 'Best' } } }, root);
  assert.equal(own.groups[0]!.series[0]!.pointLabels[1]?.text, 'Best');
  // The same cell also names South, whose reference comes behind the labels of North and has to
  // stay. The pattern therefore wants the end of a label after it.
  assert.doesNotMatch(serialize(root), /strRef><c:f>Data!\$C\$1<\/c:f>.*<\/c:dLbl>/);
});

test('letters of the whole chart are those of all its texts', () => {
  const root = madeChart();
  // A title for each axis and labels for a series, so that there are texts in many kinds of
  // elements to be reached.
  const elements = {
    'axis:0/title': {},
    'axis:1/title': { text: 'Sum' },
    'series:0/labels': { showValue: true },
  };
  applyChartEdit(root, { elements }, { cells });
  applyChartEdit(root, { elements: { chart: { font: { fontSize: 24, bold: true } } } }, { cells });
  const letters = factsOf(read(root)).elements.flatMap(({ name, now: { font } }) =>
    font ? [`${name} ${font.fontSize} ${font.bold}`] : [],
  );
  // Guards the check after it, which an empty list would pass as well.
  assert.ok(letters.length >= 7);
  assert.deepEqual(
    letters.filter(each => !each.endsWith(' 24 true')),
    [],
  );
});

test('series become another kind one by one, and stand together again when they are alike', () => {
  const root = madeChart();
  const shown = (chart: Chart) =>
    chart.groups.map(({ kind, series }) => [kind, ...series.map(({ name }) => name)].join(' '));
  // Works on the shared root, so each step starts from the mix that the one before left.
  const become = (series: number, form: ClassicFormName) =>
    shown(edited({ elements: { [`series:${series}`]: { form } as AnyChange } }, root));
  // Columns come before lines, whichever series they hold; within a group the series keep the
  // order of the chart, as North before South shows in the next step.
  assert.deepEqual(become(0, 'line'), ['bar South', 'line North']);
  assert.deepEqual(become(1, 'line'), ['line North South']);
  assert.deepEqual(become(0, 'column'), ['bar North', 'line South']);
  assert.equal(factsOf(read(root)).form, 'columnLine');
  assert.deepEqual(become(1, 'column'), ['bar North South']);
  // A pie has no axes, so it can't share a plot with columns.
  assert.throws(() => become(0, 'pie'), ChartEditError);
  for (const form of ['columnLine', 'columnSecondLine', 'areaColumn'] as const) {
    const chart = edited({ form }, root);
    assert.equal(factsOf(chart).form, form);
    // Two pairs of axes only where the line has its own; the next form in the list has to clear
    // them away again.
    assert.equal(chart.axes.length, form === 'columnSecondLine' ? 4 : 2);
  }
  // From two kinds back to one, and into a single group.
  assert.deepEqual(shown(edited({ form: 'column' }, root)), ['bar North South']);
});

test('a line on second axes has the names of the categories once the columns beside it are hidden or gone', () => {
  // Hidden, removed, and left out of a new list: three ways for the only series on the main axes
  // to go.
  for (const change of [
    { filter: { series: 0, shows: false } },
    { elements: { 'series:0': null } },
    { series: [{ from: 1, name: '=Data!$C$1', categories: '=Data!$A$2:$A$4', values: '=Data!$C$2:$C$4' }] },
  ] satisfies ChartEdit[]) {
    const { axes, groups } = edited(change, madeChart('columnSecondLine'));
    // A group without shown series may still be there for a hidden one, and its axes would hide
    // the mistake that is looked for.
    const used = groups.flatMap(({ series, axisIds }) => (series.length > 0 ? axisIds : []));
    const names = axes.find(({ id, kind }) => kind === 'category' && used.includes(id));
    // The second axis of categories is made with delete set, as the main one already tells the
    // names. Once it is the only one in use, it has to be shown.
    assert.equal(names?.deleted, false, JSON.stringify(change));
  }
});

test('bars keep their colors while their chart tries other kinds, and slices get a legend that names them', () => {
  const series = [{ values: '{1,2}', categories: '{"Jan","Feb"}' }];
  const root = newChart({ form: 'column', series, cells, hasGround: false });
  const filled = (color: string) => ({ fill: { type: 'solid', color } }) as const;
  // One color for the series and another for one point, which have to survive each on its own.
  edited({ elements: { 'series:0/point:1': filled('#FF0000'), 'series:0': filled('#00FF00') } }, root);
  // The pie has to be the last: it brings a legend, which stays in the columns after it, while the
  // others expect none.
  for (const form of ['scatter', 'radar', 'pie'] as const) {
    // By way of a line each time, where the color goes from the fill to the stroke and to the
    // markers and has to find its way back.
    edited({ form: 'line' }, root);
    edited({ form }, root);
    const { groups, legend } = edited({ form: 'column' }, root);
    const [{ look, points }] = groups[0]!.series as [ChartSeries];
    const { fill, line } = points[1]?.look ?? {};
    // The colors come back in small letters. No outline may be left on the point from its time as
    // a marker or as a slice.
    assert.deepEqual(
      [look.fill?.color, fill?.color, line, legend?.position],
      ['#00ff00', '#ff0000', undefined, form === 'pie' ? 'b' : undefined],
      form,
    );
  }
  edited({ form: 'pie', elements: { legend: null } }, root);
  // A legend that was taken away from slices doesn't return with another kind that has slices.
  assert.equal(edited({ form: 'doughnut' }, root).legend, undefined);
});

test('every kind of chart becomes every other one with its numbers', () => {
  const numbers = (chart: Chart) =>
    chart.groups.flatMap(({ series }) => series.flatMap(({ values }) => values));
  for (const from of twoSeriesForms) {
    const chart = read(madeChart(from));
    const before = numbers(chart);
    // Some kinds read the table as a single series, and takeForm refuses to make a surface of one.
    const isAlone = factsOf(chart).series.length === 1;
    for (const form of twoSeriesForms)
      if (isAlone && /surface|contour/i.test(form))
        assert.throws(() => edited({ form }, madeChart(from)), /two series/);
      else assert.deepEqual(numbers(edited({ form }, madeChart(from))), before, `${from}, ${form}`);
  }
});

test('three or four series become stocks, with bars where they have an open, and come back', () => {
  // Counted from the end: three series leave out the first one, the open, so that high, low and
  // close remain.
  const prices = (count: number) =>
    ['{3,5,4}', '{8,9,9}', '{1,2,3}', '{4,3,8}'].slice(-count).map(values => ({ values, name: 'Price' }));
  for (const count of [3, 4]) {
    const root = newChart({ form: 'column', series: prices(count), cells, hasGround: false });
    const { groups } = edited({ form: 'stock' }, root);
    // Bars go from the open to the close, so only four series have them.
    assert.deepEqual([groups[0]!.isStock, groups[0]!.upDownBars !== undefined], [true, count === 4]);
    // Told once by the model that was read back and once by the tree; both have to know the kind.
    assert.deepEqual([factsOf(read(root)).form, formOf(root)], ['stock', 'stock']);
    const back = edited({ form: 'column' }, root);
    assert.deepEqual(back.groups[0]!.series.at(-1)!.values, [4, 3, 8]);
    const volumes = { values: '{700,300,900}', name: 'Volume' };
    // The volumes come first, and the three or four series behind them are the prices.
    const all = newChart({ form: 'column', series: [volumes, ...prices(count)], cells, hasGround: false });
    const [bars, stocks] = edited({ form: 'volumeStock' }, all).groups;
    assert.deepEqual([bars!.series.length, stocks!.series.length, stocks!.isStock], [1, count, true]);
    // Volumes are hundreds and prices single digits, so each has axes of its own.
    assert.notDeepEqual(bars!.axisIds, stocks!.axisIds);
    assert.equal(factsOf(read(all)).form, 'volumeStock');
    assert.equal(edited({ form: 'column' }, all).groups[0]!.series.length, count + 1);
  }
  // The table has only two series.
  assert.throws(() => edited({ form: 'stock' }), /three or four/);
});

test('a chart that has no series yet becomes another kind, too', () => {
  const root = madeChart('pie');
  const [group] = groupsOf(root);
  // Without series, the kind has to be taken from the group alone, and there are no colors or
  // points to carry over.
  removeChildren(group!, 'ser');
  applyChartEdit(root, { form: 'bar' }, { cells });
  assert.equal(formOf(root), 'bar');
});

test('lines and bars between series are offered where a chart can have them, and go again', () => {
  for (const form of twoSeriesForms) {
    const { between } = factsOf(read(madeChart(form)));
    // Each of them is added with no settings, has to turn up among the elements, and is removed
    // again. The text is then the one from before, so nothing that came with it may stay.
    for (const name of between) {
      const root = madeChart(form);
      const before = serialize(root);
      assert.ok(
        factsOf(edited({ elements: { [name]: {} } }, root)).elements.some(each => each.name === name),
      );
      applyChartEdit(root, { elements: { [name]: null } }, { cells });
      assert.equal(serialize(root), before, `${form}, ${name}`);
    }
    // What isn't offered has to be refused as well. Forms whose names begin with solid or rowed
    // are left out of this half.
    for (const name of ['group:0/dropLines', 'group:0/highLowLines', 'group:0/seriesLines', 'group:0/upBars'])
      if (!between.includes(name) && !/^(?:solid|rowed)/.test(form))
        assert.throws(() => edited({ elements: { [name]: {} } }, madeChart(form)), ChartEditError, form);
  }
});

test('a fraction of what programs take as a whole number isn’t stored', () => {
  // 50.4 is rounded rather than refused.
  const { gapWidth } = edited({ elements: { 'series:0': { gapWidth: 50.4 } } }).groups[0]!;
  assert.equal(gapWidth, 50);
});

test('what can’t be is refused in words', () => {
  // Columns have no markers, labels above or horizontal error bars; an axis needs a range and a
  // step above 0, and a logarithm nothing below 0; inEnd is a place of labels and not of a legend.
  // The last ones name a series and an element that don't exist.
  const refused: readonly ChartEdit['elements'][] = [
    { 'series:0': { marker: 'circle' } },
    { 'axis:1': { min: 5, max: 5 } },
    { 'axis:1': { majorUnit: 0 } },
    { 'axis:1': { logBase: 10, min: -1 } },
    { 'series:0/labels': { position: 't' } },
    { legend: { position: 'inEnd' } },
    { 'series:9': { smooth: true } },
    { 'series:0/errorBars:x': {} },
    { nonsense: {} } as ChartEdit['elements'],
  ];
  for (const change of refused)
    assert.throws(() => edited({ elements: change! }), ChartEditError, JSON.stringify(change));
});

test('caches say where cells hold something else, and a new chart keeps what they hold', () => {
  const root = madeChart();
  const states = (read: ReadCells) =>
    new Set(checkCaches(root, read).map(({ state }: CheckedCache) => state));
  assert.deepEqual(states(cells), new Set(['equal']));
  // Only numbers are doubled. The names still agree with their caches, so the next check asks
  // whether one state is among them and not for the whole set.
  const doubled: ReadCells = reference =>
    cells(reference)?.map(cell =>
      typeof cell.value === 'number' ? { ...cell, value: 2 * cell.value } : cell,
    );
  assert.ok(states(doubled).has('different'));
});

test('other programs see sums and shares of piles, which the chart itself passes over', () => {
  const root = madeChart('stackedColumn');
  const before = serialize(root);
  const changes = { stackTotals: {}, 'series:0/labels': { showValue: false, showPercent: true } };
  const chart = edited({ elements: changes }, root);
  // First all elements of one kind, then the texts of one tag within each, in the order of the
  // file. No match gives an empty list, which shows that something is gone.
  const texts = (name: string, within: string) =>
    [...(new RegExp(`<c:${within}>.*?</c:${within}>`, 'gs')[Symbol.match](serialize(root)) ?? [])].flatMap(
      each => [...each.matchAll(new RegExp(`<${name}>([^<]*)</${name}>`, 'g'))].map(([, text]) => text),
    );
  // 5 of 8, 7 of 13 and 6 of 14, rounded to whole percents.
  assert.deepEqual(texts('a:t', 'dLbl'), ['63%', '54%', '43%']);
  // 5 + 3, 7 + 6 and 6 + 8, stored as plain numbers because no cell holds them.
  assert.deepEqual(texts('c:v', 'numLit'), ['8', '13', '14']);
  // What is written for other programs must not count as a group, an axis, a label or a source
  // when the chart is read again.
  assert.deepEqual([chart.groups.length, chart.axes.length, chart.stackTotals !== undefined], [1, 2, true]);
  assert.deepEqual(chart.groups[0]!.series[0]!.pointLabels, {});
  assert.deepEqual([readSources(root).length, factsOf(chart).form], [2, 'stackedColumn']);
  const look = { stackTotals: { font: { fontSize: 20 }, numberFormat: '0.0' } } as const;
  const { font, format } = edited({ elements: look }, root).stackTotals!;
  assert.deepEqual([font.size, format], [20, '0.0']);
  // The lookaheads stop at the start of another series, so the format and the size, 20 points as
  // 2000, have to be in the same one.
  assert.match(
    serialize(root),
    /formatCode="0.0"[^>]*>(?:(?!<c:ser>).)*<c:txPr>(?:(?!<c:ser>).)*<a:defRPr[^>]* sz="2000"/s,
  );
  edited({ switched: true }, root);
  // Worked out anew for the turned chart: 5 + 7 + 6 for North and 3 + 6 + 8 for South.
  assert.deepEqual(texts('c:v', 'numLit'), ['18', '17']);
  edited({ form: 'line' }, root);
  // Lines don't stand on each other, so the sums are gone.
  assert.deepEqual(texts('c:v', 'numLit'), []);
  const other = madeChart('stackedColumn');
  edited({ elements: changes }, other);
  edited({ elements: { stackTotals: null, 'series:0/labels': null } }, other);
  // Taking both away leaves exactly the text from before, with no helper behind.
  assert.equal(serialize(other), before);
});

test('charts that leave their markers to the program keep the symbols when these grow or take a color', () => {
  const root = madeChart('markedLine');
  // Without a marker element the program picks a symbol by the place of the series: a diamond for
  // the first and a square for the second.
  for (const { series } of seriesOf(root)) removeChildren(series, 'marker');
  const symbolsOf = ({ groups: [group] }: Chart) =>
    group!.series.map(({ marker, points }) => [marker?.symbol, points[1]?.marker?.symbol]);
  const fill = { type: 'solid', color: '#00ff00' } as const;
  const elements = { 'series:1': { markerSize: 12 }, 'series:0/point:1': { fill } };
  // A changed marker has to be written out, and with the symbol that was seen until then. The
  // point of South has no change of its own and so gets no marker.
  assert.deepEqual(symbolsOf(edited({ elements }, root)), [
    ['diamond', 'diamond'],
    ['square', undefined],
  ]);
});

test('the kind that a chart already has changes nothing of it', () => {
  const root = madeChart('column');
  // Settings that painting the series again would overwrite.
  edited({ elements: { 'series:0': { gapWidth: 30, fill: { type: 'none' } } } }, root);
  const before = serialize(root);
  edited({ form: 'column' }, root);
  assert.equal(serialize(root), before);
});

test('a point is told as it is drawn, with what it has of its series', () => {
  // The edit stays in the root, so the calls with the same line add up.
  const toldOf = (root: LosslessNode, elements: ChartEdit['elements']) => {
    const { points } = factsOf(edited({ elements }, root));
    // The look is taken from how the point is drawn, and the marker from what can be set.
    const { format, now } = points.find(({ name }) => name === 'series:0/point:1')!;
    return [format.fill?.color, format.outline?.color, format.outline?.widthPt, now.marker];
  };
  const line = madeChart('markedLine');
  const red = { outline: { color: '#ff0000' }, fill: { type: 'solid', color: '#0000ff' } } as const;
  applyChartEdit(line, { elements: { 'series:0': red } }, { cells });
  const wide = { 'series:0/point:1': { outline: { widthPt: 5 } } } as const;
  // Only the width is the point's own; both colors and the circle come from its series.
  assert.deepEqual(toldOf(line, wide), ['#0000ff', '#ff0000', 5, 'circle']);
  const green = { 'series:0/point:1': { fill: { type: 'solid', color: '#00ff00' } } } as const;
  // The width of 5 is still there from the call before, and a new fill doesn't touch the outline.
  assert.deepEqual(toldOf(line, green), ['#00ff00', '#ff0000', 5, 'circle']);
  const bare = { 'series:0/point:1': { marker: 'none' } } as const;
  // Without a marker there is nothing to fill, but the line of the point keeps its outline.
  assert.deepEqual(toldOf(line, bare), [undefined, '#ff0000', 5, 'none']);
  assert.equal(toldOf(madeChart('line'), wide)[0], undefined);
  const total = { 'series:0/point:1': { isTotal: true } } as const;
  const fall = factsOf(edited({ elements: total }, madeChart('waterfall')));
  // The table has no falls, so the rises share one color and the total has the second.
  assert.equal(new Set(fall.points.map(({ format }) => format.fill?.color)).size, 2);
});
