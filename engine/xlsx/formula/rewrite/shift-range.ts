// How ranges follow inserted and deleted rows, columns and cells.
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { LinesApart } from './lines-apart.ts';

export type Axis = 'row' | 'column';

/**
 * Rows or columns inserted (`count` above 0) before line `at`, or deleted (below 0) from it on. With a band, only the
 * cells between these lines of the other axis move, as when a selection is inserted or deleted.
 */
export interface Shift {
  readonly axis: Axis;
  readonly at: number;
  readonly count: number;
  readonly band?: { readonly start: number; readonly end: number };
  /** Room for these lines, which come here from their place: a range that holds them holds the room at its end, too. */
  readonly coming?: { readonly from: number; readonly to: number };
  /** The deleted lines had only changed their place: where they stand now, before the others close up. */
  readonly went?: { readonly from: number; readonly to: number };
  /** The lines don't lie together: `at` is the first of them, and `count` tells all. */
  readonly apart?: LinesApart;
}

/** The shifts of single places that come to the same, one after the other. */
export function plainShifts({ axis, at, count, band, coming, apart }: Shift): readonly Shift[] {
  const plain = (from: number, by: number): Shift => ({
    axis,
    at: from,
    count: by,
    ...(band && { band }),
    ...(coming && { coming }),
  });
  if (!apart) return [plain(at, count)];
  // From the last one up, so that the lines of those before stay where they are.
  return apart.parts.map(part => plain(part.at, count < 0 ? -part.count : part.count)).reverse();
}

/** The lines from `a` to `b` after the shift; nothing when all of them are gone. */
export function shiftSpan(
  a: number,
  b: number,
  { at, count, axis, coming, apart }: Shift,
): readonly [number, number] | undefined {
  const limit = axis === 'row' ? lastRow : lastColumn;
  if (apart && count < 0) {
    const [start, end] = [a - apart.goneBefore(a), b - apart.goneBefore(b + 1)];
    return start > end ? undefined : [start, end];
  }
  if (apart) {
    const start = a + apart.comeBefore(a);
    return start > limit ? undefined : [start, Math.min(b + apart.comeBefore(b), limit)];
  }
  if (count > 0) {
    const holdsRoom = coming && a <= coming.from && b >= coming.to && a <= at && at <= b + 1;
    if (holdsRoom) return [a, Math.min(b + count, limit)];
    const start = a >= at ? a + count : a;
    const end = b >= at ? b + count : b;
    return start > limit ? undefined : [start, Math.min(end, limit)];
  }
  const last = at - count - 1;
  if (a >= at && b <= last) return undefined;
  const start = a < at ? a : a > last ? a + count : at;
  const end = b < at ? b : b > last ? b + count : at - 1;
  return [start, end];
}

/** Whether lines only change their place within the range, which may have been shifted already. */
export function reorders(range: Range, { axis, at, count, coming, went }: Shift): boolean {
  const [first, last] = axis === 'row' ? [range.top, range.bottom] : [range.left, range.right];
  const other = coming ?? went;
  if (!other) return false;
  return first <= Math.min(at, other.from) && last >= Math.max(at - 1, other.to + Math.min(count, 0));
}

/** Where a line stands after the shift; a deleted one where it was. */
export const landingLine = (line: number, shift: Shift): number =>
  shiftSpan(line, line, shift)?.[0] ?? (shift.apart ? line - shift.apart.goneBefore(line) : shift.at);

/** The range after the shift: the same object where nothing changes, nothing where it is deleted. */
export function shiftRange(range: Range, shift: Shift): Range | undefined {
  const { axis, count, band } = shift;
  const byRow = axis === 'row';
  const [a, b] = byRow ? [range.top, range.bottom] : [range.left, range.right];
  const [low, high] = byRow ? [range.left, range.right] : [range.top, range.bottom];
  const placed = (start: number, end: number, from: number, to: number): Range =>
    byRow
      ? { top: start, bottom: end, left: from, right: to }
      : { left: start, right: end, top: from, bottom: to };
  if (band && (low < band.start || high > band.end)) {
    const gone = count < 0 && !shiftSpan(a, b, shift);
    // What is deleted at an end of the range makes it shorter; in all other cases cells on both sides stay.
    if (gone && band.start <= low && band.end >= low) return placed(a, b, band.end + 1, high);
    if (gone && band.start <= high && band.end >= high) return placed(a, b, low, band.start - 1);
    return range;
  }
  const span = shiftSpan(a, b, shift);
  if (!span) return undefined;
  return span[0] === a && span[1] === b ? range : placed(span[0], span[1], low, high);
}
