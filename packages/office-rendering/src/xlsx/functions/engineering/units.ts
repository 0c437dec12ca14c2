// CONVERT: an amount in another unit of the same kind.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num, numVal, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { binaryPrefixes, decimalPrefixes, type Unit, unitNamed } from './unit-table.ts';

interface Resolved {
  readonly unit: Unit;
  /** What the prefix before the unit multiplies. */
  readonly factor: number;
}

/**
 * The whole name is tried before any prefix, so a unit that happens to begin with a prefix's
 * letters isn't split. Powers may be written with or without the caret.
 */
function resolve(written: string): Resolved {
  const name = written.replace('^2', '2').replace('^3', '3');
  const whole = unitNamed(name);
  if (whole) return { unit: whole, factor: 1 };
  for (const [prefix, factor] of binaryPrefixes) {
    const unit = name.startsWith(prefix) ? unitNamed(name.slice(prefix.length)) : undefined;
    if (unit?.prefixes === 'binary') return { unit, factor };
  }
  for (const [prefix, factor] of decimalPrefixes) {
    const unit = name.startsWith(prefix) ? unitNamed(name.slice(prefix.length)) : undefined;
    // The prefix belongs to the length, not to its power: a factor of 1000 before a unit of power
    // 2 multiplies by 1,000,000. Units with binary prefixes take decimal ones as well.
    if (unit && unit.prefixes !== 'none') return { unit, factor: factor ** unit.power };
  }
  throw ERR.na;
}

/** Degrees of each scale in a kelvin, and its reading at absolute zero. */
const scales: Readonly<Record<string, readonly [degrees: number, zero: number]>> = {
  K: [1, 0],
  C: [1, -273.15],
  F: [1.8, -459.67],
  Rank: [1.8, 0],
  Reau: [0.8, -218.52],
};

/**
 * Goes by way of kelvin, since scales differ in their zero as well as their degrees: 212 F is (212
 * + 459.67) / 1.8 = 373.15 K, and less 273.15 that is 100 C.
 */
function convertTemperature(value: number, from: Resolved, to: Resolved): number {
  const [source, target] = [from.unit.names[0], to.unit.names[0]];
  // The same scale on both sides returns the value untouched, free of rounding on the way there
  // and back.
  if (source === target && from.factor === to.factor) return value;
  const [degrees, zero] = scales[source];
  const kelvin = (value * from.factor - zero) / degrees;
  const [targetDegrees, targetZero] = scales[target];
  return (kelvin * targetDegrees + targetZero) / to.factor;
}

function convert(args: readonly FunctionArgument[]): number {
  const value = num(args, 0);
  const [from, to] = [resolve(text(args, 1)), resolve(text(args, 2))];
  if (from.unit.kind !== to.unit.kind) throw ERR.na;
  if (from.unit.kind === 'temperature') return numVal(convertTemperature(value, from, to));
  // Sizes within a kind share one base, so the amount goes up to the base and down to the target
  // unit.
  return numVal((value * from.unit.size * from.factor) / (to.unit.size * to.factor));
}

export const unitFunctions: FunctionTable = { CONVERT: scalarFunction(3, 3, convert) };
