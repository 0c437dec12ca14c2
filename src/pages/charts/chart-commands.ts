// What can be done with charts, alike in every editor.
import { layoutCount } from '#charts/design/quick-layouts.ts';
import { colorRows } from '#charts/design/recolor.ts';
import type { ChartEdit, ElementChange } from '#charts/edit/chart-edit.ts';
import { type Command, command } from '#pages/shared/commands/command.ts';
import { tr } from '#types/tr.ts';
import type { ChartEditor } from './chart-editor.ts';
import { isForm } from './chart-gallery.ts';

type Change = readonly [element: string, change: ElementChange | null];

interface ElementCommand {
  readonly id: string;
  readonly label: string;
  readonly isOn: boolean;
  readonly change: readonly Change[];
}

/** Elements that are put in or taken away. */
function elementCommands({ facts }: ChartEditor): readonly ElementCommand[] {
  const { elements = [], axes = [], series = [] } = facts ?? {};
  const has = (name: string) => elements.some(each => each.name === name);
  const legend = elements.find(({ name }) => name === 'legend')?.now.position;
  const flip = (
    id: string,
    label: string,
    names: readonly string[],
    change: ElementChange = {},
  ): ElementCommand => {
    const isOn = names.some(has);
    return { id, label, isOn, change: names.map(name => [name, isOn ? null : change]) };
  };
  const side = (position: string, label: string): ElementCommand => ({
    id: `chart.legend.${position}`,
    label,
    isOn: legend === position,
    change: [['legend', { position }]],
  });
  const ofAxes = (part: string, test: (axis: (typeof axes)[number]) => boolean) =>
    axes.filter(test).map(({ name }) => `${name}/${part}`);
  const ofSeries = (part: string) => series.map(({ name }) => `${name}/${part}`);
  const main = axes.slice(0, 2);
  return [
    flip('chart.title', tr('Chart Title'), ['title']),
    side('r', tr('Legend at Right')),
    side('t', tr('Legend at Top')),
    side('l', tr('Legend at Left')),
    side('b', tr('Legend at Bottom')),
    { id: 'chart.legend.none', label: tr('No Legend'), isOn: !has('legend'), change: [['legend', null]] },
    flip(
      'chart.axisTitle.across',
      tr('Horizontal Axis Title'),
      main.filter(axis => !axis.isUpright).map(({ name }) => `${name}/title`),
    ),
    flip(
      'chart.axisTitle.up',
      tr('Vertical Axis Title'),
      main.filter(axis => axis.isUpright).map(({ name }) => `${name}/title`),
    ),
    flip('chart.gridlines', tr('Gridlines'), ofAxes('gridlines', axis => axis.isValue).slice(0, 1)),
    flip(
      'chart.minorGridlines',
      tr('Minor Gridlines'),
      ofAxes('minorGridlines', axis => axis.isValue).slice(0, 1),
    ),
    flip('chart.labels', tr('Data Labels'), ofSeries('labels'), { showValue: true }),
    flip('chart.dataTable', tr('Data Table'), ['dataTable']),
    flip('chart.trendline', tr('Trendline'), ofSeries('trendline:0')),
    flip('chart.errorBars', tr('Error Bars'), ofSeries('errorBars:y')),
  ];
}

export const elementMenu: readonly string[] = [
  'chart.title',
  'chart.axisTitle.across',
  'chart.axisTitle.up',
  '',
  'chart.legend.r',
  'chart.legend.t',
  'chart.legend.l',
  'chart.legend.b',
  'chart.legend.none',
  '',
  'chart.labels',
  'chart.dataTable',
  'chart.gridlines',
  'chart.minorGridlines',
  'chart.trendline',
  'chart.errorBars',
];

export function chartCommands(editor: ChartEditor): readonly Command[] {
  const { facts, host, readOnly } = editor;
  const enabled = facts !== undefined && !readOnly;
  const insert = command('insert.chart', tr('Chart'), form => host.insert(isForm(form) ? form : 'column'), {
    icon: 'DataBarVertical',
    enabled: !readOnly,
  });
  if (!facts) return [insert];
  const edit = (name: string, change: ChartEdit) => host.edit(name, change);
  const { data } = host;
  return [
    insert,
    command(
      'chart.form',
      tr('Change Chart Type'),
      form => {
        if (isForm(form)) edit(tr('Change Chart Type'), { form });
      },
      { icon: 'DataBarVertical', enabled, value: facts.form ?? '' },
    ),
    command(
      'chart.colors',
      tr('Change Colors'),
      id => {
        const row = colorRows.find(each => each.id === id);
        if (row) edit(tr('Change Colors'), { colors: row.colors });
      },
      { icon: 'Color', enabled },
    ),
    ...Array.from({ length: layoutCount(facts.isRound) }, (_, layout) =>
      command(
        `chart.layout.${layout}`,
        tr('Layout {number}', { number: layout + 1 }),
        () => edit(tr('Quick Layout'), { layout }),
        { enabled },
      ),
    ),
    command(
      'chart.switch',
      tr('Switch Row/Column'),
      () => edit(tr('Switch Row/Column'), { switched: true }),
      {
        icon: 'ArrowSwap',
        enabled,
      },
    ),
    ...(data
      ? [command('chart.data', tr('Edit Data'), () => data.open(), { icon: 'TableEdit', enabled })]
      : []),
    ...elementCommands(editor).map(({ id, label, isOn, change }) =>
      command(id, label, () => edit(label, { elements: Object.fromEntries(change) }), {
        enabled: enabled && change.length > 0,
        checked: isOn,
      }),
    ),
  ];
}

export const layoutMenu = (isRound: boolean): readonly string[] =>
  Array.from({ length: layoutCount(isRound) }, (_, layout) => `chart.layout.${layout}`);
