/*
 * Draws small charts from markup and checks where their parts land on the page. A test puts its
 * plot together from strings, hands it to drawnChart, and looks at one or both of its results: the
 * primitives, which are painted, and the places, by which placeOf and elementAt find an element or
 * what lies under a point. Names such as axis:1 or series:0/point:2 tie the two together. The
 * tests share no changing state; those that need another size spread chartBox into a box of their
 * own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { elementAt, placeOf } from '#charts/model/places.ts';
import { boxesOverlap } from '#painting/scene/affine.ts';
import {
  axesOf,
  axisIds,
  chartBox,
  chartMeasure,
  drawnChart,
  filledWith,
  numbers,
  seriesOf,
  textsOf,
} from '#test-support/documents/drawn-chart.ts';
import type { Box, Primitive, TextPrimitive } from '#types/scene.ts';

/**
 * Leaves out the axes that axisIds refers to, so callers add axesOf() behind it.
 */
const bars = (series: string, more = '') =>
  `<barChart><barDir val="col"/><grouping val="clustered"/>${series}${more}${axisIds}</barChart>`;

/** Where each text of an element stands, as far as it is level. */
function boxesOf(primitives: readonly Primitive[], element: string): readonly Box[] {
  // The y of a text is its baseline, so its box begins one font size above it and leaves out what
  // hangs below. A turn isn't taken into account: tests whose names may be turned look at places
  // instead, or skip them. The element has to match exactly, without those nested in it.
  return primitives
    .filter((each): each is TextPrimitive => each.kind === 'text' && each.source?.element === element)
    .map(({ x, y, text, font }) => ({
      x,
      y: y - font.size,
      width: chartMeasure.measure(text, font),
      height: font.size,
    }));
}

test('a gradient runs over all gridlines together', () => {
  // Angles in this markup are 60000ths of a degree: 5400000 is 90, so the gradient runs down the
  // page, from one level gridline to the next.
  const stops = '<gs pos="0"><srgbClr val="FF0000"/></gs><gs pos="100000"><srgbClr val="0000FF"/></gs>';
  const look = `<spPr><ln><gradFill><gsLst>${stops}</gsLst><lin ang="5400000"/></gradFill></ln></spPr>`;
  const { primitives, places } = drawnChart(
    bars(seriesOf(0, [1, 2, 9])) + axesOf('', `<majorGridlines>${look}</majorGridlines>`),
  );
  const lines = primitives.filter(({ source }) => source?.element === 'axis:1/gridlines');
  assert.equal(lines.length, 1);
  // A single level line has hardly any height; more than 100 shows that one path holds the lines
  // of the whole plot, over which the gradient can run.
  assert.ok(lines[0]!.kind === 'path' && lines[0].height > 100 && lines[0].strokeGradient);
  const own = places.filter(({ element }) => element === 'axis:1/gridlines');
  const [{ box }, second] = [own[0]!, own[1]!];
  const x = box.x + 5;
  // Though painted as one path, each line keeps a place of its own: a point 1 below it still hits,
  // one 12 below it doesn't. A common box around all lines would fail the second check.
  assert.equal(elementAt(places, { x, y: second.box.y + 1 }), 'axis:1/gridlines');
  assert.notEqual(elementAt(places, { x, y: second.box.y + 12 }), 'axis:1/gridlines');
});

test('axes on which all series are hidden don’t show', () => {
  // The category axis is deleted here, so only the value axis at the right can show texts. With no
  // series, nothing is left for it to measure.
  const second = (series: string) =>
    `<lineChart><grouping val="standard"/>${series}<axId val="3"/><axId val="4"/></lineChart>` +
    '<catAx><axId val="3"/><delete val="1"/><axPos val="b"/><crossAx val="4"/></catAx>' +
    '<valAx><axId val="4"/><axPos val="r"/><crossAx val="3"/><crosses val="max"/></valAx>';
  // Axes are numbered as they stand in the markup: axesOf brings 0 and 1, the second chart 2 and
  // 3. Its axes therefore have to come after the others.
  const textsBeside = (series: string) => {
    const { primitives } = drawnChart(bars(seriesOf(0, [1, 2, 9])) + axesOf() + second(series));
    return ['axis:1', 'axis:3'].map(axis => textsOf(primitives, axis).length > 0);
  };
  assert.deepEqual(textsBeside(seriesOf(1, [50, 60])), [true, true]);
  assert.deepEqual(textsBeside(''), [true, false]);
});

test('the plot of a pie has the fill that it was given', () => {
  // It follows the pie instead of standing in it, and so belongs to the plot area and not to a
  // slice.
  const fill = '<spPr><solidFill><srgbClr val="FFEE00"/></solidFill></spPr>';
  const { primitives } = drawnChart(`<pieChart>${seriesOf(0, [1, 2])}</pieChart>${fill}`);
  assert.equal(filledWith(primitives, '#ffee00').length, 1);
});

test('between gridlines lies the plot', () => {
  const { places } = drawnChart(
    bars(seriesOf(0, [1, 2, 9])) + axesOf('', '<majorGridlines/><delete val="0"/>'),
  );
  const lines = places.filter(({ element }) => element === 'axis:1/gridlines');
  assert.ok(lines.length > 3);
  // The first line is passed over, as it may lie at the very edge of the plot, where no plot is
  // left on one side of it.
  const [, first, second] = lines.map(({ box }) => box);
  // Five from the left edge the point has to miss the bars, too, or elementAt could name one of
  // them instead of the plot.
  const x = placeOf(places, 'plot')!.box.x + 5;
  assert.equal(elementAt(places, { x, y: first!.y }), 'axis:1/gridlines');
  assert.equal(elementAt(places, { x, y: (first!.y + second!.y) / 2 }), 'plot');
});

test('every bubble lies within the plot', () => {
  // The largest bubble, 12, has the lowest value, -17, and the first and last stand at the ends
  // across: where the scales took only the middles into account, these would reach out of the
  // plot.
  const series = `<ser><idx val="0"/><order val="0"/><xVal>${numbers([1, 2, 3, 4])}</xVal><yVal>${numbers([40, 22, -17, 38])}</yVal><bubbleSize>${numbers([5, 9, 12, 3])}</bubbleSize></ser>`;
  // The two axes cross each other: 3 - id gives 2 for axis 1, and 1 for axis 2.
  const axis = (id: number, side: string) =>
    `<valAx><axId val="${id}"/><axPos val="${side}"/><crossAx val="${3 - id}"/></valAx>`;
  const { places } = drawnChart(
    `<bubbleChart>${series}${axisIds}</bubbleChart>${axis(1, 'b')}${axis(2, 'l')}`,
  );
  const plot = placeOf(places, 'plot')!.box;
  for (let index = 0; index < 4; index++) {
    const { x, y, width, height } = placeOf(places, `series:0/point:${index}`)!.box;
    assert.ok(x >= plot.x - 1 && x + width <= plot.x + plot.width + 1, `${index} across`);
    assert.ok(y >= plot.y - 1 && y + height <= plot.y + plot.height + 1, `${index} down`);
  }
});

test('a data table lies below the numbers of lying bars and below dates, its last series first', () => {
  const table = '<dTable><showHorzBorder val="1"/></dTable>';
  const lying = `<barChart><barDir val="bar"/><grouping val="clustered"/>${seriesOf(0, [1, 2])}${seriesOf(1, [3, 4])}${axisIds}</barChart><catAx><axId val="1"/><axPos val="l"/><crossAx val="2"/></catAx><valAx><axId val="2"/><axPos val="b"/><crossAx val="1"/></valAx>${table}`;
  // One day and then six days apart, so that columns that followed the dates would differ clearly
  // in width.
  const days = [45658, 45659, 45665];
  const dated = `<lineChart><grouping val="standard"/>${seriesOf(0, [1, 2, 3], `<cat>${numbers(days, 'd/m/yyyy')}</cat>`)}${axisIds}</lineChart><dateAx><axId val="1"/><axPos val="b"/><crossAx val="2"/></dateAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/></valAx>${table}`;
  for (const [plot, element] of [
    [lying, 'axis:1'],
    [dated, 'axis:0'],
  ] as const) {
    const { primitives } = drawnChart(plot);
    // The axis at the bottom is meant in both cases: the numbers of lying bars are the second axis
    // in the markup, the dates the first.
    const axis = boxesOf(primitives, element);
    assert.ok(axis.length > 1, element);
    for (const cell of boxesOf(primitives, 'dataTable'))
      assert.ok(!axis.some(each => boxesOverlap(each, cell)), element);
  }
  // The pattern keeps the names S0 and S1 and drops the numbers in the cells.
  const names = textsOf(drawnChart(lying).primitives, 'dataTable').filter(text => /^S\d/.test(text));
  assert.deepEqual(names, ['S1', 'S0']);
  const cells = boxesOf(drawnChart(dated).primitives, 'dataTable').slice(0, 3);
  const [one, two, three] = cells.map(({ x, width }) => x + width / 2);
  // The two distances between the middles of three columns may differ by less than 1; at the
  // distances of the dates one would be six times the other.
  assert.ok(Math.abs(two! - one! - (three! - two!)) < 1, 'columns are equally wide');
});

test('names lie where no bars begin, and axes tell each number once', () => {
  // The first argument of axesOf goes into the category axis, the second into the value axis.
  // Turned around, higher values lie further down.
  const reversed = axesOf('', '<scaling><orientation val="maxMin"/></scaling>');
  const { primitives, places } = drawnChart(bars(seriesOf(0, [5, 8, -4])) + reversed);
  // The bar of 5 hangs down from zero here, so the top of its box is the line of the axis, and the
  // names have to end above it.
  const line = placeOf(places, 'series:0/point:0')!.box.y;
  for (const { y, height } of boxesOf(primitives, 'axis:0')) assert.ok(y + height <= line + 1);
  // Steps of half a percent would read 0%, 1%, 1%, 2%, 2%, 3% in this format. The scale has to
  // widen its spacing until no two neighbors read the same.
  const percent = drawnChart(
    bars(seriesOf(0, [0.005, 0.012, 0.028])) + axesOf('', '<numFmt formatCode="0%" sourceLinked="0"/>'),
  );
  const labels = textsOf(percent.primitives, 'axis:1');
  assert.equal(new Set(labels).size, labels.length, labels.join());
});

test('equations of trendlines don’t lie on each other or on the title, and a chart throws its shadow beyond its box', () => {
  const trend =
    '<trendline><trendlineType val="linear"/><dispRSqr val="0"/><dispEq val="1"/><trendlineLbl/></trendline>';
  // The series are nearly alike: they begin at 1, 1.05 and 1.1 and end at 3, 3.05 and 3.1. Their
  // trendlines end almost at the same point, and so would their equations if none gave way.
  const series = [0, 1, 2].map(at => seriesOf(at, [1 + at / 20, 2, 3 + at / 20], trend)).join('');
  // Lengths are 12700ths of a point and angles 60000ths of a degree: a blur of 4 points, thrown 5
  // points far at 45 degrees, to the lower right.
  const shadow =
    '<spPr><solidFill><srgbClr val="FFFFFF"/></solidFill><effectLst><outerShdw blurRad="50800" dist="63500" dir="2700000"><srgbClr val="000000"/></outerShdw></effectLst></spPr>';
  const title = `<title><tx><rich><p><r><t>${'Sales of all our shops '.repeat(2)}</t></r></p></rich></tx></title>`;
  // The highest value is 3.1 as well, so the lines end at the top of the plot, close to the title.
  const axes = axesOf('', '<scaling><max val="3.1"/></scaling>');
  const { primitives, places } = drawnChart(bars(series) + axes, { around: shadow, more: title });
  const labels = [
    placeOf(places, 'title')!.box,
    ...[0, 1, 2].map(at => boxesOf(primitives, `series:${at}/trendline:0/label`)[0]!),
  ];
  // Compares each pair once: four boxes make six pairs.
  for (const [at, one] of labels.entries())
    for (const other of labels.slice(at + 1)) assert.ok(!boxesOverlap(one, other));
  const cast = primitives.find(each => each.kind === 'path' && each.blur);
  // A clip of the size of the chart would cut the shadow off at its edge. Without a blurred path,
  // find gives undefined and the test fails here.
  assert.ok(cast!.clip!.width > 2 * chartBox.width);
});

test('a line through markers leaves these to be pointed at', () => {
  const trend = '<trendline><trendlineType val="linear"/><dispRSqr val="0"/><dispEq val="0"/></trendline>';
  const { places } = drawnChart(
    `<lineChart>${seriesOf(0, [1, 2, 3], `<marker><symbol val="circle"/><size val="7"/></marker>${trend}`)}${axisIds}</lineChart>${axesOf()}`,
  );
  const [one, other] = [0, 1].map(at => placeOf(places, `series:0/point:${at}`)!.box);
  const middle = ({ x, y, width, height }: typeof chartBox) => ({ x: x + width / 2, y: y + height / 2 });
  const [from, to] = [middle(one!), middle(other!)];
  // The values 1, 2, 3 lie on a straight line, so the trendline runs right through the middle of
  // each marker, and both compete for this point.
  assert.equal(elementAt(places, to), 'series:0/point:1');
  // Halfway between two markers only lines are left, the one of the series and the trendline over
  // it.
  const between = { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 };
  assert.equal(elementAt(places, between), 'series:0/trendline:0');
});

test('numbers stand apart also where long names leave the plot little room', () => {
  const names = Array.from(
    { length: 8 },
    (_, at) => `<pt idx="${at}"><v>A department with a long name ${at}</v></pt>`,
  );
  const categories = `<cat><strRef><strCache><ptCount val="8"/>${names.join('')}</strCache></strRef></cat>`;
  // Turned by -90 degrees, the long names take their length from the height of the plot, which a
  // chart 170 high has little of.
  const turned = '<txPr><bodyPr rot="-5400000"/></txPr>';
  const series = seriesOf(0, [9, 17, 4, 8, 3, 5, 6, 7], categories);
  const box = { ...chartBox, height: 170 };
  const { primitives } = drawnChart(bars(series) + axesOf(turned), { box });
  const found = boxesOf(primitives, 'axis:1');
  // With a single number there would be no pair to compare, and the loop would prove nothing.
  assert.ok(found.length > 1);
  for (const [at, each] of found.entries())
    for (const other of found.slice(0, at)) assert.ok(!boxesOverlap(each, other));
});

test('names of any number of categories stay within the chart', () => {
  // Runs through 26 counts, from 8 to 58, since the room of each name shrinks with every step, and
  // with it the way in which names fit may change.
  for (let count = 8; count < 60; count += 2) {
    const points = Array.from({ length: count }, (_, at) => `<pt idx="${at}"><v>Category no. ${at}</v></pt>`);
    const categories = `<cat><strRef><strCache><ptCount val="${count}"/>${points.join('')}</strCache></strRef></cat>`;
    const series = seriesOf(0, new Array(count).fill(3), categories);
    const { places } = drawnChart(bars(series) + axesOf());
    // Takes the place of the whole axis and not boxesOf, which would be wrong for names that are
    // turned.
    const { y, height } = placeOf(places, 'axis:0')!.box;
    assert.ok(y + height <= chartBox.height, `${count}: ${y + height}`);
  }
});

test('level names and dates below a chart stand as far apart as words do, however narrow it is', () => {
  const names = ['2019', '2020', '2021', '2022', '2023', '2024'].map(
    (text, at) => `<pt idx="${at}"><v>${text}</v></pt>`,
  );
  // A stated rotation of 0 keeps the dates level; the years have none and may turn.
  const level = '<txPr><bodyPr rot="0"/></txPr>';
  const cases = {
    years: [`<strRef><strCache><ptCount val="6"/>${names.join('')}</strCache></strRef>`, 'catAx', ''],
    dates: [numbers([45_292, 45_330, 45_360, 45_380], 'm/d/yyyy'), 'dateAx', level],
  } as const;
  for (const [name, [categories, axis, look]] of Object.entries(cases))
    for (let width = 100; width <= 300; width += 4) {
      // Changes the opening and the closing tags alike; for the years it replaces catAx by itself.
      const axes = axesOf(look).replaceAll('catAx', axis);
      const plot = bars(seriesOf(0, [1, 2, 3, 4], `<cat>${categories}</cat>`)) + axes;
      const { primitives } = drawnChart(plot, { box: { ...chartBox, width } });
      // Any turned text in the chart empties the list. Math.min of no gaps is Infinity, so such a
      // width passes, as does one at which a single name is left.
      const isTurned = primitives.some(each => each.kind === 'text' && each.transform);
      const boxes = isTurned ? [] : boxesOf(primitives, 'axis:0');
      // As slice(1) shifts the places by one, boxes[at] is the left neighbor of box.
      const gaps = boxes.slice(1).map((box, at) => box.x - boxes[at]!.x - boxes[at]!.width);
      assert.ok(Math.min(...gaps) > 2.5, `${name} at ${width}: ${gaps}`);
    }
});

test('the first and the last name of an area stay within the chart, also without numbers beside it', () => {
  const points = [0, 1, 2].map(at => `<pt idx="${at}"><v>Quarter no. ${at}</v></pt>`);
  const categories = `<cat><strRef><strCache><ptCount val="3"/>${points.join('')}</strCache></strRef></cat>`;
  const areas = `<areaChart><grouping val="standard"/>${seriesOf(0, [3, 5, 4], categories)}${axisIds}</areaChart>`;
  for (const order of ['minMax', 'maxMin'])
    for (const hidden of ['0', '1']) {
      const scaling = `<scaling><orientation val="${order}"/></scaling>`;
      // With midCat the categories lie on the ends of the axis: of three, slotAt puts the first at
      // 0, the second at 0.5 and the last at 1. Half of the outer names then reaches beyond the
      // axis, and with the numbers deleted nothing else keeps room there.
      const values = `<delete val="${hidden}"/><crossBetween val="midCat"/>`;
      const found = boxesOf(drawnChart(areas + axesOf(scaling, values)).primitives, 'axis:0');
      // Keeps the next check honest: a name that was left out would stay within the chart, too.
      assert.equal(found.length, 3);
      for (const { x, width } of found) assert.ok(x >= 0 && x + width <= chartBox.width, `${x}`);
    }
});

test('names around a web leave it its room and don’t lie on each other', () => {
  const named = (names: readonly string[]) => {
    const points = names.map((name, at) => `<pt idx="${at}"><v>${name}</v></pt>`).join('');
    const categories = `<cat><strRef><strCache><ptCount val="${names.length}"/>${points}</strCache></strRef></cat>`;
    // Equal values give the series the same reach in all directions, so the width of its box tells
    // how large the web is.
    const series = seriesOf(0, new Array(names.length).fill(3), categories);
    return drawnChart(`<radarChart>${series}${axisIds}</radarChart>${axesOf('', '<majorGridlines/>')}`);
  };
  const many = boxesOf(named(Array.from({ length: 24 }, (_, at) => `Branch ${at}`)).primitives, 'axis:0');
  // Some of the 24 names may be left out for want of room, but at least 16 have to stay.
  assert.ok(many.length > 15);
  for (const [at, each] of many.entries())
    for (const other of many.slice(0, at)) assert.ok(!boxesOverlap(each, other));
  const long = 'A name that says much about what was asked and what was answered';
  const { places } = named([long, long, long, long, long]);
  assert.ok(placeOf(places, 'series:0')!.box.width > 100);
});

test('a legend of many long names leaves the plot its room, and names each of them', () => {
  // All 14 series get this same name in place of S0 to S13, wide enough that whole names can't
  // stand side by side.
  const name = 'What the machines, their parts and all services for them brought in';
  const series = Array.from({ length: 14 }, (_, at) =>
    seriesOf(at, [1, 2, 3]).replace(`<v>S${at}</v>`, `<v>${name}</v>`),
  );
  for (const position of ['b', 't', 'r']) {
    const legend = `<legend><legendPos val="${position}"/></legend>`;
    const { places } = drawnChart(bars(series.join('')) + axesOf(), { more: legend });
    const { width, height } = placeOf(places, 'plot')!.box;
    assert.ok(width > 150 && height > 70, `${position}: ${width} × ${height}`);
    // placeLegend drops entries that lie below its box, so the count shows that cutting names and
    // adding columns made room for all of them.
    assert.equal(places.filter(({ element }) => element.startsWith('legend/entry')).length, 14);
  }
});

test('long names around a solid pie stay below its title', () => {
  const names = ['North', 'South', 'A region with a name of many words'];
  const points = names.map((name, at) => `<pt idx="${at}"><v>${name}</v></pt>`).join('');
  const categories = `<cat><strRef><strCache><ptCount val="3"/>${points}</strCache></strRef></cat>`;
  const labels = '<dLbls><showVal val="0"/><showCatName val="1"/></dLbls>';
  const pie = `<pie3DChart>${seriesOf(0, [40, 50, 8], labels + categories)}</pie3DChart>`;
  const { primitives, places } = drawnChart(pie, {
    more: '<view3D><rotX val="30"/></view3D>',
    box: { ...chartBox, height: 180 },
  });
  const plot = placeOf(places, 'plot')!.box;
  const texts = primitives.filter((each): each is TextPrimitive => each.kind === 'text');
  assert.ok(texts.length > 3);
  // Takes 0.8 of the font size above the baseline as the top of the letters, a little less than
  // boxesOf does.
  for (const { text, y, font } of texts) assert.ok(y - font.size * 0.8 >= plot.y, text);
});

test('a chart whose parts were placed for narrower letters cuts and leaves out none of its texts', () => {
  // All four numbers are shares of the chart, measured from its edge. The target inner means the
  // marks alone, so the labels of the axes have to find their room outside of this box.
  const place = (x: number, y: number, w: number, h: number) =>
    `<layout><manualLayout><layoutTarget val="inner"/><xMode val="edge"/><yMode val="edge"/><x val="${x}"/><y val="${y}"/><w val="${w}"/><h val="${h}"/></manualLayout></layout>`;
  const names = ['Northwest', 'Southeast', 'Mountains', 'Coast'];
  // The plot begins at 0.02 of the width, which leaves next to nothing for numbers as long as
  // these to its left.
  const series = names.map((name, at) =>
    seriesOf(at, [123_456, 2, 3]).replace(`<v>S${at}</v>`, `<v>${name}</v>`),
  );
  for (const [position, legend] of [
    ['r', place(0.9, 0.3, 0.08, 0.4)],
    ['b', place(0.3, 0.9, 0.4, 0.05)],
  ] as const) {
    const { primitives, places } = drawnChart(
      place(0.02, 0.02, 0.85, 0.8) + bars(series.join('')) + axesOf(),
      { more: `<legend><legendPos val="${position}"/>${legend}</legend>` },
    );
    const legendTexts = places.filter(({ element }) => element.startsWith('legend/entry'));
    // Each name has to come back whole and in the order of the series: clustered upright bars
    // aren't turned around, even with the legend at the right.
    assert.deepEqual(
      legendTexts.flatMap(({ element }) => textsOf(primitives, element)),
      names,
    );
    const all = ['axis:0', 'axis:1', ...legendTexts.map(({ element }) => element)];
    for (const { x, width } of all.flatMap(element => boxesOf(primitives, element)))
      assert.ok(x >= -0.5 && x + width <= chartBox.width + 0.5, `${position}: ${x}, ${width}`);
  }
});
