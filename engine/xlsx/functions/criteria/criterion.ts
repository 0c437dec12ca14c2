// What a criterion such as ">=5", "a*" or "<>" asks of a value.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { tryNumber } from '#xlsx/formula/values/coercion.ts';
import { compareText } from '#xlsx/formula/values/compare.ts';
import { FormulaError, parseError } from '#xlsx/formula/values/errors.ts';
import { fifteenDigits, sameNumber } from '#xlsx/formula/values/rounding.ts';
import { compilePattern } from '#xlsx/formula/values/wildcards.ts';
import type { EqualKey } from './equal-cells.ts';

export interface Criterion {
  matches(value: Scalar): boolean;
  /** Of a criterion that is met by what equals one text or one number, the key of `equalKeyOf`. */
  readonly equals?: EqualKey;
}

/** Equal for all cells that the same criterion of equality finds: texts that read as a number are with it. */
export function equalKeyOf(value: Scalar): EqualKey | undefined {
  if (typeof value === 'number') return fifteenDigits(value);
  if (typeof value !== 'string') return undefined;
  const number = tryNumber(value);
  return typeof number === 'number' ? fifteenDigits(number) : value.toLowerCase();
}

/** Whether a text is another one, given in small letters. */
function isInSmallLetters(text: string, small: string): boolean {
  if (text.length !== small.length) return false;
  for (let at = 0; at < small.length; at++) {
    const [code, wanted] = [text.charCodeAt(at), small.charCodeAt(at)];
    if (code > 127 || wanted > 127) return text.toLowerCase() === small;
    if (code !== wanted && (code < 65 || code > 90 || code + 32 !== wanted)) return false;
  }
  return true;
}

type Operator = '=' | '<>' | '<' | '>' | '<=' | '>=';

const holds: Readonly<Record<Operator, (order: number) => boolean>> = {
  '=': order => order === 0,
  '<>': order => order !== 0,
  '<': order => order < 0,
  '>': order => order > 0,
  '<=': order => order <= 0,
  '>=': order => order >= 0,
};

/** The criterion of an argument. A blank cell asks for 0. */
export function criterionOf(value: Scalar): Criterion {
  if (value === null) return equalTo(0);
  if (typeof value !== 'string') return equalTo(value);
  const [, operator, rest] = /^(<=|>=|<>|<|>|=)?(.*)$/s.exec(value)!;
  if (operator === undefined) {
    if (rest === '') return { matches: each => each === null || each === '' };
    return textCriterion('=', rest);
  }
  if (rest !== '') return textCriterion(operator as Operator, rest);
  // "=" means cells that hold nothing at all, "<>" all others; an order with nothing is never met.
  if (operator === '=') return { matches: each => each === null };
  return { matches: each => operator === '<>' && each !== null };
}

function equalTo(value: number | boolean | FormulaError): Criterion {
  return typeof value === 'number' ? numberCriterion('=', value) : { matches: each => each === value };
}

function textCriterion(operator: Operator, text: string): Criterion {
  const number = tryNumber(text);
  if (typeof number === 'number') return numberCriterion(operator, number);
  const truth = /^true$/i.test(text) ? true : /^false$/i.test(text) ? false : undefined;
  const fixed = truth ?? parseError(text);
  if (fixed !== undefined) return fixedCriterion(operator, fixed);
  if (operator !== '=' && operator !== '<>') {
    const meets = holds[operator];
    return { matches: each => typeof each === 'string' && meets(compareText(each, text)) };
  }
  const small = text.toLowerCase();
  const isPattern = /[*?~]/.test(text);
  const pattern = isPattern
    ? compilePattern(text)
    : { matches: (each: string) => isInSmallLetters(each, small) };
  if (operator === '<>') return { matches: each => typeof each !== 'string' || !pattern.matches(each) };
  const matches = (each: Scalar) => typeof each === 'string' && pattern.matches(each);
  return isPattern ? { matches } : { matches, equals: small };
}

function fixedCriterion(operator: Operator, wanted: boolean | FormulaError): Criterion {
  if (operator === '<>') return { matches: each => each !== wanted };
  if (operator === '=' || wanted instanceof FormulaError) return { matches: each => each === wanted };
  const meets = holds[operator];
  return { matches: each => typeof each === 'boolean' && meets(Number(each) - Number(wanted)) };
}

/** Equality finds texts that read as the number too; orders only hold between numbers. */
function numberCriterion(operator: Operator, wanted: number): Criterion {
  const equals = (each: Scalar) => {
    if (typeof each === 'number') return sameNumber(each, wanted);
    if (typeof each !== 'string') return false;
    const number = tryNumber(each);
    return typeof number === 'number' && sameNumber(number, wanted);
  };
  if (operator === '=') return { matches: equals, equals: fifteenDigits(wanted) };
  if (operator === '<>') return { matches: each => !equals(each) };
  const meets = holds[operator];
  return {
    matches: each => typeof each === 'number' && meets(sameNumber(each, wanted) ? 0 : each < wanted ? -1 : 1),
  };
}
