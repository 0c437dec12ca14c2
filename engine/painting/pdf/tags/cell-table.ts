// What a page of cells means to people who have a PDF read aloud: a table of those that show on it.
import type { Primitive } from '#types/scene.ts';
import type { PdfStructureNode } from './structure.ts';

const cellName = /^([A-Z]{1,3})(\d{1,7})$/;

/** Names of columns in their order: A, Z, AA. */
const byColumn = (one: string, other: string): number =>
  one.length - other.length || (one < other ? -1 : Number(one > other));

/**
 * The table of the cells that the page's texts name. Columns without a text on the page are left out; every other one has
 * a cell in each row, so that they stay in line.
 */
export function cellTable(primitives: readonly Primitive[]): PdfStructureNode | undefined {
  const rows = new Map<number, Set<string>>();
  for (const { kind, source } of primitives) {
    const [, column, row] = (kind === 'text' && cellName.exec(source?.address ?? '')) || [];
    if (column === undefined) continue;
    const columns = rows.get(Number(row)) ?? new Set();
    rows.set(Number(row), columns.add(column));
  }
  if (rows.size === 0) return undefined;
  const columns = [...new Set([...rows.values()].flatMap(row => [...row]))].sort(byColumn);
  return {
    type: 'Table',
    children: [...rows]
      .sort(([one], [other]) => one - other)
      .map(([row, filled]) => ({
        type: 'TR',
        children: columns.map(column =>
          filled.has(column) ? { type: 'TD', address: `${column}${row}` } : { type: 'TD' },
        ),
      })),
  };
}
