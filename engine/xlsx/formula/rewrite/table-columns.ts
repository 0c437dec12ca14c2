// Formulas follow the columns of tables: those that get other names, and those that are gone. They also go on from column
// to column.
import { parseStruct } from '#xlsx/formula/language/structured.ts';
import { afterAt, mapTableReferences } from '#xlsx/formula/language/table-references.ts';
import type { Table } from '#xlsx/model/sheet.ts';

/**
 * The formula with #REF! in the place of references to the columns; `gone` tells of a table's name, "" for the table that
 * the formula stands in, which columns are gone. A formula that can't be read stays.
 */
export function removeTableColumns(formula: string, gone: (table: string) => readonly string[]): string {
  return mapTableReferences(formula, ({ table, specifier }) => {
    const lost = gone(table).map(name => name.toLowerCase());
    const named = lost.length > 0 ? parseStruct(table, specifier).columns : undefined;
    return named?.some(name => name !== undefined && lost.includes(name.toLowerCase())) ? '#REF!' : undefined;
  });
}

/** A column's name as it stands in brackets. */
export const escapedColumn = (name: string) => name.replace(/['[\]#@]/g, "'$&");
const unescaped = (text: string) => text.replace(/'([\s\S])/g, '$1');
/** A column's name in brackets, behind the sign for the formula's own row if there is one. */
const bracketed = /(\[@?)((?:'[\s\S]|[^'[\]#@])+)(?=\])/g;

/**
 * The formula with columns of the table renamed, all at once: two may exchange their names. Old names are lower-case.
 * Without a table's name, only the references are changed that mean the table that the formula stands in.
 */
export function renameTableColumnsInFormula(
  formula: string,
  table: string,
  names: ReadonlyMap<string, string>,
): string {
  return mapTableReferences(formula, reference => {
    if (reference.table.toLowerCase() !== table.toLowerCase()) return undefined;
    const specifier = `[${reference.specifier}]`.replace(bracketed, (stored, open: string, name: string) => {
      const renamed = names.get(unescaped(name).toLowerCase());
      if (renamed === undefined) return stored;
      return open === '[@' ? open + afterAt(`[${escapedColumn(renamed)}]`) : open + escapedColumn(renamed);
    });
    return reference.table + specifier;
  });
}

const lastBrackets = /\[(?:'[\s\S]|[^'[\]])+\](?=\s*$)/;

/**
 * The stored formula with the columns that are so many further in their tables; the first one follows the last. Columns
 * named as a span, Sales[[Region]:[Region]], stay.
 */
export function moveTableColumns(
  formula: string,
  away: number,
  tableNamed: (name: string) => Table | undefined,
): string {
  return mapTableReferences(formula, ({ table, specifier }) => {
    const { columns } = parseStruct(table, specifier);
    const names = tableNamed(table)?.columns;
    if (!names || !columns || columns[1] !== undefined) return undefined;
    const at = names.findIndex(name => name.toLowerCase() === columns[0].toLowerCase());
    if (at < 0) return undefined;
    const next = escapedColumn(names[(((at + away) % names.length) + names.length) % names.length]);
    const moved = specifier.trim().startsWith('[')
      ? specifier.replace(lastBrackets, () => `[${next}]`)
      : next;
    return `${table}[${moved}]`;
  });
}
