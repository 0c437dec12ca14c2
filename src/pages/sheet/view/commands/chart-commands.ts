// Charts of worksheets: what all editors have for them, and where their data lie on the sheet.
import { chartCommands } from '#pages/charts/chart-commands.ts';
import { openSelectData } from '#pages/charts/select-data.tsx';
import { command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { CommandArea } from './command-list.ts';

export const chartCommandsOfSheet: CommandArea = view => [
  ...chartCommands(view.charts),
  ...(view.charts.facts
    ? [
        command('chart.select', tr('Select Data…'), () => openSelectData(view, view.charts), {
          icon: 'TableSettings',
          enabled: !view.charts.readOnly,
        }),
      ]
    : []),
];
