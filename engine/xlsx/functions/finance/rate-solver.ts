// The interest rate at which a balance is zero: Newton's method from several starts, then halving between signs.
import { ERR } from '#xlsx/formula/values/errors.ts';

type Balance = (rate: number) => number;

const starts = [0.1, 0.01, 0.5, -0.5, 1, 0.001, 5, -0.9, 10];
const grid = [-0.999999, -0.99, -0.9, -0.5, -0.2, 0, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 100, 1000];

/** Nothing where it doesn't settle. Rates stay above -1. */
function newton(balance: Balance, guess: number): number | undefined {
  let rate = guess;
  for (let step = 0; step < 200; step++) {
    const value = balance(rate);
    const distance = 1e-6 * Math.max(Math.abs(rate), 0.001);
    const slope = (balance(rate + distance) - balance(rate - distance)) / (2 * distance);
    if (!Number.isFinite(value) || !Number.isFinite(slope) || slope === 0) return undefined;
    let next = rate - value / slope;
    if (next <= -1) next = Math.max((rate - 1) / 2, -0.999999999);
    if (Math.abs(next - rate) < 1e-12 * Math.max(Math.abs(next), 1)) return next;
    rate = next;
  }
  return undefined;
}

function halved(balance: Balance, from: number, to: number): number {
  let [low, high] = [from, to];
  const below = balance(low) < 0;
  for (let step = 0; step < 200; step++) {
    const middle = (low + high) / 2;
    if (balance(middle) < 0 === below) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

/** The root nearest to the guess as a rule; #NUM! when there is none. */
export function solveRate(balance: Balance, guess: number): number {
  const size = Math.abs(balance(guess));
  const tolerance = 1e-7 * (1 + Math.min(Number.isNaN(size) ? 0 : size, 1e12));
  for (const start of [guess, ...starts]) {
    const rate = newton(balance, start);
    if (rate !== undefined && rate > -1 && Math.abs(balance(rate)) < tolerance) return rate;
  }
  for (let at = 1; at < grid.length; at++) {
    const [low, high] = [balance(grid[at - 1]), balance(grid[at])];
    if (Number.isFinite(low) && Number.isFinite(high) && low * high <= 0) {
      return halved(balance, grid[at - 1], grid[at]);
    }
  }
  throw ERR.num;
}
