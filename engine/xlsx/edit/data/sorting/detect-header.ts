// Whether a list's first row names its columns.
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';

/** It does when it holds texts alone and numbers follow, or when it looks different from the row below. */
export function detectHeader({ cells }: Sheet, { top, left, bottom, right }: Range): boolean {
  if (top === bottom) return false;
  let [isText, hasNumbers, looksDifferent] = [true, false, false];
  for (let column = left; column <= right; column++) {
    const value = cells.valueAt(top, column);
    isText &&= value === null || value === '' || typeof value === 'string';
    hasNumbers ||= typeof cells.valueAt(top + 1, column) === 'number';
    const [head, first] = [cells.at(top, column), cells.at(top + 1, column)];
    if (head && first) looksDifferent ||= looks(head.style) !== looks(first.style);
  }
  return looksDifferent || (isText && hasNumbers);
}

const looks = ({ font, fill }: CellStyle): string =>
  `${font.bold === true} ${fill?.kind === 'solid' ? fill.color : (fill?.kind ?? '')}`;
