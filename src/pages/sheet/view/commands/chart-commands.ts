// Charts of worksheets: what all editors have for them, and where their data lie on the sheet.
import { chartCommands } from '#pages/charts/chart-commands.ts';
import { openSelectData } from '#pages/charts/select-data.tsx';
import { command } from '#pages/shared/commands/command.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import type { SheetState } from '#pages/sheet/worker/session/sheet-state.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

/** Asks for the sheet where the chart shall stand. */
function openMoveChart(view: SheetView, { tabs, front }: SheetState): void {
  const others = tabs.filter(
    ({ id, kind, state }) => id !== front && kind === 'worksheet' && state === 'visible',
  );
  const choices = others.map(({ id, name }) => ({ value: String(id), label: name }));
  const name = tr('Move Chart');
  const sheet = { id: 'sheet', label: tr('To sheet'), kind: 'choice', value: '', choices } as const;
  const first = { ...sheet, choices: [{ value: '', label: tr('Choose a sheet') }, ...choices] };
  openForm(view, name, [{ fields: [first] }], ({ sheet: to }) => {
    if (to) view.do(view.client.run('moveChart', name, Number(to)));
  });
}

export const chartCommandsOfSheet: CommandArea = (view, sheet) => [
  ...chartCommands(view.charts),
  ...(view.charts.facts
    ? [
        command('chart.select', tr('Select Data…'), () => openSelectData(view, view.charts), {
          icon: 'TableSettings',
          enabled: !view.charts.readOnly,
        }),
        command('chart.move', tr('Move Chart…'), () => openMoveChart(view, sheet), {
          icon: 'ArrowExportLtr',
          enabled: !view.charts.readOnly && sheet.tabs.filter(({ kind }) => kind === 'worksheet').length > 1,
        }),
      ]
    : []),
];
