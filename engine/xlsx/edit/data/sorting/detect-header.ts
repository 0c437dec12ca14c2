// Whether a list's first row names its columns.
import { isDateFormat } from '#formats/number-format/format-number.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';

/**
 * It does when it holds names alone and numbers follow, or when it looks different from the row below. Names are texts,
 * and days above plain numbers or numbers that count on, as the months and years of a budget.
 */
export function detectHeader({ cells }: Sheet, { top, left, bottom, right }: Range): boolean {
  if (top === bottom) return false;
  let [isNamed, hasNumbers, looksDifferent] = [true, false, false];
  const counts = countsOn(cells, top, left, right) && !countsOn(cells, top + 1, left, right);
  for (let column = left; column <= right; column++) {
    const value = cells.valueAt(top, column);
    const [head, first] = [cells.at(top, column), cells.at(top + 1, column)];
    const isCount = counts && typeof value === 'number';
    isNamed &&= value === null || typeof value === 'string' || isCount || isDayOverNumber(head, first);
    hasNumbers ||=
      typeof cells.valueAt(top + 1, column) === 'number' ||
      (typeof value === 'string' && hasAmounts(cells, column, top + 1, bottom));
    if (head && first) looksDifferent ||= looks(head.style) !== looks(first.style);
  }
  return (isNamed && hasNumbers) || (looksDifferent && !standsBelowNames(cells, top, left, right));
}

const judgedRows = 20;

/** Whether one of the first rows has a number or a check there: the very first one may lack it. */
function hasAmounts(cells: Sheet['cells'], column: number, top: number, bottom: number): boolean {
  for (let row = top; row <= Math.min(bottom, top + judgedRows); row++)
    if (/number|boolean/.test(typeof cells.valueAt(row, column))) return true;
  return false;
}

/** Whether somebody selected the rows of a list without its headers. */
function standsBelowNames(cells: Sheet['cells'], top: number, left: number, right: number): boolean {
  if (top === 1) return false;
  for (let column = left; column <= right; column++) {
    const value = cells.valueAt(top - 1, column);
    if (typeof value !== 'string' || value === '') return false;
  }
  return true;
}

/** Whether the numbers of a row, two at least, are 1, 2, 3 or 2024, 2025 and the like. */
function countsOn(cells: Sheet['cells'], row: number, left: number, right: number): boolean {
  const values = Array.from({ length: right - left + 1 }, (_, at) => cells.valueAt(row, left + at));
  const numbers = values.filter(value => typeof value === 'number');
  return numbers.length > 1 && numbers.every((value, at) => at === 0 || value === numbers[at - 1]! + 1);
}

function isDayOverNumber(head: Cell | undefined, below: Cell | undefined): boolean {
  const numbers = [head, below].map(cell => typeof cell?.value === 'number' && cell.style.numberFormat);
  const [day, plain] = numbers;
  return day !== false && plain !== false && isDateFormat(day!) && !isDateFormat(plain!);
}

const looks = ({ font, fill }: CellStyle): string =>
  `${font.bold === true} ${fill?.kind === 'solid' ? fill.color : (fill?.kind ?? '')}`;
