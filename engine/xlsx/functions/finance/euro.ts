// EUROCONVERT: between the euro and the currencies that it replaced, by their fixed rates.
import { ERR } from '#xlsx/formula/values/errors.ts';
import { roundHalfAway } from '#xlsx/formula/values/rounding.ts';
import { boolean, has, int, num, text } from '#xlsx/functions/arguments.ts';
import { type FunctionArgument, type FunctionTable, scalarFunction } from '#xlsx/functions/contract.ts';

/** What one euro is worth, and the decimals of an amount. */
const currencies: Readonly<Record<string, readonly [perEuro: number, decimals: number]>> = {
  EUR: [1, 2],
  ATS: [13.7603, 2],
  BEF: [40.3399, 0],
  DEM: [1.95583, 2],
  ESP: [166.386, 0],
  FIM: [5.94573, 2],
  FRF: [6.55957, 2],
  GRD: [340.75, 0],
  IEP: [0.787564, 2],
  ITL: [1936.27, 0],
  LUF: [40.3399, 0],
  NLG: [2.20371, 2],
  PTE: [200.482, 0],
  SIT: [239.64, 2],
};

/**
 * Looks a code up in any letter case. Only the table's own keys count, not names inherited from
 * Object, and an unlisted code throws ERR.value.
 */
function euroCurrency(args: readonly FunctionArgument[], index: number) {
  const code = text(args, index).toUpperCase();
  const found = Object.hasOwn(currencies, code) ? currencies[code] : undefined;
  if (!found) throw ERR.value;
  return { code, perEuro: found[0], decimals: found[1] };
}

/** Rounded to a number of significant digits. */
function toDigits(value: number, digits: number): number {
  // Zero has no logarithm, so it cannot go through the formula below.
  if (value === 0) return 0;
  // The logarithm finds the leading digit: 0.0123456 to 3 digits gives 3 - 1 + 2 = 4 decimals, so
  // 0.0123.
  return roundHalfAway(value, digits - 1 - Math.floor(Math.log10(Math.abs(value))));
}

/**
 * Goes through the euro in all cases: divide by the source rate, then multiply by the target rate.
 */
function convert(args: readonly FunctionArgument[]): number {
  const amount = num(args, 0);
  const [source, target] = [euroCurrency(args, 1), euroCurrency(args, 2)];
  const precision = has(args, 4) ? int(args, 4) : undefined;
  if (precision !== undefined && precision < 3) throw ERR.value;
  // Comes after the checks, so bad codes or a precision below 3 still fail. The amount returns
  // unrounded.
  if (source.code === target.code) return amount;
  const exact = amount / source.perEuro;
  // Only an amount converted into euros on the way is rounded there; one that starts in euros is
  // already exact.
  const isRounded = source.code !== 'EUR' && precision !== undefined;
  // 100 DEM are 51.129 euros, which make 335.39 FRF; with precision 3 the euros become 51.1 and
  // the result 335.19. Beyond 17 digits a double holds nothing more.
  const result = (isRounded ? toDigits(exact, Math.min(precision, 17)) : exact) * target.perEuro;
  return boolean(args, 3, false) ? result : roundHalfAway(result, target.decimals);
}

export const euroFunctions: FunctionTable = {
  EUROCONVERT: {
    args: 'number, source, target, [full_precision], [triangulation_precision]',
    purpose: 'An amount in another currency of the euro area',
    family: 'financial',
    body: scalarFunction(convert),
  },
};
