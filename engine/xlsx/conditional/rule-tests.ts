// Whether a rule holds for a cell.
import { compareNumbers } from '#xlsx/formula/values/compare.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import type { Rule } from './read-rules.ts';
import type { Statistics } from './statistics.ts';

/**
 * Statistics, formulas and the date are functions, so a rule asks only for what its type needs.
 */
export interface TestedCell {
  readonly value: CellValue;
  readonly isError: boolean;
  readonly statistics: () => Statistics;
  /** The value of one of the rule's formulas as it reads for this cell; nothing when it fails. */
  readonly formula: (index: number) => unknown;
  /** Today's serial number. */
  readonly today: () => number;
  /** Serial numbers count from 1904. */
  readonly date1904: boolean;
}

const textTests = new Set(['containsText', 'notContainsText', 'beginsWith', 'endsWith']);

/**
 * Answers for one rule alone: ranges, priority and `stops` play no part here. A type it doesn't
 * know never holds.
 */
export function ruleHolds(rule: Rule, cell: TestedCell): boolean {
  const { value, isError } = cell;
  const text = () => (value === null ? '' : String(value)).toLocaleLowerCase();
  const wanted = () => rule.text.toLocaleLowerCase();
  // Drops the time of day and brings serial numbers that count from 1904 onto the 1900 count,
  // which `isInPeriod` expects.
  const dayOf = (serial: number) => Math.floor(serial) + (cell.date1904 ? daysUntil1904 : 0);
  // A text of nothing but spaces counts as blank too.
  const isBlank = value === null || text().trim() === '';
  // A text that another cell holds, or with signs that stand for others, is known to the formula alone.
  if (textTests.has(rule.type) && /^$|[*?~]/.test(rule.text)) return isTrue(cell.formula(0));
  switch (rule.type) {
    case 'expression':
      return isTrue(cell.formula(0));
    case 'cellIs':
      // A cell with an error matches no comparison, not even `notEqual`.
      return !isError && compares(rule, cell);
    case 'containsText':
      return !isError && wanted() !== '' && text().includes(wanted());
    case 'notContainsText':
      return !text().includes(wanted());
    case 'beginsWith':
      return wanted() !== '' && text().startsWith(wanted());
    case 'endsWith':
      return wanted() !== '' && text().endsWith(wanted());
    case 'containsBlanks':
      return isBlank;
    case 'notContainsBlanks':
      return !isBlank;
    case 'containsErrors':
      return isError;
    case 'notContainsErrors':
      return !isError;
    case 'duplicateValues':
      // The count includes the cell itself, so a duplicate needs at least 2 and a unique value has
      // exactly 1. The check for blanks comes first and rules out null.
      return !isBlank && cell.statistics().count(value!) > 1;
    case 'uniqueValues':
      return !isBlank && cell.statistics().count(value!) === 1;
    case 'timePeriod':
      return typeof value === 'number' && isInPeriod(rule.period, dayOf(value), dayOf(cell.today()));
    case 'top10':
      return typeof value === 'number' && isRanked(rule, value, cell.statistics().numbers);
    case 'aboveAverage':
      return typeof value === 'number' && isBeyondAverage(rule, value, cell.statistics());
    default:
      return false;
  }
}

/**
 * Texts don't count as true, not even "TRUE"; neither do errors or the undefined of a failed
 * formula.
 */
function isTrue(value: unknown): boolean {
  return value === true || (typeof value === 'number' && value !== 0);
}

function compares({ operator }: Rule, { value, formula }: TestedCell): boolean {
  const other = formula(0);
  // A bound that fails makes the rule not hold whatever the operator, so `notEqual` and
  // `notBetween` are false here as well.
  if (other === undefined || other instanceof FormulaError) return false;
  const order = orderOf(value, other);
  switch (operator) {
    case 'equal':
      return order === 0;
    case 'notEqual':
      return order !== 0;
    case 'greaterThan':
      return order > 0;
    case 'greaterThanOrEqual':
      return order >= 0;
    case 'lessThan':
      return order < 0;
    case 'lessThanOrEqual':
      return order <= 0;
    case 'between':
    case 'notBetween': {
      const last = formula(1);
      if (last === undefined || last instanceof FormulaError) return false;
      const [one, two] = [order, orderOf(value, last)];
      // The bounds may come in either order: 5 lies between 8 and 2, as it is below the first and
      // above the second.
      const isBetween = (one >= 0 && two <= 0) || (one <= 0 && two >= 0);
      return isBetween === (operator === 'between');
    }
    default:
      return false;
  }
}

/** Numbers come before texts, and these before truth values; an empty cell counts as the other's nothing. */
function orderOf(one: unknown, other: unknown): number {
  // Two empty cells both become 0 and so are equal. Against a text an empty cell becomes an empty
  // text, against a truth value it becomes false.
  const [a, b] = [one ?? nothingLike(other), other ?? nothingLike(one)];
  const rank = (value: unknown) => ['number', 'string', 'boolean'].indexOf(typeof value);
  if (rank(a) !== rank(b)) return rank(a) - rank(b);
  // This sensitivity ignores case but keeps accents apart.
  if (typeof a === 'string') return a.localeCompare(String(b), undefined, { sensitivity: 'accent' });
  return compareNumbers(Number(a), Number(b));
}

const nothingLike = (value: unknown) =>
  typeof value === 'string' ? '' : typeof value === 'boolean' ? false : 0;

function isRanked({ rank, percent, bottom }: Rule, value: number, numbers: readonly number[]): boolean {
  // 10 percent of 25 numbers is 2.5, cut to 2, so the top edge is the number at index 23. A
  // percentage always leaves at least one.
  const count = percent ? Math.max(Math.floor((numbers.length * rank) / 100), 1) : rank;
  // The numbers ascend, so the bottom edge is counted from the start and the top edge from the
  // end. A count beyond the list takes in all of it, values equal to the edge all hold, and
  // without numbers the edge is undefined and nothing holds.
  const edge = bottom
    ? numbers[Math.min(count, numbers.length) - 1]
    : numbers[Math.max(numbers.length - count, 0)];
  return edge !== undefined && (bottom ? value <= edge : value >= edge);
}

function isBeyondAverage(
  { above, orEqual, deviations }: Rule,
  value: number,
  { average, deviation }: Statistics,
): boolean {
  // With an average of 10 and a deviation of 2, one deviation puts the edge at 12 for `above` and
  // at 8 otherwise.
  const edge = average + (above ? 1 : -1) * deviations * deviation;
  if (orEqual && value === edge) return true;
  return above ? value > edge : value < edge;
}

const daysUntil1904 = 1462;

/** Serial number 1 was a Sunday as spreadsheets count. */
const weekday = (day: number) => (day - 1) % 7;

function isInPeriod(period: string, day: number, today: number): boolean {
  const away = day - today;
  // How far this week's Sunday is from today, 0 or negative. For 45292, a Monday, it is -1, so
  // this week runs from -1 to 5 and last week from -8 to -2.
  const week = -weekday(today);
  const within = (from: number, to: number) => away >= from && away <= to;
  const month = () => {
    // `Date.UTC` carries days beyond the month over, so 45292 becomes 1 January 2024. Working in
    // UTC keeps the local time zone from shifting the day.
    const [one, other] = [day, today].map(serial => new Date(Date.UTC(1899, 11, 30 + serial)));
    // Counting years as twelve months makes the turn of the year work: December 2023 seen from
    // January 2024 gives -12 + 11 - 0 = -1.
    return (one.getUTCFullYear() - other.getUTCFullYear()) * 12 + one.getUTCMonth() - other.getUTCMonth();
  };
  switch (period) {
    case 'today':
      return away === 0;
    case 'yesterday':
      return away === -1;
    case 'tomorrow':
      return away === 1;
    case 'last7Days':
      // Today is one of the seven days.
      return within(-6, 0);
    case 'thisWeek':
      return within(week, week + 6);
    case 'lastWeek':
      return within(week - 7, week - 1);
    case 'nextWeek':
      return within(week + 7, week + 13);
    case 'thisMonth':
      return month() === 0;
    case 'lastMonth':
      return month() === -1;
    case 'nextMonth':
      return month() === 1;
    default:
      return false;
  }
}
