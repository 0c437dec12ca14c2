// Tables on their way to another workbook: what only their own one knows stays behind.
import { changeFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import { copiedTableName, refusedTableName } from '#xlsx/edit/tables/table-names.ts';
import { standsAlone } from '#xlsx/formula/parser/stands-alone.ts';
import { isWithin } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import {
  elementChildren,
  findDescendants,
  keepChildren,
  localName,
  type RawElement,
} from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import type { CarriedTable } from './belongings.ts';
import { type CopiedCells, sourceSheet } from './copied-cells.ts';

/** Those whose cells have all come along. */
export function carriedTables(copied: CopiedCells): readonly CarriedTable[] {
  if (copied.gathered) return [];
  const { range, book } = copied;
  return sourceSheet(copied)
    .tables.filter(table => isWithin(table.range, range))
    .map(table => {
      const { root } = parseRawXml(book.package.partPeek(table.part));
      const isKnown = (name: string) => name.toLowerCase() === table.name.toLowerCase() || name === '';
      for (const column of findDescendants(root, 'tableColumn')) keepOwnFormulas(column, isKnown);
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
function forgetLooks(element: RawElement): void {
  for (const name of [...element.attrs.keys()]) {
    if (/(?:DxfId|CellStyle)$/.test(name)) element.attrs.delete(name);
  }
  elementChildren(element).forEach(forgetLooks);
}

function keepOwnFormulas(column: RawElement, table: (name: string) => boolean): void {
  keepChildren(column, child => {
    if (!/Formula$/.test(localName(child.name))) return true;
    let isFree = true;
    changeFormulas(child, formula => {
      isFree &&= standsAlone(formula, { sheet: () => false, name: table, table });
      return formula;
    });
    return isFree;
  });
}
