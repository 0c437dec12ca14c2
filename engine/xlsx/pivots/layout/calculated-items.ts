// Items that are calculated from others of their field. They count like these, also in totals.
import type { PivotCache } from '#xlsx/pivots/model/cache.ts';
import { type CalculatedItem, itemTerms } from '#xlsx/pivots/model/calculated-items.ts';
import type { PivotDefinition } from '#xlsx/pivots/model/definition.ts';
import { type AxisTree, type CrossCells, pathOf } from './axis-tree.ts';
import { countedPlaces, listedPlaces } from './counted-records.ts';
import { fieldItems } from './items.ts';

interface Gathered {
  readonly definition: PivotDefinition;
  readonly cache: PivotCache;
  readonly rows: AxisTree;
  readonly columns: AxisTree;
  /**
   * Pairs of innermost nodes alone: the sums around them are made later, from what is left here.
   */
  readonly cells: CrossCells;
}

/** Whether hidden items of the field have to be gathered, too, since others may be calculated from them. */
export const needsHidden = ({ calculatedItems }: PivotCache, at: number): boolean =>
  calculatedItems.some(({ field }) => field === at);

/** Expects the innermost items with the hidden ones, which go at the end. */
export function calculateItems(gathered: Gathered): void {
  // Goes in the cache's order, and each item reads the cells anew, so a formula can build on an
  // item that was calculated before it. Hidden items may go only once all formulas have read them.
  for (const each of gathered.cache.calculatedItems) calculateItem(gathered, each);
  for (const tree of [gathered.rows, gathered.columns]) {
    tree.fields.forEach((at, level) => {
      if (needsHidden(gathered.cache, at)) removeHidden(gathered, tree, level);
    });
  }
}

function calculateItem(gathered: Gathered, { field, item, formula }: CalculatedItem): void {
  const { definition, cache, rows, columns, cells } = gathered;
  const tree = [rows, columns].find(each => each.fields.includes(field));
  const places = listedPlaces(definition, cache, field);
  const target = places[item] ?? -1;
  // Nothing to do where the field is on neither axis or doesn't list the item.
  if (!tree || target < 0) return;
  const level = tree.fields.indexOf(field);
  const labels = fieldItems(cache.fields[field]!).map(({ value }) => String(value ?? '').toLowerCase());
  // A name that no item has gives an undefined place, which equals no place in a path, so its term
  // adds nothing.
  const terms = itemTerms(formula).map(({ sign, name }) => ({
    sign,
    place: places[labels.indexOf(name.toLowerCase())],
  }));
  for (const [row, column, cell] of cells.entries()) {
    const path = pathOf(tree.nodes[tree === rows ? row : column]!);
    const own = terms.filter(({ place }) => place === path[level]);
    if (own.length === 0) continue;
    // Only this field's place changes: with target 5 at level 1, the path [0, 2] becomes [0, 5].
    // The sums therefore stay within the same outer and inner items, and missing nodes are made.
    const { id } = tree.at(path.with(level, target));
    const sums = tree === rows ? cells.at(id, column) : cells.at(row, id);
    for (const { sign } of own) for (const [at, sum] of sums.entries()) sum.joinSum(cell[at]!, sign);
  }
}

function removeHidden(gathered: Gathered, tree: AxisTree, level: number): void {
  const { definition, cache, rows, cells } = gathered;
  const shown = new Set(countedPlaces(definition, cache, tree.fields[level]!));
  for (const [row, column] of cells.entries()) {
    const path = pathOf(tree.nodes[tree === rows ? row : column]!);
    if (!shown.has(path[level]!)) cells.delete(row, column);
  }
  // Nodes are only detached from their parents. They stay in the list, since the keys of cells
  // hold ids that are places in it.
  for (const node of tree.nodes) {
    if (pathOf(node).length === level + 1 && !shown.has(node.place)) node.parent!.children.delete(node.place);
  }
}
