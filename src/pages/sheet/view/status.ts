// What the status bar tells of the selected cells.
import type { StatusItem } from '#pages/shared/document-view.ts';
import type { SelectionStats } from '#pages/sheet/worker/session/told-to-page/selection-stats.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';

/**
 * Keyed by what `sheet.mode` holds, and read by `selectionStatus` only when a mode is set.
 */
const modes = {
  extend: tr('Extend Selection'),
  add: tr('Add to Selection'),
  end: tr('End Mode'),
};

/**
 * Puts the list together in the order mode, accessibility, cells. The accessibility item is there
 * whatever is selected, so the list is never empty. The ids matter beyond this file: `SpokenNews`
 * finds the filter's text by the id `filter`.
 */
export function selectionStatus(
  sheet: SheetState,
  stats: SelectionStats | undefined,
  locale: string,
): readonly StatusItem[] {
  const mode = sheet.mode ? [{ id: 'mode', text: modes[sheet.mode] }] : [];
  const verdict = sheet.hasIssues ? tr('Accessibility: Investigate') : tr('Accessibility: Good to go');
  const accessibility = { id: 'accessibility', text: verdict, command: 'pane.accessibility' };
  // The cells behind a chart sheet are those of another one.
  const cells = sheet.showsChart
    ? formulaStatus(sheet)
    : [...filterStatus(stats), ...summary(sheet, stats, locale)];
  return [...mode, accessibility, ...cells];
}

/**
 * The default `{}` stands in for missing stats, so a selection without them gives no item instead
 * of failing on the destructuring.
 */
const filterStatus = ({ filtered }: Partial<SelectionStats> = {}): readonly StatusItem[] =>
  filtered ? [{ id: 'filter', text: tr('{shown} of {all} records found', filtered) }] : [];

/** As cells of the region write them; with more figures than anybody reads, by their power of ten. */
function numbersOf(locale: string): (value: number) => string {
  // Twelve digits hide the noise of binary fractions: 0.1 + 0.2 is written as 0.3, not
  // 0.30000000000000004.
  const plain = new Intl.NumberFormat(locale, { maximumSignificantDigits: 12 });
  const long = new Intl.NumberFormat(locale, { maximumSignificantDigits: 6, notation: 'scientific' });
  // The size is compared without its sign, so -2e15 turns scientific just as 2e15 does. Exactly
  // 1e15 already does.
  return value => (Math.abs(value) >= 1e15 ? long : plain).format(value);
}

function summary(
  sheet: SheetState,
  stats: SelectionStats | undefined,
  locale: string,
): readonly StatusItem[] {
  const write = numbersOf(locale);
  const { rows, columns, single } = sheet.selected;
  const size = { id: 'size', text: tr('{rows} R × {columns} C', { rows, columns }) };
  const formulas = formulaStatus(sheet);
  // A single cell gets neither size nor figures. A larger selection with no stats, or with a count
  // below 2, gets its size but no count. From here on `stats` is known to exist.
  if (single || !stats || stats.count < 2) return single ? formulas : [...formulas, size];
  const { formatted } = stats;
  // The check for numbers also guards the division: a sum of 10 over 4 numbers gives 2.5, while a
  // selection without numbers shows its count alone. Each figure falls back to `write` on its own
  // when `formatted` lacks it.
  const numbers =
    stats.numbers > 0
      ? [
          {
            id: 'average',
            text: tr('Average: {value}', { value: formatted?.average ?? write(stats.sum / stats.numbers) }),
          },
          { id: 'least', text: tr('Min: {value}', { value: formatted?.least ?? write(stats.least) }) },
          { id: 'most', text: tr('Max: {value}', { value: formatted?.most ?? write(stats.most) }) },
          { id: 'sum', text: tr('Sum: {value}', { value: formatted?.sum ?? write(stats.sum) }) },
        ]
      : [];
  return [...formulas, size, { id: 'count', text: tr('Count: {value}', { value: stats.count }) }, ...numbers];
}

/** What a person should know of results that aren't there. */
function formulaStatus({ formulas: { circular, stale }, grouped }: SheetState): readonly StatusItem[] {
  // The group's text counts one more than `grouped` holds: two entries there read as 3 sheets.
  return [
    ...(grouped.length > 0
      ? [{ id: 'group', text: tr('{count} sheets are edited together', { count: grouped.length + 1 }) }]
      : []),
    ...(stale ? [{ id: 'stale', text: tr('Calculate (F9)'), command: 'formula.calculate' }] : []),
    ...(circular
      ? [
          {
            id: 'circular',
            text: tr('Circular reference: {cell}', { cell: circular }),
            command: 'formula.circles',
          },
        ]
      : []),
  ];
}
