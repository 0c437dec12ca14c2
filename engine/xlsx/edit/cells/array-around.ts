// The array or data table to which a cell belongs: its own, or that of another cell whose result it shows.
import { isSingleCell, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';

export interface ArrayAround {
  /** The cell with the formula or the settings of the data table. */
  readonly source: Cell;
  readonly range: Range;
  /** Its size follows from its result. */
  readonly dynamic: boolean;
}

/** Nothing for cells that stand alone. */
export function arrayAround(cells: CellGrid, row: number, column: number): ArrayAround | undefined {
  const cell = cells.at(row, column);
  if (cell?.array) return around(cell);
  if (cell?.dataTable) return aroundTable(cell);
  if (!cell?.spilled) return undefined;
  let found: ArrayAround | undefined;
  cells.forEachFilling(source => {
    if (source.array && rangeHolds(source.array.range, row, column)) found ??= around(source);
  });
  cells.forEachDataTable(source => {
    if (rangeHolds(source.dataTable!.range, row, column)) found ??= aroundTable(source);
  });
  return found;
}

function around(source: Cell): ArrayAround | undefined {
  const { range, dynamic } = source.array!;
  const isSingle = isSingleCell(range);
  return isSingle && dynamic ? undefined : { source, range, dynamic };
}

const aroundTable = (source: Cell): ArrayAround => ({
  source,
  range: source.dataTable!.range,
  dynamic: false,
});
