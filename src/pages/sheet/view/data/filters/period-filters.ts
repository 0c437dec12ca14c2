// The periods that the menu of a column of dates offers.
import { tr } from '#types/tr.ts';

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
