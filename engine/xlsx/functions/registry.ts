// All worksheet functions by name. A family of functions is a table in a file of its own and joins here.
import { argumentCounts } from './argument-counts.ts';
import { filterAndSortFunctions } from './arrays/filter-and-sort.ts';
import { reshapeFunctions } from './arrays/reshape.ts';
import { sequenceFunctions } from './arrays/sequences.ts';
import type {
  ArgumentCounts,
  FunctionBody,
  FunctionFamily,
  FunctionRecord,
  FunctionSpec,
  FunctionTable,
} from './contract.ts';
import { criteriaFunctions } from './criteria/functions.ts';
import { databaseFunctions } from './database/functions.ts';
import { dateTimeFunctions } from './dates/dates-and-times.ts';
import { dayCountFunctions } from './dates/day-counts.ts';
import { weekFunctions } from './dates/weeks.ts';
import { workdayFunctions } from './dates/workdays.ts';
import { baseFunctions } from './engineering/bases.ts';
import { besselFunctions } from './engineering/bessel.ts';
import { complexFunctions } from './engineering/complex.ts';
import { unitFunctions } from './engineering/units.ts';
import { annuityFunctions } from './finance/annuities.ts';
import { bondFunctions } from './finance/bonds.ts';
import { cashFlowFunctions } from './finance/cash-flows.ts';
import { couponFunctions } from './finance/coupons.ts';
import { depreciationFunctions } from './finance/depreciation.ts';
import { euroFunctions } from './finance/euro.ts';
import { oddPeriodFunctions } from './finance/odd-periods.ts';
import { simpleInterestFunctions } from './finance/simple-interest.ts';
import { groupingFunctions } from './grouping/functions.ts';
import { languageFunctions } from './language-functions.ts';
import { kindFunctions } from './logic/kinds.ts';
import { truthFunctions } from './logic/truth.ts';
import { lookupFunctions } from './lookup/functions.ts';
import { combinationFunctions } from './math/combinations.ts';
import { elementaryFunctions } from './math/elementary.ts';
import { matrixFunctions } from './math/matrices.ts';
import { numeralFunctions } from './math/numerals.ts';
import { roundingFunctions } from './math/rounding.ts';
import { sumFunctions } from './math/sums.ts';
import { regularExpressionFunctions } from './regular-expressions/functions.ts';
import { averageFunctions } from './statistics/averages.ts';
import { continuousDistributions } from './statistics/distributions/continuous.ts';
import { countDistributions } from './statistics/distributions/counts.ts';
import { normalDistributions } from './statistics/distributions/normal.ts';
import { sampleTests } from './statistics/distributions/sample-tests.ts';
import { sampleDistributions } from './statistics/distributions/samples.ts';
import { forecastFunctions } from './statistics/forecasts/functions.ts';
import { frequencyFunctions } from './statistics/frequency.ts';
import { rankFunctions } from './statistics/ranks.ts';
import { pairFunctions } from './statistics/regression/correlation.ts';
import { regressionFunctions } from './statistics/regression/functions.ts';
import { spreadFunctions } from './statistics/spread.ts';
import { bahtTextFunctions } from './text/baht-text.ts';
import { characterFunctions } from './text/characters.ts';
import { doubleByteFunctions } from './text/double-byte.ts';
import { findFunctions } from './text/find.ts';
import { joinFunctions } from './text/join.ts';
import { numberTextFunctions } from './text/number-texts.ts';
import { splitFunctions } from './text/split.ts';
import { textFormatFunctions } from './text/text-function.ts';
import { uncalculatedFunctions } from './uncalculated-functions.ts';

const families: readonly FunctionTable[] = [
  sumFunctions,
  roundingFunctions,
  elementaryFunctions,
  combinationFunctions,
  averageFunctions,
  spreadFunctions,
  rankFunctions,
  criteriaFunctions,
  lookupFunctions,
  truthFunctions,
  kindFunctions,
  characterFunctions,
  findFunctions,
  numberTextFunctions,
  textFormatFunctions,
  dateTimeFunctions,
  weekFunctions,
  workdayFunctions,
  dayCountFunctions,
  annuityFunctions,
  cashFlowFunctions,
  countDistributions,
  filterAndSortFunctions,
  reshapeFunctions,
  sequenceFunctions,
  databaseFunctions,
  bondFunctions,
  couponFunctions,
  depreciationFunctions,
  euroFunctions,
  oddPeriodFunctions,
  simpleInterestFunctions,
  matrixFunctions,
  numeralFunctions,
  frequencyFunctions,
  joinFunctions,
  splitFunctions,
  continuousDistributions,
  normalDistributions,
  sampleDistributions,
  sampleTests,
  regressionFunctions,
  pairFunctions,
  baseFunctions,
  besselFunctions,
  complexFunctions,
  unitFunctions,
  bahtTextFunctions,
  doubleByteFunctions,
  regularExpressionFunctions,
  groupingFunctions,
  forecastFunctions,
];

/** Of functions that the formula language runs itself, or that aren't calculated here, the body is missing. */
type KnownFunction = Omit<FunctionRecord, 'body'> & { readonly body?: FunctionBody };

/** What is known of all functions, also of those that aren't calculated here. */
export const functionRecords: ReadonlyMap<string, KnownFunction> = new Map<string, KnownFunction>(
  [...families, languageFunctions, uncalculatedFunctions].flatMap(family => Object.entries(family)),
);

const specs = new Map<string, FunctionSpec>();
for (const [name, { args, body }] of functionRecords)
  if (body) specs.set(name, { ...argumentCounts(args), ...body });

/** What calculates the function of that name (in capitals, without prefixes of storage), or nothing. */
export function lookup(name: string): FunctionSpec | undefined {
  return specs.get(name);
}

/** How many arguments a function takes; nothing for a name that is none. */
export function countsOf(name: string): ArgumentCounts | undefined {
  const args = functionRecords.get(name)?.args;
  return args === undefined ? undefined : argumentCounts(args);
}

const namesWhere = (test: (record: KnownFunction) => unknown): ReadonlySet<string> =>
  new Set([...functionRecords].filter(([, record]) => test(record)).map(([name]) => name));

/**
 * A formula that calls one of these keeps its stored result where the function can't be calculated; a call of any other
 * name is a mistake and gives #NAME?.
 */
export const knownFunctions = namesWhere(() => true);

/** Functions that calculate with each cell of a range, wherever it stands among their arguments. */
export const arrayContextFunctions = namesWhere(record => record.takesArrays);

/** Functions whose result is an array by its nature. */
export const arrayResultFunctions = namesWhere(record => record.givesArray);

/** Functions whose result may change although nothing did that they read. */
export const volatileFunctions = namesWhere(record => record.isVolatile);

/** In alphabetical order; those that only files write, such as "_FV", are left out. */
export const namesOfFamily = (family: FunctionFamily): readonly string[] =>
  [...namesWhere(record => record.family === family)].filter(name => !name.startsWith('_')).sort();
