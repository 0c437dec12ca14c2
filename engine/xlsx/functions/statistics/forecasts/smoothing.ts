// Exponential smoothing with a trend and a season that are added: each value moves the level, the trend and its place in
// the season by a share of how far it lay from what was expected.
import { mean } from '#xlsx/functions/statistics/averages.ts';

interface States {
  readonly level: number;
  readonly trend: number;
  /** What each place of the season adds; empty for a series without one. */
  readonly season: readonly number[];
}

/** How much of an error each state takes on. */
export interface Shares {
  readonly alpha: number;
  readonly beta: number;
  readonly gamma: number;
}

export interface Smoothed extends Shares, States {
  readonly errors: readonly number[];
  readonly squaredErrors: number;
}

interface Line {
  readonly start: number;
  readonly slope: number;
}

/** The least-squares line through the first values, at 1, 2, 3 … */
function lineThrough(values: readonly number[]): Line {
  const center = (values.length + 1) / 2;
  const average = mean(values);
  let [xx, xy] = [0, 0];
  values.forEach((value, index) => {
    xx += (index + 1 - center) ** 2;
    xy += (index + 1 - center) * (value - average);
  });
  const slope = xx === 0 ? 0 : xy / xx;
  return { start: average - slope * center, slope };
}

function withoutTrend(values: readonly number[]): number[] {
  const { start, slope } = lineThrough(values);
  return values.map((value, index) => value - start - slope * (index + 1));
}

const longestSeason = 8760;

/** The length after which a series resembles itself most; 0 when it has no season. */
export function detectSeason(values: readonly number[]): number {
  const count = values.length;
  if (count < 4) return 0;
  const rests = withoutTrend(values);
  const square = (numbers: readonly number[]) => numbers.reduce((sum, value) => sum + value * value, 0);
  const variance = square(rests);
  if (!(variance > 1e-20 * Math.max(square(values), 2.3e-308))) return 0;
  const longest = Math.min(Math.floor(count / 2), longestSeason);
  const likeness = Array.from({ length: Math.min(longest + 1, count - 1) + 1 }, (_, lag) => {
    let sum = 0;
    for (let at = 0; at + lag < count; at++) sum += rests[at + lag] * rests[at];
    return sum / variance;
  });
  let [best, threshold] = [0, 2 / Math.sqrt(count)];
  for (let lag = 2; lag <= longest && lag < likeness.length; lag++) {
    const isPeak = likeness[lag] > likeness[lag - 1] && likeness[lag] >= (likeness[lag + 1] ?? -Infinity);
    if (!isPeak || likeness[lag] <= threshold) continue;
    best = lag;
    threshold = likeness[lag];
  }
  return best;
}

/** The mean of a whole season around each value, as far as there is one. */
function movingAverage(values: readonly number[], length: number, at: number): number {
  const half = Math.floor(length / 2);
  if (length % 2 === 1) return mean(values.slice(at - half, at + half + 1));
  const inner = values.slice(at - half + 1, at + half).reduce((sum, value) => sum + value, 0);
  return (inner + (values[at - half] + values[at + half]) / 2) / length;
}

function firstSeason(values: readonly number[], length: number): number[] {
  if (length < 2) return new Array(length).fill(0);
  const places = Array.from({ length }, (): number[] => []);
  if (values.length >= 2 * length) {
    const used = values.slice(0, 4 * length);
    const half = Math.floor(length / 2);
    for (let at = half; at < used.length - half; at++) {
      places[at % length].push(used[at] - movingAverage(used, length, at));
    }
  } else {
    for (const [at, rest] of withoutTrend(values).entries()) places[at % length].push(rest);
  }
  const means = places.map(place => (place.length > 0 ? mean(place) : 0));
  const center = mean(means);
  return means.map(value => value - center);
}

/** The level and trend before the first value come from the first ones. */
function firstStates(values: readonly number[], length: number): States {
  const season = firstSeason(values, length);
  const first = values.slice(0, 10).map((value, at) => value - (length >= 2 ? season[at % length] : 0));
  const { start, slope } = lineThrough(first);
  return { level: start, trend: slope, season };
}

function smooth(values: readonly number[], from: States, { alpha, beta, gamma }: Shares, errors?: number[]) {
  const season = [...from.season];
  let { level, trend } = from;
  let squaredErrors = 0;
  for (let at = 0; at < values.length; at++) {
    const place = season.length > 0 ? at % season.length : -1;
    const seasonal = place < 0 ? 0 : season[place];
    const error = values[at] - (level + trend + seasonal);
    if (place >= 0) season[place] = seasonal + gamma * error;
    level += trend + alpha * error;
    trend += alpha * beta * error;
    squaredErrors += error * error;
    errors?.push(error);
  }
  return { level, trend, season, squaredErrors };
}

const coarse = [0.1, 0.3, 0.5, 0.7, 0.9];
const finest = 1e-5;

/** The shares with the smallest errors: the best of a coarse grid, then smaller and smaller steps from there. */
export function fitSmoothing(values: readonly number[], length: number): Smoothed {
  const from = firstStates(values, length);
  const cost = ([alpha, beta, gamma]: readonly number[]) =>
    smooth(values, from, { alpha, beta, gamma }).squaredErrors;
  const grid = coarse.flatMap(alpha =>
    coarse.flatMap(beta => (length > 0 ? coarse : [0]).map(gamma => [alpha, beta, gamma])),
  );
  let best = grid[0];
  let least = cost(best);
  const consider = (shares: readonly number[]) => {
    const own = cost(shares);
    if (!(own < least)) return false;
    best = [...shares];
    least = own;
    return true;
  };
  for (const shares of grid) consider(shares);
  for (let step = 0.1; step > finest; step /= 2) {
    let improves = true;
    for (let round = 0; improves && round < 20; round++) {
      improves = false;
      for (let index = 0; index < (length > 0 ? 3 : 2); index++) {
        for (const change of [step, -step]) {
          const share = Math.min(Math.max(best[index] + change, 0), 1);
          if (share !== best[index] && consider(best.with(index, share))) improves = true;
        }
      }
    }
  }
  const [alpha, beta, gamma] = best;
  const errors: number[] = [];
  return { alpha, beta, gamma, errors, ...smooth(values, from, { alpha, beta, gamma }, errors) };
}

/** The value so many steps behind the last one. */
export function forecastAt({ level, trend, season, errors }: Smoothed, steps: number): number {
  const place = errors.length - 1 + Math.ceil(steps);
  return level + steps * trend + (season.length > 0 ? season[place % season.length] : 0);
}

/** How far forecasts lie from what comes, in the mean. */
export function forecastSd(
  { alpha, beta, gamma, season, squaredErrors, errors }: Smoothed,
  steps: number,
): number {
  const before = Math.max(Math.ceil(steps), 1) - 1;
  const slope = alpha * beta;
  let sum =
    before * alpha ** 2 +
    alpha * slope * before * (before + 1) +
    (slope ** 2 * before * (before + 1) * (2 * before + 1)) / 6;
  if (season.length > 0) {
    const seasons = Math.floor(before / season.length);
    sum += 2 * gamma * (seasons * alpha + (slope * season.length * seasons * (seasons + 1)) / 2);
    sum += gamma ** 2 * seasons;
  }
  return Math.sqrt(Math.max((squaredErrors / Math.max(errors.length, 1)) * (1 + sum), 0));
}
