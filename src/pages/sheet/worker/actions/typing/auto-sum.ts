// AutoSum and its kin: the numbers beside the active cell, or all of a selection at once.

import { widenFor } from '#pages/sheet/worker/actions/edit.ts';
import { runForGroup } from '#pages/sheet/worker/session/requests/sheet-group.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { localFunctionName } from '#xlsx/formula/localized/names.ts';
import { formulaSeparators } from '#xlsx/formula/localized/separators.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { isNumberName } from '#xlsx/model/number-names.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import { referenceTo } from './typing.ts';

/** A formula to be looked at and entered; nothing where several cells were selected, which have their sums then. */
export function autoSum(session: SheetSession, name = 'SUM'): string | undefined {
  const { sheet, selection } = session;
  const [range] = selection.ranges;
  if (range.top !== range.bottom || range.left !== range.right) {
    runForGroup(session, tr('AutoSum'), () => sumSelection(session, name));
    return undefined;
  }
  const { row, column } = selection.active;
  const area = numbersBeside(sheet, row, column);
  return area
    ? `=${nameFor(session, name, area)}${referenceTo(session, area)})`
    : `=${written(session, name)}()`;
}

/** The numbers above a cell, or else those before it. */
function numbersBeside(sheet: Sheet, row: number, column: number): Range | undefined {
  const isNumber = (r: number, c: number) => r > 0 && c > 0 && typeof sheet.cells.valueAt(r, c) === 'number';
  const isEmpty = (r: number, c: number) => sheet.cells.valueAt(r, c) === null;
  /** The first of the numbers before a place, which blank cells may part from it. */
  const begin = (end: number, number: (at: number) => boolean, empty: (at: number) => boolean) => {
    let at = end - 1;
    while (at > 0 && empty(at)) at--;
    if (!number(at)) return end;
    while (number(at - 1)) at--;
    return at;
  };
  const above = (at: number) => isNumber(at, column);
  const before = (at: number) => isNumber(row, at);
  const top = begin(row, above, at => isEmpty(at, column) && !before(column - 1));
  if (top < row) {
    const isNamed = top < row - 1 && isNumberName(sheet, top, column, 'row');
    return { top: isNamed ? top + 1 : top, bottom: row - 1, left: column, right: column };
  }
  const left = begin(column, before, at => isEmpty(row, at));
  if (left === column) return undefined;
  const isNamed = left < column - 1 && isNumberName(sheet, row, left, 'column');
  return { top: row, bottom: row, left: isNamed ? left + 1 : left, right: column - 1 };
}

/** Codes by which subtotals know what to calculate. */
const subtotals: Readonly<Record<string, number>> = { AVERAGE: 1, COUNT: 2, MAX: 4, MIN: 5, SUM: 9 };

/**
 * The function's name and its bracket, as the person writes them. Of a filtered list only the rows that are seen are
 * summed.
 */
function nameFor(session: SheetSession, name: string, { top, bottom }: Range): string {
  const { sheet, editor } = session;
  const parts = shownRanges(sheet, [{ top, bottom, left: 1, right: 1 }]);
  const isFiltered = parts.length !== 1 || parts[0].top !== top || parts[0].bottom !== bottom;
  if (!isFiltered || !(name in subtotals)) return `${written(session, name)}(`;
  const { list } = formulaSeparators(editor.options.locale);
  return `${written(session, 'SUBTOTAL')}(${subtotals[name]}${list}`;
}

const written = ({ editor }: SheetSession, name: string) =>
  localFunctionName(name, editor.options.formulaLanguage);

interface Sum {
  readonly row: number;
  readonly column: number;
  readonly area: Range;
}

function sumSelection(session: SheetSession, name: string): void {
  const { editor, sheet, selection } = session;
  const sums = selection.ranges.flatMap(range => sumsOf(sheet, range));
  session.change(tr('AutoSum'), () => {
    for (const { row, column, area } of sums) {
      setInput(editor, sheet, row, column, `=${nameFor(session, name, area)}${rangeText(area)})`);
    }
    const cells = sums.map(({ row, column }) => ({ top: row, bottom: row, left: column, right: column }));
    widenFor(session, cells);
  });
}

/**
 * Each cell of a blank line sums up the numbers beside it. Results for numbers that were selected themselves go to
 * the blank last row or column among them, else below them, or beside a single row.
 */
function sumsOf(sheet: Sheet, range: Range): readonly Sum[] {
  const used = sheet.cells.usedBounds();
  const { top, left } = range;
  const bottom = Math.max(Math.min(range.bottom, used.rows + 1), top);
  const right = Math.max(Math.min(range.right, used.columns + 1), left);
  const isEmpty = (area: Range) => {
    let empty = true;
    sheet.cells.forEachValue(area, (_row, _column, value) => {
      empty &&= value === null || value === '';
    });
    return empty;
  };
  const isLine = top === bottom;
  if ((isLine || left === right) && isEmpty({ top, bottom, left, right })) {
    const sums: Sum[] = [];
    for (let row = top; row <= bottom; row++) {
      for (let column = left; column <= right; column++) {
        const area = numbersBeside(sheet, row, column);
        if (area) sums.push({ row, column, area });
      }
    }
    return asFarAsOthers(sheet, sums);
  }
  const hasRow = bottom > top && isEmpty({ top: bottom, bottom, left, right });
  const hasColumn = right > left && isEmpty({ top, bottom, left: right, right });
  const [below, beside] = [hasRow || !(hasColumn || isLine), hasColumn || (isLine && !hasRow)];
  const last = { row: hasRow ? bottom - 1 : bottom, column: hasColumn ? right - 1 : right };
  const sums: Sum[] = [];
  if (below) {
    for (let column = left; column <= last.column; column++) {
      const area = { top, bottom: last.row, left: column, right: column };
      sums.push({ row: last.row + 1, column, area });
    }
  }
  if (beside) {
    const end = below ? last.row + 1 : last.row;
    for (let row = top; row <= end; row++) {
      sums.push({ row, column: last.column + 1, area: { top: row, bottom: row, left, right: last.column } });
    }
  }
  return sums;
}

/**
 * Sums side by side belong to one list: a gap in one of its columns or rows doesn't end that one, but a line that is blank
 * in all of them does.
 */
function asFarAsOthers(sheet: Sheet, sums: readonly Sum[]): readonly Sum[] {
  const above = sums.filter(({ row, area }) => area.bottom < row);
  const before = sums.filter(sum => !above.includes(sum));
  const top = beginOf(
    above.map(({ area }) => area.top),
    above[0]?.row,
    row => above.every(({ column }) => sheet.cells.valueAt(row, column) === null),
  );
  const left = beginOf(
    before.map(({ area }) => area.left),
    before[0]?.column,
    column => before.every(({ row }) => sheet.cells.valueAt(row, column) === null),
  );
  return sums.map(sum => {
    const area = { ...sum.area, ...(above.includes(sum) ? { top } : { left }) };
    let hasTexts = false;
    sheet.cells.forEachValue(area, (_row, _column, value) => {
      hasTexts ||= value !== null && typeof value !== 'number';
    });
    return hasTexts ? sum : { ...sum, area };
  });
}

/** Where the list before the sums begins, from which blank lines may part it: those of another list don't count. */
function beginOf(begins: readonly number[], end = 1, isBlank: (line: number) => boolean): number {
  const first = Math.min(...begins);
  let line = end - 1;
  while (line > first && isBlank(line)) line--;
  while (line > first && !isBlank(line - 1)) line--;
  return Math.min(...begins.filter(begin => begin >= line));
}
