/*
 * Draws whole charts from short pieces of chart XML and checks what comes out, so reading, layout
 * and painting are tested together rather than one by one. Most tests build a plot with
 * `seriesOf`, `axisIds` and `axesOf`, hand it to `drawnChart`, and look at two results:
 * `primitives`, the shapes and texts in the order of painting, and `places`, the boxes and
 * outlines of named elements. Names such as `series:0/point:1` tie the two together, so changing
 * how painters name their marks breaks many tests at once. The tests share no state, and y grows
 * downwards throughout.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { secondPoints } from '#charts/layout/second-plot.ts';
import { elementAt, placeOf } from '#charts/model/places.ts';
import { drawChart } from '#charts/paint-chart.ts';
import { readChart } from '#charts/read/read-chart.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import {
  axesOf,
  axisIds,
  boxOf,
  chartBox,
  chartMeasure,
  chartTheme,
  drawnChart,
  filledWith,
  numbers,
  seriesOf,
  textsOf,
} from '#test-support/documents/drawn-chart.ts';

/**
 * Bars are compared by their middles, as their width has no part in where a date stands.
 */
const middleOf = ({ x, width }: { x: number; width: number }) => x + width / 2;

test('dates stand at their true distances, one label for a step of the calendar', () => {
  const days = [45_292, 45_293, 45_296]; // 1, 2 and 5 January 2024
  const dates = `<cat>${numbers(days, 'd mmm')}</cat>`;
  const bars = `<barChart>${seriesOf(0, [1, 1, 1], dates)}${axisIds}</barChart>${axesOf('<auto val="1"/>')}`;
  const { primitives, places } = drawnChart(bars);
  const [first, second, last] = [0, 1, 2].map(index => middleOf(boxOf(places, `series:0/point:${index}`)));
  // The third day is four days after the first and the second is one day after it, so the
  // distances are as 4 to 1.
  assert.ok(Math.abs(last! - first! - 4 * (second! - first!)) < 1e-6);
  assert.deepEqual(textsOf(primitives, 'axis:0'), ['1 Jan', '2 Jan', '3 Jan', '4 Jan', '5 Jan']);
  // Without `auto` the same cells are taken as names: three labels at equal steps, and none for
  // the days between.
  const named = drawnChart(bars.replace('<auto val="1"/>', '')).primitives;
  assert.deepEqual(textsOf(named, 'axis:0'), ['1 Jan', '2 Jan', '5 Jan'], 'an axis of names has no gaps');
  // Parts of a day, 0.25 being 6:00. They all fall on one day, yet each keeps its own label.
  const times = bars.replace(dates, `<cat>${numbers([0.25, 0.5, 0.75], 'h:mm')}</cat>`);
  assert.deepEqual(textsOf(drawnChart(times).primitives, 'axis:0'), ['6:00', '12:00', '18:00']);
});

test('a trendline over dates goes as far as these, and rises with their distances', () => {
  const trend = '<trendline><trendlineType val="linear"/><dispRSqr val="0"/><dispEq val="1"/></trendline>';
  const dates = `<cat>${numbers([45_292, 45_293, 45_296], 'd mmm')}</cat>`;
  // The numbers 2, 4 and 10 on days 1, 2 and 5 are exactly y = 2x. Counted as points 1, 2 and 3
  // they would give another slope and a constant.
  const line = `<lineChart>${seriesOf(0, [2, 4, 10], trend + dates)}${axisIds}</lineChart>${axesOf('<auto val="1"/>')}`;
  const { primitives, places } = drawnChart(line);
  const endOf = (name: string) => places.find(({ element }) => element === name)!.outline!.points.at(-1)!.x;
  // Nothing sends the trendline forward, so it has to end at the same x as the line of its series.
  assert.ok(Math.abs(endOf('series:0/trendline:0') - endOf('series:0')) < 1e-6);
  assert.equal(textsOf(primitives, 'series:0/trendline:0/label').join(''), 'y = 2x');
});

test('names of several levels, units and the data table tell what the axes do', () => {
  // An empty name leaves its `pt` out altogether, which is how a file says that the name before
  // goes on: 2023 spans two quarters.
  const level = (names: string[]) =>
    `<lvl>${names.map((name, at) => (name ? `<pt idx="${at}"><v>${name}</v></pt>` : '')).join('')}</lvl>`;
  const levels = `<cat><multiLvlStrRef><multiLvlStrCache><ptCount val="4"/>${level(['Q1', 'Q2', 'Q1', 'Q2'])}${level(['2023', '', '2024', ''])}</multiLvlStrCache></multiLvlStrRef></cat>`;
  const bars = `<barChart>${seriesOf(0, [1000, 2000, 3000, 4000], levels)}${axisIds}</barChart>`;
  const units = '<dispUnits><builtInUnit val="thousands"/><dispUnitsLbl/></dispUnits>';
  const { primitives } = drawnChart(bars + axesOf('', units));
  // The inner level comes first, then each year once.
  assert.deepEqual(textsOf(primitives, 'axis:0'), ['Q1', 'Q2', 'Q1', 'Q2', '2023', '2024']);
  // A step of 500 is written as 0.5, since the unit divides by a thousand.
  assert.deepEqual(textsOf(primitives, 'axis:1').slice(0, 2), ['0', '0.5']);
  assert.deepEqual(textsOf(primitives, 'axis:1/unit'), ['Thousands']);
  const table = drawnChart(`${bars}${axesOf()}<dTable><showKeys val="1"/></dTable>`);
  assert.deepEqual(textsOf(table.primitives, 'dataTable'), [
    ...['Q1', 'Q2', 'Q1', 'Q2'],
    ...['S0', '1000', '2000', '3000', '4000'],
  ]);
  // The table names the categories already, so the axis doesn't repeat them.
  assert.deepEqual(textsOf(table.primitives, 'axis:0'), []);
});

test('piled bars tell their shares and their sums', () => {
  const shares = '<dLbls><showVal val="0"/><showPercent val="1"/></dLbls>';
  const series = seriesOf(0, [30, 1], shares) + seriesOf(1, [-10, 3]);
  const bars = `<barChart><grouping val="stacked"/>${series}${axisIds}</barChart>${axesOf()}`;
  const around = '<extLst><ext><stackTotals/></ext></extLst>';
  const { primitives } = drawnChart(bars, { around });
  // Shares go by sizes without their signs: 30 of 30 + 10 is 75%.
  assert.deepEqual(textsOf(primitives, 'series:0/point:0/label'), ['75%']);
  // In the first category what lies above zero and what lies below are summed apart, 30 and -10.
  // The second has only 1 + 3.
  assert.deepEqual(textsOf(primitives, 'stackTotals'), ['30', '-10', '4']);
});

test('labels tell what they were asked to, in the color of their number format', () => {
  // Turns the value off, so that a label shows nothing but what a case asks for.
  const flags = (shown: string) => `<showVal val="0"/>${shown}`;
  const rich = (text: string) => `<tx><rich><p><r><t>${text}</t></r></p></rich></tx>`;
  // Texts from a range of cells, with one for the first point alone.
  const cells =
    '<extLst><ext><datalabelsRange><f>B1</f><dlblRangeCache><ptCount val="2"/><pt idx="0"><v>low</v></pt></dlblRangeCache></datalabelsRange></ext></extLst>';
  // Each case looks at the label of the first point, whose value is -5. The first takes the flag
  // that hides the value out again, the fourth fills fields within a text, and the last takes its
  // text from the range.
  const cases: [labels: string, text: string, color?: string][] = [
    [flags('<showVal val="1"/>').replace('<showVal val="0"/>', ''), '-5'],
    [flags('<showSerName val="1"/><showCatName val="1"/><separator>; </separator>'), 'S0; 1'],
    ['<numFmt formatCode="0.0;[Red]-0.0"/><showVal val="1"/>', '-5.0', '#FF0000'],
    [`<dLbl><idx val="0"/>${rich('[VALUE] of [SERIES NAME]')}</dLbl>`, '-5 of S0'],
    ['<extLst><ext><showDataLabelsRange val="1"/></ext></extLst>', 'low'],
  ];
  for (const [labels, text, color] of cases) {
    const series = seriesOf(0, [-5, 3], `${cells}<dLbls>${labels}</dLbls>`);
    const { primitives } = drawnChart(`<barChart>${series}${axisIds}</barChart>${axesOf()}`);
    const shown = primitives.filter(
      each => each.kind === 'text' && each.source?.element === 'series:0/point:0/label',
    );
    // A label may be painted as several texts, one for each of its pieces, so they are joined
    // before the comparison.
    assert.equal(textsOf(shown).join(''), text, labels);
    if (color) assert.ok(shown.every(each => each.kind === 'text' && each.font.color === color));
  }
});

test('trendlines stand in the legend, go on beyond their data and tell their equation', () => {
  const trend =
    '<trendline><trendlineType val="linear"/><forward val="2"/><dispRSqr val="1"/><dispEq val="1"/></trendline>';
  const lines = (inside: string) =>
    drawnChart(`<lineChart>${seriesOf(0, [3, 5, 7], inside)}${axisIds}</lineChart>${axesOf()}`, {
      more: '<legend/>',
    });
  const { primitives, places } = lines(trend);
  // The values 3, 5 and 7 at 1, 2 and 3 lie exactly on y = 2x + 1, so the fit is perfect. The
  // second line follows at once because the texts are joined.
  assert.equal(textsOf(primitives, 'series:0/trendline:0/label').join(''), 'y = 2x + 1R2 = 1');
  // Entry 0 is the series itself, so its trendline comes next.
  assert.deepEqual(textsOf(primitives, 'legend/entry:1'), ['Linear (S0)']);
  // Puts the look of the line in front of the type by replacing the opening of that tag.
  const dots = '<spPr><a:ln cap="rnd"><a:prstDash val="sysDot"/></a:ln></spPr><trendlineType';
  const dotted = lines(trend.replace('<trendlineType', dots)).primitives;
  // The key in the legend has to be dotted with round ends too, like the line for which it stands.
  const key = dotted.find(({ kind, source }) => kind === 'path' && source?.element === 'legend/entry:1');
  assert.ok(key?.kind === 'path' && key.dash && key.lineCap === 'round');
  const [line, plot] = [boxOf(places, 'series:0/trendline:0'), boxOf(places, 'plot')];
  // Two steps forward lead well past the last point, here by more than 20 points.
  assert.ok(line.x + line.width > boxOf(places, 'series:0').x + boxOf(places, 'series:0').width + 20);
  // At x = 5 the trend reaches 11, beyond the highest value of 7, so the axes have to make room
  // for the line and not only for the data.
  assert.ok(line.y >= plot.y && line.x + line.width <= plot.x + plot.width + 1e-6);
});

test('a line goes on over #N/A, and over blank cells as the chart says', () => {
  // Five cells of which the third is left out. `PT` is replaced by nothing, for a blank cell, or
  // by the error.
  const values =
    '<numRef><numCache><ptCount val="5"/>PT<pt idx="0"><v>1</v></pt><pt idx="1"><v>2</v></pt><pt idx="3"><v>4</v></pt><pt idx="4"><v>5</v></pt></numCache></numRef>';
  const na = '<pt idx="2"><v>#N/A</v></pt>';
  const option =
    '<extLst><ext><dataDisplayOptions16><dispNaAsBlank val="1"/></dataDisplayOptions16></ext></extLst>';
  // A blank cell breaks the line by default and `span` closes it. The error is passed over even
  // where blanks count as zero, and breaks the line only if the option makes it a blank.
  const cases: readonly [point: string, more: string, runs: number][] = [
    ['', '', 2],
    ['', '<dispBlanksAs val="span"/>', 1],
    [na, '', 1],
    [na, '<dispBlanksAs val="zero"/>', 1],
    [na, option, 2],
  ];
  for (const [point, more, runs] of cases) {
    const series = `<ser><idx val="0"/><val>${values.replace('PT', point)}</val></ser>`;
    const { primitives } = drawnChart(`<lineChart>${series}${axisIds}</lineChart>${axesOf()}`, { more });
    // Each unbroken run is a path of its own, so counting paths counts runs.
    const drawn = primitives.filter(({ kind, source }) => kind === 'path' && source?.element === 'series:0');
    assert.equal(drawn.length, runs, point + more);
  }
});

test('what leads to values beyond the ends of an axis is cut at the edge of the plot, and not bent along it', () => {
  // The middle value of 25 lies far above the end of the axis at 10.
  const ends = '<scaling><min val="0"/><max val="10"/></scaling>';
  const line = `<lineChart>${seriesOf(0, [5, 25, 5], '<marker><symbol val="circle"/></marker>')}${axisIds}</lineChart>`;
  const { places } = drawnChart(line + axesOf('', ends));
  const [plot, series] = [boxOf(places, 'plot'), placeOf(places, 'series:0')!];
  // The line starts halfway up at 5 of 10 and is cut at the upper edge, so its box is half the
  // plot. The 4 points leave room for the width of the line.
  assert.ok(Math.abs(series.box.y - plot.y) < 4 && series.box.height < plot.height / 2 + 4);
  const [start, top] = series.outline!.points;
  // From 5 to the edge at 10 are 5 units, from 5 to the uncut 25 are 20. The outline keeps the
  // true point, and were the line bent along the edge, this would be 1.
  const height = (start!.y - plot.y) / (start!.y - top!.y);
  assert.ok(Math.abs(height - 5 / 20) < 1e-6, 'the line is as steep as its numbers');
  const points = places.flatMap(({ element }) => /point:\d$/.exec(element) ?? []);
  assert.deepEqual(points, ['point:0', 'point:2'], 'a point beyond the axis isn’t seen');
});

test('labels around a pie stand apart, inside of the chart', () => {
  const labels = '<dLbls><dLblPos val="outEnd"/><showVal val="1"/></dLbls>';
  // Six slices of 1 beside one of 100 are a few degrees each, so their labels would lie on each
  // other if they all stayed where they belong.
  const pie = `<pieChart>${seriesOf(0, [100, 1, 1, 1, 1, 1, 1], labels)}</pieChart>`;
  const { places } = drawnChart(pie);
  const boxes = places.filter(({ element }) => element.endsWith('/label')).map(({ box }) => box);
  assert.equal(boxes.length, 7);
  for (const [index, one] of boxes.entries()) {
    assert.ok(one.x >= 0 && one.y >= -1 && one.x + one.width <= 400 && one.y + one.height <= 301);
    for (const other of boxes.slice(index + 1)) {
      // How far two boxes share room in either direction, negative if they are apart. They cover
      // each other only if both are positive, hence the `||` below.
      const [across, down] = [
        Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x),
        Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y),
      ];
      assert.ok(across <= 0.5 || down <= 1, `${JSON.stringify([one, other])} lie on each other`);
    }
  }
});

test('a second pie takes the points that its split names', () => {
  const values = [50, 8, 30, 5, 7];
  // `points` matters for `cust` alone; the other splits have to ignore it.
  const plan = { form: 'pie', points: [0, 3], size: 75, gapWidth: 100 } as const;
  // Left to itself, the split takes the last two of these five.
  assert.deepEqual(secondPoints({ values }, { ...plan, split: 'auto' }), [3, 4]);
  assert.deepEqual(secondPoints({ values }, { ...plan, split: 'pos', at: 1 }), [4]);
  // Values below 8 go to the second pie, and the 8 itself stays.
  assert.deepEqual(secondPoints({ values }, { ...plan, split: 'val', at: 8 }), [3, 4]);
  // The values add up to 100, so they are their own percentages, and 8, 5 and 7 are below 10.
  assert.deepEqual(secondPoints({ values }, { ...plan, split: 'percent', at: 10 }), [1, 3, 4]);
  assert.deepEqual(secondPoints({ values }, { ...plan, split: 'cust' }), [0, 3]);
});

test('the pointer finds the topmost element, lines only where they run', () => {
  const marks = `<barChart>${seriesOf(0, [4, 4])}${axisIds}</barChart><lineChart>${seriesOf(1, [1, 3])}${axisIds}</lineChart>${axesOf()}`;
  const { places } = drawnChart(marks);
  const [bar, line, plot] = ['series:0/point:0', 'series:1', 'plot'].map(name => boxOf(places, name));
  // The line rises from left to right, so the upper left corner of its box is far from the line
  // itself. A search by boxes alone would find the series there.
  const corner = { x: line!.x + 2, y: line!.y + 2 };
  assert.equal(elementAt(places, { x: middleOf(bar!), y: bar!.y + 4 }), 'series:0/point:0');
  assert.notEqual(elementAt(places, corner), 'series:1', 'above the line');
  assert.equal(elementAt(places, { x: middleOf(line!), y: line!.y + line!.height / 2 }), 'series:1');
  // Between the two bars and near the upper edge there is nothing but the plot.
  assert.equal(elementAt(places, { x: plot!.x + plot!.width / 2, y: plot!.y + 8 }), 'plot');
  assert.equal(elementAt(places, { x: -20, y: 0 }), undefined);
});

test('texts are written in capitals where the file says so, whatever they are', () => {
  const cap = (value: string) => `<txPr><p><pPr><defRPr cap="${value}"/></pPr></p></txPr>`;
  const names = '<cat><strLit><ptCount val="1"/><pt idx="0"><v>Straße</v></pt></strLit></cat>';
  // The category axis refuses capitals and the value axis asks for them, while the chart around
  // them asks for capitals everywhere.
  const plot = `<barChart>${seriesOf(0, [3], names)}${axisIds}</barChart>${axesOf(cap('none'), cap('all'))}`;
  const { primitives } = drawnChart(plot, { around: cap('all'), more: '<legend/>' });
  const texts = textsOf(primitives);
  // The axis' own setting wins over that of the chart.
  assert.ok(texts.includes('Straße') && texts.includes('S0'));
  // With that setting gone, the one of the chart applies. The ß becomes SS, so the text grows
  // longer and has to be measured in capitals.
  const all = textsOf(drawnChart(plot.replace(cap('none'), ''), { around: cap('all') }).primitives);
  assert.ok(all.includes('STRASSE'));
});

test('slices come out of the outermost ring alone', () => {
  // Both rings ask for the same explosion, so a difference between them comes from their position
  // alone.
  const ring = (index: number) => seriesOf(index, [1, 1], '<explosion val="50"/>');
  const { places } = drawnChart(`<doughnutChart>${ring(0)}${ring(1)}<holeSize val="50"/></doughnutChart>`);
  const gap = (series: number) => {
    // Two equal slices that start at the top: the first fills the right half and the second the
    // left one.
    const [right, left] = [0, 1].map(point => boxOf(places, `series:${series}/point:${point}`));
    return Math.round(right!.x - left!.x - left!.width);
  };
  // The halves of the inner ring still touch, while those of the outer one have moved apart.
  assert.deepEqual([gap(0), gap(1) > 20], [0, true]);
});

test('edges that the file raises are lit on flat marks', () => {
  // The bevel is given in EMU, 12,700 to a point: 5 points wide and 2 high.
  const raised =
    '<spPr><solidFill><srgbClr val="00FF00"/></solidFill><sp3d><bevelT w="63500" h="25400"/></sp3d></spPr>';
  const { primitives } = drawnChart(`<barChart>${seriesOf(0, [3], raised)}${axisIds}</barChart>${axesOf()}`);
  const bar = primitives.filter(({ source }) => source?.element === 'series:0/point:0');
  // The first shape is the bar itself, and those after it are its edges, each with a gradient for
  // the light.
  assert.ok(bar.length > 1 && bar.slice(1).every(each => each.kind === 'path' && each.gradient));
});

test('bars below zero turn white, and thousands of them are drawn as what one sees of them', () => {
  const inverted = seriesOf(0, [2, -2], '<invertIfNegative val="1"/>');
  const plot = (series: string) => `<barChart>${series}${axisIds}</barChart>${axesOf()}`;
  const { primitives } = drawnChart(plot(inverted));
  assert.equal(filledWith(primitives, chartTheme.colors.accent1).length, 1);
  assert.equal(filledWith(primitives, '#FFFFFF').length, 2, 'the sheet and a bar');
  const many = drawnChart(
    plot(
      seriesOf(
        0,
        Array.from({ length: 20_000 }, (_, index) => index % 7),
      ),
    ),
  );
  // One shape for each value would make 20,000. Columns of a quarter of a point across a chart 400
  // wide are at most 1,600, which leaves room for axes and texts.
  assert.ok(many.primitives.length < 3000);
  // A single high value among low ones, which thinning by every so many points would most likely
  // lose.
  const wave = Array.from({ length: 20_000 }, (_, index) => (index === 9000 ? 50 : index % 7));
  const line = drawnChart(`<lineChart>${seriesOf(0, wave)}${axisIds}</lineChart>${axesOf()}`);
  const path = line.primitives.find(each => each.kind === 'path' && each.source?.element === 'series:0');
  assert.ok(path?.kind === 'path' && path.commands.length < 8000);
  // A peak of 50 on an axis up to 60 takes five sixths of the height of the plot, and a tenth less
  // is let pass.
  assert.ok(path.height > 0.9 * boxOf(line.places, 'plot').height * (50 / 60), 'its peak is still there');
});

/** A scatter chart whose numbers across grow by powers of ten. */
const decades = (inside: string, values = [1, 2, 3]) => {
  // The two axes have the ids 1 and 2, so `3 - id` names the other one as the axis that each
  // crosses.
  const axis = (id: number, side: string, scaling = '') =>
    `<valAx><axId val="${id}"/><scaling>${scaling}</scaling><axPos val="${side}"/><crossAx val="${3 - id}"/></valAx>`;
  // Each x is ten times the one before, so the points stand at equal steps on the logarithmic
  // axis.
  const series = `<ser><idx val="0"/>${inside}<xVal>${numbers([1e-6, 1e-5, 1e-4])}</xVal><yVal>${numbers(values)}</yVal></ser>`;
  return drawnChart(
    `<scatterChart>${series}${axisIds}</scatterChart>${axis(1, 'b', '<logBase val="10"/>')}${axis(2, 'l')}`,
  );
};

test('on a logarithmic axis, lines of trends bend unless they follow its steps', () => {
  // A linear trend is straight over x, and therefore bent over its logarithm. A logarithmic one
  // grows by the same amount with each power of ten.
  const cases: readonly [kind: string, isStraight: boolean][] = [
    ['linear', false],
    ['log', true],
  ];
  for (const [kind, isStraight] of cases) {
    const { places } = decades(`<trendline><trendlineType val="${kind}"/></trendline>`);
    const { points } = places.find(({ element }) => element === 'series:0/trendline:0')!.outline!;
    const [start, end] = [points[0]!, points.at(-1)!];
    const slope = (end.y - start.y) / (end.x - start.x);
    // The largest distance of the outline from the straight line between its two ends, which is
    // next to nothing if the trend isn't bent.
    const farthest = Math.max(...points.map(({ x, y }) => Math.abs(y - start.y - slope * (x - start.x))));
    assert.equal(farthest < 0.01, isStraight, kind);
  }
});

test('error bars that reach below zero leave a logarithmic axis to its points, which lie in front of them', () => {
  const bars = (side: string, reach: number) =>
    `<errBars><errDir val="${side}"/><errBarType val="both"/><errValType val="fixedVal"/><val val="${reach}"/></errBars>`;
  // From the first x of 1e-6, a reach of 2e-6 leads to -1e-6, which has no logarithm and so no
  // place on the axis.
  const { places } = decades(bars('x', 2e-6) + bars('y', 0.5));
  const [first, , last] = [0, 1, 2].map(at => boxOf(places, `series:0/point:${at}`));
  // Were the axis stretched to take in that end, the three points would be pushed together at one
  // side.
  assert.ok(last!.x - first!.x > boxOf(places, 'plot').width / 4);
  const middle = { x: last!.x + last!.width / 2, y: last!.y + last!.height / 2 };
  assert.equal(elementAt(places, middle), 'series:0/point:2');
  // Below the marker the upright bar shows, while a little to the left of it there is only the
  // plot.
  assert.equal(elementAt(places, { ...middle, y: middle.y + 12 }), 'series:0/errorBars:y');
  assert.equal(elementAt(places, { x: middle.x - 15, y: middle.y + 12 }), 'plot');
});

test('bars lie where they say so, whatever sides their axes name', () => {
  const { places } = drawnChart(
    `<barChart><barDir val="bar"/><grouping val="clustered"/>${seriesOf(0, [4, 8])}${axisIds}</barChart>${axesOf()}`,
  );
  const [short, long] = [0, 1].map(at => boxOf(places, `series:0/point:${at}`));
  // The values show in the widths, as 8 is twice 4, and the heights are the thickness of the bars
  // and stay alike.
  assert.ok(long!.width > 1.5 * short!.width && Math.abs(long!.height - short!.height) < 1);
});

test('a title stays on its chart wherever it was put, and breaks where its text does', () => {
  // Sizes are in hundredths of a point, so 1000 is 10 points.
  const run = (text: string, bold: number) => `<r><rPr sz="1000" b="${bold}"/><t>${text}</t></r>`;
  const rich = `<tx><rich><bodyPr/><p>${run('Calls', 1)}${run('\nof the whole month', 0)}</p></rich></tx>`;
  // Nine tenths of a width of 400 is 360, too far right for a title more than 80 wide, so it has
  // to be moved back.
  const place = '<layout><manualLayout><xMode val="edge"/><x val="0.9"/></manualLayout></layout>';
  const bars = `<barChart>${seriesOf(0, [1, 2])}${axisIds}</barChart>`;
  const { primitives, places } = drawnChart(bars + axesOf(`<title>${rich}${place}</title>`));
  assert.deepEqual(textsOf(primitives, 'axis:0/title'), ['Calls', 'of the whole month']);
  const { x, width } = boxOf(places, 'axis:0/title');
  assert.ok(width > 80 && x + width <= 400 + 1e-6, `${x} ${width}`);
});

test('axes tell what they show, also where the chart leaves that to the program', () => {
  const days = `<cat>${numbers([45_292, 45_293, 45_296], 'd mmm')}</cat>`;
  const series = seriesOf(0, [10, 30, 87], days) + axisIds;
  const axes = axesOf('<auto val="1"/>');
  const scaleIn = (plot: string, axis: string) =>
    drawnChart(plot + axes).places.find(({ element, scale }) => element === axis && scale)?.scale;
  const bars = `<barChart>${series}</barChart>`;
  // The file gives no ends or steps, so these are worked out from the data: 87 leads to an axis up
  // to 100.
  assert.deepEqual(scaleIn(bars, 'axis:1'), { min: 0, max: 100, majorUnit: 10, minorUnit: 2 });
  // An axis of dates tells its first and last day as serial numbers, with no steps.
  assert.deepEqual(scaleIn(bars, 'axis:0'), { min: 45_292, max: 45_296 });
  const others = [`<radarChart>${series}</radarChart>`, `<bar3DChart>${series}</bar3DChart>`];
  // Painters of other kinds of charts have to report their scales as well, or there is nothing to
  // read here.
  for (const plot of others) assert.equal(scaleIn(plot, 'axis:1')?.min, 0, plot);
});

test('names sent to the lower numbers stand beside them, and numbers have the color of their format', () => {
  const bars = `<barChart>${seriesOf(0, [-5, 10])}${axisIds}</barChart>`;
  const format = '<numFmt formatCode="0;[Red]-0" sourceLinked="0"/>';
  // With `maxMin` the axis is turned round, its low numbers are at the top, and names sent to
  // `low` go there. `high` then means the bottom.
  for (const [order, sent, isAbove] of [
    ['minMax', 'low', false],
    ['maxMin', 'low', true],
    ['maxMin', 'high', false],
  ] as const) {
    const values = `<scaling><orientation val="${order}"/></scaling>${format}`;
    const { primitives } = drawnChart(bars + axesOf(`<tickLblPos val="${sent}"/>`, values));
    const texts = (axis: string) =>
      primitives.flatMap(each => (each.kind === 'text' && each.source?.element === axis ? [each] : []));
    const [name] = texts('axis:0');
    const numbers = texts('axis:1');
    // Above means that the name has a smaller y than the topmost number, give or take a point.
    assert.equal(name!.y < Math.min(...numbers.map(({ y }) => y)) + 1, isAbove, `${order} ${sent}`);
    const red = numbers.filter(({ font }) => font.color === '#FF0000').map(({ text }) => text);
    assert.deepEqual(
      red,
      numbers.map(({ text }) => text).filter(text => text.startsWith('-')),
    );
  }
});

test('bubbles with a single size are alike', () => {
  // One size for three points: the other two have none in the file.
  const size = '<bubbleSize><numLit><ptCount val="1"/><pt idx="0"><v>1</v></pt></numLit></bubbleSize>';
  const series = `<ser><idx val="0"/><order val="0"/><yVal>${numbers([3, 4, 5])}</yVal>${size}</ser>`;
  const axis = (id: number, side: string) => `<valAx><axId val="${id}"/><axPos val="${side}"/></valAx>`;
  const plot = `<bubbleChart>${series}${axisIds}</bubbleChart>${axis(1, 'b')}${axis(2, 'l')}`;
  const { places } = drawnChart(plot);
  const widths = [0, 1, 2].map(index => Math.round(boxOf(places, `series:0/point:${index}`).width));
  // The bubbles have to be of a visible size too, since three widths of 0 would also be alike.
  assert.ok(widths[0]! > 10 && new Set(widths).size === 1, String(widths));
});

test('texts beside an upright axis are turned as the chart says, and take only that room', () => {
  const bars = `<barChart>${seriesOf(0, [10_000_000, 20_000_000])}${axisIds}</barChart>`;
  const plotLeft = (degrees: number) => {
    // Angles in the file are in 60,000ths of a degree.
    const turned = `<txPr><bodyPr rot="${degrees * 60_000}" vert="horz"/></txPr>`;
    const { primitives, places } = drawnChart(bars + axesOf('', turned));
    const numbers = primitives.flatMap(each =>
      each.kind === 'text' && each.source?.element === 'axis:1' ? [each.transform?.rotation ?? 0] : [],
    );
    // Each number on the axis is turned, and by the same angle.
    assert.deepEqual([...new Set(numbers)], [degrees]);
    return boxOf(places, 'plot').x;
  };
  const [level, upright, slanted] = [plotLeft(0), plotLeft(-90), plotLeft(45)];
  // The plot starts further left the less room the numbers take: upright they need their height,
  // level their full width, and slanted something between the two.
  assert.ok(upright < slanted && slanted < level, `${upright} ${slanted} ${level}`);
});

test('a solid pie begins where its view turns it', () => {
  const pie = `<pie3DChart>${seriesOf(0, [1, 3])}</pie3DChart>`;
  const middle = (turn: number) => {
    // The view stands beside the plot area and not in it, so the chart is put together, read and
    // drawn here step by step.
    const root = `<chart><view3D><rotX val="30"/><rotY val="${turn}"/></view3D><plotArea>${pie}</plotArea></chart>`;
    const chart = readChart(parseXmlText(`<chartSpace>${root}</chartSpace>`), {
      theme: chartTheme,
      colors: {},
    })!;
    const source = { part: 'chart' };
    const { places } = drawChart(chart, chartBox, {
      measure: chartMeasure,
      colors: chartTheme.colors,
      source,
    });
    return middleOf(boxOf(places, 'series:0/point:0'));
  };
  // The first slice is 1 of 4, a quarter that runs clockwise from the top. Half a turn takes it to
  // the opposite side of the middle, which is at 200.
  assert.ok(middle(0) > 200 && middle(180) < 200, 'a quarter at the upper right, then at the lower left');
});

test('numbers that are missing stay so in charts that came as JSON', () => {
  // The gaps are at different points: the third has no x and the second no y.
  const places = `<xVal>${numbers([1, 2, '', 4])}</xVal><yVal>${numbers([5, '', 6, 7])}</yVal>`;
  const labels = '<dLbls><showVal val="1"/></dLbls>';
  // Keeps the value axis alone from the usual pair, as a scatter chart has numbers across too.
  const axes = `<valAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></valAx>${axesOf().split('</catAx>')[1]}`;
  const trend = '<trendline><trendlineType val="linear"/></trendline>';
  for (const plot of [
    `<scatterChart><ser>${places}</ser>${axisIds}</scatterChart>${axes}`,
    `<barChart>${seriesOf(0, [1, '', 3], labels)}${axisIds}</barChart>${axesOf()}`,
    `<lineChart>${seriesOf(0, [4, '', 6], trend)}${axisIds}</lineChart>${axesOf()}`,
  ]) {
    const root = parseXmlText(`<chartSpace><chart><plotArea>${plot}</plotArea></chart></chartSpace>`);
    const chart = readChart(root, { theme: chartTheme, colors: {} })!;
    const host = { measure: chartMeasure, colors: chartTheme.colors, source: { part: 'chart' } };
    // JSON knows no `undefined` in lists and writes `null` instead, so code that asks for
    // `undefined` alone would take a missing number for a present one.
    const [own, sent] = [chart, JSON.parse(JSON.stringify(chart))].map(each =>
      drawChart(each, chartBox, host),
    );
    assert.deepEqual(sent!.primitives, own!.primitives);
  }
});

test('a point whose marker was taken away has none, whatever its series has', () => {
  // The second point overrides the circle of its series with `none`.
  const bare = '<dPt><idx val="1"/><marker><symbol val="none"/></marker></dPt>';
  const look = `<marker><symbol val="circle"/></marker>${bare}`;
  const { primitives } = drawnChart(
    `<lineChart>${seriesOf(0, [5, 6, 7], look)}${axisIds}</lineChart>${axesOf()}`,
  );
  // Collects the points that have painted something. A marker may consist of several shapes, hence
  // the set below.
  const marked = primitives.flatMap(({ source }) => /point:\d$/.exec(source?.element ?? '') ?? []);
  assert.deepEqual([...new Set(marked)], ['point:0', 'point:2']);
});
