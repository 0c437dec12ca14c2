// Areas that one formula or one data table fills change as a whole or not at all.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type Range, rangeHolds, rangesMeet } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

interface FilledArea {
  /** The cell with the formula or the table's settings. */
  readonly source: Cell;
  readonly range: Range;
  readonly refusal: string;
}

const manyWrites = 10_000;

/** Throws a `UserFacingError` when a change wrote to a part of such an area, or put one into a table. */
export function assertAreasWhole(before: Workbook, after: Workbook): void {
  for (const sheet of after.sheets) {
    const old = before.sheets.find(({ id }) => id === sheet.id);
    // Inserted and deleted lines have looked after that themselves.
    if (!old || old === sheet || old.cells === sheet.cells || old.shifts !== sheet.shifts) continue;
    // After many writes, or where hardly anything could fill one, to look for such areas is less work than to compare cells.
    const isLong = sheet.cells.writes - old.cells.writes > manyWrites;
    const isRare = !sheet.cells.mayFill && !old.cells.mayFill;
    if ((isLong || isRare) && [sheet, old].every(({ cells }) => filledAreas(cells).length === 0)) continue;
    const written: Cell[] = [];
    let mayPart = false;
    sheet.cells.forEachNewContent(old.cells, (now, then) => {
      if (holdsSame(now, then)) return;
      written.push((now ?? then)!);
      mayPart ||= isFilled(now) || isFilled(then);
    });
    // Nearly all cells have nothing to do with such areas, so all formulas are looked at only for the others.
    if (!mayPart) continue;
    const areas = filledAreas(sheet.cells);
    for (const { source, range, refusal } of areas) {
      const isForeign = ({ row, column }: Cell) => {
        if (!rangeHolds(range, row, column)) return false;
        const now = sheet.cells.at(row, column);
        return now?.address !== source.address && !(now?.spilled && now.formula === undefined);
      };
      if (written.some(isForeign)) throw new UserFacingError(refusal);
      const then = old.cells.at(source.row, source.column);
      const isNew = then?.array === undefined && then?.dataTable === undefined;
      const covered = isNew && areas.find(each => each.source !== source && rangesMeet(each.range, range));
      if (covered) throw new UserFacingError(covered.refusal);
      if (isNew && sheet.tables.some(table => rangesMeet(table.range, range))) {
        throw new UserFacingError(
          tr('What fills several cells by one formula can’t lie in a table. Choose other cells.'),
        );
      }
    }
    for (const { range, refusal } of filledAreas(old.cells)) {
      const isLeft = ({ spilled, row, column }: Cell) =>
        spilled === true && !areas.some(each => rangeHolds(each.range, row, column));
      let isParted = false;
      sheet.cells.forEachIn(range, cell => {
        isParted ||= isLeft(cell);
      });
      if (isParted) throw new UserFacingError(refusal);
    }
  }
}

const holdsSame = (now: Cell | undefined, then: Cell | undefined) =>
  now?.value === then?.value &&
  now?.formula === then?.formula &&
  now?.spilled === then?.spilled &&
  now?.array === then?.array &&
  now?.dataTable === then?.dataTable;

const isFilled = (cell: Cell | undefined) =>
  cell !== undefined &&
  (cell.spilled === true || cell.dataTable !== undefined || cell.array?.dynamic === false);

/** Those of more than one cell whose size doesn't follow from their content. */
function filledAreas(cells: CellGrid): FilledArea[] {
  const areas: FilledArea[] = [];
  const add = (source: Cell, range: Range, refusal: string) => {
    if (range.top < range.bottom || range.left < range.right) areas.push({ source, range, refusal });
  };
  cells.forEachFilling(cell => {
    if (cell.array?.dynamic === false) add(cell, cell.array.range, tr("You can't change part of an array."));
  });
  cells.forEachDataTable(cell => add(cell, cell.dataTable!.range, tr('Cannot change part of a data table.')));
  return areas;
}
