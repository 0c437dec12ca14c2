// The number format that a formula brings to a General cell.
import { isCalendarFormat } from '#formats/number-format/format-number.ts';
import type { FormulaReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { type FormulaNode, partsOf } from '#xlsx/formula/parser/node.ts';
import { parse } from '#xlsx/formula/parser/parse.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetNamed, type Workbook } from '#xlsx/model/workbook.ts';

const currency = '"$"#,##0.00_);[Red]\\("$"#,##0.00\\)';
const date = 'm/d/yyyy';

/** Of formulas that are this one call. */
const formats: Readonly<Record<string, string>> = {
  TODAY: date,
  DATE: date,
  EDATE: date,
  EOMONTH: date,
  WORKDAY: date,
  'WORKDAY.INTL': date,
  DATEVALUE: date,
  NOW: 'm/d/yyyy h:mm',
  TIME: 'h:mm AM/PM',
  TIMEVALUE: 'h:mm AM/PM',
  PMT: currency,
  PPMT: currency,
  IPMT: currency,
  PV: currency,
  FV: currency,
  NPV: currency,
  RATE: '0%',
  IRR: '0%',
};

/** Functions whose result is of the kind of their arguments. */
const passing = new Set([
  'SUM',
  'AVERAGE',
  'MAX',
  'MIN',
  'MEDIAN',
  'LARGE',
  'SMALL',
  'ROUND',
  'ROUNDUP',
  'ROUNDDOWN',
  'ABS',
]);

/** The code, or nothing when the formula implies none: that of its function, else of the first cell that has one. */
export function resultFormat(book: Workbook, sheet: Sheet, formula: string): string | undefined {
  const expr = parse(formula);
  if (expr.k === 'call' && formats[expr.name]) return formats[expr.name];
  const codeOf = ({ start: { row, column }, sheet: on }: FormulaReference) => {
    const home = on === undefined ? sheet : sheetNamed(book, prefixSheets(on)[0] ?? '');
    return home?.cells.at(row ?? 0, column ?? 0)?.style.numberFormat ?? 'General';
  };
  const found = [...sources(expr)].map(({ ref, isFactor }) => ({ code: codeOf(ref), isFactor }));
  const isShare = (code: string) => code.includes('%');
  // An amount and 5 % more of it is an amount, no share.
  const hasAmounts = found.some(({ code }) => !isShare(code));
  const isPlainNumber = givesPlainHours(expr);
  const isDate = datesIn(expr, ref => isCalendarFormat(codeOf(ref))) !== 0;
  const cancelled = [isMeasured, isTime].filter(isUnit => powerOf(expr, ref => isUnit(codeOf(ref))) === 0);
  const taken = found.find(
    ({ code, isFactor }) =>
      code !== 'General' &&
      code !== '@' &&
      !(isFactor && hasAmounts && isShare(code)) &&
      !(isPlainNumber && hours.test(code)) &&
      !cancelled.some(isUnit => isUnit(code)) &&
      (isDate || !isCalendarFormat(code)),
  )?.code;
  // Hours that are added up can exceed a day.
  return taken !== undefined && isAmount(expr) ? taken.replace(hours, '[h]$1') : taken;
}

/** Money, or another unit that the format names. */
const isMeasured = (code: string) => /["$€£¥]/.test(code);
const isTime = (code: string) => hours.test(code);

/** How often a unit is multiplied with itself in the result: not at all in one amount divided by another. */
function powerOf(node: FormulaNode, hasUnit: (ref: FormulaReference) => boolean): number {
  if (node.k === 'ref') return hasUnit(node.ref) ? 1 : 0;
  const parts = partsOf(node).map(each => powerOf(each, hasUnit));
  if (node.k === 'bin' && node.op === '/') return parts[0]! - parts[1]!;
  if (node.k === 'bin' && node.op === '*') return parts[0]! + parts[1]!;
  return Math.max(0, ...parts);
}

/** How many dates are left when those that are taken from others are counted off: none in a number of days. */
function datesIn(node: FormulaNode, isDate: (ref: FormulaReference) => boolean): number {
  if (node.k === 'ref') return isDate(node.ref) ? 1 : 0;
  if (node.k === 'call' && formats[node.name]?.startsWith(date)) return 1;
  const parts = partsOf(node).map(each => datesIn(each, isDate));
  if (node.k === 'bin' && node.op === '-') return parts[0]! - parts[1]!;
  if (node.k === 'bin') return parts[0]! + parts[1]!;
  return Math.max(0, ...parts);
}

const hours = /^(?:h+|\[h+\])(:mm(?::ss)?)$/;

/** Whether times are multiplied with what a day has of hours, minutes or seconds. */
const givesPlainHours = (node: FormulaNode): boolean =>
  (node.k === 'bin' &&
    node.op === '*' &&
    partsOf(node).some(each => each.k === 'num' && perDay.has(each.v))) ||
  partsOf(node).some(givesPlainHours);

const perDay = new Set([24, 1440, 86_400]);

/** Whether the formula gives a sum or a product, no point in time. */
function isAmount(node: FormulaNode): boolean {
  if (node.k === 'paren') return isAmount(node.e);
  if (node.k === 'call') return node.name === 'SUM';
  return node.k === 'bin' && (node.op === '*' || (/^[+-]$/.test(node.op) && partsOf(node).every(isAmount)));
}

interface Source {
  readonly ref: FormulaReference;
  /** Something is multiplied with it, or divided by it. */
  readonly isFactor: boolean;
}

/** The cells whose kind of value the formula passes on, in the order in which it names them. */
function* sources(node: FormulaNode, isFactor = false): Generator<Source> {
  if (node.k === 'ref') {
    const { row, column } = node.ref.start;
    if (row !== undefined && column !== undefined) yield { ref: node.ref, isFactor };
    return;
  }
  const passes =
    node.k === 'paren' ||
    (node.k === 'un' && (node.op === '+' || node.op === '-')) ||
    (node.k === 'bin' && ['+', '-', '*', '/', '^'].includes(node.op)) ||
    (node.k === 'call' && passing.has(node.name));
  const multiplies = node.k === 'bin' && ['*', '/', '^'].includes(node.op);
  if (passes) for (const part of partsOf(node)) yield* sources(part, isFactor || multiplies);
}
