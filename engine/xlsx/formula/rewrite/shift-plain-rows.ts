// Row numbers of plain references, followed without taking the formula apart: a sheet may hold a hundred thousand of them.
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { type Shift, shiftSpan } from './shift-range.ts';

const dollar = 36;
const colon = 58;
const exclamationMark = 33;

const isDigit = (code: number) => code >= 48 && code <= 57;
const isLetter = (code: number) => (code | 32) >= 97 && (code | 32) <= 122;
/** Letters, digits and $ . ? \\ _ */
const isWord = (code: number) =>
  isDigit(code) ||
  isLetter(code) ||
  code > 127 ||
  code === dollar ||
  code === 46 ||
  code === 63 ||
  code === 92 ||
  code === 95;

/**
 * The formula after rows were inserted or deleted on its own sheet. Nothing where more is to be known than the numbers of
 * single rows: texts, tables, whole rows, deleted cells, sheets whose names have quotes.
 */
export function shiftPlainRows(formula: string, sheet: string, shift: Shift): string | undefined {
  if (shift.apart) return withPlainRows(formula, sheet, row => shiftSpan(row, row, shift)?.[0]);
  const { at, count } = shift;
  return withPlainRows(formula, sheet, row => {
    const moved = row + count;
    if (row < at) return row;
    return moved < at ? undefined : moved;
  });
}

/** The formula as it reads so many rows further; nothing where more is to be known, or where it names another sheet. */
export function movePlainRows(formula: string, rows: number): string | undefined {
  return withPlainRows(formula, undefined, (row, isFixed) => (isFixed ? row : row + rows));
}

/** `next` gives each row its new number; nothing where the cell is gone. Without a `sheet` no other may be named. */
function withPlainRows(
  formula: string,
  sheet: string | undefined,
  next: (row: number, isFixed: boolean) => number | undefined,
): string | undefined {
  let text = '';
  let copied = 0;
  for (let place = 0; place < formula.length; ) {
    const code = formula.charCodeAt(place);
    if (!isWord(code)) {
      // " # ' [ and a ! without a plain name before it
      if (code === 34 || code === 35 || code === 39 || code === 91 || code === exclamationMark)
        return undefined;
      place++;
      continue;
    }
    const start = place;
    place = wordEnd(formula, place);
    if (formula.charCodeAt(place) === exclamationMark) {
      const isSpan = formula.charCodeAt(start - 1) === colon;
      if (sheet === undefined || isSpan || formula.slice(start, place).toLowerCase() === sheet.toLowerCase())
        return undefined;
      place = otherSheetEnd(formula, place + 1);
      if (place < 0) return undefined;
      continue;
    }
    const digits = rowPlace(formula, start, place);
    if (digits === 0) continue;
    if (digits < 0) return undefined;
    // Such as LOG10(2).
    if (formula.charCodeAt(place) === 40) continue;
    const row = numberIn(formula, digits, place);
    const moved = next(row, formula.charCodeAt(digits - 1) === dollar);
    if (moved === row) continue;
    if (row > lastRow || moved === undefined || moved > lastRow || moved < 1) return undefined;
    text += formula.slice(copied, digits) + moved;
    copied = place;
  }
  return copied === 0 ? formula : text + formula.slice(copied);
}

function wordEnd(formula: string, from: number): number {
  let at = from;
  while (isWord(formula.charCodeAt(at))) at++;
  return at;
}

/** Where the reference behind a sheet's name ends; -1 where its end isn't plain. */
function otherSheetEnd(formula: string, start: number): number {
  const end = wordEnd(formula, start);
  if (formula.charCodeAt(end) !== colon) return end;
  const last = wordEnd(formula, end + 1);
  const ends = [formula.slice(start, end), formula.slice(end + 1, last)];
  const isPlain = [cellWord, columnWord].some(form => ends.every(word => form.test(word)));
  return isPlain && formula.charCodeAt(last) !== exclamationMark ? last : -1;
}

const cellWord = /^\$?[a-z]{1,3}\$?\d+$/i;
const columnWord = /^\$?[a-z]{1,3}$/i;

/** Where the row's number begins in a word that is a cell; 0 in any other word, -1 where it may be a whole row. */
function rowPlace(formula: string, start: number, end: number): number {
  let at = start;
  if (formula.charCodeAt(at) === dollar) at++;
  const letters = at;
  let column = 0;
  while (at < end && isLetter(formula.charCodeAt(at))) {
    column = column * 26 + (formula.charCodeAt(at++) | 32) - 96;
    if (column > lastColumn) return 0;
  }
  const isColumnless = at === letters;
  if (formula.charCodeAt(at) === dollar) at++;
  const digits = at;
  while (at < end && isDigit(formula.charCodeAt(at))) at++;
  if (at < end || at === digits) return 0;
  if (!isColumnless) return digits;
  return formula.charCodeAt(end) === colon || formula.charCodeAt(start - 1) === colon ? -1 : 0;
}

function numberIn(formula: string, from: number, to: number): number {
  let value = 0;
  for (let at = from; at < to; at++) value = value * 10 + formula.charCodeAt(at) - 48;
  return value;
}
