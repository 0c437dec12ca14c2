// The records of a report, sorted into the items of its rows and columns.
import { type Paced, pauseEvery } from '#core/bytes/paced.ts';
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import type { PivotDefinition, SummaryKind } from '#xlsx/pivots/model/definition.ts';
import { AxisTree, CrossCells, pathOf, type TreeNode } from './axis-tree.ts';
import { calculatedValue, type Evaluate, fieldsBehind } from './calculated-fields.ts';
import { calculateItems, needsHidden } from './calculated-items.ts';
import { axisFields, countedPlaces, listedPlaces, recordTest } from './counted-records.ts';
import type { RecordReader } from './items.ts';
import type { Summary } from './summary.ts';
import { resultTest } from './value-filters.ts';

/** What is known of the records of each pair of a row's and a column's item. */
export class Cross {
  readonly rows: AxisTree;
  readonly columns: AxisTree;
  readonly #cells: CrossCells;
  readonly #definition: PivotDefinition;
  readonly #cache: PivotCache;
  readonly #evaluate: Evaluate;
  /** The fields that are summed up, for the values and for what is calculated from them. */
  readonly #measured: readonly number[];

  /** Nothing is gathered yet. */
  private constructor(definition: PivotDefinition, cache: PivotCache, evaluate: Evaluate) {
    this.rows = new AxisTree(definition.rows);
    this.columns = new AxisTree(definition.columns);
    this.#definition = definition;
    this.#cache = cache;
    this.#evaluate = evaluate;
    // The position of a field here is also the position of its summary in each cell. If values
    // show field 2 and a field 4 calculated from 2 and 3, this is [2, 3]: field 2 is gathered
    // once, and field 4 has no summary of its own.
    this.#measured = [
      ...new Set(definition.values.flatMap(({ field }) => [...fieldsBehind(cache.fields, field)])),
    ];
    this.#cells = new CrossCells(this.#measured.length);
  }

  static *gathered(
    definition: PivotDefinition,
    cache: PivotCache,
    reader: RecordReader,
    evaluate: Evaluate,
  ): Paced<Cross> {
    const cross = new Cross(definition, cache, evaluate);
    yield* cross.#gather(reader);
    const byValue = definition.conditionFilters.some(({ about }) => about === 'value');
    // These filters compare results, which exist only after a first pass over all records.
    if (byValue || definition.topFilters.length > 0) yield* cross.#filterByValues(reader);
    return cross;
  }

  /** What a value field shows for the records of both items; nothing where there are none. */
  result(row: TreeNode, column: TreeNode, value: number, kind: SummaryKind): number | string | undefined {
    const { field } = this.#definition.values[value]!;
    const cell = this.#cells.get(row.id, column.id);
    if (!cell) return undefined;
    const { fields } = this.#cache;
    // A calculated field ignores the kind of summary: its formula is worked out from the sums of
    // the fields behind it, not record by record. A sum that is missing counts as 0.
    if (fields[field]?.formula === undefined) return cell[this.#measured.indexOf(field)]?.result(kind);
    const sum = (at: number) => cell[this.#measured.indexOf(at)]?.result('sum') ?? 0;
    return calculatedValue(fields, field, sum, this.#evaluate);
  }

  /** The items of a field that may show, whether records have them or not: where the field lists them. */
  shownPlaces(field: number): readonly number[] {
    // The order is that of the cache's items, not of the places: a field that lists item 1 before
    // item 0 gives [1, 0].
    return [...countedPlaces(this.#definition, this.#cache, field)].filter(place => place >= 0);
  }

  /** Totals count only what stays, so that the records are gone through again. */
  *#filterByValues(reader: RecordReader): Paced<void> {
    // Names such as "row 0 1" are kept instead of ids, because the trees are cleared before the
    // second pass and give out their ids anew.
    const gone = new Set<string>();
    const { topFilters, conditionFilters } = this.#definition;
    for (const filter of [...topFilters, ...conditionFilters.filter(({ about }) => about === 'value')]) {
      const tree = [this.rows, this.columns].find(({ fields }) => fields.includes(filter.field));
      const kind = this.#definition.values[filter.value]?.summary;
      if (!tree || !kind) continue;
      const isRows = tree === this.rows;
      const resultOf = (node: TreeNode) => {
        // The root of the other axis stands for its total, so an item is judged by its sum over
        // that whole axis.
        const [row, column] = isRows ? [node, this.columns.root] : [this.rows.root, node];
        const result = this.result(row, column, filter.value, kind);
        return typeof result === 'number' ? result : 0;
      };
      const level = tree.fields.indexOf(filter.field);
      // Items compete only with their siblings: a filter on the second row field picks anew within
      // each item of the first. All filters judge the results of the first pass, so their order
      // doesn't matter.
      for (const parent of tree.nodes.filter(node => pathOf(node).length === level)) {
        const children = [...parent.children.values()];
        const isKept = resultTest(filter, children.map(resultOf));
        for (const node of children) if (!isKept(resultOf(node))) gone.add(nameOf(node, isRows));
      }
    }
    for (const tree of [this.rows, this.columns]) tree.clear();
    // Has to go along with the trees: the keys are made of node ids, which would now point to
    // other items.
    this.#cells.clear();
    yield* this.#gather(reader, (node, isRows) => !gone.has(nameOf(node, isRows)));
    for (const tree of [this.rows, this.columns]) {
      for (const node of tree.nodes) {
        // The second pass makes a record's nodes before it asks whether they are kept, so refused
        // ones are in the tree again, without cells, and must be detached.
        if (gone.has(nameOf(node, tree === this.rows))) node.parent?.children.delete(node.place);
      }
    }
  }

  *#gather(reader: RecordReader, isKept?: (node: TreeNode, isRows: boolean) => boolean): Paced<void> {
    const definition = this.#definition;
    const cache = this.#cache;
    const measured = this.#measured;
    const isIn = (leaf: TreeNode, isRows: boolean) => {
      // An item goes with all that is inside it, so each node from the leaf up is asked. The root
      // has no parent and isn't asked; without a test every leaf is in.
      for (let node: TreeNode | undefined = leaf; isKept && node?.parent; node = node.parent)
        if (!isKept(node, isRows)) return false;
      return true;
    };
    const axis = (field: number) => {
      // Hidden items are let in where formulas may need them; calculateItems takes them out again.
      const places = needsHidden(cache, field) ? listedPlaces : countedPlaces;
      return { items: reader.items(field), places: places(definition, cache, field) };
    };
    const rowFields = this.rows.fields.map(axis);
    const columnFields = this.columns.fields.map(axis);
    const counts = recordTest(definition, cache, reader, axisFields(definition));
    const read = measured.map(field => reader.values(field));
    for (let record = 0; record < reader.count; record++) {
      // Yields the share that is done, from 0 on; it starts over when value filters need a second
      // pass.
      if (record % pauseEvery === 0) yield record / reader.count;
      if (!counts(record) || !isListed(rowFields, record) || !isListed(columnFields, record)) continue;
      const row = leafOf(this.rows, rowFields, record);
      const column = leafOf(this.columns, columnFields, record);
      if (!isIn(row, true) || !isIn(column, false)) continue;
      const summaries = this.#cells.at(row.id, column.id);
      for (let value = 0; value < read.length; value++) addTo(summaries[value]!, read[value]!(record));
    }
    const { rows, columns } = this;
    if (cache.calculatedItems.length > 0)
      calculateItems({ definition, cache, rows, columns, cells: this.#cells });
    // Must come after the calculated items, which work on innermost cells and are to count in the
    // totals.
    this.#sumUp();
  }

  /** What the innermost items hold goes into all around them, too. */
  #sumUp(): void {
    // The list is taken before totals are added, so no total is summed up again. A leaf two levels
    // deep in rows and one in columns reaches 3 × 2 pairs, of which 5 are joined.
    for (const [rowLeaf, columnLeaf, cell] of this.#cells.entries()) {
      for (let row: TreeNode | undefined = this.rows.nodes[rowLeaf]; row; row = row.parent) {
        for (
          let column: TreeNode | undefined = this.columns.nodes[columnLeaf];
          column;
          column = column.parent
        ) {
          // The leaf pair holds its records already; joining it to itself would double them.
          if (row.id === rowLeaf && column.id === columnLeaf) continue;
          joinAll(this.#cells.at(row.id, column.id), cell);
        }
      }
    }
  }
}

function joinAll(wholes: readonly Summary[], parts: readonly Summary[]): void {
  for (let value = 0; value < wholes.length; value++) wholes[value]!.join(parts[value]!);
}

/** The same for the same items, whichever tree they stand in. */
const nameOf = (node: TreeNode, isRows: boolean): string =>
  node.parent ? `${nameOf(node.parent, isRows)} ${node.place}` : isRows ? 'row' : 'column';

interface AxisItems {
  /**
   * The cache item of each record, by the record's number.
   */
  readonly items: Int32Array;
  /**
   * The place of each cache item in the field's list, or -1. With items[record] = 1 and places [1,
   * 0], the record belongs at place 0.
   */
  readonly places: Int32Array;
}

/** Whether the fields list the record's items. Asked before any node is made, so that none stays empty. */
function isListed(fields: readonly AxisItems[], record: number): boolean {
  for (const { items, places } of fields) if ((places[items[record]!] ?? -1) < 0) return false;
  return true;
}

/**
 * Expects a record that isListed has accepted, or a node for place -1 would be made. An axis
 * without fields gives the root.
 */
function leafOf(tree: AxisTree, fields: readonly AxisItems[], record: number): TreeNode {
  let node = tree.root;
  for (const { items, places } of fields) node = tree.child(node, places[items[record]!]!);
  return node;
}

function addTo(summary: Summary, read: ReturnType<ReturnType<RecordReader['values']>>): void {
  if (typeof read === 'number') summary.addNumber(read);
  else if ((read.kind === 'n' || read.kind === 'd') && typeof read.value === 'number')
    summary.addNumber(read.value);
  else if (read.kind === 'e') {
    // An error counts as a value, and the first one met is the one that stays. Blanks add nothing
    // at all, and other values that aren't numbers only raise the count.
    summary.count++;
    summary.error ??= String(read.value);
  } else if (read.kind !== 'm') summary.count++;
}
