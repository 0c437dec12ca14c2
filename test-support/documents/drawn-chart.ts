// Charts made for tests: the markup of their plots, and what is drawn of them.

import type { ChartPlaces } from '#charts/model/places.ts';
import { type ChartHost, drawChart } from '#charts/paint-chart.ts';
import { readChart } from '#charts/read/read-chart.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { PathPrimitive, Primitive, TextPrimitive } from '#types/scene.ts';

export const chartTheme = readThemeScheme(undefined);
export const chartBox = { x: 0, y: 0, width: 400, height: 300 };

/** Every character is half as wide as it is high. */
export const chartMeasure = {
  measure: (text: string, font: { size: number }) => text.length * font.size * 0.5,
  fontMetrics: () => undefined,
};

export interface ChartOptions extends Partial<ChartHost> {
  readonly cells?: ReadCells;
  /** Markup behind the plot, such as a legend. */
  readonly more?: string;
  /** Markup behind the chart, such as its text properties. */
  readonly around?: string;
  readonly box?: typeof chartBox;
}

export function drawnChart(plot: string, options: ChartOptions = {}) {
  const { cells, more = '', around = '', box = chartBox, ...host } = options;
  const chart = `<chart><autoTitleDeleted val="1"/><plotArea>${plot}</plotArea>${more}</chart>`;
  const root = parseXmlText(`<chartSpace>${chart}${around}</chartSpace>`);
  const read = readChart(root, { theme: chartTheme, colors: {}, ...(cells && { cells }) })!;
  const source = { part: 'chart' };
  return drawChart(read, box, { measure: chartMeasure, colors: chartTheme.colors, source, ...host });
}

export const numbers = (values: readonly (number | '')[], format = '') =>
  `<numRef><f>A1</f><numCache>${format && `<formatCode>${format}</formatCode>`}<ptCount val="${values.length}"/>${values
    .map((value, at) => (value === '' ? '' : `<pt idx="${at}"><v>${value}</v></pt>`))
    .join('')}</numCache></numRef>`;

/** `more` stands before the values: categories, labels, trendlines. */
export const seriesOf = (index: number, values: readonly (number | '')[], more = '') =>
  `<ser><idx val="${index}"/><order val="${index}"/><tx><v>S${index}</v></tx>${more}<val>${numbers(values)}</val></ser>`;

export const axisIds = `<axId val="1"/><axId val="2"/>`;

/** An axis for categories below, one for numbers on the left; both may state more. */
export const axesOf = (across = '', values = '') =>
  `<catAx><axId val="1"/><axPos val="b"/><crossAx val="2"/>${across}</catAx><valAx><axId val="2"/><axPos val="l"/><crossAx val="1"/>${values}</valAx>`;

export const textsOf = (primitives: readonly Primitive[], element?: string): string[] =>
  primitives
    .filter((each): each is TextPrimitive => each.kind === 'text')
    .filter(each => element === undefined || each.source?.element === element)
    .map(each => each.text);

export const filledWith = (primitives: readonly Primitive[], color: string | undefined) =>
  primitives.filter((each): each is PathPrimitive => each.kind === 'path' && each.fill === color);

export const boxOf = (places: ChartPlaces, element: string) =>
  places.find(each => each.element === element)!.box;
