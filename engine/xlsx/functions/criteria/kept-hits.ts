// What a range answered to criteria before. Formulas that are filled down ask the same range thousands of times; one that
// is asked once pays for nothing.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import { RecentLists } from '#xlsx/functions/lookup/recent-lists.ts';
import { type Criterion, equalKeyOf } from './criterion.ts';
import { EqualCells, type Hits } from './equal-cells.ts';

const shortestKept = 256;
const longestGrouped = 2_000_000;
const mostMasks = 256;
const mostBytes = 32 * 1024 * 1024;
const mostSeenOnce = 4096;

interface KeptRange {
  equal: { readonly region: string; readonly cells: EqualCells } | undefined;
  readonly masks: Map<string, Hits>;
  bytes: number;
  readonly seenOnce: Set<string>;
}

const askedRanges = new WeakMap<readonly Scalar[], KeptRange>();
const recent = new RecentLists();

/** Texts read as numbers differ by region. */
function region(): string {
  const { tag = '', system } = formulaLocale();
  return tag + system;
}

/** Tells criteria apart that may be met by other cells. */
function keyOf(value: Scalar): string {
  const text = value instanceof FormulaError ? value.code : String(value);
  return `${region()}|${typeof value}${text}`;
}

/** The cells of the range that meet the criterion, when enough was asked of it to keep them; else nothing. */
export function keptPair(data: readonly Scalar[], value: Scalar, criterion: Criterion): Hits | undefined {
  if (data.length < shortestKept) return undefined;
  let kept = askedRanges.get(data);
  if (!kept) {
    if (!recent.meetsAgain(data)) return undefined;
    kept = { equal: undefined, masks: new Map(), bytes: 0, seenOnce: new Set() };
    askedRanges.set(data, kept);
  }
  if (criterion.equals === undefined || data.length > longestGrouped) {
    return keptMask(kept, data, keyOf(value), criterion);
  }
  const here = region();
  if (kept.equal?.region !== here) kept.equal = { region: here, cells: new EqualCells(data, equalKeyOf) };
  return kept.equal.cells.hits(criterion.equals);
}

function keptMask(
  kept: KeptRange,
  data: readonly Scalar[],
  key: string,
  criterion: Criterion,
): Hits | undefined {
  const found = kept.masks.get(key);
  if (found) return found;
  if (!kept.seenOnce.has(key)) {
    if (kept.seenOnce.size >= mostSeenOnce) kept.seenOnce.clear();
    kept.seenOnce.add(key);
    return undefined;
  }
  if (kept.masks.size >= mostMasks || kept.bytes + data.length > mostBytes) return undefined;
  const mask = new Uint8Array(data.length);
  const places: number[] = [];
  for (let at = 0; at < data.length; at++) {
    if (!criterion.matches(data[at])) continue;
    mask[at] = 1;
    places.push(at);
  }
  const hits: Hits = { places: Uint32Array.from(places), has: place => mask[place] === 1 };
  kept.seenOnce.delete(key);
  kept.masks.set(key, hits);
  kept.bytes += mask.length + places.length * 4;
  return hits;
}
