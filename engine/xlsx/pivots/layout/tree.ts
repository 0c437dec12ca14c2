// The records of a report, sorted into the items of its rows and columns.
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import { type PivotDefinition, valuesField } from '#xlsx/pivots/model/definition.ts';
import { fieldItems, placesOfItems, type RecordReader } from './items.ts';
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

  child(parent: TreeNode, place: number): TreeNode {
    return parent.children.get(place) ?? this.#add(place, parent);
  }
}

/** What is known of the records of each pair of a row's and a column's item. */
export class Cross {
  readonly rows: AxisTree;
  readonly columns: AxisTree;
  readonly #cells = new Map<number, readonly Summary[]>();

  constructor(definition: PivotDefinition, cache: PivotCache, reader: RecordReader) {
    this.rows = new AxisTree(definition.rows);
    this.columns = new AxisTree(definition.columns);
    this.#gather(definition, cache, reader);
  }

  at(row: TreeNode, column: TreeNode, value: number): Summary | undefined {
    return this.#cells.get(keyOf(row.id, column.id))?.[value];
  }

  #gather({ fields, pages, values }: PivotDefinition, cache: PivotCache, reader: RecordReader): void {
    const axis = (field: number) => {
      const count = fieldItems(cache.fields[field]!).length;
      return { items: reader.items(field), places: placesOfItems(fields[field]!, count) };
    };
    const rowFields = this.rows.fields.map(axis);
    const columnFields = this.columns.fields.map(axis);
    const filters = pages.map(({ field, item }) => ({ ...axis(field), item }));
    const read = values.map(({ field }) => reader.values(field));
    for (let record = 0; record < reader.count; record++) {
      const isLeftOut = filters.some(({ items, places, item }) => {
        const place = places[items[record]!] ?? -1;
        return place < 0 || (item !== undefined && place !== item);
      });
      if (isLeftOut) continue;
      const row = leafOf(this.rows, rowFields, record);
      const column = row && leafOf(this.columns, columnFields, record);
      if (!column) continue;
      const summaries = this.#cell(row.id, column.id, values.length);
      for (let value = 0; value < read.length; value++) addTo(summaries[value]!, read[value]!(record));
    }
    this.#sumUp(values.length);
  }

  #cell(row: number, column: number, count: number): readonly Summary[] {
    const key = keyOf(row, column);
    let cell = this.#cells.get(key);
    if (!cell) this.#cells.set(key, (cell = Array.from({ length: count }, () => new Summary())));
    return cell;
  }

  /** What the innermost items hold goes into all around them, too. */
  #sumUp(count: number): void {
    for (const [key, cell] of [...this.#cells]) {
      const [rowLeaf, columnLeaf] = [Math.floor(key / keyStep), key % keyStep];
      for (let row: TreeNode | undefined = this.rows.nodes[rowLeaf]; row; row = row.parent) {
        for (
          let column: TreeNode | undefined = this.columns.nodes[columnLeaf];
          column;
          column = column.parent
        ) {
          if (row.id === rowLeaf && column.id === columnLeaf) continue;
          const whole = this.#cell(row.id, column.id, count);
          for (let value = 0; value < count; value++) whole[value]!.join(cell[value]!);
        }
      }
    }
  }
}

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

function addTo(summary: Summary, read: ReturnType<ReturnType<RecordReader['values']>>): void {
  if (typeof read === 'number') summary.addNumber(read);
  else if ((read.kind === 'n' || read.kind === 'd') && typeof read.value === 'number')
    summary.addNumber(read.value);
  else if (read.kind === 'e') {
    summary.count++;
    summary.error ??= String(read.value);
  } else if (read.kind !== 'm') summary.count++;
}
