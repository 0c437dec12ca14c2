// Lists of ranges as worksheets store them.
import { parseRange, type Range } from '#xlsx/model/address.ts';

/** The ranges of a list such as "A1:B2 D4"; what is no range is passed over. */
export function rangesIn(list: string): Range[] {
  return list
    .split(/\s+/)
    .filter(Boolean)
    .flatMap(text => {
      try {
        return [parseRange(text)];
      } catch {
        return [];
      }
    });
}

/** The cell for which rules and checks with these ranges have their formulas: in the first row and the first column. */
export const firstCell = (ranges: readonly Range[]): { readonly row: number; readonly column: number } => ({
  row: ranges.reduce((least, { top }) => Math.min(least, top), Number.POSITIVE_INFINITY),
  column: ranges.reduce((least, { left }) => Math.min(least, left), Number.POSITIVE_INFINITY),
});
