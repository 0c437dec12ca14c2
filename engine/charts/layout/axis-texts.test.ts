/*
 * Draws a small chart for each entry of a table and compares the texts beside its axes with the
 * expected ones. Each entry is turned into chart markup, with its series first and its two axes
 * after them, and goes through `drawnChart`; `textsOf` then picks the labels of one axis out of
 * the drawn primitives. Labels depend on plot size and letter size as well as on the data, so the
 * entries fix all of these.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { drawnChart, numbers, textsOf } from '#test-support/documents/drawn-chart.ts';

/**
 * The ids must be 1 and 2: `3 - id` makes each axis name the other as the one it crosses.
 */
const valueAxis = (id: number, position: string, more = '') =>
  `<valAx><axId val="${id}"/><axPos val="${position}"/><crossAx val="${3 - id}"/><majorGridlines/>${more}</valAx>`;
/**
 * `more` goes before the position because the schema wants `delete` there.
 */
const nameAxis = (position: string, more = '') =>
  `<catAx><axId val="1"/>${more}<axPos val="${position}"/><crossAx val="2"/></catAx>`;

/**
 * Sizes are in hundredths of a point, so this is 18 points; large letters leave room for fewer
 * numbers.
 */
const letters = '<txPr><p><pPr><defRPr sz="1800"/></pPr></p></txPr>';

/** What other programs show beside the axes of the same charts. */
const cases: readonly {
  /**
   * Also the message of a failed assertion, which tells the entries apart within the one test.
   */
  readonly name: string;
  readonly kind: string;
  /**
   * Markup placed ahead of the series; the direction of bars is read from it too.
   */
  readonly inside?: string;
  /**
   * One row for each series.
   */
  readonly data: readonly (readonly number[])[];
  /**
   * Shared by all rows; its presence makes the first axis a value axis.
   */
  readonly across?: readonly number[];
  readonly categories?: readonly string[];
  readonly size?: readonly [number, number];
  /**
   * Deletes the category axis and leaves out the legend, so the plot gets their room.
   */
  readonly hidden?: boolean;
  /**
   * Labels of the value axis, joined by spaces. The piled areas reach 32 + 12 = 44 and so need 50,
   * while the same rows unpiled reach 32 and stop at 40.
   */
  readonly numbers: string;
  /**
   * Labels of the first axis, compared only where given.
   */
  readonly below?: string;
}[] = [
  {
    name: 'level bars',
    kind: 'barChart',
    inside: '<barDir val="bar"/>',
    data: [[8.2, 3.2, 1.4, 1.2]],
    numbers: '0 2 4 6 8 10',
  },
  {
    name: 'two level bars',
    kind: 'barChart',
    inside: '<barDir val="bar"/>',
    data: [
      [4.3, 2.5],
      [2.4, 4.4],
    ],
    numbers: '0 1 2 3 4 5',
  },
  {
    name: 'columns',
    kind: 'barChart',
    inside: '<barDir val="col"/>',
    data: [
      [4.3, 2.5, 3.5, 4.5],
      [2, 2, 3, 5],
    ],
    numbers: '0 1 2 3 4 5 6',
  },
  {
    name: 'a scatter',
    kind: 'scatterChart',
    across: [1, 2, 3, 4],
    data: [[8.2, 3.2, 1.4, 1.2]],
    numbers: '0 1 2 3 4 5 6 7 8 9',
    below: '0 1 2 3 4 5',
  },
  {
    name: 'a small scatter',
    kind: 'scatterChart',
    across: [0.7, 1.8, 2.6],
    data: [[2.7, 3.2, 0.8]],
    numbers: '0 0.5 1 1.5 2 2.5 3 3.5',
    below: '0 1 2 3',
  },
  { name: 'a web', kind: 'radarChart', data: [[8.2, 3.2, 1.4, 1.2]], numbers: '0 2 4 6 8 10' },
  {
    name: 'a small web',
    kind: 'radarChart',
    categories: ['1/5/02', '1/6/02', '1/7/02', '1/8/02', '1/9/02'],
    data: [[32, 32, 28, 12, 15]],
    size: [274, 320],
    numbers: '0 10 20 30 40',
  },
  {
    name: 'areas',
    kind: 'areaChart',
    data: [
      [32, 32, 28, 12, 15],
      [12, 12, 12, 21, 28],
    ],
    size: [217, 218],
    hidden: true,
    numbers: '0 10 20 30 40',
  },
  {
    name: 'piled areas',
    kind: 'areaChart',
    inside: '<grouping val="stacked"/>',
    data: [
      [32, 32, 28, 12, 15],
      [12, 12, 12, 21, 28],
    ],
    size: [217, 218],
    hidden: true,
    numbers: '0 10 20 30 40 50',
  },
  {
    name: 'shares',
    kind: 'areaChart',
    inside: '<grouping val="percentStacked"/>',
    data: [
      [32, 28],
      [12, 21],
    ],
    size: [217, 218],
    hidden: true,
    numbers: '0% 20% 40% 60% 80% 100%',
  },
  {
    name: 'solid areas',
    kind: 'area3DChart',
    data: [
      [32, 32, 28, 12, 15],
      [12, 12, 12, 21, 28],
    ],
    size: [217, 218],
    hidden: true,
    numbers: '0 20 40',
  },
  {
    name: 'solid piles',
    kind: 'area3DChart',
    inside: '<grouping val="stacked"/>',
    data: [
      [32, 32, 28, 12, 15],
      [12, 12, 12, 21, 28],
    ],
    size: [217, 218],
    hidden: true,
    numbers: '0 20 40 60',
  },
  {
    name: 'solid shares',
    kind: 'area3DChart',
    inside: '<grouping val="percentStacked"/>',
    data: [
      [32, 32, 28, 12, 15],
      [12, 12, 12, 21, 28],
    ],
    size: [217, 218],
    hidden: true,
    numbers: '0% 50% 100%',
  },
];

test('axes have the numbers that people know from elsewhere', () => {
  for (const {
    name,
    kind,
    inside = '',
    data,
    across,
    categories,
    size = [480, 320],
    hidden,
    numbers: shown,
    below,
  } of cases) {
    const names = categories?.map((text, at) => `<pt idx="${at}"><v>${text}</v></pt>`).join('');
    const named = names ? `<cat><strLit>${names}</strLit></cat>` : '';
    const values = data.map((row, index) => {
      const own = across
        ? `<xVal>${numbers(across)}</xVal><yVal>${numbers(row)}</yVal>`
        : `${named}<val>${numbers(row)}</val>`;
      return `<ser><idx val="${index}"/><tx><v>Series ${index}</v></tx>${own}</ser>`;
    });
    // The quotes matter: `barDir` itself contains "bar", so columns would match without them.
    const isLevel = inside.includes('"bar"');
    const first = across
      ? valueAxis(1, 'b')
      : nameAxis(isLevel ? 'l' : 'b', hidden ? '<delete val="1"/>' : '');
    // The axis with id 1 is written first, which makes it `axis:0` and the value axis `axis:1` in
    // the checks below.
    const plot = `<${kind}>${inside}${values.join('')}<axId val="1"/><axId val="2"/></${kind}>${first}${valueAxis(2, isLevel ? 'b' : 'l')}`;
    const box = { x: 0, y: 0, width: size[0], height: size[1] };
    const view = kind === 'area3DChart' ? '<view3D><rotX val="15"/><rotY val="20"/></view3D>' : '';
    // The view is passed on only where there is no legend; the solid entries are all hidden, so
    // they keep theirs.
    const more = hidden || size[0] < 300 ? view : '<legend/>';
    const { primitives } = drawnChart(plot, { box, more, around: letters });
    assert.equal(textsOf(primitives, 'axis:1').join(' '), shown, name);
    if (below) assert.equal(textsOf(primitives, 'axis:0').join(' '), below, name);
  }
});
