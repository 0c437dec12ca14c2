// Searches in sorted lists by halving. Elements of another kind than the value are passed over, so a column of numbers
// may hold stray texts.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { compare } from '#xlsx/formula/values/compare.ts';
import type { Vector } from './vectors.ts';

/**
 * The last place whose value isn't past the wanted one, or nothing. In lists that aren't sorted it gives what
 * spreadsheets have always given: the path of the halving decides.
 */
export function bsearchLast(wanted: Scalar, list: Vector, descending: boolean): number | undefined {
  let low = 0;
  let high = list.length - 1;
  let best: number | undefined;
  while (low <= high) {
    const middle = low + ((high - low) >> 1);
    let at = middle;
    while (at >= low && typeof list.at(at) !== typeof wanted) at--;
    if (at < low) {
      low = middle + 1;
      continue;
    }
    const order = compare(list.at(at), wanted);
    if (order === 0) return lastEqual(wanted, list, at);
    if (descending ? order > 0 : order < 0) {
      best = at;
      low = middle + 1;
    } else high = at - 1;
  }
  return best;
}

function lastEqual(wanted: Scalar, list: Vector, from: number): number {
  let at = from;
  while (at + 1 < list.length) {
    const next = list.at(at + 1);
    if (typeof next !== typeof wanted || compare(next, wanted) !== 0) break;
    at++;
  }
  return at;
}

/**
 * The first place whose value isn't before the wanted one, or nothing. Kinds of values have an order too; blank cells
 * lie at the end.
 */
export function bsearchFirst(wanted: Scalar, list: Vector, descending: boolean): number | undefined {
  let low = 0;
  let high = list.length - 1;
  let best: number | undefined;
  while (low <= high) {
    const middle = low + ((high - low) >> 1);
    const value = list.at(middle);
    const order = value === null ? 0 : compare(value, wanted);
    if (value !== null && (descending ? order > 0 : order < 0)) low = middle + 1;
    else {
      if (value !== null) best = middle;
      high = middle - 1;
    }
  }
  return best;
}
