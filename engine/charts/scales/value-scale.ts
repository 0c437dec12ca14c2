// Scales of value axes: from where to where they run, and where their ticks stand.
import type { ShownScale } from '#charts/model/places.ts';

export interface ValueScale {
  readonly min: number;
  readonly max: number;
  readonly majorUnit: number;
  readonly logBase?: number;
}

const mostIntervals = 10;

/** 1, 2 and 5 times the powers of ten, rising. */
function* units(first: number): Generator<number> {
  for (let exponent = first; exponent < first + 20; exponent++) {
    for (const factor of [1, 2, 5]) yield Number(`${factor}e${exponent}`);
  }
}

/** The end of an axis whose data reach `maximum`: a little above that, at a tick. Nothing for impossible numbers. */
function automaticMaximum(minimum: number, maximum: number, unit: number): number | undefined {
  if (![minimum, maximum, unit].every(Number.isFinite) || unit <= 0 || minimum > maximum) return undefined;
  const range = maximum - minimum;
  if (maximum <= 0 && minimum < 0 && range > Math.abs(minimum) / 6) return 0;
  const ceiling = maximum > 0 || minimum >= 0 ? maximum + range * 0.05 : maximum + range / 2;
  return Math.ceil((ceiling - unit * 1e-12) / unit) * unit;
}

function automaticMinimum(low: number, high: number, unit: number): number {
  if (low < 0) return -(automaticMaximum(-Math.max(high, 0), -low, unit) ?? 0);
  // Data that lie close together far from zero don't take zero with them.
  const isNarrow = low < high && low >= (high * 5) / 6 - Math.abs(high) * 1e-9;
  return isNarrow ? Math.floor((low - (high - low) / 2) / unit) * unit : 0;
}

/**
 * The smallest unit whose ticks have room, or the one that leaves a single interval: `spacing` for each interval of an
 * axis that is `length` long.
 */
function automaticScale(low: number, high: number, length: number, spacing: number): ValueScale {
  const first = Math.floor(Math.log10(Math.max(Math.abs(low), Math.abs(high), 1e-9) / 100));
  for (const unit of units(first)) {
    const min = automaticMinimum(low, high, unit);
    const max = automaticMaximum(min > 0 ? min : Math.min(low, 0), high > 0 ? high : Math.min(high, 0), unit);
    if (max === undefined || max <= min) continue;
    const intervals = Math.round((max - min) / unit);
    if (intervals <= 1 || (intervals <= mostIntervals && length >= intervals * spacing - 1e-9))
      return { min, max, majorUnit: unit };
  }
  return { min: Math.min(low, 0), max: Math.max(high, low + 1), majorUnit: Math.max(high - low, 1) };
}

/** Of a web: it ends at the tick that its data reach, since nothing needs room beyond them. */
export function radarScale(
  stated: StatedScale,
  [low, high]: readonly [number, number],
  radius: number,
  spacing: number,
): ValueScale {
  const usual = stated.min ?? Math.min(low, 0);
  const top = Math.max(stated.max ?? high, usual + Math.max(Math.abs(usual), 1) * 1e-6);
  const ends = (unit: number): ValueScale => ({
    min: stated.min ?? Math.floor(usual / unit) * unit,
    max: stated.max ?? Math.ceil(top / unit - 1e-9) * unit,
    majorUnit: unit,
  });
  if (stated.majorUnit && stated.majorUnit > 0) return ends(stated.majorUnit);
  for (const unit of units(Math.floor(Math.log10((top - usual) / 100)))) {
    const scale = ends(unit);
    const intervals = Math.max(Math.round((scale.max - scale.min) / unit), 1);
    if (intervals <= 1 || (intervals <= mostIntervals && radius / intervals >= spacing)) return scale;
  }
  return ends(top - usual);
}

export interface StatedScale {
  readonly min?: number;
  readonly max?: number;
  readonly majorUnit?: number;
  readonly logBase?: number;
}

/** What the axis states holds; the rest follows the data. */
export function axisScale(
  stated: StatedScale,
  [low, high]: readonly [number, number],
  length: number,
  spacing: number,
): ValueScale {
  const { logBase } = stated;
  if (logBase && high > 0) {
    const exponent = (value: number) => Math.log(value) / Math.log(logBase);
    const min = stated.min ?? logBase ** Math.min(Math.floor(exponent(low > 0 ? low : 1)), 0);
    const max = stated.max ?? logBase ** Math.ceil(exponent(high) - 1e-9);
    return { min, max: Math.max(max, min * logBase), majorUnit: logBase, logBase };
  }
  const automatic = automaticScale(stated.min ?? low, stated.max ?? high, length, spacing);
  const majorUnit = stated.majorUnit && stated.majorUnit > 0 ? stated.majorUnit : automatic.majorUnit;
  const min = stated.min ?? (stated.majorUnit ? automaticMinimum(low, high, majorUnit) : automatic.min);
  const usual = stated.majorUnit ? automaticMaximum(Math.min(min, high), high, majorUnit) : automatic.max;
  const max = stated.max ?? usual ?? automatic.max;
  return { min, max: max > min ? max : min + majorUnit, majorUnit };
}

const mostTicks = 500;

/** Without the rests that binary fractions leave. */
export function ticksOf({ min, max, majorUnit, logBase }: ValueScale): number[] {
  const ticks: number[] = [];
  for (let index = 0; index < mostTicks; index++) {
    const tick = logBase ? min * logBase ** index : Number((min + index * majorUnit).toPrecision(14));
    if (tick > max + Math.abs(majorUnit) * 1e-9) break;
    ticks.push(tick);
  }
  return ticks;
}

const minorSteps = 5;

/** Logarithmic axes have no steps of the same length. */
export const shownScale = ({ min, max, majorUnit, logBase }: ValueScale): ShownScale =>
  logBase ? { min, max } : { min, max, majorUnit, minorUnit: majorUnit / minorSteps };

/** Between those of `ticksOf`: as stated, else five steps for each of theirs. */
export function minorTicksOf(scale: ValueScale, stated?: number): number[] {
  const { min, max, majorUnit, logBase } = scale;
  if (logBase) {
    const steps = Math.floor((Math.log(max / min) / Math.log(logBase)) * 5 + 1e-9);
    const count = Math.min(Math.max(steps, 0), mostTicks);
    return Array.from({ length: count }, (_, index) => min * logBase ** ((index + 1) / 5)).filter(
      (_, index) => (index + 1) % 5 !== 0,
    );
  }
  const unit = stated ?? majorUnit / minorSteps;
  if (!(unit > 0) || (max - min) / unit > mostTicks) return [];
  const major = new Set(ticksOf(scale));
  return ticksOf({ min, max, majorUnit: unit }).filter(tick => !major.has(tick));
}

/** Of solid charts, whose marks may touch the top of their box. */
export function solidScale(
  stated: StatedScale,
  [low, high]: readonly [number, number],
  length: number,
  spacing: number,
): ValueScale {
  if (stated.logBase && high > 0) return axisScale(stated, [low, high], length, spacing);
  const { min: least, max: most, majorUnit } = stated;
  const first = Math.floor(Math.log10(Math.max(Math.abs(low), Math.abs(high), 1e-9) / 100));
  const ends = (unit: number): ValueScale => {
    const min = least ?? (low < 0 ? Math.floor(low / unit) * unit : 0);
    const max = most ?? Math.ceil(Math.max(high, 0) / unit - 1e-9) * unit;
    return { min, max: max > min ? max : min + unit, majorUnit: unit };
  };
  if (majorUnit) return ends(majorUnit);
  for (const unit of units(first)) {
    const scale = ends(unit);
    const intervals = Math.round((scale.max - scale.min) / unit);
    // Units are chosen as if the marks needed room above them.
    const counted = Math.max(intervals, Math.ceil(((high - Math.min(low, 0)) * 1.05) / unit - 1e-9));
    if (intervals <= 1 || (counted <= mostIntervals && length / intervals >= spacing)) return scale;
  }
  return ends(Math.max(high - Math.min(low, 0), 1));
}

/** How far a value lies along the axis; beyond 0 and 1 for values outside of it. */
export function fractionOf(value: number, { min, max, logBase }: ValueScale): number {
  if (!logBase) return (value - min) / (max - min);
  return value > 0 ? Math.log(value / min) / Math.log(max / min) : 0;
}
