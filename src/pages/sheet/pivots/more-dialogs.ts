// Dialogs for what is done with single fields of a PivotTable, and for its source.
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import type { DateLevel } from '#xlsx/pivots/model/groups.ts';
import type { PivotFieldState, PivotState } from './pivot-state.ts';

/**
 * This order is that of the switches and also that of the levels sent, since `chosen` filters this
 * very list.
 */
const levels: readonly (readonly [DateLevel, string])[] = [
  ['days', tr('Days')],
  ['months', tr('Months')],
  ['quarters', tr('Quarters')],
  ['years', tr('Years')],
  ['hours', tr('Hours')],
  ['minutes', tr('Minutes')],
  ['seconds', tr('Seconds')],
];

/** Dates are grouped by what the calendar says, numbers by equal steps. */
export async function openGrouping(view: SheetEditor, field: string): Promise<void> {
  // Awaited first, because the answer decides which of the two forms is shown. Without an answer
  // the form for numbers opens with empty limits.
  const span = await view.client.run('pivotSpan', field);
  // The span is shown as a starting value but sent back just where the person typed another, so
  // limits left alone do not become fixed ones.
  const limits = [
    { id: 'start', label: tr('Starting at'), kind: 'text', value: span?.start ?? '', optional: true },
    { id: 'end', label: tr('Ending at'), kind: 'text', value: span?.end ?? '', optional: true },
  ] as const;
  // An emptied limit is that of the field's own values again.
  const limitsOf = ({ start, end }: FormValues) => ({ ...(start && { start }), ...(end && { end }) });
  const edit = (grouping: object) => view.client.run('editPivot', { op: 'group_pivot', field, ...grouping });
  const title = tr('Group {field}', { field });
  // Renamed to `known`, as `levels` is the list of all levels in this module.
  const { isDate = false, levels: known = [], interval } = span ?? {};
  if (!isDate) {
    const by = interval ?? 10;
    const step = { id: 'interval', label: tr('By'), kind: 'number', value: by, most: 1e12 } as const;
    // The step is sent even when it was not touched, so accepting the form as it opens groups by
    // 10 or by the present interval.
    openForm(view, title, [{ fields: [...limits, step] }], changed =>
      edit({ interval: changed.interval ?? by, ...limitsOf(changed) }),
    );
    return;
  }
  // A field without groups so far starts with months and years switched on.
  const usual: readonly string[] = known.length > 0 ? known : ['months', 'years'];
  const fields = levels.map(
    ([id, label]) => ({ id, label, kind: 'switch', value: usual.includes(id) }) as const,
  );
  // Works on the form while it is open and on the changes at its end, since a missing value falls
  // back to the opening one. `??` keeps a switch that was turned off: from months and years, days
  // on and months off gives days and years.
  const chosen = (values: FormValues) =>
    fields.filter(({ id, value }) => values[id] ?? value).map(({ id }) => id);
  const days: FormField = {
    id: 'interval',
    label: tr('Number of days'),
    kind: 'number',
    value: interval ?? 1,
    least: 1,
    most: 32_767,
    isWide: true,
    // The joined text equals "days" when that is the single level chosen. With months as well it
    // is "days,months", and the number of days is hidden.
    when: values => chosen(values).join() === 'days',
  };
  openForm(view, title, [{ fields: [...limits, ...fields, days] }], changed => {
    const levels = chosen(changed);
    // Same condition as for showing the field, so a number typed before another level was added is
    // not sent.
    const step = levels.join() === 'days' ? { interval: changed.interval ?? interval ?? 1 } : {};
    return edit({ levels, ...step, ...limitsOf(changed) });
  });
}

/**
 * The name identifies the field in the record and is shown as a mere fact, while the caption can
 * be edited.
 */
export function openFieldSettings(view: SheetEditor, { name, caption }: PivotFieldState): void {
  const shown = [
    ['subtotals', tr('Subtotals')],
    ['blankRows', tr('Insert blank line after each item label')],
    ['repeatLabels', tr('Repeat item labels')],
  ] as const;
  // Three choices instead of a switch, because the form does not show the present setting: the
  // empty one leaves it untouched.
  const choices = [
    { value: '', label: tr('As it is') },
    { value: 'on', label: tr('On') },
    { value: 'off', label: tr('Off') },
  ];
  const fields = [
    { id: 'source', label: tr('Source'), kind: 'fact', value: name, isWide: true } as const,
    { id: 'caption', label: tr('Custom name'), kind: 'text', value: caption, isWide: true } as const,
    ...shown.map(([id, label]) => ({ id, label, kind: 'choice', value: '', choices }) as const),
  ];
  openForm(view, tr('Field Settings'), [{ fields }], changed => {
    // The empty choice is falsy and drops out, whereas "off" is kept as false. Subtotals off and
    // the rest as it is gives just `subtotals: false`.
    const flags = shown.flatMap(([id]) => (changed[id] ? [[id, changed[id] === 'on'] as const] : []));
    return view.client.run('editPivot', {
      op: 'field_pivot',
      field: name,
      ...(changed.caption !== undefined && { caption: String(changed.caption) }),
      ...Object.fromEntries(flags),
    });
  });
}

/** Of several report filters, the person chooses one. */
export async function openFilterPages(view: SheetEditor, { arrangement }: PivotState): Promise<void> {
  const { filters } = arrangement;
  const [first = ''] = filters;
  const show = (field: string) => view.client.run('editPivot', { op: 'page_pivot', field });
  // A single report filter leaves nothing to choose, so its pages are made without a form.
  if (filters.length === 1) {
    await show(first);
    return;
  }
  const choices = filters.map(value => ({ value, label: value }));
  const field = { id: 'field', label: tr('Report filter'), kind: 'choice', value: first, choices } as const;
  // Accepting the form untouched reports no change, and the filter shown first is meant.
  openForm(view, tr('Show Report Filter Pages'), [{ fields: [field] }], changed =>
    show(String(changed.field ?? first)),
  );
}

export function openMovePivot(view: SheetEditor): void {
  const where = {
    id: 'where',
    label: tr('Move it to'),
    kind: 'choice',
    value: 'here',
    choices: [
      { value: 'new', label: tr('A new worksheet') },
      { value: 'here', label: tr('A worksheet that is there') },
    ],
    isWide: true,
  } as const;
  // Shared by the form and its result, so the cell is asked for in the same case in which it is
  // used. A missing value means the opening choice, `here`.
  const isNew = (values: FormValues) => values.where === 'new';
  const cell: FormField = {
    id: 'to',
    label: tr('First cell'),
    kind: 'range',
    value: '',
    isWide: true,
    when: values => !isNew(values),
  };
  // The action takes a missing address as a new worksheet. Otherwise the address is reduced to
  // plain form: "=Data!$B$3" is sent as "Data!B3".
  openForm(view, tr('Move PivotTable'), [{ fields: [where, cell] }], changed =>
    isNew(changed)
      ? view.client.run('movePivot')
      : view.client.run(
          'movePivot',
          String(changed.to ?? '')
            .replace(/^=/, '')
            .replaceAll('$', ''),
        ),
  );
}

/**
 * An untouched source runs nothing at all. From a changed one just the leading equals sign is
 * taken off; dollar signs are passed on.
 */
export function openPivotSource(view: SheetEditor, { source }: PivotState): void {
  openForm(
    view,
    tr('Change PivotTable Data Source'),
    [{ fields: [{ id: 'source', label: tr('Table or range'), kind: 'range', value: source, isWide: true }] }],
    changed =>
      changed.source === undefined
        ? undefined
        : view.client.run('editPivot', {
            op: 'source_pivot',
            source: String(changed.source).replace(/^=/, ''),
          }),
  );
}
