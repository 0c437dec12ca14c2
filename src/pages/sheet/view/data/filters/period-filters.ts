// The periods that the menu of a column of dates offers.
import { tr } from '#types/tr.ts';
import { monthName } from './filter-list.ts';

/**
 * Names the periods a date column can be filtered by; each type goes into the filter as it stands,
 * while the name is only shown. The fixed periods are named once, when the module loads. The
 * repeated ones, Q1 to Q4 and M1 to M12, are built at each call, so month names follow the region
 * set by then.
 */
export const periodFilters: readonly { readonly type: string; readonly name: string }[] = [
  ['tomorrow', tr('Tomorrow')],
  ['today', tr('Today')],
  ['yesterday', tr('Yesterday')],
  ['nextWeek', tr('Next Week')],
  ['thisWeek', tr('This Week')],
  ['lastWeek', tr('Last Week')],
  ['nextMonth', tr('Next Month')],
  ['thisMonth', tr('This Month')],
  ['lastMonth', tr('Last Month')],
  ['nextQuarter', tr('Next Quarter')],
  ['thisQuarter', tr('This Quarter')],
  ['lastQuarter', tr('Last Quarter')],
  ['nextYear', tr('Next Year')],
  ['thisYear', tr('This Year')],
  ['lastYear', tr('Last Year')],
  ['yearToDate', tr('Year to Date')],
].map(([type, name]) => ({ type, name }));

/** Parts of any year. */
export const repeatedPeriods = (): typeof periodFilters => [
  ...[1, 2, 3, 4].map(number => ({ type: `Q${number}`, name: tr('Quarter {number}', { number }) })),
  ...Array.from({ length: 12 }, (_, at) => ({ type: `M${at + 1}`, name: monthName(at + 1) })),
];
