// What a new chart of a slide or a Word page shows until a person types numbers of their own.
import { type ChartFormName, isNewerForm } from '#charts/design/forms.ts';
import { classicForms } from '#charts/design/kinds.ts';
import type { NewerFormName } from '#charts/model/newer-kinds.ts';
import { listOf } from '#core/checks/list-checks.ts';
import { type Check, must } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';

/**
 * An empty cell is null, such as the corner above the categories, while 0 and '' count as values.
 */
export type DataCell = string | number | null;

/** Row by row; the first row names the series, the first column the categories. */
export type DataTable = readonly (readonly DataCell[])[];

/** The number formats of such a table, with nothing for the usual one. */
export type DataFormats = readonly (readonly (string | null)[])[];

/**
 * A row passes when its cells do: `Number.isFinite` converts nothing, so true, undefined, NaN and
 * the infinities are refused. Rows of unequal length pass, because lengths aren't compared here.
 */
export const dataTable: Check = listOf(
  listOf(
    must(
      value => value === null || typeof value === 'string' || Number.isFinite(value),
      'must be a text, a number or null',
    ),
  ),
);

/** The sheet of a new chart's own workbook. */
export const dataSheet = (): string => `${tr('Sheet')}1`;

const category = (number: number) => tr('Category {number}', { number });
const series = (number: number) => tr('Series {number}', { number });

/**
 * A row is a category and a column a series, so 4.3, 2.4 and 2 are what three series have in the
 * first category.
 */
const numbers = [
  [4.3, 2.4, 2],
  [2.5, 4.4, 2],
  [3.5, 1.8, 3],
  [4.5, 2.8, 5],
];

const single = series(1);
/**
 * Puts one series beside numbered categories: `named([14, 5])` gives a first row of null and the
 * series name, then Category 1 with 14 and Category 2 with 5.
 */
const named = (values: readonly number[]): DataTable => [
  [null, single],
  ...values.map((value, at): DataCell[] => [category(at + 1), value]),
];

const branch = (number: number) => tr('Branch {number}', { number });
const stem = (number: number) => tr('Stem {number}', { number });
const leaf = (number: number) => tr('Leaf {number}', { number });

/**
 * Three columns of names stand before the value, and each row repeats them in full. The fifth
 * value, 88, has `at` 4 and so becomes Branch 2, Stem 3, Leaf 5.
 */
const tree: DataTable = [
  [null, null, null, single],
  ...[22, 12, 18, 87, 88, 17, 14, 25, 28, 35].map((value, at): DataCell[] => [
    branch(at < 4 ? 1 : at < 7 ? 2 : 3),
    stem(Math.floor(at / 2) + 1),
    leaf(at + 1),
    value,
  ]),
];

/**
 * Ten rows for two categories: `newerData` gives the first five to one and the rest to the other,
 * so that a box has five values to sum up.
 */
const samples = [
  [-7, -3, -24],
  [-10, 1, 11],
  [-28, -6, 34],
  [47, 2, -21],
  [35, 20, 4],
  [-22, 19, 21],
  [17, -5, -14],
  [-30, -11, 25],
  [49, 17, 23],
  [17, -8, 5],
];

const countries: readonly DataCell[][] = [
  [tr('Australia'), 13],
  [tr('Brazil'), 21],
  [tr('China'), 38],
  [tr('France'), 17],
  [tr('India'), 35],
  [tr('United States'), 44],
];

const prices: DataTable = [
  [null, tr('High ¦of a share'), tr('Low ¦of a share'), tr('Close ¦of a share')],
  [category(1), 55, 11, 32],
  [category(2), 57, 12, 35],
  [category(3), 57, 13, 34],
  [category(4), 58, 11, 35],
];

const newerData: Readonly<Record<NewerFormName, DataTable>> = {
  waterfall: named([100, 20, 50, -40, 130, -60, 70, 140]),
  funnel: named([500, 425, 200, 150, 100]),
  histogram: [[single], ...[1, 3, 3, 3, 9, 10, 10, 11, 12, 15, 17, 21, 24, 26, 33].map(value => [value])],
  pareto: named([14, 5, 32, 9, 21, 3]),
  boxWhisker: [
    [null, series(1), series(2), series(3)],
    ...samples.map((row, at): DataCell[] => [category(at < 5 ? 1 : 2), ...row]),
  ],
  treemap: tree,
  sunburst: tree,
  regionMap: [[null, single], ...countries],
};

export function defaultData(form: ChartFormName): DataTable {
  // Has to come first: it narrows `form` to the names that `classicForms` knows.
  if (isNewerForm(form)) return newerData[form];
  const { axes, element, others } = classicForms[form];
  // The first test that fits decides, so the element and the other layer of a form count before
  // its axes do.
  if (element === 'bubbleChart')
    return [
      [tr('X-Values'), tr('Y-Values'), tr('Size')],
      [0.7, 2.7, 10],
      [1.8, 3.2, 4],
      [2.6, 0.8, 8],
    ];
  if (element === 'stockChart') return prices;
  // Volume goes between the category and the prices, so the second row becomes Category 1, 70, 55,
  // 11, 32. The inner list needs as many entries as `prices` has rows, its heading included.
  if (others?.form === 'stock')
    return prices.map(([name = null, ...row], at) => [
      name,
      [tr('Volume ¦of shares'), 70, 120, 150, 135][at]!,
      ...row,
    ]);
  if (axes === 'placed')
    return [
      [tr('X-Values'), tr('Y-Values')],
      [0.7, 2.7],
      [1.8, 3.2],
      [2.6, 0.8],
    ];
  if (axes === 'none')
    return [
      [null, tr('Sales')],
      [tr('1st Quarter'), 8.2],
      [tr('2nd Quarter'), 3.2],
      [tr('3rd Quarter'), 1.4],
      [tr('4th Quarter'), 1.2],
    ];
  // What no test above has claimed gets three series over four categories.
  return [
    [null, series(1), series(2), series(3)],
    ...numbers.map((row, at): DataCell[] => [category(at + 1), ...row]),
  ];
}
