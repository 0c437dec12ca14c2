// The rows and columns of a report: a line for each item, and for what is calculated of several.
import {
  type PivotDefinition,
  type PivotField,
  type SummaryKind,
  valuesField,
} from '#xlsx/pivots/model/definition.ts';
import type { AxisTree, TreeNode } from './axis-tree.ts';
import type { Cross } from './cross.ts';

export interface AxisLine {
  /**
   * `default` totals by each value's own summary, a summary kind totals by that one, and `blank`
   * is an empty row behind an item.
   */
  readonly type: 'data' | 'grand' | 'blank' | 'default' | SummaryKind;
  /** The items that it belongs to, from the outermost field on: where each field lists them. */
  readonly path: readonly number[];
  /** The value field that it shows; nothing where that is told by the other axis. */
  readonly value: number | undefined;
  /**
   * Where results are read. The values field adds a step to `path` but none to the tree, so a path
   * can be longer than its node is deep.
   */
  readonly node: TreeNode;
  /** A heading without results of its own. */
  readonly isBare: boolean;
}

interface AxisPlan {
  readonly definition: PivotDefinition;
  readonly cross: Cross;
  readonly fields: readonly number[];
  readonly tree: AxisTree;
  readonly isRows: boolean;
}

export function axisLines(definition: PivotDefinition, cross: Cross, isRows: boolean): readonly AxisLine[] {
  const fields = isRows ? definition.rows : definition.columns;
  const tree = isRows ? cross.rows : cross.columns;
  const { root } = tree;
  // An axis without fields still has one line at the root, so that the results of the other axis
  // have a place to stand.
  if (fields.length === 0) return [{ type: 'data', path: [], value: undefined, node: root, isBare: false }];
  const plan = { definition, cross, fields, tree, isRows };
  const lines = [...linesBelow(plan, root, 0, [], undefined)];
  const hasTotals = isRows ? definition.hasRowTotals : definition.hasColumnTotals;
  // An axis with the values field alone gets no grand total, as its lines already stand at the
  // root.
  if (hasTotals && tree.fields.length > 0) lines.push(...totals(plan, 'grand', [], root, 0, undefined));
  return lines;
}

function* linesBelow(
  plan: AxisPlan,
  node: TreeNode,
  level: number,
  path: readonly number[],
  value: number | undefined,
): Generator<AxisLine> {
  const { definition, fields, isRows } = plan;
  const field = fields[level];
  if (field === undefined) {
    yield { type: 'data', path, value, node, isBare: false };
    return;
  }
  if (field === valuesField) {
    // On rows, a value with further fields inside it gets a heading line; on columns, its name
    // stands in a header row of its own.
    const isHeading = isRows && level < fields.length - 1;
    for (let at = 0; at < definition.values.length; at++) {
      const own = [...path, at];
      if (isHeading) yield { type: 'data', path: own, value: at, node, isBare: true };
      yield* linesBelow(plan, node, level + 1, own, at);
    }
    return;
  }
  for (const child of itemsBelow(plan, node, field)) {
    yield* linesOfItem(plan, child, level, [...path, child.place], value);
  }
}

function* linesOfItem(
  plan: AxisPlan,
  node: TreeNode,
  level: number,
  path: readonly number[],
  value: number | undefined,
): Generator<AxisLine> {
  const { definition, fields, isRows } = plan;
  const field = definition.fields[fields[level]!]!;
  const inner = fields.slice(level + 1);
  const hasInner = inner.some(each => each !== valuesField);
  const areValuesBelow = inner.includes(valuesField);
  // A collapsed item hides the fields inside it but not the values: with fields [3, valuesField,
  // 5], collapsed at level 0, the plan goes on with [3, valuesField] and still gives one line for
  // each value.
  if (hasInner && field.items[node.place]?.isCollapsed) {
    if (areValuesBelow)
      yield* linesBelow(
        { ...plan, fields: [...fields.slice(0, level + 1), valuesField] },
        node,
        level + 1,
        path,
        value,
      );
    else yield { type: 'data', path, value, node, isBare: false };
    return;
  }
  const isHeading = isRows && field.isOutline && inner.length > 0;
  const { subtotals } = field;
  // A heading can carry the subtotal itself when there is exactly one and no values inside need
  // separate lines. Then it isn't bare, and the total behind the items is left out.
  const isOnTop = isHeading && field.subtotalsOnTop && subtotals.length === 1 && !areValuesBelow;
  if (isHeading) yield { type: 'data', path, value, node, isBare: !isOnTop };
  yield* linesBelow(plan, node, level + 1, path, value);
  // Without a further field inside, a subtotal would repeat the item's own results.
  if (hasInner && !isOnTop)
    for (const kind of subtotals) yield* totals(plan, kind, path, node, level + 1, value);
  if (isRows && field.hasBlankRows && inner.length > 0)
    yield { type: 'blank', path, value: undefined, node, isBare: true };
}

/** One line, or one for each value field where these stand further in. */
function* totals(
  { definition, fields }: AxisPlan,
  type: AxisLine['type'],
  path: readonly number[],
  node: TreeNode,
  level: number,
  value: number | undefined,
): Generator<AxisLine> {
  const areValuesBelow = fields.slice(level).includes(valuesField);
  const line = { type, path, node, isBare: false };
  if (!areValuesBelow) yield { ...line, value };
  else for (let at = 0; at < definition.values.length; at++) yield { ...line, value: at };
}

/** The items of a field within a node, in the order in which they show. */
export function itemsBelow(plan: Omit<AxisPlan, 'fields'>, node: TreeNode, at: number): readonly TreeNode[] {
  const { definition, tree, cross } = plan;
  const field = definition.fields[at]!;
  // Makes sure that items without records have nodes too. This changes the tree that `cross`
  // holds, and has to come before the children are read.
  if (field.showsAll) for (const place of cross.shownPlaces(at)) tree.child(node, place);
  const children = [...node.children.values()].sort((one, other) => one.place - other.place);
  return field.sortedBy === undefined ? children : sortedByValue(plan, field, children);
}

function sortedByValue(
  { definition, cross, isRows }: Omit<AxisPlan, 'fields'>,
  { sortedBy = 0, sorting }: PivotField,
  children: readonly TreeNode[],
): readonly TreeNode[] {
  const kind = definition.values[sortedBy]?.summary;
  if (!kind) return children;
  // Items are compared by their result across the whole other axis. Anything but a number counts
  // as lowest: first when ascending, last when descending.
  const resultOf = (node: TreeNode) => {
    const [row, column] = isRows ? [node, cross.columns.root] : [cross.rows.root, node];
    const value = cross.result(row, column, sortedBy, kind);
    return typeof value === 'number' ? value : Number.NEGATIVE_INFINITY;
  };
  const values = new Map(children.map(node => [node, resultOf(node)]));
  const sign = sorting === 'descending' ? -1 : 1;
  // Two items without numbers subtract to NaN, which is falsy, so they keep the order of the
  // field's list just as equal results do. `descending` doesn't reverse that order.
  return children.toSorted(
    (one, other) => sign * (values.get(one)! - values.get(other)!) || one.place - other.place,
  );
}
