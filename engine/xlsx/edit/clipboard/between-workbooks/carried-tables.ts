// Tables on their way to another workbook: what only their own one knows stays behind.
import { attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, keepChildren } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import type { CarriedTable } from '#xlsx/edit/clipboard/belongings/belongings.ts';
import { type CopiedCells, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { copiedTableName, refusedTableName } from '#xlsx/edit/tables/table-names.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { isWithin } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Those whose cells have all come along. */
export function carriedTables(copied: CopiedCells): readonly CarriedTable[] {
  if (copied.gathered) return [];
  const { range, book } = copied;
  return sourceSheet(copied)
    .tables.filter(table => isWithin(table.range, range))
    .map(table => {
      const root = cloneTree(storedRoot(book.package, table.part));
      const isKnown = (name: string) => name.toLowerCase() === table.name.toLowerCase() || name === '';
      for (const column of walk(root, 'tableColumn')) keepOwnFormulas(column, isKnown);
      forgetLooks(root);
      return { table, root };
    });
}

/** The names that they get in a workbook where others have theirs already. */
export function arrivedNames(book: Workbook, tables: readonly CarriedTable[]): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  for (const { table } of tables) {
    if (refusedTableName(book, table.name))
      names.set(table.name, copiedTableName(book, table.name, names.values()));
  }
  return names;
}

/** The workbook of the table has the looks that these numbers stand for. */
function forgetLooks(element: LosslessNode): void {
  for (const [name] of attributeEntries(element)) {
    if (/(?:DxfId|CellStyle)$/.test(name)) removeAttribute(element, name);
  }
  elements(element).forEach(forgetLooks);
}

function keepOwnFormulas(column: LosslessNode, table: (name: string) => boolean): void {
  keepChildren(column, child => {
    if (!/Formula$/.test(localName(child))) return true;
    let isFree = true;
    changeFormulas(child, formula => {
      isFree &&= standsAlone(formula, { sheet: () => false, name: table, table });
      return formula;
    });
    return isFree;
  });
}
