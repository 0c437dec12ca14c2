// The ribbon's tab for a selected chart, and how charts are inserted.
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ColorsBySlot } from '#drawing/colors/color-text.ts';
import type { RibbonControl, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { large, menu } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { drawMenu, elementMenu, layoutMenu } from './chart-commands.ts';
import { chartChoices, colorChoices, styleChoices } from './chart-gallery.ts';

/**
 * A function, because the choices depend on `fitting`, which goes to `chartChoices` as it is and
 * is empty by default. The tab below fills its Change Chart Type gallery from the same
 * `chartChoices`, but sends `chart.form`, which changes the selected chart, where this one sends
 * `insert.chart`.
 */
export const insertChartControl = (fitting: readonly ChartFormName[] = []): RibbonControl => ({
  kind: 'gallery',
  command: 'insert.chart',
  choices: chartChoices(fitting),
  button: tr('Chart'),
  large: true,
  smallTiles: true,
});

/**
 * What a page decides about the tab; groups, labels and all other controls are the same wherever
 * it is shown.
 */
export interface ChartTabOptions {
  /**
   * Handed to the choices of styles and colors while the tab is built, so other colors need
   * another call of `chartTab`.
   */
  readonly colors: ColorsBySlot;
  /** Commands for the data, such as `chart.data`. */
  readonly data: readonly string[];
}

/**
 * The controls name commands by id and do nothing themselves. Those from `data` become large
 * buttons in the given order, between `chart.select` and `chart.sums`: `['chart.data']` gives
 * switch, select, data, sums.
 */
export const chartTab = ({ colors, data }: ChartTabOptions): RibbonTab => ({
  id: 'chart',
  label: tr('Chart Design'),
  contextual: true,
  opens: true,
  groups: [
    {
      label: tr('Chart Layouts'),
      controls: [
        menu(tr('Add Chart Element'), 'AddSquare', elementMenu, true),
        menu(tr('Quick Layout'), 'Grid', layoutMenu, true),
        menu(tr('Draw on Chart'), 'Shapes', drawMenu, true),
      ],
    },
    {
      label: tr('Chart Styles'),
      controls: [
        {
          kind: 'gallery',
          command: 'chart.style',
          choices: styleChoices(colors),
          button: tr('Chart Styles'),
          large: true,
        },
        {
          kind: 'gallery',
          command: 'chart.colors',
          choices: colorChoices(colors),
          button: tr('Change Colors'),
          large: true,
          smallTiles: true,
        },
        large('chart.reset'),
      ],
    },
    {
      label: tr('Data'),
      rank: 2,
      controls: [large('chart.switch'), large('chart.select'), ...data.map(large), large('chart.sums')],
    },
    {
      label: tr('Type'),
      rank: 1,
      controls: [
        {
          kind: 'gallery',
          command: 'chart.form',
          choices: chartChoices(),
          button: tr('Change Chart Type'),
          large: true,
          smallTiles: true,
        },
        { kind: 'toggle', command: 'pane.format', large: true },
      ],
    },
  ],
});
