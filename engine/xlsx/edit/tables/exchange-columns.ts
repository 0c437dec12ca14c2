// Columns of a list that go to another place in it: what names them, and what filters by them, goes on doing so.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { changeTable } from './write-table.ts';

/**
 * The columns in one of two areas of a size change places with those in the other: in tables with their names and totals,
 * and in all lists with their filters. Cells stay. Columns that don't lie in an area with all their rows aren't meant. Call
 * it within a step.
 */
export function exchangeColumns(step: WorkbookStep, ref: SheetRef, one: Range, other: Range): void {
  for (const { part, range, columns } of step.sheet(ref).tables) {
    const from = exchangedPlaces(range, one, other);
    if (!from) continue;
    editPart(step, part, root => {
      const list = first(root, 'tableColumns');
      const stored = elements(list);
      if (list) list.children = stored.map((column, at) => stored[from(at)] ?? column);
      exchangeFilters(first(root, 'autoFilter'), from);
      return true;
    });
    changeTable(step, ref, part, { columns: columns.map((_, at) => columns[from(at)]!) });
  }
  const filter = sheetFilter(step.book, step.sheet(ref));
  const from = filter && exchangedPlaces(filter.range, one, other);
  if (from) editSheetMarkup(step, ref, root => exchangeFilters(first(root, 'autoFilter'), from));
}

/** Tells of each place in the list whose column comes to it; nothing when all stay. */
function exchangedPlaces(list: Range, one: Range, other: Range): ((at: number) => number) | undefined {
  const places = new Map<number, number>();
  const isWhole = ({ top, bottom }: Range) => top <= list.top && bottom >= list.bottom;
  if (!isWhole(one) || !isWhole(other)) return undefined;
  const isInside = (column: number) => column >= list.left && column <= list.right;
  for (let at = 0; at <= one.right - one.left; at++) {
    const [left, right] = [one.left + at, other.left + at];
    if (!isInside(left) || !isInside(right)) continue;
    places.set(left - list.left, right - list.left);
    places.set(right - list.left, left - list.left);
  }
  return places.size > 0 ? at => places.get(at) ?? at : undefined;
}

function exchangeFilters(filter: LosslessNode | undefined, from: (at: number) => number): boolean {
  const columns = elements(filter, 'filterColumn');
  for (const column of columns) setAttribute(column, 'colId', from(Number(attribute(column, 'colId') ?? 0)));
  return columns.length > 0;
}
