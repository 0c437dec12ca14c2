// What a range answered to criteria before. Formulas that are filled down ask the same range thousands of times; one that
// is asked once pays for nothing.
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { formulaLocale } from '#xlsx/formula/values/formula-locale.ts';
import type { Criterion } from './criterion.ts';
import { type Hits, TextGroups } from './text-groups.ts';

const shortestKept = 256;
const longestGrouped = 2_000_000;
const mostMasks = 256;
const mostBytes = 32 * 1024 * 1024;
const mostSeenOnce = 4096;

interface KeptRange {
  askedForText: boolean;
  groups: TextGroups | undefined;
  readonly masks: Map<string, Hits>;
  bytes: number;
  readonly seenOnce: Set<string>;
}

const ranges = new WeakMap<readonly Scalar[], KeptRange>();

/** Tells criteria apart that may be met by other cells; texts read as numbers differ by region. */
function keyOf(value: Scalar): string {
  const { tag = '', system } = formulaLocale();
  const text = value instanceof FormulaError ? value.code : String(value);
  return `${tag}${system}|${typeof value}${text}`;
}

/** The cells of the range that meet the criterion, when enough was asked of it to keep them; else nothing. */
export function keptHits(data: readonly Scalar[], value: Scalar, criterion: Criterion): Hits | undefined {
  if (data.length < shortestKept) return undefined;
  const known = ranges.get(data);
  const kept =
    known ??
    ({
      askedForText: false,
      groups: undefined,
      masks: new Map(),
      bytes: 0,
      seenOnce: new Set(),
    } as KeptRange);
  ranges.set(data, kept);
  if (criterion.equalText !== undefined && data.length <= longestGrouped) {
    if (kept.askedForText) {
      kept.groups ??= new TextGroups(data);
      return kept.groups.hits(criterion.equalText);
    }
    kept.askedForText = true;
  }
  return known && keptMask(kept, data, keyOf(value), criterion);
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
