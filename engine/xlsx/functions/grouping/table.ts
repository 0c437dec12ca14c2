// The table that GROUPBY and PIVOTBY group: its headers, the rows that a filter leaves, and the keys of groups in order.
import type { Arr, Scalar } from '#xlsx/formula/values/arr.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { cmpKeys, isTruthy, type Line, lineKey, type Order } from '#xlsx/functions/arrays/lines.ts';

export interface GroupedTable {
  /** Of the columns of all fields, one field after the other. */
  readonly fieldHeaders: readonly Scalar[];
  readonly valueHeaders: readonly Scalar[];
  readonly showsHeaders: boolean;
  /** The rows that count, by their numbers in the arrays. */
  readonly rows: readonly number[];
}

/** 0 none, 1 there but hidden, 2 missing but made, 3 there and shown. */
function detectedHeaders(values: Arr): number {
  if (values.rows < 2) return 0;
  const isText = (value: Scalar) => typeof value === 'string';
  return values.rowAt(0).every(isText) && !values.rowAt(1).every(isText) ? 3 : 0;
}

export function groupedTable(
  fields: readonly Arr[],
  values: Arr,
  headers: number | undefined,
  filter: Arr | undefined,
): GroupedTable {
  if (fields.some(({ rows }) => rows !== values.rows)) throw ERR.value;
  const mode = headers ?? detectedHeaders(values);
  if (mode < 0 || mode > 3) throw ERR.value;
  const own = mode % 2 === 1;
  const width = fields.reduce((sum, { cols }) => sum + cols, 0);
  const numbered = (name: string, count: number) =>
    Array.from({ length: count }, (_, index) => `${name} ${index + 1}`);
  const rows = Array.from({ length: values.rows }, (_, row) => row).slice(own ? 1 : 0);
  return {
    fieldHeaders: own ? fields.flatMap(field => field.rowAt(0)) : numbered('Field', width),
    valueHeaders: own ? values.rowAt(0) : numbered('Value', values.cols),
    showsHeaders: mode >= 2,
    rows: filter ? rows.filter(row => isTruthy(filter.data[row] ?? null)) : rows,
  };
}

export interface Group {
  readonly key: Line;
  readonly rows: readonly number[];
}

/** The rows that share a key, in the order in which keys appear. */
export function groupsOf(rows: readonly number[], fields: Arr): Group[] {
  const groups = new Map<string, { key: Line; rows: number[] }>();
  for (const row of rows) {
    const key = fields.rowAt(row);
    const text = lineKey(key);
    const group = groups.get(text) ?? { key, rows: [] };
    group.rows.push(row);
    groups.set(text, group);
  }
  return [...groups.values()];
}

/**
 * The groups by their keys, or first by one of its columns (from 1, negative for descending). A number beyond the key
 * names a total, which `total` tells.
 */
export function sortedGroups(
  groups: readonly Group[],
  sortBy: number,
  total: (group: Group, column: number) => Scalar,
): Group[] {
  const width = groups[0]?.key.length ?? 0;
  const ascending = Array.from({ length: width }, (): Order => 1);
  const byKey = groups.toSorted((one, other) => cmpKeys(one.key, other.key, ascending));
  const column = Math.abs(sortBy) - 1;
  if (column < 0) return byKey;
  const order: Order = sortBy > 0 ? 1 : -1;
  const decisive = (group: Group) => (column < width ? group.key[column] : total(group, column - width));
  const values = new Map(byKey.map(group => [group, [decisive(group)]]));
  return byKey.sort((one, other) => cmpKeys(values.get(one)!, values.get(other)!, [order]));
}
