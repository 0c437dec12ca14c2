// Filters of a PivotTable's field by its labels, its dates, or what a value gives for its items.
import { choicesOf, type FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { periodFilters, repeatedPeriods } from '#pages/sheet/view/data/filters/period-filters.ts';
import { tr } from '#types/tr.ts';
import type { Comparison, FieldFilter } from '#xlsx/edit/pivots/filters/filter-field.ts';
import type { PivotState } from './pivot-state.ts';

/**
 * The first entry is stored in the form and sent with the edit, and the second is what a person
 * reads, so a translation never reaches the record.
 */
type Labeled = readonly (readonly [value: string, label: string])[];

/**
 * The order matters beyond the list itself: `byText` cuts it after the second entry, so the two
 * equality tests must stay in front.
 */
const byAmount: Labeled = [
  ['equal', tr('equals')],
  ['notEqual', tr('does not equal')],
  ['greaterThan', tr('is greater than')],
  ['greaterThanOrEqual', tr('is greater than or equal to')],
  ['lessThan', tr('is less than')],
  ['lessThanOrEqual', tr('is less than or equal to')],
  ['between', tr('is between')],
  ['notBetween', tr('is not between')],
];
/**
 * Text gets its own six tests between equality and ordering. The first slice gives `equal` and
 * `notEqual`, the second the six from `greaterThan` to `notBetween`, which makes fourteen choices.
 */
const byText: Labeled = [
  ...byAmount.slice(0, 2),
  ['beginsWith', tr('begins with')],
  ['notBeginsWith', tr('does not begin with')],
  ['endsWith', tr('ends with')],
  ['notEndsWith', tr('does not end with')],
  ['contains', tr('contains')],
  ['notContains', tr('does not contain')],
  ...byAmount.slice(2),
];
/**
 * The same comparison values as for amounts, worded for time: `lessThan` reads as before,
 * `greaterThan` as after.
 */
const byDate: Labeled = [
  ['equal', tr('equals')],
  ['notEqual', tr('does not equal')],
  ['lessThan', tr('is before')],
  ['lessThanOrEqual', tr('is before or equal to')],
  ['greaterThan', tr('is after')],
  ['greaterThanOrEqual', tr('is after or equal to')],
  ['between', tr('is between')],
  ['notBetween', tr('is not between')],
];
/**
 * A function, so that `repeatedPeriods` is asked anew whenever a date filter is opened, not once
 * when the module loads.
 */
const periods = (): Labeled => [...periodFilters, ...repeatedPeriods()].map(({ type, name }) => [type, name]);

/**
 * The keys also define `ConditionKind`, so a kind added here needs its list in `comparisons` below
 * as well.
 */
const titles = {
  label: (field: string) => tr('Label Filter ({field})', { field }),
  date: (field: string) => tr('Date Filter ({field})', { field }),
  value: (field: string) => tr('Value Filter ({field})', { field }),
};

export type ConditionKind = keyof typeof titles;

/**
 * Takes `unknown`, because it is asked both about a raw form value and about the comparison
 * finally chosen.
 */
const needsTwo = (comparison: unknown) => comparison === 'between' || comparison === 'notBetween';

/** Shows what is asked of the field now. */
export function openConditionFilter(
  view: SheetEditor,
  { arrangement, fields }: PivotState,
  field: string,
  about: ConditionKind,
): void {
  // A field that is not found counts as one without filters, and the form then opens with its
  // defaults.
  const filters = fields.find(({ name }) => name === field)?.filters ?? [];
  // A field can carry filters of several kinds at once, so the form starts from the one of the
  // kind that was asked for.
  const known = filters.find(each => each.about === about);
  // A date filter may be held as a comparison or as a period, hence the test for the property
  // instead of for `about`.
  const asked = known && 'comparison' in known ? known : undefined;
  const period = known && 'period' in known ? known.period : '';
  const comparisons = { label: byText, date: byDate, value: byAmount }[about];
  const values = arrangement.values.map(({ name = '' }) => [name, name] as const);
  // A comparison with one operand leaves `other` empty, and without a known comparison both are
  // empty.
  const [one = '', other = ''] = asked?.values ?? [];
  const by = asked?.by ?? values[0]?.[0] ?? '';
  const comparison = asked?.comparison ?? 'equal';
  // Label and value filters have no `period` field, so for them this holds throughout. For dates
  // it holds while the empty choice, "Chosen dates", is selected.
  const isTyped = (form: Readonly<Record<string, unknown>>) => !form.period;
  const typed: readonly FormField[] = [
    {
      id: 'comparison',
      label: tr('Show items whose'),
      kind: 'choice',
      value: comparison,
      choices: choicesOf(comparisons),
      when: isTyped,
    },
    { id: 'one', label: tr('Value'), kind: 'text', value: one, when: isTyped },
    {
      id: 'other',
      label: tr('and'),
      kind: 'text',
      value: other,
      // The second operand needs both conditions, or it would stay visible beside a period when
      // `between` had been chosen before.
      when: form => isTyped(form) && needsTwo(form.comparison),
    },
  ];
  const own: readonly FormField[] =
    about === 'value'
      ? [{ id: 'by', label: tr('Value field'), kind: 'choice', value: by, choices: choicesOf(values) }]
      : about === 'date'
        ? [
            {
              id: 'period',
              label: tr('Period'),
              kind: 'choice',
              value: period,
              choices: choicesOf([['', tr('Chosen dates')], ...periods()]),
            },
          ]
        : [];
  // With an empty object just the operation and the field are sent, which is how "Clear Filter"
  // below asks for the filter to go.
  const edit = (filter: object) => view.client.run('editPivot', { op: 'condition_pivot', field, ...filter });
  openForm(
    view,
    titles[about](field),
    [{ fields: [...own, ...typed] }],
    changed => {
      // `changed` lacks what the person left alone, so the opening value steps in. It has to be
      // `??`: going from a period back to "Chosen dates" gives an empty string, which must win
      // over the old period.
      const chosen = changed.period ?? period;
      // A period stands alone: neither comparison nor operands go along with it.
      if (chosen) return edit({ period: String(chosen) });
      const wanted = (changed.comparison ?? comparison) as Comparison;
      // The second operand is dropped unless the comparison needs it. With 5 and 9 typed,
      // `between` sends ['5', '9'], while `equal` sends ['5'].
      const operands = [changed.one ?? one, ...(needsTwo(wanted) ? [changed.other ?? other] : [])].map(
        String,
      );
      const asks = { about, comparison: wanted, values: operands };
      return edit(about === 'value' ? { ...asks, by: String(changed.by ?? by) } : asks);
    },
    { label: tr('Clear Filter'), run: () => edit({}) },
  );
}

/**
 * Works like the condition form, but with one filter at most to start from and an amount, where
 * null clears the filter.
 */
export function openTopFilter(view: SheetEditor, { arrangement, fields }: PivotState, field: string): void {
  const isTop = (filter: FieldFilter) => filter.about === 'top';
  const known = fields.find(({ name }) => name === field)?.filters.find(isTop);
  const now = known?.about === 'top' ? known : undefined;
  const values = arrangement.values.map(({ name = '' }) => ({ value: name, label: name }));
  const kinds = choicesOf([
    ['count', tr('Items')],
    ['percent', tr('Percent')],
    ['sum', tr('Sum')],
  ]);
  const ends = choicesOf([
    ['top', tr('Top')],
    ['bottom', tr('Bottom')],
  ]);
  const by = now?.by ?? values[0]?.value ?? '';
  // Without a filter so far the form offers the top 10 items. Just an explicit false turns the end
  // to `bottom`.
  const [end, amount, kind] = [
    now?.isTop === false ? 'bottom' : 'top',
    now?.amount ?? 10,
    now?.kind ?? 'count',
  ];
  // `filter` is spread last, so a newly chosen `by` replaces the opening one, while clearing sends
  // the opening one along.
  const edit = (filter: { readonly amount: number | null }) =>
    view.client.run('editPivot', { op: 'top_pivot', field, by, ...filter });
  openForm(
    view,
    tr('Top 10 Filter ({field})', { field }),
    [
      {
        fields: [
          { id: 'end', label: tr('Show'), kind: 'choice', value: end, choices: ends },
          {
            id: 'amount',
            label: tr('Number ¦how many'),
            kind: 'number',
            value: amount,
            least: 0.000_001,
            most: 1e12,
          },
          { id: 'kind', label: tr('Of'), kind: 'choice', value: kind, choices: kinds },
          { id: 'by', label: tr('By'), kind: 'choice', value: by, choices: values },
        ],
      },
    ],
    changed => {
      // Changes are laid over the opening values, so the record is complete even if one field was
      // touched: with the defaults and 5 typed, it asks for the top 5 by count.
      const next = { end, amount, kind, by, ...changed };
      // The state says `isTop`, the record says `smallest`, so the sense is turned round here. The
      // inner spread lets properties through that the parameter type of `edit` does not list.
      return edit({
        amount: Number(next.amount),
        ...{ by: String(next.by), kind: next.kind as 'count', smallest: next.end === 'bottom' },
      });
    },
    { label: tr('Clear Filter'), run: () => edit({ amount: null }) },
  );
}
