// Dialogs for what is done with single fields of a PivotTable, and for its source.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import type { DateLevel } from '#xlsx/pivots/model/groups.ts';
import type { PivotState } from './pivot-state.ts';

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
export function openGrouping(view: SheetView, field: string, isDate: boolean): void {
  const edit = (grouping: object) => view.client.run('editPivot', { op: 'group_pivot', field, ...grouping });
  const title = tr('Group {field}', { field });
  if (!isDate) {
    const step = { id: 'interval', label: tr('By'), kind: 'number', value: 10, most: 1e12 } as const;
    const start = {
      id: 'start',
      label: tr('Starting at'),
      kind: 'number',
      value: undefined,
      least: -1e12,
      most: 1e12,
    } as const;
    const end = { ...start, id: 'end', label: tr('Ending at') };
    openForm(view, title, [{ fields: [start, end, step] }], changed => edit({ interval: 10, ...changed }));
    return;
  }
  const fields = levels.map(
    ([id, label]) => ({ id, label, kind: 'switch', value: id === 'months' || id === 'years' }) as const,
  );
  openForm(view, title, [{ fields }], changed => {
    const chosen = fields.filter(({ id, value }) => changed[id] ?? value).map(({ id }) => id);
    return edit({ levels: chosen });
  });
}

export function openCalculatedField(view: SheetView, { fields }: PivotState): void {
  const names = fields.map(({ name }) => name).join(', ');
  openForm(
    view,
    tr('Insert Calculated Field'),
    [
      {
        fields: [
          {
            id: 'name',
            label: tr('Name'),
            kind: 'text',
            value: tr('Field{number}', { number: 1 }),
            isWide: true,
          },
          { id: 'formula', label: tr('Formula'), kind: 'text', value: '=', isWide: true },
          { id: 'names', label: tr('Fields'), kind: 'fact', value: names, isWide: true },
        ],
      },
    ],
    ({ name = tr('Field{number}', { number: 1 }), formula = '' }) =>
      view.client.run('editPivot', { op: 'calculate_pivot', name: String(name), formula: String(formula) }),
  );
}

export function openTopFilter(view: SheetView, { arrangement }: PivotState, field: string): void {
  const values = arrangement.values.map(({ name = '' }) => ({ value: name, label: name }));
  const kinds = [
    { value: 'count', label: tr('Items') },
    { value: 'percent', label: tr('Percent') },
    { value: 'sum', label: tr('Sum') },
  ];
  const ends = [
    { value: 'top', label: tr('Top') },
    { value: 'bottom', label: tr('Bottom') },
  ];
  const by = values[0]?.value ?? '';
  openForm(
    view,
    tr('Top 10 Filter ({field})', { field }),
    [
      {
        fields: [
          { id: 'end', label: tr('Show'), kind: 'choice', value: 'top', choices: ends },
          { id: 'amount', label: tr('Number'), kind: 'number', value: 10, least: 0.000_001, most: 1e12 },
          { id: 'kind', label: tr('Of'), kind: 'choice', value: 'count', choices: kinds },
          { id: 'by', label: tr('By'), kind: 'choice', value: by, choices: values },
        ],
      },
    ],
    changed =>
      view.client.run('editPivot', {
        op: 'top_pivot',
        field,
        by: String(changed.by ?? by),
        amount: Number(changed.amount ?? 10),
        kind: (changed.kind ?? 'count') as 'count',
        smallest: changed.end === 'bottom',
      }),
    {
      label: tr('Clear Filter'),
      run: () => view.client.run('editPivot', { op: 'top_pivot', field, by, amount: null }),
    },
  );
}

export function openPivotSource(view: SheetView, { source }: PivotState): void {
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
