// Operators on references, before any cell is read: ranges, unions and common cells.

import { ERR, FormulaError } from '#xlsx/formula/values/errors.ts';
import { commonRange } from '#xlsx/model/address.ts';
import { type RawValue, Ref, type SheetArea } from './context.ts';

/**
 * An error operand is handed on before the missing reference is reported, and the left one wins:
 * with errors on both sides the result is `one`. Any other operand that is no `Ref` gives
 * `ERR.value`.
 */
export function combinedReferences(op: ':' | ' ' | ',', one: RawValue, other: RawValue): RawValue {
  if (!(one instanceof Ref) || !(other instanceof Ref)) {
    if (one instanceof FormulaError) return one;
    return other instanceof FormulaError ? other : ERR.value;
  }
  // A union merges nothing, so in (A1:B2,B2) the cell B2 stands in two areas.
  if (op === ',') return new Ref([...one.areas, ...other.areas]);
  // A range spans every area of both sides: (A1,C3):B5 becomes A1:C5.
  return op === ':' ? around([...one.areas, ...other.areas]) : common(one, other);
}

/** The smallest area that holds all of them. */
function around(areas: readonly SheetArea[]): RawValue {
  const [first] = areas;
  if (!first) return ERR.ref;
  if (areas.some(area => area.sheet !== first.sheet)) return ERR.value;
  return new Ref([
    {
      sheet: first.sheet,
      top: Math.min(...areas.map(area => area.top)),
      left: Math.min(...areas.map(area => area.left)),
      bottom: Math.max(...areas.map(area => area.bottom)),
      right: Math.max(...areas.map(area => area.right)),
    },
  ]);
}

/**
 * Pairs each area of one side with each of the other, so (A1:B3,D1:D3) and A2:D2 share A2:B2 and
 * D2, in the order of the left side.
 */
function common(one: Ref, other: Ref): RawValue {
  const areas = one.areas.flatMap(left =>
    other.areas.flatMap((right): SheetArea[] => {
      const range = left.sheet === right.sheet ? commonRange(left, right) : undefined;
      return range ? [{ ...range, sheet: left.sheet }] : [];
    }),
  );
  return areas.length > 0 ? new Ref(areas) : ERR.null;
}
