// GROUPBY and PIVOTBY: totals for each group of rows, and for each pair of a group of rows and one of columns.
import type { Arr, Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { array, has, int } from '#xlsx/functions/arguments.ts';
import { fromRows, type Line } from '#xlsx/functions/arrays/lines.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  rangeFunction,
} from '#xlsx/functions/contract.ts';
import { parseAgg } from './aggregations.ts';
import { type Group, groupedTable, groupsOf, sortedGroups } from './table.ts';

type Args = readonly FunctionArgument[];

/**
 * Keeps an omitted argument apart from a 0: `groupedTable` looks for headers itself when it gets
 * undefined, while 0 says that there are none.
 */
const optional = (args: Args, index: number) => (has(args, index) ? int(args, index) : undefined);
const blanks = (count: number): Scalar[] => new Array<Scalar>(Math.max(count, 0)).fill(null);

/** The total of each column of values over some rows. */
function totalsOf(args: Args, at: number, context: FunctionContext) {
  // The function argument follows the values in both formulas, so one position finds the two of
  // them. Cells lie row after row in `data`, hence the index arithmetic in `total`.
  const values = array(args, at);
  const aggregate = parseAgg(args[at + 1].value, context);
  const total = (rows: readonly number[], column: number) =>
    aggregate(rows.map(row => values.data[row * values.cols + column]));
  const totals = (rows: readonly number[]) =>
    Array.from({ length: values.cols }, (_, column) => total(rows, column));
  return { values, total, totals };
}

/**
 * `sortedGroups` asks for a total by its value column, counted from 0 after the key columns, which
 * is how `total` counts too.
 */
const sorted = (
  groups: readonly Group[],
  order: number,
  total: (rows: readonly number[], column: number) => Scalar,
) => sortedGroups(groups, order, ({ rows }, column) => total(rows, column));

function checkOrder(order: number, fields: Arr, values: Arr): void {
  // With two field columns and one value column, 1 and 2 sort by a key, 3 by the total, and 4 is
  // an error. 0 passes and keeps the order of the keys.
  if (Math.abs(order) > fields.cols + values.cols) throw ERR.value;
}

/** The line of all totals before the others (a negative depth), behind them, or not at all. */
function withTotal(lines: readonly Line[], total: Line, depth: number): readonly Line[] {
  if (depth === 0) return lines;
  // Just the sign of the depth matters here: 2 gives the same single line as 1.
  return depth < 0 ? [total, ...lines] : [...lines, total];
}

function groupBy(args: Args, context: FunctionContext): Arr {
  const fields = array(args, 0);
  const { values, total, totals } = totalsOf(args, 1, context);
  const filter = has(args, 6) ? array(args, 6) : undefined;
  const table = groupedTable([fields], values, optional(args, 3), filter);
  const order = int(args, 5, 1);
  checkOrder(order, fields, values);
  // Groups hold row numbers of the source arrays, not positions among the filtered rows, so
  // `totals` can read the values directly.
  const groups = sorted(groupsOf(table.rows, fields), order, total);
  const lines = groups.map(({ key, rows }) => [...key, ...totals(rows)]);
  // Computed from the rows again, not from the lines of the groups, because averages or medians of
  // groups can't be combined into the overall one.
  const all = ['Total', ...blanks(fields.cols - 1), ...totals(table.rows)];
  const header = table.showsHeaders ? [[...table.fieldHeaders, ...table.valueHeaders]] : [];
  return fromRows([...header, ...withTotal(lines, all, int(args, 4, 1))], null);
}

/** Columns are groups too: each has a part of every line, as wide as there are values. */
function pivotBy(args: Args, context: FunctionContext): Arr {
  const [rowFields, columnFields] = [array(args, 0), array(args, 1)];
  const { values, total, totals } = totalsOf(args, 2, context);
  const filter = has(args, 9) ? array(args, 9) : undefined;
  const table = groupedTable([rowFields, columnFields], values, optional(args, 4), filter);
  const [rowOrder, columnOrder] = [int(args, 6, 1), int(args, 8, 1)];
  checkOrder(rowOrder, rowFields, values);
  checkOrder(columnOrder, columnFields, values);
  const rowGroups = sorted(groupsOf(table.rows, rowFields), rowOrder, total);
  const columnGroups = sorted(groupsOf(table.rows, columnFields), columnOrder, total);
  const columnDepth = int(args, 7, 1);
  // All rows as one more column group, so that the column of totals needs no code of its own.
  // `lineOf` recognises it by identity.
  const grand: Group = { key: ['Total', ...blanks(columnFields.cols - 1)], rows: table.rows };
  const columns =
    columnDepth === 0 ? columnGroups : columnDepth < 0 ? [grand, ...columnGroups] : [...columnGroups, grand];

  // Groups split the filtered rows without overlap, so each row has exactly one column group. The
  // `!` in `lineOf` depends on that: it may be given rows of this table and no others.
  const groupOfRow = new Map(columnGroups.flatMap(group => group.rows.map(row => [row, group] as const)));
  const lineOf = (rows: readonly number[]) => {
    const shared = Map.groupBy(rows, row => groupOfRow.get(row)!);
    return columns.flatMap(column => {
      const own = column === grand ? rows : shared.get(column);
      // A pair without rows gets empty text instead of a total over nothing, once for each value
      // column, so that all lines stay equally wide.
      return own ? totals(own) : values.rowAt(0).map(() => '');
    });
  };
  const corner = blanks(rowFields.cols).map(() => '');
  // One heading line for each column field. A key is repeated above every value column of its
  // group, and the blanks in the key of the grand total become empty text.
  const keyLines = Array.from(
    { length: columnFields.cols },
    (_, depth): Line => [
      ...corner,
      ...columns.flatMap(({ key }) => values.rowAt(0).map(() => key[depth] ?? '')),
    ],
  );
  // The names of the column fields are left out, as their values already stand in the lines above;
  // the value names repeat under each group.
  const names = table.showsHeaders
    ? [[...table.fieldHeaders.slice(0, rowFields.cols), ...columns.flatMap(() => table.valueHeaders)]]
    : [];
  const lines = rowGroups.map(({ key, rows }) => [...key, ...lineOf(rows)]);
  const all = ['Total', ...blanks(rowFields.cols - 1), ...lineOf(table.rows)];
  // The total is placed among the lines before the headings are put on top, so even a leading
  // total stays below them.
  return fromRows([...keyLines, ...names, ...withTotal(lines, all, int(args, 5, 1))], null);
}

export const groupingFunctions: FunctionTable = {
  GROUPBY: {
    args: 'row_fields, values, function, [field_headers], [total_depth], [sort_order], [filter_array], [field_relationship]',
    purpose: 'Totals for each group of rows',
    family: 'lookup',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(groupBy),
  },
  PIVOTBY: {
    args: 'row_fields, col_fields, values, function, [field_headers], [row_total_depth], [row_sort_order], [col_total_depth], [col_sort_order], [filter_array], [relative_to]',
    purpose: 'Totals for each pair of row and column groups',
    family: 'lookup',
    stored: '_xlfn.',
    takesArrays: true,
    givesArray: true,
    body: rangeFunction(pivotBy),
  },
};
