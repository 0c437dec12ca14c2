// The years that the dates of a PivotTable's field lie in: as far as a timeline reaches.
import { attr, child, children } from '#core/xml/node.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type Period, parseDay, periodAt } from '#xlsx/slicers/periods.ts';

/** Nothing for a field without dates. */
export function yearsOfField({ package: source }: Workbook, cache: string, at: number): Period | undefined {
  const field = children(child(source.xml(cache), 'cacheFields'), 'cacheField')[at];
  const content = child(field, 'sharedItems');
  const [first, last] = [parseDay(attr(content, 'minDate')), parseDay(attr(content, 'maxDate'))];
  if (first === undefined || last === undefined) return undefined;
  // The last date is stored as the day behind it.
  return { start: periodAt(first, 'years').start, end: periodAt(last - 1, 'years').end };
}
