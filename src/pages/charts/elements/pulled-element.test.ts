/*
 * Checks how chart elements can be pulled, what a pull changes, and which element a click means.
 * Charts are written as short XML, read and drawn without a page; the places from drawing and the
 * facts from the chart are then bundled just as the pulling functions expect them. Each test
 * builds its own charts, so none depends on another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chartFacts } from '#charts/edit/facts/chart-facts.ts';
import { elementAt } from '#charts/model/places.ts';
import { type ChartHost, drawChart } from '#charts/paint-chart.ts';
import { storedChart } from '#charts/stored-chart.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { drawnOver } from '#objects/charts/drawn-over.ts';
import { chartBox, chartMeasure, chartTheme } from '#test-support/documents/drawn-chart.ts';
import { boxOf, elementNamed, meantElement } from './chosen-element.ts';
import { pulledChange, pulledNumber, pullsOf } from './pulled-element.ts';

const numbers = (...values: readonly number[]) =>
  `<c:val><c:numLit>${values.map((value, at) => `<c:pt idx="${at}"><c:v>${value}</c:v></c:pt>`).join('')}</c:numLit></c:val>`;
/**
 * The axes name each other as crossing, and the bars refer to both by the same ids, 1 and 2.
 */
const axes =
  '<c:catAx><c:axId val="1"/><c:axPos val="b"/><c:crossAx val="2"/></c:catAx><c:valAx><c:axId val="2"/><c:axPos val="l"/><c:crossAx val="1"/></c:valAx>';

/** What the pointer finds of an element in a chart of that kind. */
const pulling = (group: string, element: string) =>
  pulledIn(
    `<c:chartSpace xmlns:c="c"><c:chart><c:plotArea>${group}</c:plotArea><c:legend><c:legendPos val="b"/></c:legend></c:chart></c:chartSpace>`,
    element,
  );

/**
 * Goes the whole way from XML to what the pointer would find. The element must exist and be drawn,
 * as neither its facts nor its box is checked for being there. A point without a look of its own
 * still qualifies, since elementNamed derives it from the series.
 */
function pulledIn(xml: string, element: string, shapes?: string) {
  const drawing = shapes === undefined ? undefined : { part: 'shapes', root: parseXmlText(shapes) };
  const parts = { root: parseXmlText(xml), ...(drawing && { drawing }) };
  const chart = storedChart(() => parts, { theme: chartTheme, colors: {} })!;
  const drawn = { measure: chartMeasure, source: { part: '' } };
  const drawingOf: ChartHost['drawingOf'] = (drawing, box) => drawnOver(drawing, box, drawn);
  const host = { ...drawn, colors: chartTheme.colors, drawingOf };
  const { places } = drawChart(chart, chartBox, host);
  const shown = { places, width: chartBox.width, height: chartBox.height };
  const facts = chartFacts(chart, chartTheme.colors);
  return { facts, element: elementNamed(facts, element)!, shown, box: boxOf(shown, element)! };
}

const bars = (...values: readonly number[]) =>
  `<c:barChart><c:barDir val="col"/><c:ser><c:idx val="0"/>${numbers(...values)}</c:ser><c:axId val="1"/><c:axId val="2"/></c:barChart>${axes}`;

test('the end of a bar tells its number, above zero and below', () => {
  // Half the height takes the bar of 10 to 5, a change of -5; twice the height takes the one of -4
  // to -8, a change of -4.
  for (const [point, side, share, expected] of [
    [0, 'n', 0.5, -5],
    [1, 's', 2, -4],
  ] as const) {
    const from = pulling(bars(10, -4), `series:0/point:${point}`);
    assert.deepEqual(pullsOf(from), { handles: [side] });
    const { box } = from;
    const height = box.height * share;
    // The end at zero has to stay put: a bar above it keeps its bottom edge, so its top moves
    // down, while one below keeps its top edge.
    const to = { ...box, height, y: side === 'n' ? box.y + box.height - height : box.y };
    const { by, ...rest } = pulledNumber(from, to);
    // The change comes from a distance on the drawing times the value per unit, so it is compared
    // with a tolerance.
    assert.ok(Math.abs(by - expected) < 1e-6, String(by));
    assert.deepEqual([rest.series, rest.point], [0, point]);
  }
});

test('legends move, slices come out of their pie, and nothing of a bar’s series does', () => {
  const legend = pulling(bars(1, 2), 'legend');
  const { x, y } = legend.box;
  // The size is the same as before, so the change holds a place without width and height.
  assert.deepEqual(pulledChange(legend, { ...legend.box, x: x / 2 }), { place: { x: x / 2, y } });
  // Only single points have an end to pull; the series as a whole offers neither handles nor
  // moves.
  assert.deepEqual(pullsOf(pulling(bars(1, 2), 'series:0')), {});
  const pie = `<c:pieChart><c:ser><c:idx val="0"/>${numbers(1, 1)}</c:ser></c:pieChart>`;
  const slice = pulling(pie, 'series:0/point:0');
  // The first of two equal slices lies right of the middle. Pulling it right leads outwards and
  // gives a positive percentage of the radius; pulling it left would give a negative one, which is
  // held at 0.
  const out = (by: number) => pulledChange(slice, { ...slice.box, x: slice.box.x + by })!.explosion!;
  assert.ok(out(0.1) > 5 && out(-0.1) === 0);
});

test('of the younger kinds, bars that stand for a cell are pulled, and legends go to another side', () => {
  const newer = (layout: string, element: string, inside = '') => {
    const level = [4, 9, 2].map((value, at) => `<pt idx="${at}">${value}</pt>`).join('');
    const data = `<chartData><data id="0"><numDim type="val"><lvl ptCount="3">${level}</lvl></numDim></data></chartData>`;
    const axes = '<axis id="0"><catScaling/></axis><axis id="1"><valScaling/></axis>';
    const series = `<series layoutId="${layout}"><dataId val="0"/>${inside}</series>`;
    return pulledIn(
      `<chartSpace>${data}<chart><plotArea><plotAreaRegion>${series}</plotAreaRegion>${axes}</plotArea><legend pos="t"/></chart></chartSpace>`,
      element,
    );
  };
  // The handle sits where the bar ends: on top of the upright bars of a waterfall, at the right of
  // the lying ones of a funnel.
  assert.deepEqual(pullsOf(newer('waterfall', 'series:0/point:1')), { handles: ['n'] });
  assert.deepEqual(pullsOf(newer('funnel', 'series:0/point:1')), { handles: ['e'] });
  // With binning, a bar stands for a count of values, so there is no single cell whose number a
  // pull could change.
  const counted = '<layoutPr><binning intervalClosed="r"/></layoutPr>';
  assert.deepEqual(pullsOf(newer('clusteredColumn', 'series:0/point:0', counted)), {});
  const legend = newer('waterfall', 'legend');
  // The middle of the legend ends up closer to the right edge than to any other, and only that
  // side is kept, not the place itself.
  assert.deepEqual(pulledChange(legend, { ...legend.box, x: 0.9, y: 0.5 }), { position: 'r' });
});

test('a click means the series first, then its point, and of the legend all of it', () => {
  const { facts } = pulling(bars(1, 2), 'legend');
  // With nothing chosen the point counts to its series; once the series is chosen, the same click
  // reaches the point.
  assert.equal(meantElement(facts, 'series:0/point:1', undefined), 'series:0');
  assert.equal(meantElement(facts, 'series:0/point:1', elementNamed(facts, 'series:0')), 'series:0/point:1');
  assert.equal(meantElement(facts, 'legend/entry:0', undefined), 'legend');
});

test('a label that stands alone in its series is chosen by the first click', () => {
  const label = '<c:dLbl><c:idx val="1"/><c:showVal val="1"/></c:dLbl>';
  // Labels are off for the series and on for its second point, so there are facts for that label
  // but none for the labels together. A click would otherwise mean the latter first.
  const chart = bars(1, 2).replace('<c:val>', `<c:dLbls>${label}<c:showVal val="0"/></c:dLbls><c:val>`);
  const { facts } = pulling(chart, 'legend');
  assert.equal(meantElement(facts, 'series:0/point:1/label', undefined), 'series:0/point:1/label');
});

test('a text box on a chart is pulled by its whole box, however little it says', () => {
  const corner = (x: number, y: number) => `<x>${x}</x><y>${y}</y>`;
  const text = '<txBody><bodyPr/><p><r><rPr sz="1100"/><t>Hi</t></r></p></txBody>';
  const shape = `<sp><nvSpPr><cNvPr id="2" name="Text"/></nvSpPr><spPr><prstGeom prst="rect"/><noFill/></spPr>${text}</sp>`;
  const shapes = `<userShapes><relSizeAnchor><from>${corner(0.25, 0.5)}</from><to>${corner(0.75, 0.75)}</to>${shape}</relSizeAnchor></userShapes>`;
  const from = pulledIn(
    `<c:chartSpace xmlns:c="c"><c:chart><c:plotArea>${bars(1)}</c:plotArea></c:chart></c:chartSpace>`,
    'drawing:0',
    shapes,
  );
  // The anchor runs from 0.25 to 0.75 across and from 0.5 to 0.75 down, which makes a box of 0.5
  // by 0.25 whatever room the text takes.
  assert.deepEqual(from.box, { x: 0.25, y: 0.5, width: 0.5, height: 0.25 });
  // Where it shows nothing, the bar behind it is meant.
  const { places, width, height } = from.shown;
  // Close to the upper left corner of the box, where the short text is drawn.
  assert.equal(elementAt(places, { x: width * 0.27, y: height * 0.54 }), 'drawing:0');
  // Still inside the box, but past the text, and the shape has no fill there to catch the pointer.
  assert.equal(elementAt(places, { x: width * 0.7, y: height * 0.7 }), 'series:0/point:0');
});
