// The first or last element that equals a value. Lists that are searched again and again get an index.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { fifteenDigits, sameNumber } from '#xlsx/formula/values/rounding.ts';
import { compilePattern } from '#xlsx/formula/values/wildcards.ts';
import { RecentLists } from '#xlsx/functions/lookup/recent-lists.ts';
import type { Vector } from './vectors.ts';

/** Shorter lists are searched faster than an index is asked. */
const shortestIndexed = 64;

type Key = string | number | boolean;

interface ExactIndex {
  readonly first: ReadonlyMap<Key, number>;
  readonly last: ReadonlyMap<Key, number>;
}

/** By the cells of an array, which never change, and then by the part of them that is searched. */
const indexes = new WeakMap<readonly Scalar[], Map<string, ExactIndex>>();
const recent = new RecentLists();

/** Texts differ from numbers by their type; those that differ by case alone are one. */
function keyOf(value: Scalar): Key | undefined {
  if (typeof value === 'string') return value.toLowerCase();
  if (typeof value === 'number') return fifteenDigits(value);
  return typeof value === 'boolean' ? value : undefined;
}

function build(list: Vector): ExactIndex {
  const first = new Map<Key, number>();
  const last = new Map<Key, number>();
  for (let at = 0; at < list.length; at++) {
    const key = keyOf(list.at(at));
    if (key === undefined) continue;
    if (!first.has(key)) first.set(key, at);
    last.set(key, at);
  }
  return { first, last };
}

/** The second search of a list builds its index, so that a list that is searched once never pays for one. */
function indexOf(list: Vector): ExactIndex | undefined {
  if (list.length < shortestIndexed) return undefined;
  let known = indexes.get(list.data);
  if (!known) {
    if (!recent.meetsAgain(list.data)) return undefined;
    known = new Map();
    indexes.set(list.data, known);
  }
  const place = `${list.offset}:${list.stride}:${list.length}`;
  const found = known.get(place) ?? build(list);
  known.set(place, found);
  return found;
}

const hasWildcard = (text: string): boolean => /[*?~]/.test(text);

function matcherOf(wanted: Scalar, wildcards: boolean): (value: Scalar) => boolean {
  if (typeof wanted === 'string') {
    if (wildcards && hasWildcard(wanted)) {
      const pattern = compilePattern(wanted);
      return value => typeof value === 'string' && pattern.matches(value);
    }
    const lower = wanted.toLowerCase();
    return value =>
      typeof value === 'string' && value.length === wanted.length && value.toLowerCase() === lower;
  }
  if (typeof wanted === 'number') return value => typeof value === 'number' && sameNumber(value, wanted);
  return value => value === wanted;
}

/** The place of the value, with `reverse` its last one; nothing where it isn't. Kinds of values never mix. */
export function findExact(
  wanted: Scalar,
  list: Vector,
  wildcards: boolean,
  reverse: boolean,
): number | undefined {
  const isPattern = wildcards && typeof wanted === 'string' && hasWildcard(wanted);
  const key = isPattern || wanted instanceof FormulaError ? undefined : keyOf(wanted);
  const index = key === undefined ? undefined : indexOf(list);
  if (index) return (reverse ? index.last : index.first).get(key!);
  const matches = matcherOf(wanted, wildcards);
  for (let step = 0; step < list.length; step++) {
    const at = reverse ? list.length - 1 - step : step;
    if (matches(list.at(at))) return at;
  }
  return undefined;
}
