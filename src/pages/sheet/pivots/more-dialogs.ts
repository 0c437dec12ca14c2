// Dialogs for what is done with single fields of a PivotTable, and for its source.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import type { DateLevel } from '#xlsx/pivots/model/groups.ts';
import type { PivotFieldState, PivotState } from './pivot-state.ts';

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

export function openFieldSettings(view: SheetView, { name, caption }: PivotFieldState): void {
  const shown = [
    ['subtotals', tr('Subtotals')],
    ['blankRows', tr('Insert blank line after each item label')],
    ['repeatLabels', tr('Repeat item labels')],
  ] as const;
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
    const flags = shown.flatMap(([id]) => (changed[id] ? [[id, changed[id] === 'on'] as const] : []));
    return view.client.run('editPivot', {
      op: 'field_pivot',
      field: name,
      ...(changed.caption !== undefined && { caption: String(changed.caption) }),
      ...Object.fromEntries(flags),
    });
  });
}

export function openMovePivot(view: SheetView): void {
  const field = { id: 'to', label: tr('First cell'), kind: 'range', value: '', isWide: true } as const;
  openForm(view, tr('Move PivotTable'), [{ fields: [field] }], ({ to = '' }) =>
    view.client.run('editPivot', { op: 'move_pivot', to: String(to).replace(/^=/, '').replaceAll('$', '') }),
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
