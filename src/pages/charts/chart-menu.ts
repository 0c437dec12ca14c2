// The right-click menu of a selected chart: it is about the element under the pointer.
import type { ElementFacts, ElementKind } from '#charts/edit/facts/element-facts.ts';
import { tr } from '#types/tr.ts';
import type { ChartEditor } from './chart-editor.ts';

/** What shapes can do and charts can't. */
const ofShapes = /^(?:shape\.(?:editText|setDefault)|rotate\.|flip\.|picture\.|textBox\.|pane\.format$)/;

/**
 * Added behind the usual commands for the chart and plot areas. `ofShapes` takes `pane.format` out
 * of those, and `chart.format` ends the menu in its place.
 */
const ofChart = ['chart.reset', 'chart.switch', 'chart.select', 'chart.data', 'chart.refresh'];

const legendPlaces = ['chart.legend.r', 'chart.legend.t', 'chart.legend.l', 'chart.legend.b'];
const ofSeries = [
  'chart.labels',
  'chart.callouts',
  'chart.trendline',
  'chart.otherTrendline',
  'chart.errorBars',
];
/**
 * Gridlines run across their axis, so an upright axis has the plain commands and a level one those
 * that end in `.up`.
 */
const ofUpright = ['chart.axisTitle.up', 'chart.gridlines', 'chart.minorGridlines'];
const ofLevel = ['chart.axisTitle.across', 'chart.gridlines.up', 'chart.minorGridlines.up'];

/** `usual` is what the editor offers for any object, and all of it where no chart is selected. */
export function chartMenu(charts: ChartEditor, usual: readonly string[]): readonly string[] {
  const { facts, element } = charts;
  if (!facts || !element) return usual;
  if (element.kind === 'chart' || element.kind === 'plot')
    return [...usual.filter(id => !ofShapes.test(id)), '', ...ofChart, '', 'chart.format'];
  // Comparing the part before the slash gives anything named below an axis the commands of that
  // axis.
  const axis = facts.axes.find(({ name }) => element.name.split('/')[0] === name);
  // The axis is asked first, and a second axis gets no commands of its own. Series go by the start
  // of the name, so `series:0/point:3` gets those of its series; the legend goes by kind, so a
  // single entry gets none.
  const own = axis
    ? axis.isSecond
      ? []
      : axis.isUpright
        ? ofUpright
        : ofLevel
    : element.name.startsWith('series:')
      ? ofSeries
      : element.kind === 'legend'
        ? legendPlaces
        : [];
  // `usual` is left out here, since its commands are about the object as a whole and not about one
  // element.
  return ['object.delete', 'chart.reset', '', ...own, '', 'chart.select', 'chart.data', '', 'chart.format'];
}

/**
 * The record type demands a label for each kind, so a new kind without one fails the type check.
 */
const names: Readonly<Record<ElementKind, string>> = {
  chart: tr('Format Chart Area'),
  plot: tr('Format Plot Area'),
  title: tr('Format Title'),
  legend: tr('Format Legend'),
  legendEntry: tr('Format Legend Entry'),
  dataTable: tr('Format Data Table'),
  axis: tr('Format Axis'),
  gridlines: tr('Format Lines'),
  series: tr('Format Data Series'),
  labels: tr('Format Data Labels'),
  totals: tr('Format Data Labels'),
  point: tr('Format Data Point'),
  trendline: tr('Format Trendline'),
  trendLabel: tr('Format Trendline Label'),
  errorBars: tr('Format Error Bars'),
  bars: tr('Format Up/Down Bars'),
  wall: tr('Format Walls'),
  drawing: tr('Format Shape'),
  drawnGroup: tr('Format Shape'),
};

/**
 * Without an element the label is that of the chart area.
 */
export const formatName = (element: ElementFacts | undefined): string => names[element?.kind ?? 'chart'];
