// COUNTIF, SUMIF and their kin.
import { type Arr, asArray } from '#xlsx/formula/values/arr.ts';
import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { assertRange, has, numVal } from '#xlsx/functions/arguments.ts';
import type { FunctionArgument, FunctionBody, FunctionTable } from '#xlsx/functions/contract.ts';
import { criteriaHits, extendedTo, wholeSize } from './matching-cells.ts';

type Args = readonly FunctionArgument[];

/**
 * Blank cells behind the used part have no places and are only counted. If nine rows of A:A are
 * read and two of them match "", the result is 2 + (1,048,576 - 9) = 1,048,569.
 */
function countMatches(args: Args): number {
  const { places, behind } = criteriaHits(args, 0);
  return places.length + behind;
}

/** Calls back for each number among the values whose cells meet the criteria, and throws the first error there. */
function eachMatch(
  args: Args,
  first: number,
  values: FunctionArgument,
  visit: (value: number) => void,
): void {
  // Places are indexes into arrays of `rows` by `cols`, so the values must be brought to that same
  // width and height first; otherwise a place would point to another cell. `behind` can be left
  // out, as the values are blank there too.
  const { places, rows, cols } = criteriaHits(args, first, values);
  const { data } = extendedTo(asArray(values.value), rows, cols);
  // Only matching places are looked at, so an error elsewhere among the values does no harm.
  // Texts, truth values and blanks are passed over.
  for (let index = 0; index < places.length; index++) {
    const value = data[places[index]];
    if (typeof value === 'number') visit(value);
    else if (value instanceof FormulaError) throw value;
  }
}

type Collect = (args: Args, visit: (value: number) => void) => void;

/** SUMIF(range, criterion, values): the values have the size of the range, whatever size they are written with. */
const ofOne: Collect = (args, visit) => {
  // The third argument must stay out, because `criteriaHits` takes pairs and throws #VALUE! for an
  // odd number.
  const pair = args.slice(0, 2);
  // Without a third argument the range itself is added up: ">4" over cells with 1 and 5 gives 5.
  const values = has(args, 2) ? args[2] : args[0];
  // Checked before any sizes are taken, since an error value in place of a range would pass for a
  // single cell.
  [args[0], values].forEach(assertRange);
  // Sizes include the blank rows and columns that weren't read, so two whole columns are equal
  // even where their sheets are used to different rows.
  const sized = wholeSize(values);
  const wanted = wholeSize(args[0]);
  if (sized.rows === wanted.rows && sized.cols === wanted.cols) eachMatch(pair, 0, values, visit);
  else eachMatch(pair, 0, { value: resized(values, args[0]), fromRef: true, beyond: args[0].beyond }, visit);
};

function resized(values: FunctionArgument, { value }: FunctionArgument): Arr {
  const { rows, cols } = asArray(value);
  return extendedTo(asArray(values.value), rows, cols);
}

/** SUMIFS(values, range, criterion, …) */
const ofSeveral: Collect = (args, visit) => eachMatch(args, 1, args[0], visit);

/**
 * An error among the matching values is thrown out of `collect` and ends the sum; without a match
 * the total stays 0.
 */
function sum(collect: Collect): FunctionBody['run'] {
  return args => {
    let total = 0;
    collect(args, value => {
      total += value;
    });
    return numVal(total);
  };
}

function average(collect: Collect): FunctionBody['run'] {
  return args => {
    let total = 0;
    let count = 0;
    collect(args, value => {
      total += value;
      count++;
    });
    // Reached when nothing matches, but also when the matching cells hold no numbers, since only
    // numbers are counted.
    if (count === 0) throw ERR.div0;
    return numVal(total / count);
  };
}

/** The largest number (`sign` 1) or the smallest (-1); 0 where there is none. */
function extreme(sign: 1 | -1): FunctionBody['run'] {
  // `best` starts undefined and not at 0, so that negative numbers can win: for -5 and -2 with
  // `sign` 1, (-2 + 5) * 1 > 0 makes -2 the largest.
  return args => {
    let best: number | undefined;
    ofSeveral(args, value => {
      if (best === undefined || (value - best) * sign > 0) best = value;
    });
    return best ?? 0;
  };
}

/**
 * The positions are written out because the last entry of `scalar` stands for all later ones and
 * can't alternate. `pairs(0)` marks 1, 3, 5 as criteria; `pairs(1)` marks 2, 4, 6, after the
 * values at 0.
 */
const ranges = Array.from({ length: 254 }, (_, index) => index);
/** Ranges come whole; an array of criteria gives a result for each. */
const pairs = (first: number) => ranges.map(index => index >= first && (index - first) % 2 === 1);

/**
 * SUMIF and AVERAGEIF need the third `false`: with two entries, the `true` of the criterion would
 * hold for the values too, and the function would be run for each of their cells.
 */
export const criteriaFunctions: FunctionTable = {
  COUNTIF: {
    args: 'range, criteria',
    purpose: 'How many cells meet a condition',
    family: 'statistics',
    german: 'ZÄHLENWENN',
    body: { scalar: [false, true], run: countMatches },
  },
  COUNTIFS: {
    args: 'criteria_range1, criteria1, …',
    purpose: 'How many cells meet several conditions',
    family: 'statistics',
    german: 'ZÄHLENWENNS',
    body: { scalar: pairs(0), run: countMatches },
  },
  SUMIF: {
    args: 'range, criteria, [sum_range]',
    purpose: 'The sum of cells that meet a condition',
    family: 'math',
    german: 'SUMMEWENN',
    body: { scalar: [false, true, false], run: sum(ofOne) },
  },
  SUMIFS: {
    args: 'sum_range, criteria_range1, criteria1, …',
    purpose: 'The sum of cells that meet several conditions',
    family: 'math',
    german: 'SUMMEWENNS',
    body: { scalar: pairs(1), run: sum(ofSeveral) },
  },
  AVERAGEIF: {
    args: 'range, criteria, [average_range]',
    purpose: 'The mean of cells that meet a condition',
    family: 'statistics',
    german: 'MITTELWERTWENN',
    body: { scalar: [false, true, false], run: average(ofOne) },
  },
  AVERAGEIFS: {
    args: 'average_range, criteria_range1, criteria1, …',
    purpose: 'The mean of cells that meet several conditions',
    family: 'statistics',
    german: 'MITTELWERTWENNS',
    body: { scalar: pairs(1), run: average(ofSeveral) },
  },
  MAXIFS: {
    args: 'max_range, criteria_range1, criteria1, …',
    purpose: 'The largest number whose cells meet conditions',
    family: 'statistics',
    german: 'MAXWENNS',
    stored: '_xlfn.',
    body: { scalar: pairs(1), run: extreme(1) },
  },
  MINIFS: {
    args: 'min_range, criteria_range1, criteria1, …',
    purpose: 'The smallest number whose cells meet conditions',
    family: 'statistics',
    german: 'MINWENNS',
    stored: '_xlfn.',
    body: { scalar: pairs(1), run: extreme(-1) },
  },
};
