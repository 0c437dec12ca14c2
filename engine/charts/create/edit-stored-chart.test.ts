/*
 * Runs edits through `editStoredChart` on charts in the staged parts of a one-slide file, and
 * compares the markup that is stored afterwards. Some tests first rewrite that markup by hand, to
 * get pictures, groups or broken references that a new chart doesn't have. `storedChart` stays
 * with one part, whereas `triedChart` follows the chart from part to part as its kind changes. The
 * edits of a test build on each other, so their order matters. What cells answer is handed in,
 * which lets a test have a chart whose numbers can't be looked up.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { areasOf } from '#charts/data/area.ts';
import { chartFormNames } from '#charts/design/forms.ts';
import { chartType, newChart } from '#charts/design/new-chart.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { storedChart as readStored } from '#charts/stored-chart.ts';
import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { chartTheme } from '#test-support/documents/drawn-chart.ts';
import { slideFile } from '#test-support/office-file.ts';
import { editStoredChart } from './edit-stored-chart.ts';
import { addStyleParts } from './style-parts.ts';

const part = 'ppt/charts/chart1.xml';

/**
 * A column chart of two literal numbers. `cells` answers nothing, so whatever the edits do has to
 * come from the chart itself.
 */
function storedChart() {
  const parts = new StagedParts(new OfficePackage(slideFile([''])));
  const cells = () => undefined;
  const root = newChart({ form: 'column', series: [{ values: '{1,2}' }], cells, hasGround: false });
  parts.add(part, serialize(root), chartType);
  const edit = (change: ChartEdit) =>
    editStoredChart({ parts, owner: 'ppt/slides/slide1.xml', part }, change, { cells });
  return { parts, edit };
}

test('a picture goes from the file with the last fill that showed it', () => {
  const { parts, edit } = storedChart();
  const picture = parts.add('ppt/media/image1.png', new Uint8Array([1]), 'image/png');
  const id = parts.relate(part, 'image', picture);
  // Only the first `c:spPr` is filled. The last edit clears the fill of the title, so that has to
  // be the title's.
  const text = serialize(first(parts.write(part))!).replace(
    '<c:spPr>',
    `<c:spPr><a:blipFill><a:blip r:embed="${id}"/></a:blipFill>`,
  );
  parts.take(part, new TextEncoder().encode(text));
  // An edit that leaves the fill alone must leave the picture too; it goes once no fill names it.
  edit({ elements: { title: { text: 'Sales' } } });
  assert.ok(parts.has(picture));
  edit({ elements: { title: { fill: { type: 'none' } } } });
  assert.ok(!parts.has(picture));
});

test('another text in a shape on a chart looks as the one before', () => {
  const { parts, edit } = storedChart();
  edit({ draw: 'textBox' });
  const shapes = parts.related(part, 'chartUserShapes')!;
  // A size and weight that a new text box doesn't have, so that finding them on both lines proves
  // they were copied and not made anew.
  const own = serialize(first(parts.write(shapes))!).replace(/<a:rPr [^>]*\/>/, '<a:rPr sz="1800" b="1"/>');
  parts.take(shapes, new TextEncoder().encode(own));
  edit({ elements: { 'drawing:0': { text: 'Best\nyear' } } });
  assert.equal(serialize(first(parts.read(shapes))!).match(/<a:rPr sz="1800" b="1"\/>/g)?.length, 2);
});

test('a shape of fixed size on a chart can be made larger', () => {
  const { parts, edit } = storedChart();
  edit({ draw: 'rect' });
  const shapes = parts.related(part, 'chartUserShapes')!;
  // Turns the drawn shape into one of fixed size: another name for the anchor, in its opening and
  // closing tag, and an `ext` where its second corner was.
  const fixed = serialize(first(parts.write(shapes))!)
    .replaceAll('relSizeAnchor', 'absSizeAnchor')
    .replace(/<cdr:to>.*<\/cdr:to>/, '<cdr:ext cx="9000" cy="9000"/>');
  parts.take(shapes, new TextEncoder().encode(fixed));
  // Both lengths are given, which is what makes the anchor take a second corner: 0.1 + 0.5 is 0.6,
  // and 0.2 + 0.25 is 0.45.
  edit({ elements: { 'drawing:0': { place: { x: 0.1, y: 0.2, w: 0.5, h: 0.25 } } } });
  const stored = serialize(first(parts.read(shapes))!);
  assert.match(stored, /<cdr:relSizeAnchor[^>]*><cdr:from>.*<cdr:to><cdr:x>0.6<\/cdr:x><cdr:y>0.45</);
  assert.doesNotMatch(stored, /absSizeAnchor|cdr:ext/);
});

test('an arrow on a chart rises, and falls once it is turned', () => {
  const { parts, edit } = storedChart();
  edit({ draw: 'arrow' });
  const transform = () =>
    serialize(first(parts.read(parts.related(part, 'chartUserShapes')!))!).match(/<a:xfrm[^>]*>/)![0];
  assert.match(transform(), /flipV="1"/);
  // False has to be written as 0, not left out, and the flip that wasn't there before is added.
  // Their order in the tag doesn't matter.
  edit({ elements: { 'drawing:0': { flipV: false, flipH: true } } });
  assert.match(transform(), /flipV="0" flipH="1"|flipH="1" flipV="0"/);
});

/** The cells of a sheet that begins with this table. */
const cellsOf =
  (table: readonly (readonly (string | number)[])[]): ReadCells =>
  reference =>
    areasOf(reference)?.flatMap(({ top, left, bottom, right }) =>
      table.slice(top - 1, bottom).flatMap((line, row) =>
        line.slice(left - 1, right).map((value, column) => ({
          value,
          text: String(value),
          format: 'General',
          row: top + row,
          column: left + column,
        })),
      ),
    );

test('a chart whose cells can’t be read keeps its numbers when its data are arranged anew', () => {
  const parts = new StagedParts(new OfficePackage(slideFile([''])));
  const table = [
    ['', 'North', 'South'],
    ['May', 1, 2],
    ['June', 3, 4],
  ];
  // Used to make the chart, so that its numbers are stored in it; `edit` below gets cells that
  // answer nothing. What is shown later can therefore come only from the stored numbers.
  const cells = cellsOf(table);
  const series = ['B', 'C'].map(column => ({
    name: `='[1]Other'!$${column}$1`,
    categories: "='[1]Other'!$A$2:$A$3",
    values: `='[1]Other'!$${column}$2:$${column}$3`,
  }));
  parts.add(part, serialize(newChart({ form: 'column', series, cells, hasGround: false })), chartType);
  const edit = (change: ChartEdit) =>
    editStoredChart({ parts, owner: 'ppt/slides/slide1.xml', part }, change, { cells: () => undefined });
  // Lists the stored texts in their order, from older and newer markup alike. In the newer one
  // just the points are matched, so names of series don't appear there.
  const shown = (of: string) =>
    serialize(first(parts.read(of))!)
      .match(/<c:v>[^<]*|<cx:pt[^>]*>[^<]*/g)
      ?.map(text => text.replace(/.*>/, ''))
      .join(' ');
  // Rows become series: May has 1 and 2 for North and South, June has 3 and 4.
  edit({ switched: true });
  assert.equal(shown(part), 'May North South 1 2 June North South 3 4');
  // Another range would need cells that nobody can read, so it is refused, and the next edit goes
  // on from the arrangement before it.
  assert.throws(() => edit({ range: "'[1]Other'!$F$1:$G$4" }), /reference/);
  edit({ form: 'waterfall' });
  assert.equal(shown('ppt/charts/chartEx1.xml'), 'North South 1 2 North South 3 4');
});

test('a chart whose cells are gone refuses a kind that would take other numbers for its own', () => {
  const { parts, edit } = storedChart();
  const series = (name: string, values: readonly number[]) =>
    `<c:ser><c:tx><c:strRef><c:f>#REF!</c:f><c:strCache><c:pt idx="0"><c:v>${name}</c:v></c:pt></c:strCache></c:strRef></c:tx><c:val><c:numRef><c:f>#REF!</c:f><c:numCache>${values.map((value, idx) => `<c:pt idx="${idx}"><c:v>${value}</c:v></c:pt>`).join('')}</c:numCache></c:numRef></c:val></c:ser>`;
  // The pattern is greedy and crosses lines, so it replaces everything from the first series to
  // the last. The new ones have broken references beside stored numbers.
  const text = serialize(first(parts.write(part))!).replace(
    /<c:ser>.*<\/c:ser>/s,
    series('North', [1, 2]) + series('South', [3, 4]),
  );
  parts.take(part, new TextEncoder().encode(text));
  // Another older kind can go on with the stored series, as the line chart shows, but the newer
  // kind is refused.
  assert.throws(() => edit({ form: 'waterfall' }), /can’t be read/);
  edit({ form: 'line' });
  assert.match(serialize(first(parts.read(part))!), /lineChart>.*North.*South/);
});

/** Three series of two months each. */
const table = [
  ['', 'North', 'South', 'West'],
  ['May', 1, 2, 5],
  ['June', 3, 4, 6],
];
const tableCells = cellsOf(table);
const tableSeries = ['B', 'C', 'D'].map(column => ({
  name: `=Sheet1!$${column}$1`,
  categories: '=Sheet1!$A$2:$A$3',
  values: `=Sheet1!$${column}$2:$${column}$3`,
}));

/** Edits a column chart of them on a slide, which may get other parts; answers what the part says. */
function triedChart() {
  // `now` is the part that holds the chart at present. When an edit answers a link, the chart has
  // moved, and the relationships of the slide say where to.
  const parts = new StagedParts(new OfficePackage(slideFile([''])));
  const owner = 'ppt/slides/slide1.xml';
  const made = newChart({ form: 'column', series: tableSeries, cells: tableCells, hasGround: false });
  let now = parts.add(part, serialize(made), chartType);
  const edit = (change: ChartEdit) => {
    const link = editStoredChart({ parts, owner, part: now }, change, { cells: tableCells });
    if (link) now = parts.relationships(owner).find(({ id }) => id === link.id)!.target;
    return serialize(first(parts.read(now))!);
  };
  // `part` is a function because its answer changes: a value taken at the start would go on naming
  // the first part.
  return { parts, edit, part: () => now };
}

const red = { type: 'solid', color: '#FF0000' } as const;

test('a chart that tried a newer kind has its series, colors, titles and legend again', () => {
  for (const form of ['waterfall', 'histogram', 'pareto', 'boxWhisker'] as const) {
    const { parts, edit, part } = triedChart();
    // Related to the chart without being named in its markup, so it would be lost if only what the
    // markup names were taken along.
    const theme = parts.add('ppt/theme/own.xml', '<a:themeOverride/>', 'application/xml');
    parts.relate(part(), 'themeOverride', theme);
    // One mark each on a series, a title and the legend, to be looked for after two newer kinds.
    edit({
      elements: {
        'series:1': { fill: red },
        'axis:0/title': { text: 'Months' },
        legend: { position: 'r' },
      },
    });
    const tried = edit({ form });
    // Of three series, these kinds show one and keep two hidden; the box plot shows them all.
    assert.equal(tried.match(/hidden="1"/g)?.length ?? 0, form === 'boxWhisker' ? 0 : 2, form);
    // A second newer kind comes between, so that the way back doesn't start from the first one
    // tried.
    const other = form === 'waterfall' ? 'boxWhisker' : 'waterfall';
    assert.match(edit({ form: other }), /Months/, form);
    const back = edit({ form: 'column' });
    assert.equal(parts.related(part(), 'themeOverride'), theme, form);
    assert.equal(back.match(/<c:ser>/g)?.length, 3, form);
    assert.equal(back.match(/<c:cat>/g)?.length, 3, form);
    // The inner group refuses to cross into another `c:ser`, so the red has to belong to the
    // series with index 1.
    assert.match(back, /<c:idx val="1"\/>(?:(?!<c:ser>).)*FF0000/s, form);
    assert.match(back, /Months/, form);
    assert.match(back, /<c:legendPos val="r"\/>/, form);
    // Letters of a slide are larger than those of a page.
    assert.match(edit({ elements: { 'axis:1/title': {} } }), /sz="1300"/);
  }
});

test('shapes on a chart and a picture in its bars come back from newer kinds, and go when nobody can want them', () => {
  const { parts, edit, part } = triedChart();
  edit({ draw: 'rect' });
  const shapes = parts.related(part(), 'chartUserShapes');
  const picture = parts.add('ppt/media/image1.png', new Uint8Array([1]), 'image/png');
  const id = parts.relate(part(), 'image', picture);
  const fill = `<a:blipFill><a:blip r:embed="${id}"/><a:stretch/></a:blipFill>`;
  // Only the first series gets the picture, as the pattern has no global flag. It stands where the
  // solid fill was, and the relationship made above gives it its id.
  const text = serialize(first(parts.read(part()))!).replace(
    /(<c:ser>.*?<c:spPr>)<a:solidFill>.*?<\/a:solidFill>/s,
    `$1${fill}`,
  );
  parts.take(part(), new TextEncoder().encode(text));
  // Looks an id up among the relationships of the present part. Ids may differ from part to part,
  // so the tests compare the targets.
  const target = (link: string | undefined) =>
    parts.relationships(part()).find(each => each.id === link)?.target;
  // An older kind stands among the newer ones, so picture and shapes have to survive both
  // directions more than once.
  for (const form of ['waterfall', 'pareto', 'line', 'histogram'] as const) edit({ form });
  const back = edit({ form: 'column' });
  assert.equal(target(/<a:blip r:embed="(.*?)"/.exec(back)?.[1]), picture);
  assert.equal(target(/<c:userShapes r:id="(.*?)"/.exec(back)?.[1]), shapes);
  // With a plain color over the picture, no kind has a use for it, and its relationship has to go
  // as well.
  edit({ elements: { 'series:0': { fill: red } } });
  assert.ok(!parts.relationships(part()).some(({ type }) => type.endsWith('/image')));
});

test('a chart that went through all kinds is the one that it was, and takes over what was done meanwhile', () => {
  // Touches a series, one point, all labels, a single label, an axis and the legend, so that a
  // loss at any of these levels shows in the comparison.
  const looks: ChartEdit = {
    elements: {
      'series:0': { fill: red, gapWidth: 80 },
      'series:0/point:1': { fill: { type: 'solid', color: '#00FF00' } },
      'series:1/labels': { font: { fontSize: 20 } },
      'series:1/point:0/label': { font: { bold: true } },
      'axis:1': { min: -2, numberFormat: '0.00' },
      legend: { position: 'r' },
    },
  };
  const isTried = (form: string) => !/stock/i.test(form);
  // Without what it remembers of other kinds, and without new identifiers.
  const chart = (text: string) =>
    text.replace(/<(cx?):extLst><\1:ext uri="\{7B1F.*?<\/\1:extLst>/s, '').replace(/\{[\dA-F-]{36}\}/g, '');
  for (const form of ['column', 'waterfall', 'boxWhisker'] as const) {
    const { edit } = triedChart();
    edit({ form });
    const before = chart(edit(looks));
    // The list includes the kind that the chart began as, so it is also passed through on the way.
    for (const other of chartFormNames.filter(isTried)) edit({ form: other });
    const back = edit({ form });
    assert.equal(chart(back), before, form);
    // The newer kinds still carry a record of former ones at the end, while the column chart must
    // not. `chart` cuts that record out before the texts are compared.
    assert.equal(back.includes('former-kinds'), form !== 'column', 'nothing is left of what was tried');
  }
  const { edit: tried } = triedChart();
  tried(looks);
  tried({ form: 'treemap' });
  // The treemap lies between, yet the color of the point has to reach the waterfall, although
  // nobody worked on the treemap.
  assert.match(tried({ form: 'waterfall' }), /00FF00/, 'each kind is made of what somebody worked on');
  const blue: ChartEdit = { elements: { 'series:0': { fill: { type: 'solid', color: '#0000FF' } } } };
  // Here something is changed while the chart is of another kind. The way back has to bring the
  // new title and the blue series, and still the looks listed here, which were set at the start.
  for (const [form, kept] of [
    ['column', ['00FF00', 'sz="2000" b="1"']],
    ['waterfall', ['00FF00', 'sz="2000" b="1"', 'gapWidth="0.8"']],
  ] as const) {
    const { edit } = triedChart();
    edit({ form });
    edit(looks);
    for (const other of ['histogram', 'bar', 'line'] as const) edit({ form: other });
    // Returns to a kind that was tried already and works on it there, so what counts as the latest
    // work lies neither in the first kind nor in the last one tried.
    edit({ form: 'bar' });
    edit(blue);
    edit({ elements: { title: { text: 'Sales' } } });
    edit({ form: 'treemap' });
    const back = chart(edit({ form }));
    for (const text of ['Sales', '0000FF', ...kept]) assert.ok(back.includes(text), `${form}: ${text}`);
  }
});

test('a bar keeps its color among those of a Pareto chart, which stand by their size, and among boxes', () => {
  const { edit } = triedChart();
  edit({ elements: { 'series:0/point:1': { fill: red } } });
  // North has 1 in May and 3 in June. The red point is June, number 1 in the table, but as the
  // larger bar it comes first in a Pareto chart and gets index 0. The box plot keeps the order of
  // the table, so there it is 1 again.
  assert.match(edit({ form: 'pareto' }), /<cx:dataPt idx="0">.*?FF0000/);
  assert.match(edit({ form: 'boxWhisker' }), /<cx:dataPt idx="1">.*?FF0000/);
});

test('a color goes from lines to what is filled and back, and a title turns with its axis', () => {
  const { edit } = triedChart();
  edit({ form: 'markedLine', elements: { 'series:0/point:1': { fill: red } } });
  assert.match(edit({ form: 'waterfall' }), /<cx:dataPt idx="1">.*?FF0000/);
  edit({ elements: { 'series:0': { fill: { type: 'solid', color: '#0000FF' } } } });
  // The blue was given as a fill in the waterfall and has to arrive as the color of the line.
  assert.match(edit({ form: 'line' }), /<a:ln w="28575"[^>]*><a:solidFill><a:srgbClr val="0000FF"/);
  // Rotation is counted in 60000ths of a degree, so -5400000 is a quarter turn. The value axis of
  // a bar chart lies flat, which is why its title has 0.
  const rotation = (text: string) => /<c:valAx>.*?<c:title>.*?rot="(-?\d+)"/s.exec(text)?.[1];
  const turned = [edit({ elements: { 'axis:1/title': { text: 'Sold' } } }), edit({ form: 'bar' })].map(
    rotation,
  );
  assert.deepEqual([...turned, rotation(edit({ form: 'area' }))], ['-5400000', '0', '-5400000']);
});

test('an element that is reset looks as the style beside the chart has it, and others keep their own look', () => {
  const { parts, edit } = storedChart();
  const looks = () => {
    const chart = first(first(parts.read(part)), 'chart');
    return [first(chart, 'title'), first(chart, 'legend')].map(each => serialize(each!));
  };
  edit({ elements: { title: { text: 'Sales', font: { bold: true } }, legend: { font: { bold: true } } } });
  // The part was added without style parts, so there is nothing to reset to and the bold letters
  // stay.
  edit({ styled: 'title' });
  assert.match(looks()[0]!, /b="1"/, 'without a style nothing changes');
  addStyleParts(parts, part, { id: 201, scale: 1 });
  const before = looks();
  // Resets the title alone: its bold goes and the style's size and color come, while the legend
  // has to stay letter for letter as it was.
  edit({ styled: 'title' });
  const [title, legend] = looks();
  assert.match(
    title!,
    /<a:defRPr b="0" [^>]*sz="1400"[^>]*><a:solidFill><a:schemeClr val="tx1"><a:lumMod val="65000"/,
  );
  assert.match(title!, /<c:spPr><a:noFill\/><a:ln><a:noFill\/><\/a:ln><\/c:spPr>/);
  assert.equal(legend, before[1]);
  // Naming the whole chart reaches the legend too, whose bold was spared before.
  edit({ styled: 'chart' });
  assert.match(looks()[1]!, /<a:defRPr b="0" [^>]*sz="900"/);
});

test('a group on a chart moves as a whole, and leaves it', () => {
  const { parts, edit } = storedChart();
  edit({ draw: 'rect' });
  const shapes = parts.related(part, 'chartUserShapes')!;
  const stored = () => serialize(first(parts.read(shapes))!);
  // Wraps the drawn shape in a group. The anchor then has no child with an `spPr` of its own,
  // which is what sets a group apart for `changeShape`.
  const grouped = stored()
    .replace('<cdr:sp ', '<cdr:grpSp><cdr:nvGrpSpPr><cdr:cNvPr id="9" name="Both"/></cdr:nvGrpSpPr><cdr:sp ')
    .replace('</cdr:sp>', '</cdr:sp></cdr:grpSp>');
  parts.take(shapes, new TextEncoder().encode(grouped));
  // The size stays 0.3 by 0.15, so the other corner comes to 0.4 and 0.35.
  edit({ elements: { 'drawing:0': { place: { x: 0.1, y: 0.2 } } } });
  assert.match(stored(), /<cdr:x>0\.1<\/cdr:x><cdr:y>0\.2<.*<cdr:x>0\.4<\/cdr:x><cdr:y>0\.35</);
  // 0.9 would push the right edge to 1.2, so the group begins at 0.7; -0.2 becomes 0, and the
  // lower edge follows to 0.15.
  edit({ elements: { 'drawing:0': { place: { x: 0.9, y: -0.2 } } } });
  assert.match(
    stored(),
    /<cdr:x>0\.7<\/cdr:x><cdr:y>0<.*<cdr:x>1<\/cdr:x><cdr:y>0\.15</,
    'it stops at the edges',
  );
  edit({ elements: { 'drawing:0': { place: { x: 0.7, y: 0, w: 0.5, h: 0.15 } } } });
  assert.match(stored(), /<cdr:x>0\.7<\/cdr:x>.*<cdr:x>1<\/cdr:x>/);
  // A group has no text of its own to replace, so the edit is refused. It can still be removed as
  // a whole, with everything in it.
  assert.throws(() => edit({ elements: { 'drawing:0': { text: 'One' } } }));
  edit({ elements: { 'drawing:0': null } });
  assert.doesNotMatch(stored(), /cNvPr/);
});

test('a chart takes its letters and chosen colors to a younger kind and back, and no usual color', () => {
  const parts = new StagedParts(new OfficePackage(slideFile([''])));
  const owner = 'ppt/slides/slide1.xml';
  const root = newChart({
    form: 'column',
    series: [{ values: '{1,2}' }],
    cells: () => undefined,
    hasGround: false,
  });
  parts.add(part, serialize(root), chartType);
  let at = part;
  const edit = (change: ChartEdit) => {
    const link = editStoredChart({ parts, owner, part: at }, change, { cells: () => undefined });
    if (link) at = parts.relationships(owner).find(({ id }) => id === link.id)!.target;
    const now = first(parts.read(at))!;
    // Reads the chart back from its serialized text, so what is checked is what a program would
    // find in the file.
    const chart = readStored(() => ({ root: parseXmlText(serialize(now)) }), {
      theme: chartTheme,
      colors: {},
    })!;
    const { groups, axes, title } = chart;
    const [series] = groups[0]!.series;
    return [
      series!.look.fill?.color,
      series!.points[1]?.look?.fill?.color,
      axes[0]!.font.size,
      title?.font.size,
    ];
  };
  // The first series has a color on screen that nobody chose. It must not turn into a chosen one
  // on the way to the newer kind.
  assert.equal(edit({ form: 'waterfall' })[0], undefined);
  // Kind and looks change in a single edit. The size is given to the chart alone, and the title
  // and axis have to take it from there.
  edit({
    form: 'column',
    elements: {
      chart: { font: { fontSize: 20 } },
      'series:0': { fill: { type: 'solid', color: '#FF0000' } },
      'series:0/point:1': { fill: { type: 'solid', color: '#00FF00' } },
    },
  });
  // One round trip: both colors and both sizes must come out equal in the newer kind and again in
  // the column chart.
  for (const form of ['waterfall', 'column'] as const)
    assert.deepEqual(edit({ form }), ['#ff0000', '#00ff00', 20, 20], form);
});
