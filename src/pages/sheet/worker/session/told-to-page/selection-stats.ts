// What the status bar tells of the selected cells: how many there are, their sum and its kin.
import { isCalendarFormat, isDateFormat, unshowable } from '#formats/number-format/format-number.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { filterAt, filteredRows, sheetFilter } from '#xlsx/filters/filter-place.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import { isFormulaHidden } from '#xlsx/model/hidden-formula.ts';
import { type Sheet, sheetColumnHidden } from '#xlsx/model/sheet.ts';

export interface SelectionStats {
  /** How many rows of its list a filter shows. */
  readonly filtered?: { readonly shown: number; readonly all: number };
  readonly count: number;
  /** None where an error stands among them: nobody is to take the sum of the others for the sum. */
  readonly numbers: number;
  readonly sum: number;
  readonly least: number;
  readonly most: number;
  /** As the first number is formatted, unless that is General. */
  readonly formatted?: Readonly<Record<'average' | 'least' | 'most' | 'sum', string>>;
}

type Sums = Pick<SelectionStats, 'count' | 'numbers' | 'sum' | 'least' | 'most'>;

/** What the status bar tells of the selected cells. */
export function selectionStats(session: SheetSession): SelectionStats {
  const filtered = filteredRecords(session);
  const { sums, telling } = summedUp(session);
  const formatted = formattedLike(session, telling, sums);
  return { ...sums, ...(filtered && { filtered }), ...(formatted && { formatted }) };
}

/** `telling` are the first number's cell and those of the least and the most, whose formats tell what is summed up. */
function summedUp({ sheet, selection }: SheetSession): {
  sums: Sums;
  telling: readonly (Cell | undefined)[];
} {
  let [count, errors, numbers, sum] = [0, 0, 0, 0];
  let [least, most] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  const ends = { least: { row: 0, column: 0 }, most: { row: 0, column: 0 } };
  // Cells don't come in the order of the sheet.
  let [firstRow, firstColumn] = [Number.POSITIVE_INFINITY, 0];
  for (const range of selection.ranges.flatMap(each => rowsInSight(sheet, each))) {
    sheet.cells.forEachValue(range, (row, column, value, isError) => {
      if (value === null || !isTold(sheet, row, column)) return;
      count++;
      if (isError) errors++;
      if (typeof value !== 'number' || isError) return;
      if (row < firstRow || (row === firstRow && column < firstColumn))
        [firstRow, firstColumn] = [row, column];
      numbers++;
      sum += value;
      if (value < least) [least, ends.least] = [value, { row, column }];
      if (value > most) [most, ends.most] = [value, { row, column }];
    });
  }
  if (errors > 0) numbers = 0;
  const places = numbers > 0 ? [{ row: firstRow, column: firstColumn }, ends.least, ends.most] : [];
  const telling = places.map(({ row, column }) => sheet.cells.at(row, column));
  return { sums: { count, numbers, sum, least, most }, telling };
}

function measureOf(cell: Cell | undefined): 'days' | 'hours' | 'amount' {
  if (!cell || !isDateFormat(cell.style.numberFormat)) return 'amount';
  return isCalendarFormat(cell.style.numberFormat) ? 'days' : 'hours';
}

/** As the first number is formatted; nothing where that says nothing, or can't show all of them. */
function formattedLike(
  { book, options }: SheetSession,
  [cell, ...others]: readonly (Cell | undefined)[],
  { numbers, sum, least, most }: Sums,
): SelectionStats['formatted'] {
  if (!cell || /^(?:General|@)$/.test(cell.style.numberFormat)) return undefined;
  // Days, hours and amounts together are none of them: mostly one is the least number and another the most.
  if (others.some(each => measureOf(each) !== measureOf(cell))) return undefined;
  const look = lookFor(book, options);
  const { numberFormat } = cell.style;
  // Hours add up beyond a day.
  const total = measureOf(cell) === 'hours' && !numberFormat.includes('[') ? '[h]:mm' : numberFormat;
  const text = (value: number, code = numberFormat) =>
    formatCell({ ...cell, value, style: { ...cell.style, numberFormat: code } }, look).trim();
  const texts = { average: text(sum / numbers), least: text(least), most: text(most), sum: text(sum, total) };
  return Object.values(texts).includes(unshowable) ? undefined : texts;
}

/** Whether a person may learn what a cell holds: neither a hidden column nor the sheet's protection keeps it back. */
function isTold(sheet: Sheet, row: number, column: number): boolean {
  if (sheetColumnHidden(sheet, column)) return false;
  const cell = sheet.protection ? sheet.cells.at(row, column) : undefined;
  return !cell || !isFormulaHidden(sheet, cell);
}

/** The parts of a range between its hidden rows. */
function rowsInSight({ hiddenRows }: Sheet, range: Range): readonly Range[] {
  const parts: Range[] = [];
  let { top } = range;
  for (const { from, to } of hiddenRows.runsIn(range.top, range.bottom)) {
    if (from > top) parts.push({ ...range, top, bottom: from - 1 });
    top = to + 1;
  }
  return top <= range.bottom ? [...parts, { ...range, top }] : parts;
}

function filteredRecords({ book, sheet, selection }: SheetSession): SelectionStats['filtered'] {
  const { row, column } = selection.active;
  const place = filterAt(book, sheet, row, column) ?? sheetFilter(book, sheet);
  if (!place?.active) return undefined;
  const { top, bottom } = filteredRows(place);
  const hidden = [...sheet.hiddenRows.runsIn(top, bottom)].reduce(
    (sum, { from, to }) => sum + to - from + 1,
    0,
  );
  return { shown: bottom - top + 1 - hidden, all: bottom - top + 1 };
}
