// How a PivotTable shows what it calculates of times and days, as long as nobody chooses a format.
import { isCalendarFormat, isDateFormat } from '#formats/number-format/format-number.ts';
import type { SummaryKind } from '#xlsx/pivots/model/definition.ts';

/** Times add up beyond a day. */
const elapsed = (source: string): string => (/s/i.test(source) ? '[h]:mm:ss' : '[h]:mm');

/** Nothing where the result is a plain number; `source` is the code of the field's cells. */
export function usualCode(source: string, summary: SummaryKind): string | undefined {
  if (!isDateFormat(source)) return undefined;
  if (summary === 'sum') return isCalendarFormat(source) ? undefined : elapsed(source);
  return ['average', 'max', 'min'].includes(summary) ? source : undefined;
}

/** All that a value of the field may have been given so. */
export const usualCodes = (source: string): readonly string[] =>
  isDateFormat(source) ? [source, elapsed(source)] : [];
