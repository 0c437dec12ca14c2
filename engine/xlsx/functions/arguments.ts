// How function bodies read their arguments. Each reader throws the error value that it meets.
import { Arr, asArray, type FormulaValue, type Scalar, scalarOf } from '#xlsx/formula/values/arr.ts';
import { toBool, toNumber, toText, tryNumber } from '#xlsx/formula/values/coercion.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import type { FunctionArgument } from './contract.ts';

type Args = readonly FunctionArgument[];

/** Whether the argument is given: neither missing nor left empty. */
export function has(args: Args, index: number): boolean {
  return index < args.length && !args[index].omitted;
}

/** The argument as a number; the default when it isn't given. Without one, an omitted argument is 0. */
export function num(args: Args, index: number, fallback?: number): number {
  return fallback !== undefined && !has(args, index) ? fallback : toNumber(args[index]?.value ?? null);
}

/** As `num`, without the fraction. */
export function int(args: Args, index: number, fallback?: number): number {
  return Math.trunc(num(args, index, fallback));
}

export function text(args: Args, index: number, fallback?: string): string {
  return fallback !== undefined && !has(args, index) ? fallback : toText(args[index]?.value ?? null);
}

export function boolean(args: Args, index: number, fallback?: boolean): boolean {
  return fallback !== undefined && !has(args, index) ? fallback : toBool(args[index]?.value ?? null);
}

/** The argument's single value; errors are thrown. */
export function scalar(args: Args, index: number): Scalar {
  const value = scalarOf(args[index]?.value ?? null);
  if (value instanceof FormulaError) throw value;
  return value;
}

/** The argument as an array; a single value becomes one of one element. */
export function array(args: Args, index: number): Arr {
  return asArray(args[index]?.value ?? null);
}

/** Throws the error that stands where a range should, as when its sheet is gone. Errors in the cells of a range may stay. */
export function assertRange({ value, fromRef }: FunctionArgument): void {
  if (value instanceof FormulaError && !fromRef) throw value;
}

/** The same as `array` for a range that is searched. */
export function range(args: Args, index: number): Arr {
  assertRange(args[index]);
  return array(args, index);
}

/** A calculated number as a result: what isn't finite is #NUM!. */
export function numVal(value: number): number {
  if (!Number.isFinite(value)) throw ERR.num;
  return value;
}

export function emptyToZero(value: FormulaValue): FormulaValue {
  return value === null ? 0 : value;
}

/**
 * Calls back for each number that SUM, AVERAGE and their like count: in ranges and arrays only numbers, of single
 * values also typed texts and truth values. Throws the first error.
 */
export function eachNumber(args: Args, visit: (value: number) => void): void {
  for (const { value, fromRef } of args) {
    if (value instanceof Arr) {
      for (const element of value.data) {
        if (typeof element === 'number') visit(element);
        else if (element instanceof FormulaError) throw element;
      }
    } else if (typeof value === 'number') visit(value);
    else if (value instanceof FormulaError) throw value;
    else if (value !== null && !fromRef) visit(toNumber(value));
  }
}

/** As `eachNumber` for AVERAGEA, MAXA and their like: truth values count 1 or 0, texts in cells 0. */
export function eachNumberA(args: Args, visit: (value: number) => void): void {
  for (const { value, fromRef } of args) {
    const isArray = value instanceof Arr;
    for (const element of isArray ? value.data : [value]) {
      if (element === null) continue;
      if (typeof element === 'string' && (isArray || fromRef)) visit(0);
      else visit(toNumber(element as Scalar));
    }
  }
}

export function numbers(args: Args): number[] {
  const found: number[] = [];
  eachNumber(args, value => found.push(value));
  return found;
}

/** The numbers of one argument of a statistical function. */
export function arrayNumbers(value: FormulaValue): number[] {
  if (value instanceof Arr) return numbers([{ value, fromRef: true }]);
  if (value === null) return [];
  const number = tryNumber(value);
  if (number instanceof FormulaError) throw number;
  return [number];
}
