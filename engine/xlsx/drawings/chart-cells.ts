// The cells that charts name: areas, unions of them, defined names and columns of tables.

import { mostPoints } from '#charts/read/chart-data.ts';
import type { ReadCells, SourceCell } from '#charts/read/source-cells.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { type CellLook, formatCell } from '#xlsx/display/cell-text.ts';
import { cellCount, type Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { type Sheet, sheetColumnHidden, sheetRowHidden } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { ReferencedRange } from '#xlsx/read/referenced-range.ts';

export interface ChartCellsOptions {
  /** References without a sheet mean this one. */
  readonly home: Sheet;
  /** Charts leave hidden cells out when they are drawn; what their parts keep is whole. */
  readonly leavesOutHidden?: boolean;
  readonly locale?: string;
}

export function chartCells(
  book: Workbook,
  { home, leavesOutHidden = false, locale }: ChartCellsOptions,
): ReadCells {
  const look = { date1904: book.date1904, ...(locale && { locale }) };
  const read = (
    { sheet, range }: ReferencedRange,
    into: SourceCell[],
    before: number,
    shownOnly: boolean,
  ) => {
    const { top, left, right } = range;
    const last = lastRead(sheet, range);
    for (let row = top; row <= last && into.length < mostPoints; row++) {
      if (shownOnly && sheetRowHidden(sheet, row)) continue;
      for (let column = left; column <= right; column++) {
        if (shownOnly && sheetColumnHidden(sheet, column)) continue;
        const place = before + (row - top) * (right - left + 1) + column - left;
        into.push(
          new ChartCell(sheet.cells.at(row, column), row, column, look, shownOnly ? place : undefined),
        );
      }
    }
  };
  return (reference, withHidden) => {
    const areas = referencedAreas(book, home, reference);
    if (!areas) return undefined;
    const cells: SourceCell[] = [];
    let before = 0;
    for (const area of areas) {
      read(area, cells, before, leavesOutHidden && !withHidden);
      before += cellCount(area.range);
    }
    return cells;
  };
}

/** Its text is made when somebody asks: most of 100,000 numbers are only drawn. */
class ChartCell implements SourceCell {
  readonly value: SourceCell['value'];
  readonly format: string;
  readonly row: number;
  readonly column: number;
  readonly place?: number;
  readonly isMissing: boolean;
  readonly #cell: Cell | undefined;
  readonly #look: CellLook;

  constructor(cell: Cell | undefined, row: number, column: number, look: CellLook, place?: number) {
    // Errors such as #N/A leave a hole.
    this.value = !cell || cell.valueType === 'e' ? null : cell.value;
    this.isMissing = cell?.valueType === 'e' && cell.value === '#N/A';
    this.format = cell?.style.numberFormat ?? 'General';
    this.row = row;
    this.column = column;
    if (place !== undefined) this.place = place;
    this.#cell = cell;
    this.#look = look;
  }

  get text(): string {
    return this.#cell ? formatCell(this.#cell, this.#look) : '';
  }
}

/** Behind the last filled cell of a column that is named as a whole, there is nothing to draw. */
function lastRead(sheet: Sheet, range: Range): number {
  const { top, bottom } = range;
  const isHuge = cellCount(range) > mostPoints;
  return isHuge ? Math.max(Math.min(bottom, sheet.cells.usedBounds().rows), top) : bottom;
}
