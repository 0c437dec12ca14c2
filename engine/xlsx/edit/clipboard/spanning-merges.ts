// Merged cells above several columns, or beside several rows: one of these lines can be copied among the others.
import { cellCount, commonRange, type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { type CopiedCells, sourceSheet } from './copied-cells.ts';
import { landings, type Placement } from './placement.ts';

/**
 * Those of the target that stay although the area cuts them: where it meets them, the copied cells come from behind such
 * a heading, too. They bring nothing of their own, or once more what the heading says.
 */
export function spanningMerges(
  target: Sheet,
  area: Range,
  copied: CopiedCells,
  placement: Placement,
): readonly Range[] {
  const { range, cut, passes, gathered } = copied;
  if ((cut && !passes) || gathered) return [];
  const source = sourceSheet(copied);
  const parts = source.merges.flatMap(merge => {
    const part = commonRange(merge, range);
    if (!part || cellCount(part) === cellCount(merge)) return [];
    const { top, left } = merge;
    const text = rangeHolds(range, top, left) ? source.cells.valueAt(top, left) : null;
    return landings(part, placement).map(place => ({ place, text }));
  });
  if (parts.length === 0) return [];
  return target.merges.filter(merge => {
    const met = commonRange(merge, area);
    if (!met || rangeHolds(met, merge.top, merge.left)) return false;
    const part = parts.find(({ place }) => isSame(place, met));
    if (!part) return false;
    return part.text === null || (!cut && part.text === target.cells.valueAt(merge.top, merge.left));
  });
}

const isSame = (one: Range, other: Range): boolean =>
  one.top === other.top &&
  one.left === other.left &&
  one.bottom === other.bottom &&
  one.right === other.right;
