// The order of all values: what `=` and `<`, look-ups and sorting go by.
import type { Scalar } from './arr.ts';
import { errorNumber, FormulaError } from './errors.ts';

const collator = new Intl.Collator('en', { sensitivity: 'accent' });

/** Negative, zero or positive; the case of letters doesn't count. */
export function compareText(one: string, other: string): number {
  if (one === other) return 0;
  if (one.length === other.length && one.toLowerCase() === other.toLowerCase()) return 0;
  return collator.compare(one, other) || (one.toLowerCase() < other.toLowerCase() ? -1 : 1);
}

/** Numbers come before texts, texts before truth values, these before errors. */
function kindOf(value: Scalar): number {
  if (typeof value === 'number') return 0;
  if (typeof value === 'string') return 1;
  return typeof value === 'boolean' ? 2 : 3;
}

/** Negative, zero or positive. An empty value is like 0, like the empty text and like FALSE. */
export function compare(one: Scalar, other: Scalar): number {
  if (typeof one === 'number' && typeof other === 'number') return one - other;
  if (one === null) return other === null ? 0 : -compare(other, null);
  if (other === null) {
    const empty = typeof one === 'number' ? 0 : typeof one === 'string' ? '' : false;
    return one instanceof FormulaError ? 1 : compare(one, empty);
  }
  const kinds = kindOf(one) - kindOf(other);
  if (kinds !== 0) return kinds;
  if (typeof one === 'string') return compareText(one, other as string);
  if (one instanceof FormulaError) return errorNumber(one) - errorNumber(other as FormulaError);
  return Number(one) - Number(other);
}
