// The items of a report's rows or columns within each other, and what is known of each pair of them.
import { valuesField } from '#xlsx/pivots/model/definition.ts';
import { Summary } from './summary.ts';

/** An item within those around it; the root stands for all records. */
export interface TreeNode {
  readonly id: number;
  /** Where its field lists it. */
  readonly place: number;
  readonly parent: TreeNode | undefined;
  readonly children: Map<number, TreeNode>;
}

export class AxisTree {
  readonly fields: readonly number[];
  readonly nodes: TreeNode[] = [];
  readonly root: TreeNode;

  constructor(fields: readonly number[]) {
    this.fields = fields.filter(field => field !== valuesField);
    this.root = this.#add(-1, undefined);
  }

  #add(place: number, parent: TreeNode | undefined): TreeNode {
    const node = { id: this.nodes.length, place, parent, children: new Map() };
    this.nodes.push(node);
    parent?.children.set(place, node);
    return node;
  }

  /** Forgets all items but the root. */
  clear(): void {
    this.nodes.length = 1;
    this.root.children.clear();
  }

  child(parent: TreeNode, place: number): TreeNode {
    return parent.children.get(place) ?? this.#add(place, parent);
  }

  /** The node that is reached by these places from the root on. */
  at(path: readonly number[]): TreeNode {
    return path.reduce<TreeNode>((node, place) => this.child(node, place), this.root);
  }
}

/** The places that lead to a node, from the outermost field on. */
export const pathOf = ({ parent, place }: TreeNode): readonly number[] =>
  parent ? [...pathOf(parent), place] : [];

const keyStep = 2 ** 24;

/** What was gathered for each pair of a row's and a column's node: a summary for each field that is summed up. */
export class CrossCells {
  readonly #cells = new Map<number, readonly Summary[]>();
  readonly #count: number;

  constructor(count: number) {
    this.#count = count;
  }

  get(row: number, column: number): readonly Summary[] | undefined {
    return this.#cells.get(row * keyStep + column);
  }

  /** Made where there is none yet. */
  at(row: number, column: number): readonly Summary[] {
    const key = row * keyStep + column;
    let cell = this.#cells.get(key);
    if (!cell) this.#cells.set(key, (cell = Array.from({ length: this.#count }, () => new Summary())));
    return cell;
  }

  delete(row: number, column: number): void {
    this.#cells.delete(row * keyStep + column);
  }

  clear(): void {
    this.#cells.clear();
  }

  /** Those that there are now: others may come meanwhile. */
  entries(): readonly (readonly [row: number, column: number, cell: readonly Summary[]])[] {
    return [...this.#cells].map(([key, cell]) => [Math.floor(key / keyStep), key % keyStep, cell] as const);
  }
}
