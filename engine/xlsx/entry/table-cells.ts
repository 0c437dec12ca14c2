// What a formula calls cells of a table that somebody points at: so it goes on meaning them as the table grows.
import { escapedColumn } from '#xlsx/formula/rewrite/table-columns.ts';
import { isSingleCell, type Position, type Range, rangeHolds } from '#xlsx/model/address.ts';
import { type Sheet, tableAt } from '#xlsx/model/sheet.ts';

/**
 * The stored reference to a cell beside the formula, to a whole column of a table or to all of its rows; nothing for other
 * ranges, which stay plain. `home` is where the formula stands, if on the same sheet.
 */
export function tableCells(sheet: Sheet, range: Range, home: Position | undefined): string | undefined {
  const table = tableAt(sheet, range.top, range.left);
  if (!table || !rangeHolds(table.range, range.bottom, range.right)) return undefined;
  const { name, columns } = table;
  const { left, right } = table.range;
  const [first, last] = [table.range.top + table.headerRows, table.range.bottom - table.totalsRows];
  const column = escapedColumn(columns[range.left - left] ?? '');
  const isBeside = home !== undefined && home.row === range.top && home.row >= first && home.row <= last;
  if (isSingleCell(range) && isBeside && home.column !== range.left)
    return `${name}[[#This Row],[${column}]]`;
  // A single row may be meant alone.
  if (first === last || range.top !== first || range.bottom !== last) return undefined;
  if (range.left === range.right) return `${name}[${column}]`;
  return range.left === left && range.right === right ? name : undefined;
}
