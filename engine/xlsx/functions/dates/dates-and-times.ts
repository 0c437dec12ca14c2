// Dates and times put together and taken apart.
import { maxSerial } from '#formats/dates/serials.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { int, num, scalar } from '#xlsx/functions/arguments.ts';
import {
  type FunctionArgument,
  type FunctionContext,
  type FunctionTable,
  scalarFunction,
} from '#xlsx/functions/contract.ts';
import { addMonths, dayArg, daysInMonth, partsOf, serialOf } from './calendar.ts';

type Part = 'year' | 'month' | 'day' | 'hour' | 'minute' | 'second';

const millisecondsPerDay = 86_400_000;
const secondsPerDay = 86_400;

/** Clocks show whole seconds, the half rounded up. */
const part = (name: Part) =>
  scalarFunction(1, 1, (args, { dateSystem }) => {
    const serial = num(args, 0);
    const isTime = name === 'hour' || name === 'minute' || name === 'second';
    return partsOf(isTime ? Math.round(serial * secondsPerDay) / secondsPerDay : serial, dateSystem)[name];
  });

/** The value of a text that is a date or a time. */
function parsedText(args: readonly FunctionArgument[], { dateSystem }: FunctionContext): number {
  const value = scalar(args, 0);
  if (typeof value !== 'string' || value.startsWith("'")) throw ERR.value;
  const typed = parseNumeric(value, dateSystem, formulaLocale().tag);
  if (!typed || !/[dyh]/i.test(typed.format ?? '')) throw ERR.value;
  return typed.value;
}

export const dateTimeFunctions: FunctionTable = {
  DATE: scalarFunction(3, 3, (args, { dateSystem }) => {
    const [year, month, day] = [int(args, 0), int(args, 1), int(args, 2)];
    if (year < 0) throw ERR.num;
    return serialOf(dateSystem, year, month, day);
  }),
  TIME: scalarFunction(3, 3, args => {
    const parts = [int(args, 0), int(args, 1), int(args, 2)];
    if (parts.some(each => Math.abs(each) > 32_767)) throw ERR.num;
    const seconds = parts[0] * 3600 + parts[1] * 60 + parts[2];
    if (seconds < 0) throw ERR.num;
    return (seconds % secondsPerDay) / secondsPerDay;
  }),
  NOW: scalarFunction(0, 0, (_, context) => context.now()),
  TODAY: scalarFunction(0, 0, (_, context) => Math.floor(context.now())),
  YEAR: part('year'),
  MONTH: part('month'),
  DAY: part('day'),
  HOUR: part('hour'),
  MINUTE: part('minute'),
  SECOND: part('second'),
  DATEVALUE: scalarFunction(1, 1, (args, context) => Math.floor(parsedText(args, context))),
  // Beside a date, a time has lost its last digits.
  TIMEVALUE: scalarFunction(
    1,
    1,
    (args, context) => Math.round((parsedText(args, context) % 1) * millisecondsPerDay) / millisecondsPerDay,
  ),
  EDATE: scalarFunction(2, 2, (args, context) =>
    addMonths(context.dateSystem, dayArg(args, 0, context), int(args, 1)),
  ),
  EOMONTH: scalarFunction(2, 2, (args, context) => {
    const system = context.dateSystem;
    const { year, month } = partsOf(dayArg(args, 0, context), system);
    const first = partsOf(addMonths(system, serialOf(system, year, month, 1), int(args, 1)), system);
    return serialOf(system, first.year, first.month, daysInMonth(system, first.year, first.month));
  }),
  DAYS: scalarFunction(2, 2, args => {
    const [end, start] = [Math.floor(num(args, 0)), Math.floor(num(args, 1))];
    const outside = (day: number) => day < 0 || day > maxSerial(1900);
    if (outside(end) || outside(start)) throw ERR.num;
    return end - start;
  }),
};
