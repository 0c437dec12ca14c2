// All worksheet functions by name. A family of functions is a table in a file of its own and joins here.
import type { FunctionSpec, FunctionTable } from './contract.ts';
import { criteriaFunctions } from './criteria/functions.ts';
import { dateTimeFunctions } from './dates/dates-and-times.ts';
import { dayCountFunctions } from './dates/day-counts.ts';
import { weekFunctions } from './dates/weeks.ts';
import { workdayFunctions } from './dates/workdays.ts';
import { countDistributions } from './distributions/counts.ts';
import { annuityFunctions } from './finance/annuities.ts';
import { cashFlowFunctions } from './finance/cash-flows.ts';
import { kindFunctions } from './information/kinds.ts';
import { truthFunctions } from './logic/truth.ts';
import { lookupFunctions } from './lookup/functions.ts';
import { combinationFunctions } from './math/combinations.ts';
import { elementaryFunctions } from './math/elementary.ts';
import { roundingFunctions } from './math/rounding.ts';
import { sumFunctions } from './math/sums.ts';
import { averageFunctions } from './statistics/averages.ts';
import { rankFunctions } from './statistics/ranks.ts';
import { spreadFunctions } from './statistics/spread.ts';
import { characterFunctions } from './text/characters.ts';
import { findFunctions } from './text/find.ts';
import { numberTextFunctions } from './text/number-texts.ts';
import { textFormatFunctions } from './text/text-function.ts';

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
];

const all = new Map<string, FunctionSpec>(families.flatMap(family => Object.entries(family)));

/** The function of that name (in capitals, without prefixes of storage), or nothing. */
export function lookup(name: string): FunctionSpec | undefined {
  return all.get(name);
}

/** The names of all functions, for completion and help. */
export function functionNames(): readonly string[] {
  return [...all.keys()].sort();
}
