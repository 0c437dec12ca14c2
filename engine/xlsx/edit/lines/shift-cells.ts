// The cells of a sheet after rows, columns or a block of cells were inserted or deleted.
import { plainShifts, type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { cellAddress, lastColumn, lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import type { Cell, DataTable } from '#xlsx/model/cell.ts';
import type { CellGrid } from '#xlsx/model/cells/cell-grid.ts';
import { cellAt, movedCells, shiftedColumn } from '#xlsx/model/cells/moved-cells.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';

/** `formulaOf` gives a formula as it says the same after the shift. */
export function shiftedCells(
  { cells }: Sheet,
  shift: Shift,
  formulaOf: (formula: string) => string,
): CellGrid {
  // A band is dealt with first, since only part of each line moves then and no whole row or column
  // can be renumbered. `apart` is set when lines come or go at several places, where one `at` and
  // `count` can't tell how far a line moves.
  const { axis, at, count, band, apart } = shift;
  // Areas are placed before the formula is rewritten; the two steps touch different fields of the
  // cell.
  const follow = (moved: Cell) => withFormula(withRanges(moved, shift), formulaOf);
  if (band) return shiftedBlock(cells, shift, follow);
  if (axis === 'column') {
    // A column that is deleted has no new place and becomes 0, which is no column number because
    // columns count from 1.
    const columnOf = (column: number) =>
      apart ? (shiftSpan(column, column, shift)?.[0] ?? 0) : shiftedColumn(column, at, count);
    return movedCells(cells, allRows(cells), columnOf, follow);
  }
  return apart
    ? movedCells(cells, keptRows(cells, shift), undefined, follow)
    : cells.withShiftedRows(at, count, follow);
}

/**
 * Deleted rows yield nothing, so that their cells have no row to go to. With rows 2 and 5 deleted,
 * row 3 goes to 2, row 4 to 3 and row 6 to 4.
 */
function* keptRows(cells: CellGrid, shift: Shift) {
  for (let row = 1; row < cells.rowsEnd; row++) {
    const to = shiftSpan(row, row, shift)?.[0];
    if (to !== undefined) yield { from: row, to };
  }
}

function* allRows(cells: CellGrid) {
  for (let row = 1; row < cells.rowsEnd; row++) yield { from: row, to: row };
}

function withFormula(cell: Cell, formulaOf: (formula: string) => string): Cell {
  if (cell.formula === undefined) return cell;
  const formula = formulaOf(cell.formula);
  // The same object comes back when the text is unchanged, so that no copy is made.
  return formula === cell.formula ? cell : { ...cell, formula };
}

/** What a cell says of areas moves with them. */
function withRanges(cell: Cell, shift: Shift): Cell {
  const { array, dataTable } = cell;
  if (!array && !dataTable) return cell;
  // An area that has no place after the shift keeps its old range.
  const place = (range: Range) => shiftRange(range, shift) ?? range;
  return {
    ...cell,
    ...(array && { array: { ...array, range: place(array.range) } }),
    ...(dataTable && { dataTable: shiftedDataTable(dataTable, place) }),
  };
}

function shiftedDataTable(table: DataTable, place: (range: Range) => Range): DataTable {
  const input = (text: string | undefined) => {
    if (text === undefined) return undefined;
    // An input is a single cell written as text, so it is placed like a range and its top left
    // corner is written back.
    const { top, left } = place(parseRange(text));
    return cellAddress(top, left);
  };
  return {
    ...table,
    range: place(table.range),
    firstInput: input(table.firstInput),
    secondInput: input(table.secondInput),
  };
}

/** Only the cells of some columns, or of some rows, move. */
function shiftedBlock(cells: CellGrid, shift: Shift, follow: (cell: Cell) => Cell): CellGrid {
  const { axis, at, band } = shift;
  const moving: Cell[] = [];
  const area =
    axis === 'row'
      ? { top: at, bottom: lastRow, left: band!.start, right: band!.end }
      : { left: at, right: lastColumn, top: band!.start, bottom: band!.end };
  // The cells are gathered before anything changes, and the fork takes the changes instead of
  // `cells`.
  cells.forEachIn(area, cell => moving.push(cell));
  const moved = cells.fork();
  // All moving cells leave before one is set again: with one row inserted at 5, the cell of row 5
  // lands on row 6, and a later delete of row 6 would remove it.
  for (const cell of moving) moved.delete(cell.row, cell.column);
  const staying: Cell[] = [];
  // Data tables that stay can still name areas that move. The moving ones are already gone from
  // the fork here and get their ranges from `follow`.
  moved.forEachDataTable(cell => staying.push(withRanges(cell, shift)));
  for (const cell of staying) moved.set(cell);
  for (const cell of moving) {
    const line = axis === 'row' ? cell.row : cell.column;
    const to = shiftSpan(line, line, shift)?.[0];
    // It is deleted, or blank and pushed off the sheet.
    if (to === undefined) continue;
    const [row, column] = axis === 'row' ? [to, cell.column] : [cell.row, to];
    moved.set(follow(cellAt(cell, row, column)));
  }
  return moved;
}

/** New cells look like those in the line before them, which may differ from the rest of their row or column. */
export function inheritingCells(before: CellGrid, after: Sheet, shift: Shift): readonly Cell[] {
  if (shift.count < 0) return [];
  let passed = 0;
  return plainShifts(shift)
    .toReversed()
    .flatMap(each => {
      // Going from the first place to the last, `passed` adds up the lines already inserted. With
      // one row before 2 and one before 5, the second new row stands at 5 + 1 = 6.
      const added = inheritingAt(before, after, each, passed);
      passed += each.count;
      return added;
    });
}

/** `passed` lines came before that place. */
function inheritingAt(
  before: CellGrid,
  after: Sheet,
  { axis, at, count, band }: Shift,
  passed: number,
): readonly Cell[] {
  const added: Cell[] = [];
  // Nothing stands before the first line, so there is no look to take over.
  if (at === 1) return added;
  const [low, high] = band ? [band.start, band.end] : [1, axis === 'row' ? lastColumn : lastRow];
  const source =
    axis === 'row'
      ? { top: at - 1, bottom: at - 1, left: low, right: high }
      : { top: low, bottom: Math.min(high, before.rowsEnd), left: at - 1, right: at - 1 };
  before.forEachIn(source, ({ row, column, style, styleIndex }) => {
    for (let step = 0; step < count; step++) {
      const [toRow, toColumn] = axis === 'row' ? [at + passed + step, column] : [row, at + passed + step];
      // A cell without a style is left out only where its row or column gives none either.
      // Elsewhere it must be written, or the new place would show the look of its line.
      if (styleIndex === 0 && inheritedStyle(after, toRow, toColumn) === 0) continue;
      const place = { address: cellAddress(toRow, toColumn), row: toRow, column: toColumn };
      added.push({ ...place, value: null, valueType: 'n', style, styleIndex });
    }
  });
  return added;
}
