// Results beside others: as a share of a total, or of what stands around them.
import type { ValueField } from '#xlsx/pivots/model/definition.ts';
import type { TreeNode } from './axis-tree.ts';

type Results = (row: TreeNode, column: TreeNode) => number | string | undefined;

interface Place {
  readonly row: TreeNode;
  readonly column: TreeNode;
  readonly rows: TreeNode;
  readonly columns: TreeNode;
}

const shares: Readonly<Record<string, (place: Place) => readonly [TreeNode, TreeNode]>> = {
  percentOfTotal: ({ rows, columns }) => [rows, columns],
  percentOfRow: ({ row, columns }) => [row, columns],
  percentOfCol: ({ rows, column }) => [rows, column],
  percentOfParentRow: ({ row, column }) => [row.parent ?? row, column],
  percentOfParentCol: ({ row, column }) => [row, column.parent ?? column],
};

/** What the layout can show values as; a report that asks for anything else isn't laid out anew. */
export const shownAs: readonly string[] = ['normal', 'index', ...Object.keys(shares)];

export function shownResult(
  { showAs }: ValueField,
  place: Place,
  results: Results,
): number | string | undefined {
  const { row, column, rows, columns } = place;
  const value = results(row, column);
  if (showAs === 'normal' || typeof value === 'string') return value;
  if (showAs === 'index') {
    const [all, inRow, inColumn] = [results(rows, columns), results(row, columns), results(rows, column)];
    return divided(Number(value ?? 0) * Number(all ?? 0), Number(inRow ?? 0) * Number(inColumn ?? 0));
  }
  const whole = results(...shares[showAs]!(place));
  if (value === undefined && whole === undefined) return undefined;
  return typeof whole === 'string' ? whole : divided(value ?? 0, whole ?? 0);
}

const divided = (value: number, by: number) => (by === 0 ? '#DIV/0!' : value / by);
