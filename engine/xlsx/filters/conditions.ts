// One condition of a filter on one cell.
import { compareNumbers } from '#xlsx/formula/values/compare.ts';
import { sameNumber } from '#xlsx/formula/values/rounding.ts';
import { compilePattern } from '#xlsx/formula/values/wildcards.ts';
import type { Condition } from './column-filter.ts';

const collator = new Intl.Collator(undefined, { sensitivity: 'base' });

/** A test of a cell: its number, when it holds one, and the text that it shows. */
export type CellTest = (number: number | undefined, text: string) => boolean;

/** Texts compare whatever their case. A number is never more or less than a text. */
export function conditionTest({ operator, value }: Condition): CellTest {
  const wanted = value.trim() === '' ? Number.NaN : Number(value);
  const isNumeric = Number.isFinite(wanted);
  if (operator === 'equal' || operator === 'notEqual') {
    // Files write a blank for "no text".
    const pattern = compilePattern(value.trim() === '' ? '' : value);
    const equals: CellTest = (number, text) =>
      isNumeric && number !== undefined ? sameNumber(number, wanted) : pattern.matches(text);
    return operator === 'equal' ? equals : (number, text) => !equals(number, text);
  }
  const holds = {
    greaterThan: (order: number) => order > 0,
    greaterThanOrEqual: (order: number) => order >= 0,
    lessThan: (order: number) => order < 0,
    lessThanOrEqual: (order: number) => order <= 0,
  }[operator];
  if (!holds) return () => false;
  return (number, text) => {
    if (isNumeric !== (number !== undefined) || (!isNumeric && text === '')) return false;
    return holds(isNumeric ? compareNumbers(number!, wanted) : collator.compare(text, value));
  };
}
