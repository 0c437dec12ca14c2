// Rules and checks compare each of their cells with others beside it: they go on doing so when lines come or go among them.
import type { FormulaReference, RefPart } from '#xlsx/formula/language/reference.ts';
import { type Shift, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import type { Range } from '#xlsx/model/address.ts';
import { firstCell } from '#xlsx/read/ranges.ts';

/**
 * For a formula that holds for all cells of the ranges, which are shifted already: what a reference becomes that means the
 * same neighbor of each of them. Nothing for one that means a certain place.
 */
export function keptNeighbors(
  ranges: readonly Range[],
  shift: Shift,
): (reference: FormulaReference) => FormulaReference | undefined {
  const byRow = shift.axis === 'row';
  const lines = Math.max(
    ...ranges.map(({ top, left, bottom, right }) => (byRow ? bottom - top : right - left) + 1),
  );
  const first = firstCell(ranges);
  const now = byRow ? first.row : first.column;
  const before = lineBefore(now, shift);
  const lineOf = (part: RefPart) => (byRow ? part.row : part.column);
  const isNeighbor = (part: RefPart) => {
    const line = lineOf(part);
    const isFixed = byRow ? part.absRow : part.absColumn;
    return line !== undefined && !isFixed && Math.abs(line - before) < lines && line + now - before > 0;
  };
  const moved = (part: RefPart): RefPart => {
    const line = lineOf(part)! + now - before;
    return byRow ? { ...part, row: line } : { ...part, column: line };
  };
  return reference => {
    const { sheet, start, end } = reference;
    if (sheet !== undefined || !isNeighbor(start) || (end && !isNeighbor(end))) return undefined;
    return { ...reference, start: moved(start), ...(end && { end: moved(end) }) };
  };
}

/** Where a line stood that is there now. */
function lineBefore(line: number, shift: Shift): number {
  const step = shift.count > 0 ? -1 : 1;
  for (let before = line, left = Math.abs(shift.count); left >= 0; before += step, left--)
    if (shiftSpan(before, before, shift)?.[0] === line) return before;
  return line;
}
