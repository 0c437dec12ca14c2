// The items of a field beside one another, for results that are set against each other.
import type { PivotDefinition } from '#xlsx/pivots/model/definition.ts';
import { type AxisTree, pathOf, type TreeNode } from './axis-tree.ts';
import type { Cross } from './cross.ts';
import { itemsBelow } from './lines.ts';
import type { Siblings } from './show-as.ts';

/** Remembers the order of items, which sorting by values makes dear. */
export class SiblingFinder {
  readonly #definition: PivotDefinition;
  readonly #cross: Cross;
  readonly #orders = new Map<TreeNode, readonly TreeNode[]>();

  constructor(definition: PivotDefinition, cross: Cross) {
    this.#definition = definition;
    this.#cross = cross;
  }

  /** Nothing where the field isn't on the node's axis, or the node lies around its items. */
  of(node: TreeNode, field: number, isRows: boolean): Siblings | undefined {
    const tree = isRows ? this.#cross.rows : this.#cross.columns;
    const level = tree.fields.indexOf(field);
    const path = pathOf(node);
    if (level < 0 || path.length <= level) return undefined;
    const around = path
      .slice(0, level)
      .reduce<TreeNode>((each, place) => each.children.get(place)!, tree.root);
    const items = this.#order(tree, around, field, isRows);
    const own = items.findIndex(({ place }) => place === path[level]);
    const inner = path.slice(level + 1);
    const nodes = items.map(item =>
      inner.reduce<TreeNode | undefined>((each, place) => each?.children.get(place), item),
    );
    return { nodes, places: items.map(({ place }) => place), own, item: items[own]! };
  }

  #order(tree: AxisTree, around: TreeNode, field: number, isRows: boolean): readonly TreeNode[] {
    let order = this.#orders.get(around);
    if (!order) {
      const plan = { definition: this.#definition, cross: this.#cross, tree, isRows };
      this.#orders.set(around, (order = itemsBelow(plan, around, field)));
    }
    return order;
  }
}
