// What a criterion such as ">=5", "a*" or "<>" asks of a value.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { tryNumber } from '#xlsx/formula/values/coercion.ts';
import { compareText } from '#xlsx/formula/values/compare.ts';
import { FormulaError, parseError } from '#xlsx/formula/values/errors.ts';
import { sameNumber } from '#xlsx/formula/values/rounding.ts';
import { compilePattern } from '#xlsx/formula/values/wildcards.ts';

/**
 * Made once from the argument, then asked for each cell. With equalText set, keptHits may answer
 * from its text groups without calling matches.
 */
export interface Criterion {
  matches(value: Scalar): boolean;
  /** In small letters, of a criterion that is met by this text alone. */
  readonly equalText?: string;
}

type Operator = '=' | '<>' | '<' | '>' | '<=' | '>=';

/**
 * Each takes the order of the cell's value against the wanted one, so a negative number means that
 * the cell's value is smaller.
 */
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
  // The two-character operators must be tried first, or "<=5" would be read as "<" with the rest
  // "=5". Every part may be empty and the dot takes line breaks too, so any text matches.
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

/**
 * Tries the text as a number, a truth value and an error before taking it as text: ">=5" compares
 * numbers, "TRUE" finds the truth value.
 */
function textCriterion(operator: Operator, text: string): Criterion {
  const number = tryNumber(text);
  if (typeof number === 'number') return numberCriterion(operator, number);
  const truth = /^true$/i.test(text) ? true : /^false$/i.test(text) ? false : undefined;
  const fixed = truth ?? parseError(text);
  if (fixed !== undefined) return fixedCriterion(operator, fixed);
  if (operator !== '=' && operator !== '<>') {
    const meets = holds[operator];
    // Orders go by the text as written, so wildcards have no meaning in them.
    return { matches: each => typeof each === 'string' && meets(compareText(each, text)) };
  }
  const pattern = compilePattern(text);
  // Cells that hold no text, blanks and numbers among them, differ from any text and so meet
  // "<>a*".
  if (operator === '<>') return { matches: each => typeof each !== 'string' || !pattern.matches(each) };
  const matches = (each: Scalar) => typeof each === 'string' && pattern.matches(each);
  // A text with a wildcard or the escape sign ~ may not be looked up as it stands, so it gets no
  // equalText.
  return /[*?~]/.test(text) ? { matches } : { matches, equalText: text.toLowerCase() };
}

function fixedCriterion(operator: Operator, wanted: boolean | FormulaError): Criterion {
  if (operator === '<>') return { matches: each => each !== wanted };
  // Errors have no order here: whatever the operator, apart from "<>", only the same error meets.
  if (operator === '=' || wanted instanceof FormulaError) return { matches: each => each === wanted };
  const meets = holds[operator];
  // FALSE counts as 0 and TRUE as 1, so ">FALSE" is met by TRUE alone.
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
  if (operator === '=') return { matches: equals };
  // The exact opposite of equality: blanks and other texts meet "<>5", but the text "5" doesn't.
  if (operator === '<>') return { matches: each => !equals(each) };
  const meets = holds[operator];
  return {
    // Nearness is tested first, so a number that sameNumber takes for equal meets ">=" and never
    // ">".
    matches: each => typeof each === 'number' && meets(sameNumber(each, wanted) ? 0 : each < wanted ? -1 : 1),
  };
}
