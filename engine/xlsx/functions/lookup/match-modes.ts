// How XMATCH and XLOOKUP search: exactly or for the next value, from either end or by halving.
import { Arr, type Scalar } from '#xlsx/formula/values/arr.ts';
import { compare } from '#xlsx/formula/values/compare.ts';
import { ERR } from '#xlsx/formula/values/errors.ts';
import type { FunctionArgument } from '#xlsx/functions/contract.ts';
import { findExact } from './exact-search.ts';
import { bsearchFirst, bsearchLast } from './sorted-search.ts';
import type { Vector } from './vectors.ts';

/** The place of a value by match mode (0 exact, -1 next smaller, 1 next larger, 2 wildcards) and search mode. */
function xsearch(wanted: Scalar, list: Vector, match: number, mode: number): number | undefined {
  if (![-1, 0, 1, 2].includes(match) || ![-2, -1, 1, 2].includes(mode)) throw ERR.value;
  if (Math.abs(mode) === 2) return searchSorted(wanted, list, match, mode === -2);
  const found = findExact(wanted, list, match === 2, mode === -1);
  if (found !== undefined || match === 0 || match === 2) return found;
  let best: number | undefined;
  for (let step = 0; step < list.length; step++) {
    const at = mode === 1 ? step : list.length - 1 - step;
    const value = list.at(at);
    if (typeof value !== typeof wanted || value === null || compare(value, wanted) * match <= 0) continue;
    if (best === undefined || compare(value, list.at(best)) * match < 0) best = at;
  }
  return best;
}

function searchSorted(wanted: Scalar, list: Vector, match: number, descending: boolean): number | undefined {
  if (match === -1 || match === 1) {
    const behind = (match === 1) !== descending;
    return (behind ? bsearchFirst : bsearchLast)(wanted, list, descending);
  }
  const at = bsearchFirst(wanted, list, descending);
  return at !== undefined && compare(list.at(at), wanted) === 0 ? at : undefined;
}

/** The blank cells behind the part of a row or column that was read. */
export function beyondAlong({ beyond }: FunctionArgument, { rows, cols }: Arr): number {
  if (!beyond) return 0;
  if (rows > 1) return cols === 1 ? beyond.rows : 0;
  if (cols > 1) return beyond.columns;
  if (beyond.columns === 0) return beyond.rows;
  return beyond.rows === 0 ? beyond.columns : 0;
}

/**
 * As `search`; a blank cell also finds a blank cell. The place may lie behind the list, in the tail of blank cells that
 * wasn't read.
 */
export function xfind(
  key: FunctionArgument,
  list: Vector,
  match: number,
  mode: number,
  tail: number,
): number | undefined {
  const given = key.value instanceof Arr ? (key.value.data[0] ?? null) : key.value;
  const found = xsearch(given ?? 0, list, match, mode);
  const seeksBlank = key.fromRef && given === null && (match === 0 || match === 2) && Math.abs(mode) === 1;
  if (found !== undefined || !seeksBlank) return found;
  if (mode === -1 && tail > 0) return list.length + tail - 1;
  for (let step = 0; step < list.length; step++) {
    const at = mode === 1 ? step : list.length - 1 - step;
    if (list.at(at) === null) return at;
  }
  return tail > 0 ? list.length : undefined;
}
