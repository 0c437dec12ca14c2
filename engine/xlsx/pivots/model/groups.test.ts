/*
 * Checks the labels that groupLabels makes for months, days of the year and decimal ranges, and
 * runs the month names through compareItems to see that they already stand in calendar order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { groupLabels, type RangeLevel } from './groups.ts';
import { compareItems } from './item-order.ts';

test('groups of dates are called as in the region, and sorted by the calendar', () => {
  const cases: [by: RangeLevel['by'], locale: string, labels: string][] = [
    ['months', 'de-DE', 'Jan Feb Mrz Apr Mai Jun Jul Aug Sep Okt Nov Dez'],
    ['months', 'en-GB', 'Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec'],
  ];
  const labels = (by: RangeLevel['by'], locale: string) =>
    groupLabels({ by, start: 46_113, end: 46_387, interval: 1 }, 1900, locale, true);
  for (const [by, locale, text] of cases) {
    const months = labels(by, locale).slice(1, -1);
    assert.equal(months.join(' '), text);
    const items = months.map(value => ({ kind: 's', value }) as const);
    assert.deepEqual(items.toSorted(compareItems), items);
  }
  // Index 0 and the last one are the outer groups, so the days start at 1: index 60 is 31 + 29,
  // the leap day that the labels have whatever the year.
  const days = labels('days', 'de-DE');
  assert.deepEqual(
    [days[0], days[60], days[366], days[367]],
    ['<01.04.2026', '29. Feb', '31. Dez', '>31.12.2026'],
  );
});

test('ranges of decimals have the ends that somebody chose', () => {
  const level = { by: 'range', start: 0, end: 1, interval: 0.1 } as const;
  const labels = groupLabels(level, 1900, 'en-US', false);
  assert.deepEqual([labels[3], labels[8]], ['0.2-0.3', '0.7-0.8']);
});
