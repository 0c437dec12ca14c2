// The records of a report, sorted into the items of its rows and columns.
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import { type PivotDefinition, type SummaryKind, valuesField } from '#xlsx/pivots/model/definition.ts';
import { calculatedValue, type Evaluate, fieldsBehind } from './calculated-fields.ts';
import { fieldItems, placesOfItems, type RecordReader } from './items.ts';
import { Summary } from './summary.ts';
import { threshold } from './top-filters.ts';

/** An item within those around it; the root stands for all records. */
export interface TreeNode {
  /**
   * Equals the node's index in its tree's `nodes`, so half of a cell's key leads straight back to
   * the node.
   */
  readonly id: number;
  /** Where its field lists it. */
  readonly place: number;
  /**
   * Missing for the root alone, which is where the walks upwards end.
   */
  readonly parent: TreeNode | undefined;
  /**
   * Keyed by place, in the order in which records first bring the items up, which needn't be the
   * order of the places.
   */
  readonly children: Map<number, TreeNode>;
}

export class AxisTree {
  readonly fields: readonly number[];
  /**
   * Entries are never taken out singly, since each id is an index here.
   */
  readonly nodes: TreeNode[] = [];
  readonly root: TreeNode;

  constructor(fields: readonly number[]) {
    // The entry for the values has no items in the records, so it makes no level; the values lie
    // side by side within a cell instead.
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
    // The root keeps id 0 and new nodes start at 1 again. Ids are thus given anew, and cells keyed
    // by the old ones must be cleared along with the tree.
    this.nodes.length = 1;
    this.root.children.clear();
  }

  child(parent: TreeNode, place: number): TreeNode {
    return parent.children.get(place) ?? this.#add(place, parent);
  }
}

/** What is known of the records of each pair of a row's and a column's item. */
export class Cross {
  readonly rows: AxisTree;
  readonly columns: AxisTree;
  /**
   * Each list has one summary per measured field, in the order of `#measured`. A pair without an
   * entry has no records.
   */
  readonly #cells = new Map<number, readonly Summary[]>();

  readonly #definition: PivotDefinition;
  readonly #cache: PivotCache;
  readonly #evaluate: Evaluate;
  /** The fields that are summed up, for the values and for what is calculated from them. */
  readonly #measured: readonly number[];

  constructor(definition: PivotDefinition, cache: PivotCache, reader: RecordReader, evaluate: Evaluate) {
    this.rows = new AxisTree(definition.rows);
    this.columns = new AxisTree(definition.columns);
    this.#definition = definition;
    this.#cache = cache;
    this.#evaluate = evaluate;
    // The set keeps a field that several values need from being summed up twice.
    this.#measured = [
      ...new Set(definition.values.flatMap(({ field }) => [...fieldsBehind(cache.fields, field)])),
    ];
    // The first pass counts everything, because the limits of the top filters come from results
    // that are already summed up.
    this.#gather(reader, () => true);
    if (definition.topFilters.length > 0) this.#keepTops(reader);
  }

  /** What a value field shows for the records of both items; nothing where there are none. */
  result(row: TreeNode, column: TreeNode, value: number, kind: SummaryKind): number | string | undefined {
    const { field } = this.#definition.values[value]!;
    const cell = this.#cells.get(keyOf(row.id, column.id));
    if (!cell) return undefined;
    const { fields } = this.#cache;
    // A calculated field has no summary of its own: it is worked out from the sums of the fields
    // behind it, whatever `kind` says, and a sum that is missing counts as 0.
    if (fields[field]?.formula === undefined) return cell[this.#measured.indexOf(field)]?.result(kind);
    const sum = (at: number) => cell[this.#measured.indexOf(at)]?.result('sum') ?? 0;
    return calculatedValue(fields, field, sum, this.#evaluate);
  }

  /** Totals count only what stays, so that the records are gone through again. */
  #keepTops(reader: RecordReader): void {
    // Holds names rather than ids, since the trees are cleared below and the same item may get
    // another id in the second pass.
    const gone = new Set<string>();
    for (const filter of this.#definition.topFilters) {
      const tree = [this.rows, this.columns].find(({ fields }) => fields.includes(filter.field));
      const kind = this.#definition.values[filter.value]?.summary;
      if (!tree || !kind) continue;
      const isRows = tree === this.rows;
      const resultOf = (node: TreeNode) => {
        // An item is measured by its total over the whole other axis, which is the cell at that
        // axis's root.
        const [row, column] = isRows ? [node, this.columns.root] : [this.rows.root, node];
        const result = this.result(row, column, filter.value, kind);
        // Errors and missing results take part as 0.
        return typeof result === 'number' ? result : 0;
      };
      const level = tree.fields.indexOf(filter.field);
      // The parents of a field's items lie at a depth equal to its level: the root (0) for the
      // first field. Each parent's children compete only among themselves.
      for (const parent of tree.nodes.filter(node => depthOf(node) === level)) {
        const children = [...parent.children.values()];
        // For the top 2 of 50, 40, 40 and 10 the limit is 40, so three items stay.
        const least = threshold(filter, children.map(resultOf));
        for (const node of children) {
          const result = resultOf(node);
          const isLeft = least === undefined || (filter.isTop ? result >= least : result <= least);
          if (!isLeft) gone.add(nameOf(node, isRows));
        }
      }
    }
    for (const tree of [this.rows, this.columns]) tree.clear();
    this.#cells.clear();
    // Cells stay untouched until here, so several filters all judge by the full results and not by
    // what another one left.
    this.#gather(reader, (node, isRows) => !gone.has(nameOf(node, isRows)));
    for (const tree of [this.rows, this.columns]) {
      for (const node of tree.nodes) {
        // Looking up a record's leaf creates its nodes before the filter is asked, so items that
        // are gone stand in the new tree again. They leave their parent's children but stay in
        // `nodes`, where ids are indexes.
        if (gone.has(nameOf(node, tree === this.rows))) node.parent?.children.delete(node.place);
      }
    }
  }

  #gather(reader: RecordReader, isKept: (node: TreeNode, isRows: boolean) => boolean): void {
    const { fields, pages, topFilters } = this.#definition;
    const cache = this.#cache;
    const measured = this.#measured;
    const isFiltered = topFilters.length > 0;
    // An item stays only if all those around it stay, too; the root is never asked.
    const isIn = (leaf: TreeNode, isRows: boolean) => {
      for (let node: TreeNode | undefined = leaf; node?.parent; node = node.parent)
        if (!isKept(node, isRows)) return false;
      return true;
    };
    // Two steps lead from a record to a place: `items` gives the number of the cache's item,
    // `places` where the field lists that item.
    const axis = (field: number) => {
      const count = fieldItems(cache.fields[field]!).length;
      return { items: reader.items(field), places: placesOfItems(fields[field]!, count) };
    };
    const rowFields = this.rows.fields.map(axis);
    const columnFields = this.columns.fields.map(axis);
    const filters = pages.map(({ field, item }) => ({ ...axis(field), item }));
    const read = measured.map(field => reader.values(field));
    for (let record = 0; record < reader.count; record++) {
      const isLeftOut = filters.some(({ items, places, item }) => {
        const place = places[items[record]!] ?? -1;
        return place < 0 || (item !== undefined && place !== item);
      });
      if (isLeftOut) continue;
      const row = leafOf(this.rows, rowFields, record);
      // Without a row there is no search for a column, so that a record left out adds no column
      // items.
      const column = row && leafOf(this.columns, columnFields, record);
      if (!column || (isFiltered && !(isIn(row, true) && isIn(column, false)))) continue;
      const summaries = this.#cell(row.id, column.id, measured.length);
      for (let value = 0; value < read.length; value++) addTo(summaries[value]!, read[value]!(record));
    }
    this.#sumUp(measured.length);
  }

  #cell(row: number, column: number, count: number): readonly Summary[] {
    const key = keyOf(row, column);
    let cell = this.#cells.get(key);
    if (!cell) this.#cells.set(key, (cell = Array.from({ length: count }, () => new Summary())));
    return cell;
  }

  /** What the innermost items hold goes into all around them, too. */
  #sumUp(count: number): void {
    // Goes over a copy, as totals are added to the map meanwhile; a live walk would reach them and
    // join them into their surroundings again.
    for (const [key, cell] of [...this.#cells]) {
      const [rowLeaf, columnLeaf] = [Math.floor(key / keyStep), key % keyStep];
      for (let row: TreeNode | undefined = this.rows.nodes[rowLeaf]; row; row = row.parent) {
        for (
          let column: TreeNode | undefined = this.columns.nodes[columnLeaf];
          column;
          column = column.parent
        ) {
          // The leaf pair is the cell itself, which would otherwise be joined to itself and
          // doubled.
          if (row.id === rowLeaf && column.id === columnLeaf) continue;
          const whole = this.#cell(row.id, column.id, count);
          for (let value = 0; value < count; value++) whole[value]!.join(cell[value]!);
        }
      }
    }
  }
}

const depthOf = ({ parent }: TreeNode): number => (parent ? 1 + depthOf(parent) : 0);

/** The same for the same items, whichever tree they stand in. */
const nameOf = (node: TreeNode, isRows: boolean): string =>
  node.parent ? `${nameOf(node.parent, isRows)} ${node.place}` : isRows ? 'row' : 'column';

/**
 * Row 3 and column 5 give 3 * 16777216 + 5 = 50331653, which division and remainder take apart
 * again. This needs column ids below 2 ** 24; row ids below 2 ** 29 keep the key an exact integer.
 */
const keyStep = 2 ** 24;
const keyOf = (row: number, column: number) => row * keyStep + column;

interface AxisItems {
  readonly items: Int32Array;
  readonly places: Int32Array;
}

function leafOf(tree: AxisTree, fields: readonly AxisItems[], record: number): TreeNode | undefined {
  let node = tree.root;
  for (const { items, places } of fields) {
    const place = places[items[record]!] ?? -1;
    if (place < 0) return undefined;
    node = tree.child(node, place);
  }
  return node;
}

/**
 * Numbers enter the statistics, "m" adds nothing, and whatever else is left only raises the count.
 */
function addTo(summary: Summary, read: ReturnType<ReturnType<RecordReader['values']>>): void {
  if (typeof read === 'number') summary.addNumber(read);
  else if ((read.kind === 'n' || read.kind === 'd') && typeof read.value === 'number')
    summary.addNumber(read.value);
  else if (read.kind === 'e') {
    // An error counts as a record, and the first one met is kept.
    summary.count++;
    summary.error ??= String(read.value);
  } else if (read.kind !== 'm') summary.count++;
}
