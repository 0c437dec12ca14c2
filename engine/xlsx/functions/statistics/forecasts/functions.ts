// The functions FORECAST.ETS.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { int, num, numVal } from '#xlsx/functions/arguments.ts';
import type {
  FunctionArgument,
  FunctionBody,
  FunctionContext,
  FunctionTable,
} from '#xlsx/functions/contract.ts';
import { normInv } from '#xlsx/functions/math/special/error-function.ts';
import { mean } from '#xlsx/functions/statistics/averages.ts';
import { etsSeries, type Series } from './series.ts';
import { detectSeason, fitSmoothing, forecastAt, forecastSd, type Smoothed } from './smoothing.ts';

type Args = readonly FunctionArgument[];

const longestSeason = 8760;

/** 1, or left out, finds the season; 0 is none; other numbers are its length. */
function seasonArg(args: Args, index: number, { values }: Series): number {
  const given = int(args, index, 1);
  // Lengths out of range are refused before any detection runs.
  if (given < 0 || given > longestSeason) throw ERR.num;
  return given === 1 ? detectSeason(values) : given;
}

/** The steps from the end of the series to a time that isn't before it. */
function stepsTo(target: number, { axis, values }: Series): number {
  // The axis counts from 0 at the first time, so the last value sits at length - 1. With times 1
  // to 6, the target 8 is at 7 and thus 7 - 5 = 2 steps ahead. A target that has no place on the
  // axis becomes NaN, which the negated comparison below refuses together with earlier times.
  const steps = (axis(target) ?? Number.NaN) - (values.length - 1);
  if (!(steps >= 0)) throw ERR.num;
  return steps;
}

/** A function of a target date: `season` is the place of the season's length. */
const ofTarget = (
  season: number,
  run: (args: Args, smoothed: Smoothed, steps: number) => number,
): FunctionBody => ({
  scalar: [true, false, false, true],
  // The values and the timeline are arguments 1 and 2, and the data completion and aggregation
  // follow the season. The target is checked before the smoothing is fitted, so a bad date fails
  // without that work.
  run: (args, { dateSystem }) => {
    const series = etsSeries(args, 1, season + 1, dateSystem);
    const steps = stepsTo(num(args, 0), series);
    return numVal(run(args, fitSmoothing(series.values, seasonArg(args, season, series)), steps));
  },
});

function confidence(args: Args, smoothed: Smoothed, steps: number): number {
  // The level sits where FORECAST.ETS has its season, which is why CONFINT passes 4 as the
  // season's place.
  const level = num(args, 3, 0.95);
  if (!(level > 0 && level < 1)) throw ERR.num;
  // The level is centred, so what is left is split between both sides: 0.95 asks for the quantile
  // of 0.975, which is 1.96 standard deviations.
  return normInv((1 + level) / 2) * forecastSd(smoothed, steps);
}

function meanOrZero(values: readonly number[]): number {
  return values.length > 0 ? mean(values) : 0;
}

function statistic(args: Args, { dateSystem }: FunctionContext): number {
  const type = int(args, 2);
  if (!(type >= 1 && type <= 8)) throw ERR.num;
  const series = etsSeries(args, 0, 4, dateSystem);
  // The step needs no fit, so this returns before the season is even read.
  if (type === 8) return series.step;
  const { values } = series;
  const { alpha, beta, gamma, errors } = fitSmoothing(values, seasonArg(args, 3, series));
  const absolute = mean(errors.map(Math.abs));
  // In the order of the statistic types from 1 to 7. They are functions so that only the chosen
  // one runs; otherwise the #DIV/0! of type 4 would spoil the others for a constant series.
  const answers = [
    () => alpha,
    () => beta,
    () => gamma,
    () => {
      // The slice is shifted by one, so `values[index]` is the value before. The errors are
      // measured against those of simply repeating the last value.
      const changes = mean(values.slice(1).map((value, index) => Math.abs(value - values[index])));
      if (changes === 0) throw ERR.div0;
      return absolute / changes;
    },
    () =>
      meanOrZero(
        values.flatMap((value, at) => {
          // The value less its error is the fitted one. A value of 10 with an error of 2 gives (10
          // + 8) / 2 = 9 and a share of 2 / 9. Where both are 0 the step is left out, and
          // meanOrZero covers the case that none remain.
          const size = (Math.abs(value) + Math.abs(value - errors[at])) / 2;
          return size > 0 ? [Math.abs(errors[at]) / size] : [];
        }),
      ),
    () => absolute,
    () => Math.sqrt(mean(errors.map(error => error * error))),
  ];
  return numVal(answers[type - 1]());
}

export const forecastFunctions: FunctionTable = {
  'FORECAST.ETS': {
    args: 'target_date, values, timeline, [seasonality], [data_completion], [aggregation]',
    purpose: 'A future value of a series with trend and season',
    family: 'statistics',
    german: 'PROGNOSE.ETS',
    stored: '_xlfn.',
    body: ofTarget(3, (_, smoothed, steps) => forecastAt(smoothed, steps)),
  },
  'FORECAST.ETS.CONFINT': {
    args: 'target_date, values, timeline, [confidence_level], [seasonality], [data_completion], [aggregation]',
    purpose: 'How far a forecast may be off',
    family: 'statistics',
    german: 'PROGNOSE.ETS.KONFINT',
    stored: '_xlfn.',
    body: ofTarget(4, confidence),
  },
  'FORECAST.ETS.SEASONALITY': {
    args: 'values, timeline, [data_completion], [aggregation]',
    purpose: "The length of a series' season",
    family: 'statistics',
    german: 'PROGNOSE.ETS.SAISONALITÄT',
    stored: '_xlfn.',
    body: {
      scalar: [false, false, true],
      // Detects the season even if the other functions would be given a fixed one; the completion
      // and aggregation start at argument 2.
      run: (args, { dateSystem }) => detectSeason(etsSeries(args, 0, 2, dateSystem).values),
    },
  },
  'FORECAST.ETS.STAT': {
    args: 'values, timeline, statistic_type, [seasonality], [data_completion], [aggregation]',
    purpose: 'A statistic of a forecast',
    family: 'statistics',
    german: 'PROGNOSE.ETS.STAT',
    stored: '_xlfn.',
    body: { scalar: [false, false, true], run: statistic },
  },
};
