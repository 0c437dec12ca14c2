// What the total row of a table calculates.
import { escapedColumn } from '#xlsx/formula/rewrite/table-columns.ts';

/** By the names that files give them: the numbers by which SUBTOTAL knows them, without hidden rows. */
const numbers = {
  average: 101,
  countNums: 102,
  count: 103,
  max: 104,
  min: 105,
  stdDev: 107,
  sum: 109,
  var: 110,
} as const;

export type TotalFunction = keyof typeof numbers;
export const totalFunctions = Object.keys(numbers) as readonly TotalFunction[];

export const totalFormula = (table: string, column: string, kind: TotalFunction): string =>
  `SUBTOTAL(${numbers[kind]},${table}[${escapedColumn(column)}])`;

/** The function that a total's formula is; nothing for one that somebody wrote otherwise. */
export function functionOfTotal(formula: string, table: string, column: string): TotalFunction | undefined {
  const plain = formula.replaceAll(' ', '').toLowerCase();
  return totalFunctions.find(kind => {
    const usual = totalFormula(table, column, kind).replaceAll(' ', '').toLowerCase();
    return plain === usual || plain === usual.replace(`,${table.toLowerCase()}[`, ',[');
  });
}
