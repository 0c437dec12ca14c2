// Where a function that only rises or only falls has a wanted value.

const mostDoublings = 200;
const mostHalvings = 300;

export interface SearchRange {
  readonly low: number;
  readonly high: number;
  /** The upper end is doubled up to here while the value lies beyond it. */
  readonly highest?: number;
}

/** The place; NaN when the function doesn't reach the value within the range. */
export function invert(of: (x: number) => number, wanted: number, range: SearchRange): number {
  const { highest = range.high } = range;
  let { low, high } = range;
  const first = Math.sign(of(low) - wanted);
  for (let step = 0; step < mostDoublings && high < highest; step++) {
    if (Math.sign(of(high) - wanted) !== first) break;
    low = high;
    high = Math.min(high * 2, highest);
  }
  const [below, above] = [of(low) - wanted, of(high) - wanted];
  if (below === 0) return low;
  if (above === 0) return high;
  if (!(below * above < 0) && !(Math.sign(below) * Math.sign(above) < 0)) return Number.NaN;
  for (let step = 0; step < mostHalvings; step++) {
    const middle = (low + high) / 2;
    if (middle <= low || middle >= high) break;
    const value = of(middle) - wanted;
    if (value === 0) return middle;
    if (Math.sign(value) === Math.sign(below)) low = middle;
    else high = middle;
    if (high - low <= 1e-15 * Math.max(Math.abs(middle), 1e-300)) break;
  }
  return (low + high) / 2;
}
