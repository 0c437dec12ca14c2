// CONVERT: an amount in another unit of the same kind.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { num, numVal, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';
import { binaryPrefixes, decimalPrefixes, type Unit, unitNamed } from './unit-table.ts';

/**
 * One written unit is worth unit.size * factor base units.
 */
interface Resolved {
  readonly unit: Unit;
  /** What the prefix before the unit multiplies. */
  readonly factor: number;
}

function resolve(written: string): Resolved {
  // "km^2" and "km2" are the same unit; the table knows only the form without "^".
  const name = written.replace('^2', '2').replace('^3', '3');
  // The whole name goes first, or "pc" would be read as "p" before the energy unit "c" instead of
  // as its own distance unit.
  const whole = unitNamed(name);
  if (whole) return { unit: whole, factor: 1 };
  for (const [prefix, factor] of binaryPrefixes) {
    const unit = name.startsWith(prefix) ? unitNamed(name.slice(prefix.length)) : undefined;
    if (unit?.prefixes === 'binary') return { unit, factor };
  }
  for (const [prefix, factor] of decimalPrefixes) {
    const unit = name.startsWith(prefix) ? unitNamed(name.slice(prefix.length)) : undefined;
    // For "km3" the factor is 1000 ** 3, and with the 1000 litres of "m3" that makes 1e12 litres.
    if (unit && unit.prefixes !== 'none') return { unit, factor: factor ** unit.power };
  }
  throw ERR.na;
}

/** Degrees of each scale in a kelvin, and its reading where water freezes: counted from there, everyday values stay exact. */
const scales: Readonly<Record<string, readonly [degrees: number, freezing: number]>> = {
  K: [1, 273.15],
  C: [1, 0],
  F: [1.8, 32],
  Rank: [1.8, 491.67],
  Reau: [0.8, 0],
};

function convertTemperature(value: number, from: Resolved, to: Resolved): number {
  const [source, target] = [from.unit.names[0], to.unit.names[0]];
  // The same scale returns the value untouched; subtracting and adding the freezing point could
  // change its last digits.
  if (source === target && from.factor === to.factor) return value;
  const [degrees, freezing] = scales[source];
  // Kelvins above freezing, the common ground of all scales. 68 °F gives (68 - 32) / 1.8 = 20,
  // which is 20 °C. The prefix applies to the reading, so it is multiplied in before the freezing
  // point is taken off.
  const above = (value * from.factor - freezing) / degrees;
  const [targetDegrees, targetFreezing] = scales[target];
  return (above * targetDegrees + targetFreezing) / to.factor;
}

function convert(args: readonly FunctionArgument[]): number {
  const value = num(args, 0);
  const [from, to] = [resolve(text(args, 1)), resolve(text(args, 2))];
  // Must come before the temperature branch, which looks up both units in scales and looks at the
  // kind of the first one only.
  if (from.unit.kind !== to.unit.kind) throw ERR.na;
  if (from.unit.kind === 'temperature') return numVal(convertTemperature(value, from, to));
  // Goes through the base unit: a day is 86,400 seconds, over 3600 for "hr" gives 24.
  return numVal((value * from.unit.size * from.factor) / (to.unit.size * to.factor));
}

export const unitFunctions: FunctionTable = {
  CONVERT: {
    args: 'number, from_unit, to_unit',
    purpose: 'An amount in another unit',
    family: 'engineering',
    german: 'UMWANDELN',
    body: scalarFunction(convert),
  },
};
