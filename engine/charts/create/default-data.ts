// What a new chart of a slide or a Word page shows until a person types numbers of their own.
import { type ChartFormName, chartForms } from '#charts/design/kinds.ts';
import { tr } from '#types/tr.ts';

export type DataCell = string | number | null;

/** Row by row; the first row names the series, the first column the categories. */
export type DataTable = readonly (readonly DataCell[])[];

const category = (number: number) => tr('Category {number}', { number });
const series = (number: number) => tr('Series {number}', { number });

const numbers = [
  [4.3, 2.4, 2],
  [2.5, 4.4, 2],
  [3.5, 1.8, 3],
  [4.5, 2.8, 5],
];

export function defaultData(form: ChartFormName): DataTable {
  const { axes, element } = chartForms[form];
  if (element === 'bubbleChart')
    return [
      [tr('X-Values'), tr('Y-Values'), tr('Size')],
      [0.7, 2.7, 10],
      [1.8, 3.2, 4],
      [2.6, 0.8, 8],
    ];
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
  return [
    [null, series(1), series(2), series(3)],
    ...numbers.map((row, at): DataCell[] => [category(at + 1), ...row]),
  ];
}
