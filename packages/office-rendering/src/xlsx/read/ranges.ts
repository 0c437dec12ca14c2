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
