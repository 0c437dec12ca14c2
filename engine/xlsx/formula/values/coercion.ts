// How a value becomes a number, a text or a truth value where an operator or a function wants one.
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { numberToText } from '#formats/number-format/general-text.ts';
import { parseNumeric } from '#formats/typed/typed-number.ts';
import { type FormulaValue, scalarOf } from './arr.ts';
import { ERR, FormulaError } from './errors.ts';
import { formulaLocale } from './formula-locale.ts';

/** The number; text as if it were typed, and #VALUE! when it is none. */
export function tryNumber(value: FormulaValue): number | FormulaError {
  if (typeof value === 'number') return value;
  const single = scalarOf(value);
  if (typeof single === 'number') return single;
  if (single === null) return 0;
  if (typeof single === 'boolean') return single ? 1 : 0;
  if (typeof single !== 'string') return single;
  const { tag, system } = formulaLocale();
  return parseNumeric(single, system, tag)?.value ?? ERR.value;
}

export function tryText(value: FormulaValue): string | FormulaError {
  const single = scalarOf(value);
  if (typeof single === 'string') return single;
  if (single === null) return '';
  if (typeof single === 'boolean') return single ? 'TRUE' : 'FALSE';
  if (typeof single !== 'number') return single;
  const { tag } = formulaLocale();
  const text = numberToText(single);
  return tag === undefined ? text : text.replace('.', punctuationOf(tag).decimal);
}

export function tryBool(value: FormulaValue): boolean | FormulaError {
  const single = scalarOf(value);
  if (typeof single === 'boolean') return single;
  if (single === null) return false;
  if (typeof single === 'number') return single !== 0;
  if (typeof single !== 'string') return single;
  if (/^true$/i.test(single)) return true;
  return /^false$/i.test(single) ? false : ERR.value;
}

function orThrow<T>(value: T | FormulaError): T {
  if (value instanceof FormulaError) throw value;
  return value;
}

/** As `tryNumber`, but an error is thrown: the body of a function may let it pass. */
export function toNumber(value: FormulaValue): number {
  return orThrow(tryNumber(value));
}

export function toText(value: FormulaValue): string {
  return orThrow(tryText(value));
}

export function toBool(value: FormulaValue): boolean {
  return orThrow(tryBool(value));
}

/** The check that every calculated number passes: what isn't finite is #NUM!. */
export function numberValue(value: number): number | FormulaError {
  return Number.isFinite(value) ? value : ERR.num;
}
