// What refuses to be parted, pushed off the sheet or left without a part that it needs.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { reportsOn } from '#xlsx/edit/reports/guard-reports.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { lastColumn, lastRow, parseRange, type Range } from '#xlsx/model/address.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';

/** Whether the shift would move or delete a part of the range and leave the rest. */
export function partsRange(range: Range, shift: Shift): boolean {
  const [start, end] = linesOf(range, shift);
  if (tearsRange(range, shift)) return true;
  if (end < shift.at || !isInBand(range, shift)) return false;
  if (shift.count > 0 && !shift.apart) return start < shift.at;
  const kept = shiftSpan(start, end, shift);
  return kept !== undefined && kept[1] - kept[0] !== end - start;
}

/** Whether only some columns of the range would move up or down, or only some of its rows to a side. */
export function tearsRange(range: Range, shift: Shift): boolean {
  const { band, at } = shift;
  const [, end, low, high] = linesOf(range, shift);
  return band !== undefined && end >= at && isInBand(range, shift) && (low < band.start || high > band.end);
}

function isInBand(range: Range, shift: Shift): boolean {
  const [, , low, high] = linesOf(range, shift);
  return !shift.band || (shift.band.end >= low && shift.band.start <= high);
}

/** From where to where the range reaches, first along the lines that come or go. */
const linesOf = ({ top, bottom, left, right }: Range, { axis }: Shift) =>
  axis === 'row' ? [top, bottom, left, right] : [left, right, top, bottom];

/** Throws a `UserFacingError` when something on the sheet stands against the shift. */
export function assertShiftable(editor: WorkbookEditor, sheet: Sheet, shift: Shift): void {
  if (shift.count > 0) assertRoom(sheet, shift);
  assertFormulasWhole(sheet, shift);
  if (reportsOn(editor.book, sheet).some(({ range }) => partsRange(range, shift))) {
    throw new UserFacingError(tr('This would change a part of a PivotTable.'));
  }
  for (const table of sheet.tables) {
    if (tearsRange(table.range, shift)) {
      throw new UserFacingError(tr('This would move some cells of the table {name}.', { name: table.name }));
    }
    const headers = { ...table.range, bottom: table.range.top + table.headerRows - 1 };
    const losesHeaders = table.headerRows > 0 && shift.axis === 'row' && !shiftRange(headers, shift);
    if (losesHeaders && shiftRange(table.range, shift)) {
      throw new UserFacingError(
        tr('The header row of the table {name} can only be deleted with the whole table.', {
          name: table.name,
        }),
      );
    }
    if (takesTotalsIn(table, shift)) {
      throw new UserFacingError(
        tr('The total row of the table {name} stays below its other rows.', { name: table.name }),
      );
    }
  }
}

/** Whether the room among a table's rows is for its own totals. */
function takesTotalsIn({ range, totalsRows }: Table, shift: Shift): boolean {
  const { axis, at, coming } = shift;
  if (!coming || totalsRows === 0 || axis !== 'row' || !isInBand(range, shift)) return false;
  const areTotals = coming.from <= range.bottom && coming.to >= range.bottom;
  return areTotals && at > range.top && at < coming.from;
}

function assertRoom(sheet: Sheet, { axis, at, count, band }: Shift): void {
  const [low, high] = band ? [band.start, band.end] : [1, axis === 'row' ? lastColumn : lastRow];
  const last = axis === 'row' ? lastRow : lastColumn;
  const first = Math.max(at, last - count + 1);
  const pushed =
    axis === 'row'
      ? { top: first, bottom: last, left: low, right: high }
      : { left: first, right: last, top: low, bottom: high };
  sheet.cells.forEachIn(pushed, cell => {
    if (isBlank(cell)) return;
    throw new UserFacingError(
      tr('There is no room: the cell {address} would be pushed off the sheet.', { address: cell.address }),
    );
  });
}

function assertFormulasWhole(sheet: Sheet, shift: Shift): void {
  sheet.cells.forEachFilling(({ array }) => {
    if (array && !array.dynamic && partsRange(array.range, shift)) {
      throw new UserFacingError(tr("You can't change part of an array."));
    }
  });
  sheet.cells.forEachDataTable(({ dataTable }) => {
    const { range, firstInput, secondInput } = dataTable!;
    if (leavesValues(range, shift)) {
      throw new UserFacingError(tr('You can’t change part of a data table, or delete its input cells.'));
    }
    if (shift.count > 0 && !shift.band) return;
    if (!shiftRange(range, shift)) return;
    const losesInput = [firstInput, secondInput].some(
      input => input !== undefined && !shiftRange(parseRange(input), shift),
    );
    if (partsRange(range, shift) || losesInput) {
      throw new UserFacingError(tr('You can’t change part of a data table, or delete its input cells.'));
    }
  });
}

/** Whether the results of a data table would move away from the values that they try, which stand right before them. */
function leavesValues(range: Range, shift: Shift): boolean {
  const { top, left } = range;
  const isRow = shift.axis === 'row';
  const tried = isRow
    ? { ...range, top: top - 1, bottom: top - 1 }
    : { ...range, left: left - 1, right: left - 1 };
  const [values, results] = [shiftRange(tried, shift), shiftRange(range, shift)];
  if (!values || !results) return false;
  return isRow ? results.top - values.top > 1 : results.left - values.left > 1;
}
