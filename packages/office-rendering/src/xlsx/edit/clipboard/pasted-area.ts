// Where pasted cells go.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';

/** A selection that is a multiple of what was copied is filled with it; else it goes to the selection's first cell. */
export function pastedArea(selected: Range, copied: Range, turned = false, once = false): Range {
  const [height, width] = [copied.bottom - copied.top + 1, copied.right - copied.left + 1];
  const [rows, columns] = turned ? [width, height] : [height, width];
  const repeated = (length: number, each: number) => (length % each === 0 && !once ? length : each);
  const { top, left } = selected;
  const bottom = top + repeated(selected.bottom - top + 1, rows) - 1;
  const right = left + repeated(selected.right - left + 1, columns) - 1;
  if (bottom > lastRow || right > lastColumn) {
    throw new UserFacingError(
      tr('The copied cells don’t fit here. Select a cell nearer to the sheet’s start.'),
    );
  }
  return { top, left, bottom, right };
}

/** The first cells of the places in the area that the copied cells fill. */
export function* places(
  target: Range,
  rows: number,
  columns: number,
): Generator<{ top: number; left: number }> {
  for (let top = target.top; top <= target.bottom; top += rows) {
    for (let left = target.left; left <= target.right; left += columns) yield { top, left };
  }
}

/** A part of the copied area as it lies at each of its places. */
export function* landings(part: Range, copied: Range, target: Range): Generator<Range> {
  const [height, width] = [copied.bottom - copied.top + 1, copied.right - copied.left + 1];
  for (const { top, left } of places(target, height, width)) {
    const [down, across] = [top - copied.top, left - copied.left];
    yield {
      top: part.top + down,
      bottom: part.bottom + down,
      left: part.left + across,
      right: part.right + across,
    };
  }
}
