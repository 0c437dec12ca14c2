// Series that go on from the first cells of a selection: by equal steps, by a factor, or by dates.
import { finished, type Paced, pauseEvery } from '#core/bytes/paced.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { assertCellsEditable } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { isSingleCell, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { type SheetRef, sheetRowFiltered } from '#xlsx/model/sheet.ts';
import { hasFilteredRows } from '#xlsx/model/shown-ranges.ts';
import { monthsLater, workday } from './date-steps.ts';

export type SeriesKind = 'linear' | 'growth' | 'day' | 'weekday' | 'month' | 'year';

export interface SeriesOptions {
  readonly kind: SeriesKind;
  /** Each column goes down by itself; else each row to the right. */
  readonly down: boolean;
  readonly step: number;
  /** The series ends before it would pass this value. A single cell then gives as many as it takes. */
  readonly stop?: number;
}

const mostCells = 1_048_576;

/** Gives the area that the series takes. Lines that don't begin with a number stay. */
export function fillSeries(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SeriesOptions,
): Range {
  return editor.transact(tr('Series'), () => finished(fillingSeries(editor, ref, range, options)));
}

/** The same with pauses, within a step. */
export function* fillingSeries(
  editor: WorkbookEditor,
  ref: SheetRef,
  range: Range,
  options: SeriesOptions,
): Paced<Range> {
  const { down, stop, step } = options;
  const isOpen = stop !== undefined && isSingleCell(range);
  const [first, last] = down ? [range.top, range.bottom] : [range.left, range.right];
  const [from, to] = down ? [range.left, range.right] : [range.top, range.bottom];
  const count = (last - first + 1) * (to - from + 1);
  if (!isOpen && count > mostCells) {
    throw new UserFacingError(tr('This is too large an area for a series. Select fewer cells.'));
  }
  const end = isOpen ? (down ? lastRow : lastColumn) : last;
  const sheet = editor.sheet(ref);
  const isFiltered = hasFilteredRows(sheet, range.top);
  let [reached, done] = [last, 0];
  for (let line = from; line <= to; line++) {
    const at = (index: number) =>
      down ? cellOrBlank(editor, ref, index, line) : cellOrBlank(editor, ref, line, index);
    const start = at(first);
    if (typeof start.value !== 'number') continue;
    const next = valuesFrom(start.value, options, editor.book.date1904);
    let place = 0;
    for (let index = first + 1; index <= end; index++) {
      if (++done % pauseEvery === 0) yield Math.min(done / (isOpen ? mostCells : count), 1);
      // Rows that a filter left out stay as they are and don't count.
      if (down && isFiltered && sheetRowFiltered(sheet, index)) continue;
      const value = next(++place);
      const isPast = stop !== undefined && (step < 0 ? value < stop : value > stop);
      // A step that leads nowhere would go on for ever.
      if (isPast || !Number.isFinite(value) || (isOpen && value === start.value)) break;
      const before = at(index);
      if (sheet.protection) assertCellsEditable(sheet, [before], editor.openedRanges(ref));
      const { address, row, column } = before;
      const { style, styleIndex } = start;
      editor.putCell(ref, { address, row, column, style, styleIndex, value, valueType: 'n' });
      reached = Math.max(reached, index);
    }
  }
  return down ? { ...range, bottom: reached } : { ...range, right: reached };
}

function valuesFrom(
  start: number,
  { kind, step }: SeriesOptions,
  date1904: boolean,
): (index: number) => number {
  const exact = (value: number) => Number(value.toPrecision(15));
  switch (kind) {
    case 'linear':
    case 'day':
      return index => exact(start + step * index);
    case 'growth':
      return index => exact(start * step ** index);
    case 'weekday':
      return index => workday(start, Math.trunc(step * index), date1904);
    case 'month':
    case 'year':
      return index => monthsLater(start, Math.trunc(step * index) * (kind === 'year' ? 12 : 1), date1904);
  }
}
