// Results beside others: as a share of a total, or of what stands around them, or set against another item.
import type { ValueField } from '#xlsx/pivots/model/definition.ts';
import type { TreeNode } from './axis-tree.ts';

type Results = (row: TreeNode, column: TreeNode) => number | string | undefined;

/** The nodes that differ from one only in their item of a field, in the order in which the report shows them. */
export interface Siblings {
  /** Nothing where a sibling has no such node. */
  readonly nodes: readonly (TreeNode | undefined)[];
  /** Where each item stands in its field's list. */
  readonly places: readonly number[];
  readonly own: number;
  /** The item of the field itself, which the node may lie in. */
  readonly item: TreeNode;
}

export interface ShownPlace {
  readonly row: TreeNode;
  readonly column: TreeNode;
  readonly rows: TreeNode;
  readonly columns: TreeNode;
  /** Nothing where the field isn't on that axis, or the node lies around its items. */
  siblings(node: TreeNode, field: number): Siblings | undefined;
}

const shares: Readonly<Record<string, (place: ShownPlace) => readonly [TreeNode, TreeNode]>> = {
  percentOfTotal: ({ rows, columns }) => [rows, columns],
  percentOfRow: ({ row, columns }) => [row, columns],
  percentOfCol: ({ rows, column }) => [rows, column],
  percentOfParentRow: ({ row, column }) => [row.parent ?? row, column],
  percentOfParentCol: ({ row, column }) => [row, column.parent ?? column],
};

/** In place of an item: the one before, and the one behind. */
export const previousItem = 1_048_828;
export const nextItem = 1_048_829;

type Answer = number | string | undefined;
interface Compared {
  readonly value: Answer;
  /** Of each sibling. */
  readonly results: readonly Answer[];
  readonly own: number;
  /** Of the item to which others are compared; -1 for none. */
  readonly base: number;
  readonly item: Answer;
}

/** What is known of results that are set against those of other items of a field. */
const comparisons: Readonly<Record<string, (compared: Compared) => Answer>> = {
  difference: ({ value, results, own, base }) =>
    base < 0 || base === own ? undefined : Number(value ?? 0) - Number(results[base] ?? 0),
  percent: ({ value, results, base }) =>
    base < 0 || value === undefined ? undefined : ratio(value, results[base]),
  percentDiff: ({ value, results, own, base }) => {
    if (base < 0 || base === own) return undefined;
    const share = ratio(value ?? 0, results[base]);
    return typeof share === 'number' ? share - 1 : share;
  },
  runTotal: ({ results, own }) => sumOf(results.slice(0, own + 1)),
  percentOfRunningTotal: ({ results, own }) => divided(sumOf(results.slice(0, own + 1)), sumOf(results)),
  rankAscending: compared => rankOf(compared, 1),
  rankDescending: compared => rankOf(compared, -1),
  percentOfParent: ({ value, item }) => (value === undefined ? undefined : ratio(value, item)),
};

const sumOf = (results: readonly Answer[]): number =>
  results.reduce<number>((sum, each) => sum + (typeof each === 'number' ? each : 0), 0);

const ratio = (value: Answer, by: Answer): Answer =>
  by === undefined ? '#NULL!' : typeof by === 'string' ? by : divided(Number(value), by);

/** Equal results have the same rank. */
function rankOf({ value, results }: Compared, sign: 1 | -1): number | undefined {
  if (typeof value !== 'number') return undefined;
  const before = results.filter(each => typeof each === 'number' && sign * (each - value) < 0);
  return new Set(before).size + 1;
}

/** What the layout can show values as; a report that asks for anything else isn't laid out anew. */
export const shownAs: readonly string[] = [
  'normal',
  'index',
  ...Object.keys(shares),
  ...Object.keys(comparisons),
];

/** These are set against the items of a base field. */
export const comparedAs: readonly string[] = Object.keys(comparisons);
/** And these against one item of it. */
export const comparedToItem: readonly string[] = ['difference', 'percent', 'percentDiff'];

export function shownResult(field: ValueField, place: ShownPlace, results: Results): Answer {
  const { showAs } = field;
  const { row, column, rows, columns } = place;
  const value = results(row, column);
  if (showAs === 'normal' || typeof value === 'string') return value;
  if (showAs === 'index') {
    const [all, inRow, inColumn] = [results(rows, columns), results(row, columns), results(rows, column)];
    return divided(Number(value ?? 0) * Number(all ?? 0), Number(inRow ?? 0) * Number(inColumn ?? 0));
  }
  if (showAs in comparisons) return comparedResult(field, place, results, value);
  const whole = results(...shares[showAs]!(place));
  if (value === undefined && whole === undefined) return undefined;
  return typeof whole === 'string' ? whole : divided(value ?? 0, whole ?? 0);
}

function comparedResult(
  { showAs, baseField, baseItem }: ValueField,
  { row, column, siblings }: ShownPlace,
  results: Results,
  value: Answer,
): Answer {
  const onRows = siblings(row, baseField);
  const found = onRows ?? siblings(column, baseField);
  if (!found) return undefined;
  const resultOf = (node: TreeNode | undefined) =>
    node && (onRows ? results(node, column) : results(row, node));
  const { nodes, places, own, item } = found;
  const base =
    baseItem === previousItem ? own - 1 : baseItem === nextItem ? own + 1 : places.indexOf(baseItem);
  return comparisons[showAs]!({
    value,
    own,
    base: base < nodes.length ? base : -1,
    results: nodes.map(resultOf),
    item: resultOf(item),
  });
}

const divided = (value: number, by: number) => (by === 0 ? '#DIV/0!' : value / by);
