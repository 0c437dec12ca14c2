// Whether there is room for a table to grow.
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** Nothing is written there, and neither merged cells nor a table reach into it. */
export function areFree({ cells, merges, tables }: Sheet, range: Range): boolean {
  let free = ![...merges, ...tables.map(each => each.range)].some(each => rangesMeet(each, range));
  if (free) {
    cells.forEachIn(range, cell => {
      free &&= isBlank(cell);
    });
  }
  return free;
}
