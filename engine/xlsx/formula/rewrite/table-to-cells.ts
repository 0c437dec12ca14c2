// References to a table that is about to go, as references to its cells.
import { parseStruct, structuredArea } from '#xlsx/formula/language/structured.ts';
import { mapTableReferences } from '#xlsx/formula/language/table-references.ts';
import { type FormulaToken, joinTokens } from '#xlsx/formula/language/token.ts';
import { FormulaSyntaxError, tokenize } from '#xlsx/formula/language/tokenize.ts';
import { columnName, type Range, rangeHolds, rangeText } from '#xlsx/model/address.ts';
import type { Table } from '#xlsx/model/sheet.ts';

export interface FormulaSite {
  /** What stands before references to the table's sheet, such as "Sales!"; nothing on the sheet itself. */
  readonly prefix: string;
  /** Nothing for formulas that stand in no cell. */
  readonly row?: number;
  readonly column?: number;
}

/** A reference to cells that aren't there becomes #REF!. A formula that can't be read stays. */
export function tableToCells(formula: string, table: Table, site: FormulaSite): string {
  const { row = 0, column = 0, prefix } = site;
  const isInside = prefix === '' && rangeHolds(table.range, row, column);
  const name = table.name.toLowerCase();
  const written = mapTableReferences(formula, ({ table: named, specifier }) => {
    if (named === '' ? !isInside : named.toLowerCase() !== name) return undefined;
    return cellsOf(named, specifier, table, site);
  });
  return written.toLowerCase().includes(name) ? withoutName(written, table, site) : written;
}

/** The same only for what the formula reads of its own row: those cells, for a formula that leaves this row. */
export function ownRowToCells(formula: string, table: Table, row: number): string {
  return mapTableReferences(formula, ({ table: named, specifier }) =>
    isOwnRow(named, specifier, table) ? cellsOf(named, specifier, table, { prefix: '', row }) : undefined,
  );
}

/**
 * The same for a formula that is copied along with those cells: it reads the copies beside it. Nothing where it reads its
 * row in other columns than the copied ones.
 */
export function ownRowToCopies(
  formula: string,
  table: Table,
  row: number,
  { left, right }: Pick<Range, 'left' | 'right'>,
): string | undefined {
  let isComplete = true;
  const written = mapTableReferences(formula, ({ table: named, specifier }) => {
    if (!isOwnRow(named, specifier, table)) return undefined;
    const area = structuredArea(parseStruct(named, specifier), table, row);
    if (!('top' in area)) return '#REF!';
    isComplete &&= area.left >= left && area.right <= right;
    return rangeText(area);
  });
  return isComplete ? written : undefined;
}

const isOwnRow = (named: string, specifier: string, table: Table): boolean =>
  named.toLowerCase() === table.name.toLowerCase() && parseStruct(named, specifier).items.includes('thisRow');

function cellsOf(named: string, specifier: string, table: Table, { prefix, row = 0 }: FormulaSite): string {
  const reference = parseStruct(named, specifier);
  const area = structuredArea(reference, table, row);
  if (!('top' in area)) return '#REF!';
  return prefix + areaText(area, reference.items.includes('thisRow'));
}

/** Columns stay fixed; a formula's own row goes with it. */
function areaText({ top, left, bottom, right }: Range, isOwnRow: boolean): string {
  const corner = (row: number, column: number) => `$${columnName(column)}${isOwnRow ? '' : '$'}${row}`;
  const [first, last] = [corner(top, left), corner(bottom, right)];
  return first === last ? first : `${first}:${last}`;
}

/** The table's name alone means its data. */
function withoutName(formula: string, table: Table, site: FormulaSite): string {
  try {
    const tokens = tokenize(formula).map((token): FormulaToken => {
      const isIt = token.type === 'name' && token.text.toLowerCase() === table.name.toLowerCase();
      return isIt ? { ...token, text: cellsOf(table.name, '', table, site) } : token;
    });
    return joinTokens(tokens);
  } catch (error) {
    if (error instanceof FormulaSyntaxError) return formula;
    throw error;
  }
}
