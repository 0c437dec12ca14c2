// How many cells one step may write.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** A whole column, and some more. */
const mostAtOnce = 2_000_000;

/** Throws a `UserFacingError` before a step begins that would write more cells than a workbook bears. */
export function refuseTooManyCells(count: number): void {
  if (count <= mostAtOnce) return;
  throw new UserFacingError(tr('These are too many cells to be written at once. Select fewer cells.'));
}
