// Charts of worksheets: where their data lie, and where they stand.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { button } from '#pages/shared/commands/ribbon-controls.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { tr } from '#types/tr.ts';

/** Asks for the sheet where the chart shall stand. */
function openMoveChart(view: SheetEditor, { tabs, front, showsChart }: SheetState): void {
  // The sheet in front is left out, as the chart stands there already. Chart sheets and hidden
  // sheets are no choices either.
  const others = tabs.filter(
    ({ id, kind, state }) => id !== front && kind === 'worksheet' && state === 'visible',
  );
  // Choices carry text, so the numeric ids become strings here and numbers again when the form is
  // answered.
  const choices = others.map(({ id, name }) => ({ value: String(id), label: name }));
  const name = tr('Move Chart');
  // The empty value and the shorter choices are only a start: first overrides both below. What
  // stays is the id, label and kind.
  const sheet = { id: 'sheet', label: tr('To sheet'), kind: 'choice', value: '', choices } as const;
  // On a sheet of its own it is already.
  const own = showsChart ? [] : [{ value: 'new', label: tr('New chart sheet') }];
  // The new sheet comes first and so is the value chosen beforehand. With a chart sheet in front,
  // own is empty and the first other worksheet takes that place.
  const all = [...own, ...choices];
  const first = { ...sheet, value: all[0]?.value ?? '', choices: all };
  // If the form gives no value for the sheet, the one chosen beforehand counts. The word 'new'
  // goes to the session as it is, while '3' becomes the id 3.
  openForm(view, name, [{ fields: [first] }], ({ sheet: to = first.value }) =>
    view.do(view.client.run('moveChart', name, to === 'new' ? to : Number(to))),
  );
}

/**
 * Waits for typing.taken() before anything is asked of the session; on a false answer no chart is
 * inserted. The name in how is itself the session's action, so both commands share this way.
 */
async function putChart(view: SheetEditor, how: 'insertChart' | 'insertChartSheet'): Promise<void> {
  if (await view.typing.taken()) view.do(view.client.run(how, 'column'));
}

/** By their keys at once, as the kind that people use most. */
export const usualChartCommands = commandTable(
  (view: SheetEditor) => ({ view, enabled: !view.objects.readOnly }),
  [
    {
      id: 'chart.insertUsual',
      label: tr('Column Chart of the Selected Cells'),
      icon: 'DataBarVertical',
      shortcut: 'Alt+F1',
      run: ({ view }) => putChart(view, 'insertChart'),
    },
    {
      id: 'chart.insertSheet',
      label: tr('Chart on a Sheet of Its Own'),
      icon: 'DocumentAdd',
      shortcut: 'F11',
      run: ({ view }) => putChart(view, 'insertChartSheet'),
    },
  ],
  {
    ribbon: {
      insert: [{ label: tr('Charts'), controls: [button('chart.insertSheet')] }],
    },
  },
);

/**
 * Needs both a sheet and the facts of a chart, otherwise the table has nothing to go by;
 * openMoveChart can thus count on a sheet. Whether it is enabled follows the chart's own readOnly,
 * not that of the workbook.
 */
export const sheetChartCommands = commandTable(
  (view: SheetEditor) =>
    view.sheet && view.charts.facts && { view, sheet: view.sheet, enabled: !view.charts.readOnly },
  [
    {
      id: 'chart.move',
      label: tr('Move Chart…'),
      icon: 'ArrowExportLtr',
      run: ({ view, sheet }) => openMoveChart(view, sheet),
    },
  ],
);
